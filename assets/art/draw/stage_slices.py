"""Writes slices.json: the left, top, right and bottom borders of sprites, which don't stretch."""
import json

SLICES = {"shelf.svg": [60, 0, 120, 0], "band-red.svg": [62, 0, 62, 0], "band-blue.svg": [62, 0, 62, 0]}

if __name__ == "__main__":
    json.dump(SLICES, open("slices.json", "w"), indent=1)
