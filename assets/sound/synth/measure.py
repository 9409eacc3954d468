#!/usr/bin/python3 -B
"""Checks the rules that all sound files must keep, so that all of them can be played at the same gain.

`./test` runs this script.
"""
import ctypes
import re
import sys
from multiprocessing import Pool
from pathlib import Path

import numpy as np

from instruments import RATE
from scores import MUSIC
from sounds import LOOPS, SOUNDS

HOME = Path(__file__).resolve().parent.parent

# The lowest and highest loudness of each kind of sound, in LUFS. Music is louder than the bed of ambience beneath it,
# and sounds are louder than music.
LIMITS = dict(bed=(-34, -26), music=(-25, -22), sound=(-27, -14))


class Info(ctypes.Structure):
    _fields_ = [
        ("frames", ctypes.c_int64),
        *((name, ctypes.c_int) for name in ("rate", "channels", "format", "sections", "seekable")),
    ]


def decode(path):
    """Returns the samples of a file, an array for each channel."""
    library = ctypes.CDLL("libsndfile.so.1")
    library.sf_open.restype = ctypes.c_void_p
    info = Info()
    read_mode = 0x10
    file = ctypes.c_void_p(library.sf_open(str(path).encode(), read_mode, ctypes.byref(info)))
    if not file or info.rate != RATE:
        sys.exit(f"{path} can't be read, or does not have {RATE} samples per second")
    samples = np.empty((info.frames, info.channels))
    library.sf_readf_double(file, samples.ctypes.data_as(ctypes.c_void_p), ctypes.c_int64(info.frames))
    library.sf_close(file)
    return samples.T


def weigh(hz):
    """Returns the K-weighting of ITU-R BS.1770: how loud each frequency is for the ear."""
    z = np.exp(-2j * np.pi * hz / 48000)
    high_shelf = np.polyval([1.19839281085285, -2.69169618940638, 1.53512485958697], z)
    high_shelf /= np.polyval([0.73248077421585, -1.69065929318241, 1], z)
    return np.abs(high_shelf * (1 - z) ** 2 / np.polyval([0.99007225036621, -1.99004745483398, 1], z))


def loudness(channels, whole):
    """Returns the loudness in LUFS.

    It is gated over a whole piece. For a short sound it is that of the loudest 0.15 s, which is about the time over
    which the ear integrates.
    """
    size = 1 << (channels.shape[1] + RATE).bit_length()
    heard = np.fft.irfft(np.fft.rfft(channels, size) * weigh(np.fft.rfftfreq(size, 1 / RATE)), size)
    window = int((0.4 if whole else 0.15) * RATE)
    total = np.cumsum(np.r_[np.zeros(window), (heard**2).sum(0)])
    power = (total[window:] - total[:-window])[:: RATE // 100] / window + 1e-12  # of windows that begin every 10 ms
    if not whole:
        return to_lufs(power.max())
    power = power[40:-100:10]  # every 100 ms
    power = power[power > 10**-6.93]  # ignores silence, which is softer than -70 LUFS
    return to_lufs(power[power > power.mean() / 10].mean())


def to_lufs(power):
    return -0.691 + 10 * np.log10(power)


def is_loop(name):
    return name in LOOPS or name in MUSIC and "seconds" not in MUSIC[name]


def stated_loudness(name):
    """Returns the loudness stated in the score."""
    if name in MUSIC:
        return MUSIC[name]["level"]
    if name not in SOUNDS:
        name = re.sub(r"-\d+$", "", name)  # without the number of the variant
    return SOUNDS[name][0]


def kind_of(name):
    if name not in MUSIC:
        return "bed" if name in LOOPS else "sound"
    return "music" if is_loop(name) else "sound"


def find_faults(name, sound):
    """Yields what is wrong with a sound."""
    kind = kind_of(name)
    softest, loudest = LIMITS[kind]
    loop = is_loop(name)
    level = loudness(sound, loop)
    volume = np.abs(sound).max(0)
    peak = volume.max()
    click = np.abs(sound[:, 0] - sound[:, -1]).max() if loop else max(volume[0], volume[-1])
    if peak > 0.9:
        yield f"the peak is {20 * np.log10(peak):.1f} dB, but must be below -0.9 dB"
    if click > 0.02:
        yield "it clicks where the loop repeats" if loop else "it clicks at its beginning or end"
    if not softest - 0.5 < level < loudest + 0.5:
        yield f"the loudness is {level:.1f} LUFS, but must be {softest} to {loudest} LUFS (kind: {kind})"
    if abs(level - stated_loudness(name)) > 1 and peak < 0.85:
        yield f"the loudness is {level:.1f} LUFS, but its score states {stated_loudness(name)}; build the file again"
    if not loop and np.argmax(volume > peak / 10) > 0.06 * RATE:
        yield "it begins too late; remove the silence at the beginning"


def check(path):
    return [f"{path.stem}: {fault}" for fault in find_faults(path.stem, decode(path))]


def main():
    with Pool() as pool:
        found = sum(pool.map(check, sorted(HOME.glob("*/*.ogg")), chunksize=1), [])
    if found:
        print(*found, sep="\n")
    sys.exit(bool(found))


if __name__ == "__main__":
    main()
