"""From a recipe's raw sound to what goes into the file: its length, soft ends, its loudness, no high peaks.

From here on a sound has a column for each channel.
"""
import numpy as np
from scipy import fft, ndimage, signal

CEILING = 0.7  # leaves room for the Vorbis coder and for the mixer's resampling
MOMENT_S = 0.15


def decibels(power):
    return 10 * np.log10(power + 1e-12)


def heard_power(sound, rate):
    """Sample by sample, with the K weighting of broadcast meters: less of the lows, 4 dB more of the highs."""
    hz = fft.rfftfreq(len(sound), 1 / rate)[:, None]
    ear = hz ** 2 / (hz ** 2 + 38 ** 2) * np.sqrt(1 + 1.51 * hz ** 4 / (hz ** 4 + 1680 ** 4))
    return np.square(fft.irfft(fft.rfft(sound, axis=0) * ear, len(sound), axis=0)).mean(axis=1)


def loudness(sound, kind):
    power = heard_power(sound, kind.rate)
    if kind.steady:
        return decibels(power.mean()) - 0.69
    return decibels(ndimage.uniform_filter1d(power, round(MOMENT_S * kind.rate), mode="constant").max()) - 0.69


def limited(sound, rate):
    """Turns the level down smoothly around each peak that is too high."""
    reach = round(0.003 * rate)
    allowed = CEILING / np.maximum(np.abs(sound).max(axis=1), CEILING)
    gain = ndimage.minimum_filter1d(allowed, 2 * reach + 1, mode="wrap")
    for _ in range(2):
        gain = ndimage.uniform_filter1d(gain, reach, mode="wrap")
    return sound * gain[:, None]


def fitted(sound, recording):
    length = recording.length
    if len(sound) > length and np.abs(sound[length:]).max() > 0.04 * np.abs(sound).max():
        raise ValueError(f"{recording.name} still sounds after its {recording.seconds} s")
    return np.pad(sound[:length], ((0, max(0, length - len(sound))), (0, 0)))


def centred(sound, kind):
    """Without what is too low to be heard. A loop's end leads into its start, here too."""
    lead = 0 if kind.fades_s else kind.rate
    low_cut = signal.butter(2, 25, "highpass", fs=kind.rate, output="sos")
    return signal.sosfilt(low_cut, np.pad(sound, ((lead, 0), (0, 0)), "wrap"), axis=0)[lead:]


def faded(sound, kind):
    if not kind.fades_s:
        return sound
    rise, fall = (seconds * kind.rate for seconds in kind.fades_s)
    at = np.arange(len(sound))
    return sound * (np.sin(np.pi / 2 * np.minimum(1, np.minimum(at / rise, at[::-1] / fall))) ** 2)[:, None]


def finished(raw, recording):
    kind = recording.kind
    sound = fitted(raw.reshape(len(raw), -1), recording)
    sound = faded(centred(sound, kind), kind)
    for _ in range(3):  # the limiter takes back some of the gain
        sound = limited(sound * 10 ** ((kind.loudness - loudness(sound, kind)) / 20), kind.rate)
    return sound
