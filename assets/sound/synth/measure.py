#!/usr/bin/python3 -B
"""Listens with numbers: what every sound must keep, so that all of them can be played at the same gain. ./test asks."""
import ctypes, re, sys
from pathlib import Path
import numpy as np
from instruments import RATE
from scores import MUSIC
from sounds import LOOPS, SOUNDS

HOME = Path(__file__).resolve().parent.parent


class Info(ctypes.Structure):
    _fields_ = [("frames", ctypes.c_int64), *((name, ctypes.c_int) for name in ("rate", "channels", "format", "sections", "seekable"))]


def decode(path):
    library, info = ctypes.CDLL("libsndfile.so.1"), Info()
    library.sf_open.restype = ctypes.c_void_p
    file = ctypes.c_void_p(library.sf_open(str(path).encode(), 0x10, ctypes.byref(info)))
    if not file or info.rate != RATE: sys.exit(f"{path} is no sound with {RATE} samples a second")
    samples = np.empty((info.frames, info.channels))
    library.sf_readf_double(file, samples.ctypes.data_as(ctypes.c_void_p), ctypes.c_int64(info.frames))
    library.sf_close(file)
    return samples.T


def weigh(hz):
    """The K curve of ITU-R BS.1770: how much of each pitch the ear counts."""
    z = np.exp(-2j * np.pi * hz / 48000)
    shelf = np.polyval([1.19839281085285, -2.69169618940638, 1.53512485958697], z) / np.polyval([.73248077421585, -1.69065929318241, 1], z)
    return np.abs(shelf * (1 - z) ** 2 / np.polyval([.99007225036621, -1.99004745483398, 1], z))


def loudness(channels, whole):
    """LUFS: gated over a whole piece; of a short sound the loudest 0.15 s, for so long the ear gathers."""
    size = 1 << (channels.shape[1] + RATE).bit_length()
    heard = np.fft.irfft(np.fft.rfft(channels, size) * weigh(np.fft.rfftfreq(size, 1 / RATE)), size)
    window = int((.4 if whole else .15) * RATE)
    total = np.cumsum(np.r_[np.zeros(window), (heard ** 2).sum(0)])
    power = (total[window:] - total[:-window])[::441] / window + 1e-12
    if not whole: return -.691 + 10 * np.log10(power.max())
    power = power[40:-100:10]
    power = power[power > 10 ** -6.93]
    return -.691 + 10 * np.log10(power[power > power.mean() / 10].mean())


def is_loop(name): return name in LOOPS or name in MUSIC and "seconds" not in MUSIC[name]


def wanted(name):
    """The loudness that its score asks for."""
    return MUSIC[name]["level"] if name in MUSIC else SOUNDS[name if name in SOUNDS else re.sub(r"-\d+$", "", name)][0]


def kind(name):
    """From how soft to how loud: sounds stand out of the music, and music out of what is a bed for it."""
    if name not in MUSIC: return "bed" if name in LOOPS else "sound"
    return "music" if is_loop(name) else "sound"


KINDS = dict(bed=(-34, -26), music=(-25, -22), sound=(-27, -14))


def faults(name, sound):
    """What is wrong with it, as words."""
    loop, peak, (soft, loud) = is_loop(name), np.abs(sound).max(), KINDS[kind(name)]
    edge = np.abs(sound[:, 0] - sound[:, -1]).max() if loop else np.abs(sound[:, [0, -1]]).max()
    level = loudness(sound, loop)
    if peak > .9: yield f"its peak is {20 * np.log10(peak):.1f} dB"
    if edge > .02: yield "it clicks where it goes round" if loop else "it clicks at its beginning or end"
    if not soft - .5 < level < loud + .5: yield f"its loudness is {level:.1f}, and a {kind(name)} has {soft} to {loud}"
    if abs(level - wanted(name)) > 1 and peak < .85: yield f"its loudness is {level:.1f}, and its score asks for {wanted(name)}"
    if not loop and np.argmax(np.abs(sound).max(0) > peak / 10) > .06 * RATE: yield "it begins late"


if __name__ == "__main__":
    found = [f"{path.stem}: {fault}" for path in sorted(HOME.glob("*/*.ogg")) for fault in faults(path.stem, decode(path))]
    print(*found, sep="\n", end="\n" if found else "")
    sys.exit(bool(found))
