#!/usr/bin/env python3
"""Writes live-ops.json, the calendar of events for the first five years after the game is installed.

To change the calendar, edit the table below and run this script. A run must keep its name: players who have had
"duel_7" do not get it again.
"""
import json
from pathlib import Path

YEARS = 5
WEEK = 7  # in days
HOUR = 3600  # in seconds

# Name, type, the days of the first runs, the interval in days after these, and the last seconds of a run in which it no
# longer starts.
EVENTS = [
    ("angry", "angry_1", [1, 4, 7], WEEK, HOUR),
    ("streak", "WinStreak", [2], WEEK, HOUR),
    ("duel", "players_duel", [5], WEEK, 4 * HOUR),
    # The first run is not in the calendar: it starts when its StartRequirements are met.
    ("feast", "bp_1", [43], 6 * WEEK, WEEK * 24 * HOUR),
]


def list_days(first_days, interval):
    """Returns the days on which the runs of an event start."""
    return first_days + list(range(first_days[-1] + interval, YEARS * 365, interval))


def main():
    entries = [
        {"EventId": f"{name}_{number}", "EventType": kind, "DaysFromStart": day, "Hours": 8, "EndDateCutoff": cutoff}
        for name, kind, first_days, interval, cutoff in EVENTS
        for number, day in enumerate(list_days(first_days, interval), 1)
    ]
    lines = ",\n".join("    { " + json.dumps(entry)[1:-1] + " }" for entry in entries)
    text = '{\n  "$type": "LiveOpsConfig",\n  "Entries": [\n' + lines + "\n  ]\n}\n"
    Path(__file__).with_suffix(".json").write_text(text)


if __name__ == "__main__":
    main()
