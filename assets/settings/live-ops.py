#!/usr/bin/env python3
"""Writes the calendar of events beside it, live-ops.json, for five years of a player's life.

To change it, change the table below and run this. A run keeps its name for ever: who has had "duel_7" gets it no more.
"""
import json
from pathlib import Path

YEARS = 5
WEEK = 7
EVENTS = [
    # name, type, the days on which it comes, then every so many days, and the last seconds in which it isn't worth it
    ("angry", "angry_1", [1, 4, 7], WEEK, 3600),
    ("streak", "WinStreak", [2], WEEK, 3600),
    ("duel", "players_duel", [5], WEEK, 14400),
    ("feast", "bp_1", [43], 6 * WEEK, WEEK * 86400),  # the first one comes by itself, when the player is ready for it
]


def days(first, pause):
    return first + list(range(first[-1] + pause, YEARS * 365, pause))


def main():
    lines = [
        {"EventId": f"{name}_{number}", "EventType": kind, "DaysFromStart": day, "Hours": 8, "EndDateCutoff": cutoff}
        for name, kind, first, pause, cutoff in EVENTS
        for number, day in enumerate(days(first, pause), 1)
    ]
    text = ",\n".join("    { " + json.dumps(line)[1:-1] + " }" for line in lines)
    Path(__file__).with_suffix(".json").write_text(
        '{\n  "$type": "LiveOpsConfig",\n  "Entries": [\n' + text + "\n  ]\n}\n")


if __name__ == "__main__":
    main()
