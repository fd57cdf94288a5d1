"""What every sound is built from. A sound is an array of samples; times are in seconds, pitches in hertz."""
import numpy as np
from scipy import fft, interpolate, signal

RATE = 22050
TOP_HZ = 0.46 * RATE  # nothing is made above it, so that nothing folds back

dice = np.random.RandomState()  # seeded for each file, from its name
between = dice.uniform


def count(seconds):
    return int(round(seconds * RATE))


def times(seconds):
    return np.arange(count(seconds)) / RATE


def rms(sound):
    return np.sqrt(np.mean(np.square(sound)))


def unit(sound):
    return sound / rms(sound)


def peaked(sound):
    return sound / np.abs(sound).max()


def spread(low, high):
    """A random pitch or size, each octave as likely as the next."""
    return low * (high / low) ** between()


def curve(seconds, shape):
    """A smooth line: a number, a list of evenly spaced values, or {share of the time: value}."""
    if np.isscalar(shape):
        return np.full(count(seconds), float(shape))
    if not isinstance(shape, dict):
        shape = dict(zip(np.linspace(0, 1, len(shape)), shape))
    return interpolate.PchipInterpolator(list(shape), list(shape.values()))(np.linspace(0, 1, count(seconds)))


def dying(seconds, decay_s, attack_s=0.001):
    t = times(seconds)
    return (1 - np.exp(-t / attack_s)) * np.exp(-t / decay_s) * np.minimum(1, 5 * (1 - t / seconds))


def phase_of(pitch):
    return 2 * np.pi * np.cumsum(pitch) / RATE


def tone(pitch, partials=(1,)):
    phase = phase_of(pitch)
    return sum(level * (k * pitch < TOP_HZ) * np.sin(k * phase) for k, level in enumerate(partials, 1))


def buzz(pitch, tilt=1.0):
    """Every harmonic of a pitch line, the k-th at k ** -tilt: vocal folds, a reed, a wing."""
    phase = phase_of(pitch)
    harmonics = range(1, min(120, int(TOP_HZ / pitch.min())) + 1)
    return unit(sum(k ** -tilt * np.clip((TOP_HZ - k * pitch) / 500, 0, 1) * np.sin(k * phase) for k in harmonics))


def in_band(sound, low, high, order=2):
    """Filters as if the end ran into the start, so that a loop stays one."""
    hz = np.maximum(fft.rfftfreq(len(sound), 1 / RATE), 1e-3)
    gain = 1 / np.sqrt((1 + (low / hz) ** (2 * order)) * (1 + (hz / high) ** (2 * order)))
    return fft.irfft(fft.rfft(sound) * gain, len(sound))


def hiss(seconds, low, high, order=2):
    """Noise in a band; it loops."""
    return unit(in_band(dice.standard_normal(count(seconds)), low, high, order))


def wander(seconds, hz):
    """A random line around 0, mostly within -1 and 1, that turns about hz times a second; it loops."""
    return np.tanh(0.7 * hiss(seconds, hz / 6, hz, 4))


def muffled(sound, hz):
    return signal.sosfilt(signal.butter(2, hz, fs=RATE, output="sos"), sound)


def resonance(sound, hz, width, step=32):
    """The sound through one resonance, whose pitch may be a line."""
    if np.isscalar(hz):
        return signal.lfilter(*signal.iirpeak(hz, hz / width, RATE), sound)
    gain = 1 / (1 + np.tan(np.pi * width / RATE))
    out, state = np.empty_like(sound), np.zeros(2)
    for at in range(0, len(sound), step):
        poles = [1, -2 * gain * np.cos(2 * np.pi * hz[at] / RATE), 2 * gain - 1]
        out[at:at + step], state = signal.lfilter([1 - gain, 0, gain - 1], poles, sound[at:at + step], zi=state)
    return out


def mix(*entries):
    """Sounds laid together, each as (start, sound)."""
    out = np.zeros(max(count(start) + len(sound) for start, sound in entries))
    for start, sound in entries:
        out[count(start):count(start) + len(sound)] += sound
    return out


def layers(*sounds):
    return mix(*((0, sound) for sound in sounds))


def scattered(starts, make):
    return mix(*((start, make()) for start in starts))


def beats(seconds, gap_s, slack=0.0):
    """Moments gap_s apart, each late by up to slack gaps."""
    starts = np.arange(0, seconds - 1e-6, gap_s)
    return starts + between(0, slack * gap_s, len(starts))


def folded(sound, length):
    """A loop of so many samples: what rings on past its end is heard at its start."""
    rest = [(0, -len(sound) % length)] + [(0, 0)] * (sound.ndim - 1)
    return np.pad(sound, rest).reshape(-1, length, *sound.shape[1:]).sum(axis=0)


def echoing(sound, decay_s, wet):
    """The sound with the answer of its surroundings, which falls by 60 dB in decay_s."""
    answer = hiss(decay_s, 150, 3500, 1) * dying(decay_s, decay_s / 6.9, 0.02)
    return layers(sound, wet * signal.fftconvolve(sound, answer / np.linalg.norm(answer)))


def far(sound, hz=2500):
    return echoing(muffled(sound, hz), 0.8, 0.45)
