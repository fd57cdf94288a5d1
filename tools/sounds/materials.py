"""How things sound: bodies that ring when struck, grains, bubbles, air, and what rubs."""
import numpy as np

from blocks import (RATE, TOP_HZ, between, count, curve, dice, dying, folded, hiss, layers, peaked, phase_of,
                    resonance, scattered, spread, times, tone, unit, wander)

# The modes of a body: pitch over the lowest, level, decay over the lowest's.
PLANK = ((1, 1, 1), (1.58, 0.7, 0.8), (2.31, 0.6, 0.6), (3.42, 0.45, 0.45), (4.9, 0.3, 0.3), (7.1, 0.2, 0.2))
BAR = ((1, 1, 1), (3.98, 0.3, 0.3), (9.2, 0.08, 0.12))
SHELL = ((1, 1, 1), (1.47, 0.5, 0.7), (2.2, 0.35, 0.5), (3.6, 0.15, 0.3))
DISC = ((1, 1, 1), (1.012, 0.4, 0.9), (1.73, 0.6, 0.8), (2.33, 0.55, 0.6), (3.91, 0.3, 0.4))
BELL = ((1, 1, 1), (1.004, 0.4, 1), (2.01, 0.35, 0.6), (2.76, 0.45, 0.5), (4.07, 0.2, 0.3))
PAIL = ((1, 1, 1), (1.41, 0.8, 0.9), (2.13, 0.8, 0.8), (2.9, 0.7, 0.7), (3.87, 0.6, 0.6), (5.2, 0.5, 0.5))


def struck(body, hz, decay_s, knock=0.2):
    """No two blows land alike. knock is the noise of the blow itself."""
    seconds = 6 * decay_s
    t = times(seconds)
    ring = sum(level * between(0.75, 1.25) * np.sin(2 * np.pi * hz * ratio * t) * dying(seconds, decay_s * lasts, 0.0004)
               for ratio, level, lasts in body if hz * ratio < TOP_HZ)
    return layers(peaked(ring), knock * puff(0.003, hz, min(8 * hz, TOP_HZ), 0.0003))


def puff(decay_s, low, high, attack_s=0.002):
    seconds = 6 * decay_s
    return peaked(hiss(seconds, low, high) * dying(seconds, decay_s, attack_s))


def pop(from_hz, to_hz, decay_s):
    seconds = 6 * decay_s
    pitch = to_hz + (from_hz - to_hz) * np.exp(-times(seconds) / decay_s)
    return peaked(tone(pitch, (1, 0.2, 0.06)) * dying(seconds, decay_s, 0.002))


def coin(hz=None, decay_s=0.03):
    return struck(DISC, hz or spread(2100, 4000), decay_s, 0.25)


def bubble(hz):
    """A small bubble is high and short, and rises in pitch as it nears the surface."""
    decay_s = 1 / (0.043 * hz + 0.0014 * hz ** 1.5)
    seconds = 6 * decay_s
    return tone(hz * (1 + 0.1 * times(seconds) / decay_s)) * dying(seconds, decay_s, 0.0005)


def bubbles(starts, low, high):
    return scattered(starts, lambda: bubble(spread(low, high)) * spread(0.15, 1))


def grains(seconds, per_s, low, high, decay_s=0.0015):
    """Many small hits, few of them loud; it loops. per_s is a curve's shape."""
    kinds = [puff(decay_s, hz / 1.3, hz * 1.3, 0.0002) for hz in np.geomspace(low, high, 200)]
    sound = np.zeros(count(seconds) + len(kinds[0]))
    for at in np.flatnonzero(between(size=count(seconds)) < curve(seconds, per_s) / RATE):
        sound[at:at + len(kinds[0])] += between(-1, 1) ** 3 * kinds[dice.randint(len(kinds))]
    return unit(folded(sound, count(seconds)))


def air(seconds, hz, width, swell):
    """Air through a narrow place; hz and swell are curves' shapes."""
    return unit(resonance(hiss(seconds, 100, 6000), curve(seconds, hz), width)) * curve(seconds, swell)


def rubbing(seconds, slips_per_s, resonances, unsteady):
    """Sticking and slipping: slow slips creak, quick ones squeak."""
    turns = phase_of(curve(seconds, slips_per_s) * (1 + unsteady * wander(seconds, 25))) / (2 * np.pi)
    slips = -np.diff(np.tanh(6 * np.sin(2 * np.pi * turns)), prepend=0).clip(0) * (1 + 0.6 * wander(seconds, 60))
    slips = unit(slips) + 0.1 * dice.standard_normal(count(seconds))
    return peaked(sum(resonance(slips, hz, hz / 22) for hz in resonances)) * curve(seconds, {0: 0, 0.15: 0.8, 0.6: 1, 1: 0})
