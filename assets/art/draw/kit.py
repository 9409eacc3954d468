"""Draws kit.png: all SVG pictures in the current folder, with their names."""
import io
import subprocess
from pathlib import Path

from PIL import Image, ImageDraw, ImageFont, ImageStat

FONT = ImageFont.truetype("/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf", 15)
LIGHT, DARK = "#FBE6BF", "#4D2756"  # the background, and the one of light pictures
LARGEST = 300, 130  # larger pictures are reduced to this size
WIDTH, MARGIN, GAP, LINE = 1478, 24, 20, 24


def render(path):
    png = subprocess.run(["rsvg-convert", path], capture_output=True, check=True).stdout
    picture = Image.open(io.BytesIO(png)).convert("RGBA")
    picture.thumbnail(LARGEST, Image.LANCZOS)
    return picture


def is_light(picture):
    """Whether the picture would be hard to see on a light background."""
    opaque = picture.getchannel("A").point(lambda alpha: 255 * (alpha > 128))
    return opaque.getbbox() and ImageStat.Stat(picture.convert("L"), opaque).mean[0] > 220


def arrange(pictures):
    """Arranges named pictures in rows. Returns the upper left corner of each, and the height of all rows."""
    corners = {}
    x, y, row_height = MARGIN, MARGIN, 0
    for name, picture in pictures.items():
        width = max(picture.width, round(FONT.getlength(name)))
        if x + width > WIDTH - MARGIN:
            x, y, row_height = MARGIN, y + row_height + LINE + GAP, 0
        corners[name] = x, y
        x += width + GAP
        row_height = max(row_height, picture.height)
    return corners, y + row_height + LINE + MARGIN


def save(pictures, path):
    """Saves an overview of named pictures."""
    corners, height = arrange(pictures)
    overview = Image.new("RGBA", (WIDTH, height), LIGHT)
    pen = ImageDraw.Draw(overview)
    for name, (x, y) in corners.items():
        picture = pictures[name]
        if is_light(picture):
            pen.rounded_rectangle((x - 6, y - 6, x + picture.width + 5, y + picture.height + 5), 10, DARK)
        overview.alpha_composite(picture, (x, y))
        pen.text((x, y + picture.height + 5), name, font=FONT, fill=DARK)
    save_flat(overview, path)


def save_flat(picture, path):
    """Saves a picture with 256 colours, which are enough for flat drawings."""
    picture.convert("RGB").quantize(256, Image.MEDIANCUT, 1).save(path, optimize=True)


if __name__ == "__main__":
    sprites = {path.stem: render(path) for path in sorted(Path().glob("*.svg"), key=lambda path: path.stem)}
    if sprites:
        save(sprites, "kit.png")
