#!/usr/bin/env python3
"""A pointer or a link that is not in its class's description stays empty, unless the class fills it itself; and the game ends where it is used."""
import pathlib, re, sys

SOURCE = pathlib.Path(__file__).parent.parent / "src"
code = {file: re.sub(r"//.*", "", file.read_text()) for floor in ("Core", "Game") for file in sorted((SOURCE / floor).rglob("*.*"))}
described = set(re.findall(r"&(\w+::_\w+)", "".join(code.values())))

faults = []
for file, text in code.items():
    own = "".join(code.get(file.with_suffix(ending), "") for ending in (".h", ".cpp"))
    for name, body in re.findall(r"^(?:template<.*> )?(?:class|struct) (\w+)[^;{]*{(.*?)^}", text, re.M | re.S):
        for member in re.findall(r"^    (?:[\w:]+\*|Link<.*>) (_\w+)(?: = nullptr)?;", body, re.M):
            isFilled = re.search(rf"\b{member}(?: = (?!nullptr;)|\()|[(,] ?{member}[,)]", own)
            if f"{name}::{member}" not in described and not isFilled:
                faults.append(f"{name}::{member}")
sys.exit("\n".join(faults) or 0)
