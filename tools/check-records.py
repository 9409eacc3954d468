#!/usr/bin/env python3
"""Finds members of the player's records that are not saved, because the description of their class lacks is.Stored."""
import re
import sys
from pathlib import Path

SOURCE = Path(__file__).parent.parent / "src"
DESCRIBED_CLASS = re.compile(r"\b(?:class|struct) (\w+)(?: final)?(?: : ([\w:<>, ]+))? (?={\s*DESCRIBED)")
DESCRIPTION = re.compile(r"\bDESCRIBE\((\w+)\) (?={)")
NO_MEMBERS = "using ", "friend ", "static ", "enum ", "struct ", "class ", "template", "bool operator"


def read_code():
    """Returns the text of all source files, without comments."""
    return "\n".join(re.sub(r"//.*", "", file.read_text()) for file in sorted(SOURCE.rglob("*.*")))


def block(code, begin):
    """Returns the text between the opening brace at `begin` and its closing brace."""
    depth = 0
    for brace in re.finditer("[{}]", code[begin:]):
        depth += 1 if brace[0] == "{" else -1
        if depth == 0:
            return code[begin + 1 : begin + brace.start()]


def replace_brackets(opening, closing, text, replacement):
    """Replaces each pair of brackets and its content, including nested pairs."""
    while (shorter := re.sub(f"{opening}[^{opening}{closing}]*{closing}", replacement, text)) != text:
        text = shorter
    return text


def read_members(body):
    """Yields the name of each member of a class, and the words of its type."""
    body = re.sub(r"\b(public|protected|private):|\bDESCRIBED\w*\(\w+\)", "", body)
    body = replace_brackets(r"\(", r"\)", body, "()")
    body = replace_brackets("{", "}", body, ";")
    for statement in body.split(";"):
        declaration = statement.split("=")[0]
        if "(" in declaration or declaration.strip().startswith(NO_MEMBERS):
            continue
        type_words = re.findall(r"\w+", declaration)[:-1]
        names = re.sub("=[^,]*", "", replace_brackets("<", ">", statement, ""))
        for name in names.split(","):
            if name.strip():
                yield name.split()[-1], type_words


def read_classes(code):
    """Returns the described classes by name: the words of their base classes, their body and their description."""
    descriptions = {found[1]: block(code, found.end()) for found in DESCRIPTION.finditer(code)}
    classes = {}
    for found in DESCRIBED_CLASS.finditer(code):
        classes[found[1]] = {
            "bases": re.findall(r"\w+", found[2] or ""),
            "body": block(code, found.end()),
            "description": descriptions.get(found[1], ""),
        }
    return classes


def derived_from(name, classes):
    return [other for other in classes if name in classes[other]["bases"]]


def is_saved(member, name, classes):
    """Whether the description of the class stores the member, or those of all classes derived from it."""
    if re.search(rf"&{name}::{member}\b", classes[name]["description"]):
        return True
    derived = derived_from(name, classes)
    return bool(derived) and all(is_saved(member, other, classes) for other in derived)


def main():
    classes = read_classes(read_code())
    faults = []
    saved = ["ProfileRecord"]
    for name in saved:  # the list grows by base classes, derived classes and the types of members
        related = classes[name]["bases"] + derived_from(name, classes)
        for member, type_words in read_members(classes[name]["body"]):
            related += type_words
            if not is_saved(member, name, classes):
                faults.append(f"{name}::{member} is not saved")
        saved += [other for other in dict.fromkeys(related) if other in classes and other not in saved]
    sys.exit("\n".join(faults) or 0)


if __name__ == "__main__":
    main()
