#!/usr/bin/env python3
"""Checks the includes below src: no layer includes a higher one, and no modules depend on each other in a circle."""
import re
import sys
from collections import defaultdict
from pathlib import Path

LAYERS = ["Engine", "Core", "Game"]  # from the bottom up
SOURCE = Path(__file__).parent.parent / "src"


def read_includes():
    """Yields each include below src, as the path of the file and the path that it includes."""
    for file in sorted(SOURCE.rglob("*.*")):
        for included in re.findall(r'^#include "(\w+/.+)"', file.read_text(), re.MULTILINE):
            yield str(file.relative_to(SOURCE)), included


def layer_of(path):
    return LAYERS.index(path.split("/")[0])


def module_of(path):
    """Returns the module of a file, such as "Game/Lives".

    A file directly in the folder of its layer (Game/Game.h) is a module of its own.
    """
    parts = path.split("/")
    return "/".join(parts[:2]) if len(parts) > 2 else path


def find_circles(dependencies, chain, visited):
    """Yields the circular dependencies that begin with the modules in `chain`, each as a list of modules.

    Follows only modules that come after the first one in the alphabet, so that each circle is found once.
    """
    for module in dependencies[chain[-1]]:
        if module == chain[0]:
            yield chain
        elif module > chain[0] and module not in visited:
            visited.add(module)
            yield from find_circles(dependencies, chain + [module], visited)


def main():
    faults = []
    dependencies = defaultdict(dict)  # module -> module that it includes -> the first include, as text
    for path, included in read_includes():
        if layer_of(included) > layer_of(path):
            faults.append(f"{path} includes {included}, which is in a higher layer")
        elif module_of(included) != module_of(path):
            dependencies[module_of(path)].setdefault(module_of(included), f"{path} includes {included}")

    for first in list(dependencies):
        for circle in find_circles(dependencies, [first], set()):
            steps = [dependencies[module][other] for module, other in zip(circle, circle[1:] + [first])]
            faults.append("\n    ".join(["Circular dependency between modules:", *steps]))
    sys.exit("\n".join(faults) or 0)


if __name__ == "__main__":
    main()
