"""What can be measured in the files on disk, instead of listening to them."""
import numpy as np
from scipy import ndimage

import files
from finishing import decibels, heard_power, loudness
from recipes import RECORDINGS

MOST_BYTES = 15_000_000
HIGHEST_PEAK = 0.9
LOUDNESS_SLACK_DB = 1.5
STEADY_SLACK_DB = 6  # of any stretch against the whole


def end_faults(sound, rate):
    level = np.abs(sound).max(axis=1)
    if max(level[0], level[-1]) > 0.001:
        yield "doesn't begin and end at rest"
    if level[-round(0.004 * rate):].max() > 0.02 * level.max():
        yield "is cut off at its end"
    heard = np.flatnonzero(level > 0.003 * level.max())
    if heard[0] > 0.06 * rate or heard[-1] < 0.6 * len(sound):
        yield "begins or ends with a long silence"


def seam_faults(sound, rate):
    """A click is a sharper bend than the sound has nearby; a gap is a quieter moment than it has elsewhere."""
    middle, near = len(sound) // 2, round(0.01 * rate)
    joined = np.roll(sound, middle, axis=0)
    bends = np.abs(np.diff(joined[middle - near:middle + near], 2, axis=0)).max(axis=1)
    if bends[near - 2:near].max() > 1.2 * np.delete(bends, (near - 2, near - 1)).max():
        yield "clicks at its seam"
    power = ndimage.uniform_filter1d(np.square(joined).mean(axis=1), near, mode="wrap")
    if power[middle - near:middle + near].min() < 0.5 * np.percentile(power, 0.5):
        yield "has a gap at its seam"


def steadiness_faults(sound, rate):
    power = heard_power(sound, rate)
    stretch = min(3 * rate, len(sound) // 6)
    off = np.abs(decibels(ndimage.uniform_filter1d(power, stretch, mode="wrap") / power.mean())).max()
    if off > STEADY_SLACK_DB:
        yield f"is uneven by {off:.1f} dB"


def faults(recording, assets):
    kind, path = recording.kind, assets / recording.path
    if not path.exists():
        yield "is missing"
        return
    sound, rate = files.read(path)
    if (rate, len(sound)) != (kind.rate, recording.length):
        yield f"has {len(sound)} samples at {rate} Hz, not {recording.length} at {kind.rate}"
    if path.suffix == ".wav" and sound.shape[1] != 1:
        yield "isn't mono"
    if (peak := np.abs(sound).max()) > HIGHEST_PEAK:
        yield f"peaks at {peak:.2f}"
    if abs(sound.mean()) > 0.002:
        yield "isn't centred on zero"
    if abs((measured := loudness(sound, kind)) - kind.loudness) > LOUDNESS_SLACK_DB:
        yield f"has a loudness of {measured:.1f}, not {kind.loudness}"
    yield from end_faults(sound, rate) if kind.fades_s else seam_faults(sound, rate)
    if kind.steady:
        yield from steadiness_faults(sound, rate)


def folder_faults(assets):
    found = sorted(path for suffix in ("wav", "ogg") for path in assets.rglob(f"*.{suffix}"))
    known = {assets / recording.path for recording in RECORDINGS}
    yield from (f"{path.name} has no recipe" for path in found if path not in known)
    if (size := sum(path.stat().st_size for path in found)) > MOST_BYTES:
        yield f"the files take {size} bytes, more than {MOST_BYTES}"
