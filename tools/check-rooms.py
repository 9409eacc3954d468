#!/usr/bin/env python3
"""Nobody includes a floor above his own, and no two rooms need each other, be it by way of others."""
import collections, pathlib, re, sys

FLOORS = ["Engine", "Core", "Game"]
SOURCE = pathlib.Path(__file__).parent.parent / "src"


def room_of(path):
    """Files beside the rooms are either for all (Game.h) or begin everything (GameStarter.cpp)."""
    parts = path.split("/")
    return "/".join(parts[:2]) if len(parts) > 2 else path


faults = []
needs = collections.defaultdict(dict)  # room -> other room -> the file that says so
for file in sorted(SOURCE.rglob("*.*")):
    path = str(file.relative_to(SOURCE))
    for included in re.findall(r'^#include "(\w+/.+)"', file.read_text(), re.MULTILINE):
        if FLOORS.index(included.split("/")[0]) > FLOORS.index(path.split("/")[0]):
            faults.append(f"{path} includes {included}, which is a floor above")
        elif room_of(included) != room_of(path):
            needs[room_of(path)].setdefault(room_of(included), f"{path} includes {included}")


def follow(way):
    """Each circle once, from its first room on."""
    for room in needs[way[-1]]:
        if room == way[0]:
            steps = zip(way, way[1:] + way[:1])
            faults.append("Rooms need each other:\n" + "\n".join("    " + needs[a][b] for a, b in steps))
        elif room > way[0] and room not in seen:
            seen.add(room)
            follow(way + [room])


for first in list(needs):
    seen = set()
    follow([first])
sys.exit("\n".join(faults) or 0)
