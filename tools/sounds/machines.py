"""Trucks, and what goes on and on at one place of the farm."""
import numpy as np

from blocks import (beats, between, buzz, count, curve, folded, hiss, in_band, layers, mix, muffled, phase_of, resonance,
                    scattered, times, tone, unit, wander)
from materials import DISC, PLANK, SHELL, air, bubbles, grains, puff, rubbing, struck

LOOP_S = 10.2


def looped(*sounds):
    return folded(layers(*sounds), count(LOOP_S))


def engine(seconds, firings_per_s):
    """Four cylinders that don't fire quite alike, an exhaust pipe, and the knock of a diesel."""
    hz = curve(seconds, firings_per_s) * (1 + 0.02 * wander(seconds, 4))
    phase = phase_of(hz)
    firings = buzz(hz, 0.7) * (1 + 0.3 * np.sin(phase / 4) + 0.2 * np.sin(phase / 2))
    exhaust = unit(sum(level * resonance(firings, at, width) for at, width, level in ((105, 50, 0.7), (230, 90, 1), (480, 200, 1.1))))
    knock = unit(hiss(seconds, 700, 2800) * (1 + np.cos(phase)) ** 4)
    return muffled(exhaust + 0.28 * knock, 3500)


def truck(seconds, firings_per_s, tyres, swell):
    gravel = (hiss(seconds, 150, 900) + 0.4 * grains(seconds, 400, 700, 3500)) * curve(seconds, tyres)
    return (engine(seconds, firings_per_s) + 0.4 * gravel) * curve(seconds, swell)


def truck_arrive(_):
    return truck(2.2, [72, 68, 54, 36, 28], [1, 1, 0.6, 0], {0: 0, 0.45: 1, 0.8: 0.7, 1: 0})


def truck_leave(_):
    return truck(2.4, {0: 28, 0.38: 74, 0.5: 52, 1: 76}, [0, 0.8, 1, 1], {0: 0, 0.06: 0.7, 0.3: 1, 0.48: 0.6, 0.6: 0.6, 1: 0})


def air_brake(_):
    swell = {0: 0, 0.03: 1, 0.3: 0.7, 0.65: 0.18, 1: 0}
    return layers(air(0.78, [4200, 3600, 2600], 2200, swell) + 0.4 * air(0.78, [1900, 1500], 500, swell), struck(DISC, 900, 0.012))


def truck_idle(_):
    return engine(LOOP_S, 27)


def hooves():
    """A brisk walk: clip and clop, a little uneven."""
    def hoof(hz):
        return between(0.7, 1) * mix((0, 0.4 * struck(SHELL, 1.3 * hz, 0.006)), (0.014, struck(SHELL, hz * between(0.95, 1.05), 0.016, 0.4)),
                                     (0.01, 0.5 * puff(0.02, 90, 500)), (0.02, 0.08 * puff(0.04, 1500, 5000)))
    stride = ((0, 690), (0.19, 520), (0.425, 640), (0.62, 480))
    return mix(*((start + at + between(0, 0.012), hoof(hz)) for start in beats(LOOP_S, 0.85) for at, hz in stride))


def horse_steps(_):
    return looped(hooves())


def cart_roll(_):
    wheels = hiss(LOOP_S, 70, 420) * (1 + 0.4 * wander(LOOP_S, 9))
    boards = scattered(beats(LOOP_S, 0.11, 1), lambda: between(0.2, 1) * struck(PLANK, between(170, 420), 0.016))
    axle = scattered(beats(LOOP_S, 1.7, 0.1), lambda: rubbing(0.4, [90, 170, 120], (520, 940, 1500), 0.1))
    return looped(0.8 * hooves(), 0.06 * wheels, 0.2 * boards, 0.12 * axle, 0.02 * grains(LOOP_S, 250, 900, 4000))


def bees(_):
    def bee():
        passing = wander(LOOP_S, 0.9)
        pitch = between(195, 265) * (1 + 0.05 * passing + 0.012 * wander(LOOP_S, 9))
        beats_of_wings = pitch.mean() * LOOP_S
        wings = buzz(pitch * round(beats_of_wings) / beats_of_wings, 1.1) * (1 + 0.8 * passing)  # whole beats, so that it loops
        return np.roll(wings, int(between(0, len(wings))))  # or all would beat together where the loop begins
    return in_band(sum(bee() for _ in range(9)) + 0.6 * hiss(LOOP_S, 180, 500), 20, 3200)


def pond(_):
    lapping = hiss(LOOP_S, 250, 1400) * (1 + 0.7 * wander(LOOP_S, 1.6))
    return looped(0.04 * lapping, 0.35 * bubbles(between(0, LOOP_S, 1100), 600, 3000), 0.5 * bubbles(beats(LOOP_S, 0.35, 1), 280, 700))


def mill(_):
    turn = 1 + 0.3 * np.sin(2 * np.pi * times(LOOP_S) / 1.7)
    stones = (hiss(LOOP_S, 70, 330) + 0.35 * hiss(LOOP_S, 500, 1800) * (1 + 0.8 * wander(LOOP_S, 40))) * turn
    cogs = mix(*((start, (1, 0.55, 0.7, 0.55)[i % 4] * struck(PLANK, (190, 260, 230, 270)[i % 4], 0.022))
                 for i, start in enumerate(beats(LOOP_S, 0.2125, 0.05))))
    return looped(0.055 * stones, 0.7 * cogs, 0.015 * grains(LOOP_S, 600, 2000, 6000))


def press(_):
    def stroke():
        ratchet = scattered(beats(0.55, 0.09), lambda: struck(DISC, between(780, 820), 0.009, 0.6))
        return mix((0, 0.5 * ratchet), (0.5, 0.4 * rubbing(0.5, [45, 80, 50], (260, 470, 820), 0.15)),
                   (0.55, 0.08 * air(0.6, [900, 600], 700, [0, 1, 0.6, 0])), (0.7, 0.3 * bubbles(between(0, 0.5, 22), 400, 1500)),
                   (1.1, 0.8 * struck(PLANK, 115, 0.04)))
    return looped(scattered(beats(LOOP_S, 1.275), stroke), 0.04 * hiss(LOOP_S, 70, 300))


def loom(_):
    def pick():
        return mix((0, 0.5 * struck(PLANK, between(560, 600), 0.01)), (0.03, 0.1 * air(0.24, [1300, 2500, 1700], 900, [0, 1, 0])),
                   (0.26, 0.6 * struck(SHELL, between(860, 920), 0.009)), (0.4, struck(PLANK, between(170, 180), 0.028, 0.5)),
                   (0.52, 0.3 * struck(PLANK, 310, 0.018)))
    return looped(scattered(beats(LOOP_S, 0.68, 0.02), pick), 0.02 * hiss(LOOP_S, 100, 600))


def oven(_):
    fan = tone(98 * (1 + 0.003 * wander(LOOP_S, 2)), (1, 0.8, 0.45, 0.3, 0.1, 0.1))
    flames = hiss(LOOP_S, 80, 520) * (1 + 0.35 * wander(LOOP_S, 7))
    return looped(0.5 * fan, flames, 0.06 * hiss(LOOP_S, 900, 3000), 0.13 * grains(LOOP_S, 14, 900, 3500))


def grill(_):
    fat = hiss(LOOP_S, 2500, 8000) * (1 + 0.35 * wander(LOOP_S, 12))
    return looped(0.6 * fat, grains(LOOP_S, 1400, 2000, 8000, 0.0008), 0.35 * grains(LOOP_S, 30, 900, 4000), 0.3 * hiss(LOOP_S, 100, 500))
