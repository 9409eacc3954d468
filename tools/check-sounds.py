#!/usr/bin/python3 -B
"""Every sound can be heard: something names it. Every sound that is named is there, and the table in
assets/sound/README.md tells when each is heard."""
import re, sys
from pathlib import Path

HOME = Path(__file__).resolve().parent.parent
ASSETS = HOME / "assets"


def family(name): return re.sub(r"-\d+$", "", name)


def names_in(path): return set(re.findall(r'"audio/([\w-]+(?:\{\})?)"', path.read_text()))


files = {path.stem for path in (ASSETS / "sound").rglob("*.ogg")}
described = {path.stem for path in (ASSETS / "audio").glob("*.json")}
named = {name: path for folder, kind in ((HOME / "src", "*.*"), (ASSETS, "*.json")) for path in folder.rglob(kind) for name in names_in(path)}
families = {name.removesuffix("-{}") for name in named}  # "hand-land-{}" is any of them
table = set(re.findall(r"^\| `([\w-]+?)(?:-1 \.\.\. \d+)?` \|", (ASSETS / "sound/README.md").read_text(), re.M))

faults = [f"{name}: nothing plays it" for name in files if not {name, family(name)} & families]
faults += [f"{name}: {path.relative_to(HOME)} plays it, and there is none" for name, path in named.items()
           if name.removesuffix("-{}") not in files | described | {family(file) for file in files}]
faults += [f"{name}: either its file or its line in the table is missing" for name in table ^ {family(file) for file in files}]
print(*sorted(faults), sep="\n", end="\n" if faults else "")
sys.exit(bool(faults))
