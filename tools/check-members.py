#!/usr/bin/env python3
"""Finds pointer and Link members that are never set, neither by the description of their class nor by the class itself.

Using such a member crashes the game.
"""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).parent.parent
CLASS = re.compile(r"^(?:template<.*> )?(?:class|struct) (\w+)[^;{]*{(.*?)^}", re.MULTILINE | re.DOTALL)
EMPTY_MEMBER = re.compile(r"^    (?:[\w:]+\*|Link<.*>) (_\w+)(?: = nullptr)?;", re.MULTILINE)


def read_code():
    """Returns the text of each source file above the engine, without comments."""
    files = [file for layer in ("Core", "Game") for file in sorted((ROOT / "src" / layer).rglob("*.*"))]
    return {file: re.sub(r"//.*", "", file.read_text()) for file in files}


def is_set(member, code):
    """Whether the code assigns the member, initialises it in a constructor or passes it to a function."""
    return re.search(rf"\b{member}(?: = (?!nullptr;)|\()|[(,] ?{member}[,)]", code)


def main():
    code = read_code()
    described = set(re.findall(r"&(\w+::_\w+)", "".join(code.values())))
    faults = []
    for file, text in code.items():
        header_and_source = code.get(file.with_suffix(".h"), "") + code.get(file.with_suffix(".cpp"), "")
        for name, body in CLASS.findall(text):
            for member in EMPTY_MEMBER.findall(body):
                if f"{name}::{member}" not in described and not is_set(member, header_and_source):
                    faults.append(f"{file.relative_to(ROOT)}: {name}::{member} is never set")
    sys.exit("\n".join(faults) or 0)


if __name__ == "__main__":
    main()
