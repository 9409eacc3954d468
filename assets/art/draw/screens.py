#!/usr/bin/python3 -B
"""Draws the overviews of the game's screens from the pictures that its tests save: screen.png for the main README, and
screens.png in the folders of SCREENS. From the main folder:

GALLERY=/tmp/pictures ./test GalleryTest
assets/art/draw/screens.py /tmp/pictures
"""
import sys
from pathlib import Path

from PIL import Image

import kit

ART = Path(__file__).resolve().parent.parent
LARGEST = 705, 480
README = "level-8 home-L_003HG home-L_004NT duel"
SCREENS = dict(
    level="level level-served level-hard trick-Magnet trick-Reshuffle",
    interface=(
        "loading consent settings lives out-of-space try-again won-counts reward trick-unlock"
        " tutorial-leagues alert timeout testers testers-list"
    ),
    home=(
        "home-build-held events-call events-run home-closed location-complete"
        " home-L_001BW home-L_002CK home-L_003HG home-L_004NT home-L_005FH"
    ),
    shop=(
        "bank bank-coins offer-piggy offer-piggy-full offer-dishes offer-film offer-film-info offer-special offer-quiet"
        " out-of-space-hard store-offer store-waiting store-failed advert-5 advert-9 advert-banner"
        " pass pass-golden pass-ticket pass-info guest-orders guest-waits guest-won guest-lost"
    ),
    contest=(
        "leagues-top leagues-own leagues-upgrade leagues-stay leagues-downgrade leagues-cup-1 leagues-cup-2"
        " leagues-cup-3 leagues-info duel-start duel-search duel duel-win duel-lose duel-draw duel-info"
        " streak-arrives streak-start streak streak-end streak-info player-profile"
    ),
    editor="editor-select editor-blocks editor-walls editor-mechanics editor-decors editor-trays",
)


def load(folder, names, size):
    """Returns the pictures by name, reduced to this size."""
    pictures = {name: Image.open(folder / f"{name}.png").convert("RGBA") for name in names.split()}
    for picture in pictures.values():
        picture.thumbnail(size, Image.LANCZOS)
    return pictures


def save_for_readme(pictures):
    """Saves the pictures side by side, without names."""
    gap = 20
    width, height = next(iter(pictures.values())).size
    row = Image.new("RGBA", (len(pictures) * (width + gap) - gap, height))
    for i, picture in enumerate(pictures.values()):
        row.paste(picture, (i * (width + gap), 0))
    row.quantize(256).save(ART / "screen.png", optimize=True)


def main():
    folder = Path(sys.argv[1])
    save_for_readme(load(folder, README, (420, 747)))
    for area, names in SCREENS.items():
        kit.save(load(folder, names, LARGEST), ART / area / "screens.png")


if __name__ == "__main__":
    main()
