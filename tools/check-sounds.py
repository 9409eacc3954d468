#!/usr/bin/python3 -B
"""Checks that every sound file is used, that every sound used in the code or the assets exists, and that the table in
assets/sound/README.md lists each sound."""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
ASSETS = ROOT / "assets"


def family(name):
    """Returns the name of a sound without the number of its variant."""
    return re.sub(r"-\d+$", "", name)


def read_uses():
    """Returns the names of the sounds in the code and the assets, each with a file that uses it."""
    uses = {}
    for file in [*(ROOT / "src").rglob("*.*"), *ASSETS.rglob("*.json")]:
        for name in re.findall(r'"audio/([\w-]+(?:\{\})?)"', file.read_text()):
            uses[name] = file
    return uses


def read_table():
    """Returns the sounds listed in the README, without the numbers of their variants."""
    text = (ASSETS / "sound/README.md").read_text()
    return set(re.findall(r"^\| `([\w-]+?)(?:-1 \.\.\. \d+)?` \|", text, re.MULTILINE))


def find_faults():
    files = {path.stem for path in (ASSETS / "sound").rglob("*.ogg")}
    families = {family(name) for name in files}
    described = {path.stem for path in (ASSETS / "audio").glob("*.json")}
    uses = read_uses()
    used = {name.removesuffix("-{}") for name in uses}  # "hand-land-{}" stands for all variants
    for name in files:
        if name not in used and family(name) not in used:
            yield f"{name}: no code or asset uses this file"
    for name, file in uses.items():
        if name.removesuffix("-{}") not in files | families | described:
            yield f"{name}: {file.relative_to(ROOT)} uses this sound, but there is no such file"
    for name in read_table() ^ families:
        yield f"{name}: the file or its line in assets/sound/README.md is missing"


def main():
    faults = sorted(find_faults())
    if faults:
        print(*faults, sep="\n")
    sys.exit(bool(faults))


if __name__ == "__main__":
    main()
