#!/usr/bin/env python3
"""A member of a player's record is only saved when the description says so; otherwise it is lost at the next start."""
import pathlib, re, sys

NO_MEMBERS = "using ", "friend ", "static ", "enum ", "struct ", "class ", "template", "bool operator"
SOURCE = pathlib.Path(__file__).parent.parent / "src"
code = "\n".join(re.sub(r"//.*", "", file.read_text()) for file in sorted(SOURCE.rglob("*.*")))


def block(begin):
    """What stands between the brace that opens there and the one that closes it."""
    depth = 0
    for brace in re.finditer("[{}]", code[begin:]):
        depth += 1 if brace[0] == "{" else -1
        if depth == 0:
            return code[begin + 1 : begin + brace.start()]


def replace_brackets(opening, closing, text, replacement):
    """With all that they hold, however deep."""
    while (shorter := re.sub(f"{opening}[^{opening}{closing}]*{closing}", replacement, text)) != text:
        text = shorter
    return text


def members(body):
    """The name of each, and the words of its type."""
    body = re.sub(r"\b(public|protected|private):|\bDESCRIBED\w*\(\w+\)", "", body)
    body = replace_brackets("{", "}", replace_brackets(r"\(", r"\)", body, "()"), ";")
    for statement in body.split(";"):
        declaration = statement.split("=")[0]
        if "(" in declaration or declaration.strip().startswith(NO_MEMBERS):
            continue
        for name in re.sub("=[^,]*", "", replace_brackets("<", ">", statement, "")).split(","):
            if name.strip():
                yield name.split()[-1], re.findall(r"\w+", declaration)[:-1]


classes = {}  # name -> the words of its bases, and its body
for found in re.finditer(r"\b(?:class|struct) (\w+)(?: final)?(?: : ([\w:<>, ]+))? (?={\s*DESCRIBED)", code):
    classes[found[1]] = re.findall(r"\w+", found[2] or ""), block(found.end())
descriptions = {found[1]: block(found.end()) for found in re.finditer(r"\bDESCRIBE\((\w+)\) (?={)", code)}


def saves(name, member):
    """Itself, or each of those that derive from it."""
    heirs = [other for other in classes if name in classes[other][0]]
    return bool(re.search(rf"&{name}::{member}\b", descriptions.get(name, ""))) or (
        heirs != [] and all(saves(heir, member) for heir in heirs))


faults = []
saved = ["ProfileRecord"]
for name in saved:  # grows by what derives from it, and by what lies in it
    bases, body = classes[name]
    others = bases + [other for other in classes if name in classes[other][0]]
    for member, kind in members(body):
        others += kind
        if not saves(name, member):
            faults.append(f"{name}::{member}")
    saved += [other for other in dict.fromkeys(others) if other in classes and other not in saved]
sys.exit("\n".join(faults) or 0)
