"""Weather and wild life: thunder, and the beds. A bed's layers all loop, so it has no seam."""
import numpy as np

from blocks import (beats, between, count, curve, dice, dying, echoing, folded, hiss, layers, mix, phase_of, scattered, spread,
                    times, tone, unit, wander)
from materials import bubbles, grains, puff

BED_S = 63


def rumble(seconds, high, swell):
    rolls = np.exp(0.9 * wander(seconds, 3) + 0.5 * wander(seconds, 18))
    dull = curve(seconds, [1, 0.35, 0.1, 0])  # what comes late has come far, and has lost its highs
    return unit((hiss(seconds, 45, 190) + 0.9 * dull * hiss(seconds, 150, high)) * rolls) * curve(seconds, swell)


def near_thunder(take):
    cracks = ((start, 7 * (1 - start) * puff(between(0.02, 0.07), 200, 4000)) for start in np.append(0, between(0, 0.45, 9)))
    swell = ({0: 0, 0.03: 1, 0.25: 0.8, 0.6: 0.35, 1: 0}, {0: 0, 0.04: 1, 0.2: 0.5, 0.38: 0.85, 0.7: 0.25, 1: 0})[take]
    return layers(echoing(mix(*cracks), 1.5, 0.6), 1.5 * rumble(4, 1100, swell))


def far_thunder(take):
    return rumble(4, 420, ({0: 0, 0.18: 1, 0.5: 0.6, 1: 0}, {0: 0, 0.1: 0.6, 0.25: 0.45, 0.42: 1, 0.7: 0.35, 1: 0})[take])


def bed(*parts):
    """Each part is (level, sound); the level is that of the whole sound, pauses and all."""
    return sum(level * unit(folded(sound, count(BED_S))) for level, sound in parts)


def wind(low, high, gusty):
    """A gust is brighter as well as louder."""
    gust = wander(BED_S, 0.35)
    return hiss(BED_S, low, high / 2) * np.exp(gusty * gust) + 0.45 * hiss(BED_S, high / 2, high) * np.exp(2 * gusty * gust)


def howl(low, high):
    """Wind around an edge: narrow noise, carried up and down by a tone."""
    pitch = low * (high / low) ** (0.5 + 0.5 * wander(BED_S, 0.3))
    pitch *= round(pitch.mean() * BED_S) / (pitch.mean() * BED_S)  # whole turns, for the seam
    return np.sin(phase_of(pitch)) * hiss(BED_S, 1, 22) * (pitch / high) ** 2


def leaves(per_s):
    rustle = grains(BED_S, per_s, 1500, 6500, 0.003)
    return (rustle + 0.7 * hiss(BED_S, 1500, 5000)) * np.exp(0.8 * wander(BED_S, 0.5))


def chirp(seconds, pitch, trill=0.0):
    hz = curve(seconds, pitch) * (1 + trill * np.sin(2 * np.pi * 55 * times(seconds)))
    return tone(hz, (1, 0.07)) * curve(seconds, [0, 1, 0.8, 0])


def in_turn(notes, gap_s):
    return np.concatenate([np.pad(note, (0, count(gap_s * between(0.8, 1.2)))) for note in notes])


def warbler():
    return in_turn([chirp(between(0.07, 0.22), between(1700, 3300, 3), dice.choice((0, 0, 0.06))) for _ in range(dice.randint(4, 9))], 0.04)


def finch():
    hz, notes = between(4300, 5000), dice.randint(8, 14)
    run = [chirp(0.045, [hz * (1 - 0.025 * i), hz * (0.75 - 0.02 * i)]) * min(1, 0.3 + 0.15 * i) for i in range(notes)]
    return in_turn(run + [chirp(0.17, [2600, 4300, 2400], 0.03)], 0.03)


def tit():
    hz = between(3900, 4400)
    return in_turn([chirp(0.09, [hz, 1.04 * hz]), chirp(0.13, [0.78 * hz, 0.74 * hz])] * dice.randint(2, 5), 0.06)


def sparrow():
    return in_turn([chirp(0.08, np.array([3000, 4300, 3100]) * between(0.93, 1.07), 0.05) for _ in range(dice.randint(1, 4))], 0.2)


def dove():
    return in_turn([chirp(seconds, [460, 530, 480]) * 0.6 for seconds in (0.2, 0.42, 0.16) * 2], 0.12)


def birds(*singers):
    """Each singer is (song, seconds between two of them), and is now nearer, now further away."""
    songs = (scattered(beats(BED_S, gap_s, 0.8), lambda: spread(0.35, 1) * song()) for song, gap_s in singers)
    return echoing(layers(*songs), 0.9, 0.4)


def cricket(hz, gap_s, pulses):
    pulse = tone(curve(0.02, [1.02 * hz, 0.98 * hz])) * curve(0.02, [0, 1, 0])
    song = mix(*((0.03 * i, pulse) for i in range(pulses)))
    chirps = folded(scattered(beats(BED_S, BED_S / round(BED_S / gap_s), 0.12), lambda: song), count(BED_S))
    return chirps * (1 + 0.6 * wander(BED_S, 0.25))


def grasshoppers():
    def rasp():
        seconds = between(1.2, 2.6)
        strokes = (1 + np.sin(2 * np.pi * between(11, 17) * times(seconds))) ** 2
        return hiss(seconds, 4800, 7000, 4) * strokes * curve(seconds, [0, 0.7, 1, 0]) * between(0.4, 1)
    return scattered(beats(BED_S, 1.5, 1), rasp)


def frogs():
    def croak():
        hz = between(520, 800)
        pulse = tone(curve(0.02, hz), (1, 0.6, 0.5)) * dying(0.02, 0.005)
        return mix(*((start + 0.021 * i, pulse * np.sin(np.pi * (i + 1) / 9)) for start in (0, 0.27) for i in range(8))) * between(0.4, 1)
    return echoing(scattered(beats(BED_S, 3, 1), croak), 0.8, 0.6)


def spring_day(_):
    return bed((0.4, wind(120, 1100, 0.3)), (0.1, leaves(500)), (0.7, birds((warbler, 3.5), (finch, 6.3), (tit, 7), (sparrow, 4.5))))


def summer_day(_):
    return bed((0.4, wind(120, 900, 0.25)), (0.2, grasshoppers()), (0.4, birds((sparrow, 3), (warbler, 9), (dove, 15.75))))


def autumn_day(_):
    return bed((1, wind(100, 1400, 0.4)), (0.5, leaves(350)), (0.25, birds((tit, 12.6), (sparrow, 9))))


def winter_day(_):
    return bed((1, wind(90, 1000, 0.4)), (0.45, howl(380, 720)), (0.08, birds((tit, 21))))


def night(_):
    crickets = layers(cricket(4300, 0.52, 4), 0.6 * cricket(3850, 0.71, 3), 0.4 * cricket(4750, 0.39, 3), 0.4 * cricket(2700, 0.9, 7))
    return bed((0.55, wind(90, 600, 0.2)), (0.5, echoing(crickets, 0.7, 0.5)), (0.2, frogs()))


def winter_night(_):
    return bed((1, wind(70, 560, 0.35)), (0.5, howl(240, 460)), (0.1, howl(520, 800)))


def rain(_):
    sheet = hiss(BED_S, 500, 5000, 1) * (1 + 0.15 * wander(BED_S, 0.4))
    return bed((0.55, sheet), (0.7, grains(BED_S, 700, 900, 6500)), (0.25, grains(BED_S, 25, 400, 2200, 0.004)),
               (0.18, bubbles(between(0, BED_S, 900), 900, 3400)), (0.35, hiss(BED_S, 90, 400)))


def snow(_):
    return bed((1, wind(150, 1700, 0.25)), (0.08, grains(BED_S, 120, 3000, 8000, 0.001)), (0.12, howl(600, 950)))


def storm(_):
    return bed((1, wind(60, 1500, 0.5)), (0.4, howl(300, 760)), (0.2, howl(700, 1400)), (0.2, leaves(1200)))
