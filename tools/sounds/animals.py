"""Voices: a buzzing source with a pitch line, heard through the resonances of a throat that opens and closes.

Here and in the other recipes, take counts the recordings of one sound from 0.
"""
import numpy as np

from blocks import (between, buzz, curve, echoing, far, hiss, layers, mix, muffled, peaked, phase_of, resonance, times, tone,
                    unit, wander)

HELD = {0: 0, 0.12: 0.9, 0.4: 1, 0.8: 0.75, 1: 0}
SWELLING = {0: 0, 0.08: 0.35, 0.4: 1, 0.72: 0.9, 1: 0}
BURST = {0: 0, 0.1: 1, 0.4: 0.75, 1: 0}


def call(seconds, pitch, formants, swell=HELD, size=1.0, rough=0.1, breath=0.1, tilt=0.9, tremble=(0, 0, 0)):
    """One breath of a voice. A formant is (shape of its pitch, width, level); a bigger size lowers the whole animal.

    rough unsettles the folds and lets every other beat differ; tremble is (hz, share of pitch, share of level).
    """
    tremble_hz, tremble_pitch, tremble_level = tremble
    shake = np.sin(phase_of(tremble_hz * (1 + 0.2 * wander(seconds, 5))))
    unsteady = 0.015 * wander(seconds, 14) + 0.1 * rough * wander(seconds, 180)
    hz = curve(seconds, pitch) / size * (1 + unsteady + tremble_pitch * shake)
    phase = phase_of(hz)
    folds = buzz(hz, tilt) * (1 + rough * np.sin(phase / 2) + (0.1 + 0.7 * rough) * wander(seconds, 90))
    source = folds + breath * hiss(seconds, 300, 5000, 1) * (1 + 0.7 * np.cos(phase))
    # Neighbouring resonances ring in opposite phase; added with like signs they would cancel between the peaks.
    voice = sum((-1) ** i * level * resonance(source, curve(seconds, shape) / size ** 0.5, width)
                for i, (shape, width, level) in enumerate(formants))
    return peaked(muffled(voice, 6000) * curve(seconds, swell) * (1 + tremble_level * shake))


def breathing(seconds, formants, swell=HELD):
    noise = hiss(seconds, 200, 5000)
    return unit(sum(resonance(noise, hz, hz / 5) for hz in formants)) * curve(seconds, swell) / 3


def cluck(size):
    throat = (([520, 820, 560], 160, 1), ([1150, 1500, 1200], 220, 0.9), (2700, 400, 0.45))
    return call(between(0.07, 0.095), [300, 430, 370, 260], throat, BURST, size * between(0.95, 1.05), rough=0.4, breath=0.25)


def squawk(seconds, size):
    throat = (([700, 1150, 1100, 850], 220, 1), ([1400, 1900, 1800, 1500], 280, 1.2), (3200, 450, 0.8))
    return call(seconds, {0: 400, 0.12: 690, 0.5: 740, 0.85: 660, 1: 480}, throat, HELD, size, rough=0.35, breath=0.2, tilt=0.6)


def hen(take):
    size = (1.0, 0.92, 1.08)[take]
    clucks = ((0, 0.19, 0.37, 0.6), (0, 0.16, 0.42, 0.58, 0.76, 1.0), (0, 0.24, 0.5))[take]
    last = ((0.71, squawk(0.38, size)), (0.27, 0.5 * cluck(size)), (0.61, squawk(0.47, size)))[take]
    return mix(*((start, between(0.55, 0.8) * cluck(size)) for start in clucks), last)


def broody_hen(take):
    size = (1.15, 1.25, 1.08)[take]
    throat = (([550, 800, 750, 600], 150, 1), ([1200, 1450, 1250], 220, 0.8), (2600, 400, 0.35))
    pitch = ([330, 390, 420, 440, 350], [420, 440, 380, 340], [320, 350, 450, 380])[take]
    drawl = call(0.7, pitch, throat, SWELLING, size, rough=0.4, tremble=(27, 0.03, 0.6))
    drawl_at, clucks = ((0, (0.85, 1.08, 1.28)), (0.45, (0, 0.22, 1.28)), (0.22, (0, 1.03, 1.26)))[take]
    return mix((drawl_at, drawl), *((start, 0.7 * cluck(size * 1.1)) for start in clucks))


def moo(seconds, pitch, size):
    """Begins through the nose; the mouth opens, and closes again."""
    throat = (({0: 220, 0.2: 270, 0.42: 560, 0.75: 520, 1: 280}, 110, 1), ({0: 650, 0.2: 700, 0.45: 950, 1: 680}, 140, 0.9),
              ([1500, 1650, 1500], 220, 0.3), (2400, 300, 0.15))
    return call(seconds, pitch, throat, SWELLING, size, rough=0.18, breath=0.08)


def cow(take):
    pitch = ({0: 85, 0.25: 105, 0.4: 142, 0.75: 136, 1: 88}, [92, 112, 120, 114, 80], {0: 95, 0.3: 120, 0.42: 172, 0.7: 165, 1: 100})
    return moo((1.7, 1.6, 1.72)[take], pitch[take], 1.0)


def calf(take):
    return moo(1.12, ([100, 128, 140, 132, 104], [112, 150, 146, 128, 108])[take], 0.55)


def sheep(take):
    throat = (({0: 350, 0.07: 780, 0.8: 740, 1: 550}, 150, 1), ({0: 1100, 0.1: 1750, 1: 1600}, 200, 1.3), (2700, 300, 0.9), (3800, 400, 0.4))
    return call(0.93, {0: 200, 0.12: 265, 0.7: 250, 1: 205}, throat, HELD, (1.0, 1.25, 0.8)[take], rough=0.25, breath=0.15,
                tilt=0.7, tremble=((9, 7.5, 11)[take], 0.055, 0.55))


def bark(size, seconds=0.17):
    throat = (([400, 850, 700, 400], 200, 1), ([950, 1500, 1250, 900], 260, 1), (2500, 450, 0.45))
    return call(seconds, {0: 260, 0.22: 500, 0.55: 430, 1: 230}, throat, BURST, size, rough=0.6, breath=0.6)


def dog(take):
    size, starts = ((1.0, (0, 0.33)), (1.12, (0, 0.23, 0.49)), (0.9, (0, 0.45)))[take]
    return echoing(mix(*((start, bark(size * between(0.96, 1.04))) for start in starts)), 0.3, 0.2)


def soft_woof(_):
    return echoing(muffled(layers(bark(1.9, 0.26), 0.25 * breathing(0.36, (450, 1000), SWELLING)), 1300), 0.3, 0.2)


def panting(_):
    outs = ((0.29 * i, between(0.8, 1) * breathing(0.14, (850, 1450, 2700), BURST)) for i in range(6))
    ins = ((0.29 * i + 0.16, 0.4 * breathing(0.1, (1100, 1900, 3100))) for i in range(5))
    return mix(*outs, *ins)


def cat(take):
    throat = (({0: 450, 0.15: 700, 0.45: 1350, 0.8: 900, 1: 600}, 260, 1), ({0: 2600, 0.2: 2800, 0.5: 2000, 1: 1150}, 320, 1.3),
              ([4000, 3700, 3200], 500, 0.5))
    pitch = ([520, 720, 760, 660, 470], [600, 860, 800, 640, 540], [460, 560, 660, 700, 600])[take]
    return call(0.66, pitch, throat, SWELLING, rough=0.04, breath=0.04)


def grunt(seconds, pitch):
    snout = (([380, 560, 420], 120, 1), ([900, 1250, 1900], 200, 1.1), (2500, 350, 0.5))
    return call(seconds, pitch, snout, HELD, rough=0.7, breath=0.3, tilt=0.55, tremble=(34, 0.04, 0.35))


def pig(take):
    grunts = (((0, 0.24, [95, 150, 210, 130]), (0.36, 0.28, [90, 160, 230, 120])),
              ((0, 0.14, [80, 110, 75]), (0.21, 0.14, [85, 120, 80]), (0.43, 0.22, [95, 180, 110])),
              ((0, 0.38, [100, 170, 290, 240, 120]), (0.48, 0.17, [85, 110, 70])))[take]
    return mix(*((start, grunt(seconds, pitch)) for start, seconds, pitch in grunts))


def snort(seconds, flaps_hz):
    flaps = (1 + np.sin(phase_of(flaps_hz * curve(seconds, [1.15, 0.8]) * (1 + 0.2 * wander(seconds, 30))))) ** 2 / 3
    return peaked(breathing(seconds, (380, 900, 1700)) * (0.15 + flaps))


def pig_snort(_):
    return mix((0, snort(0.16, 55)), (0.22, 0.8 * snort(0.12, 60)), (0.39, snort(0.27, 45)), (0.42, 0.5 * grunt(0.22, [70, 90, 60])))


def whinny(seconds, size):
    """A horse has two voices at once: a squeal that falls away, and a low chuckle that takes over."""
    throat = (([900, 1100, 750, 600], 260, 1), ([2100, 2200, 1700, 1400], 340, 1.1), (3200, 500, 0.5))
    squeal = call(0.3 * seconds, [650, 1150, 1280, 1200], throat[1:], HELD, size, rough=0.15, breath=0.15, tremble=(13, 0.03, 0.1))
    fall = call(0.75 * seconds, [1220, 1050, 780, 540, 400], throat, {0: 0, 0.06: 1, 0.5: 0.7, 1: 0}, size, rough=0.25,
                breath=0.2, tremble=(11, 0.13, 0.6))
    chuckle = call(0.7 * seconds, [400, 330, 220, 140], throat, SWELLING, size, rough=0.5, breath=0.4, tremble=(9, 0.08, 0.9))
    return mix((0, 0.7 * squeal), (0.2 * seconds, fall), (0.3 * seconds, 0.5 * chuckle))


def horse(take):
    return mix((0, whinny(1.25, (1.0, 1.14)[take])), (1.16, 0.25 * snort(0.3, 32)))


def far_horse(_):
    return far(whinny(1.2, 1.06), 2000)


def hoot(seconds, hz, quaver):
    pitch = hz * curve(seconds, [0.88, 1.02, 1, 0.98, 0.88]) * (1 + 0.006 * wander(seconds, 20))
    level = curve(seconds, HELD) * (1 + quaver * np.sin(2 * np.pi * 13 * times(seconds)))
    return (tone(pitch, (1, 0.1, 0.04)) + 0.06 * hiss(seconds, hz, 3 * hz)) * level


def owl(hz, hoots):
    return far(mix(*((start, hoot(seconds, hz, 0.3 * (seconds > 0.5))) for start, seconds in hoots)))


def crow(take):
    throat = (([950, 1300, 1100], 250, 1), ([1550, 1850, 1600], 280, 1), (2900, 500, 0.3))
    starts, seconds = (((0, 0.42, 0.86), 0.27), ((0, 0.68), 0.42))[take]
    return far(mix(*((start, call(seconds, [330, 440, 420, 310], throat, HELD, between(0.97, 1.05), rough=0.8, breath=0.4,
                                  tilt=0.4, tremble=(68, 0.03, 0.5))) for start in starts)), 3000)


def rooster(take):
    throat = (([900, 1200, 1150, 900], 260, 0.8), ([1600, 1950, 1900, 1500], 300, 1.3), (2900, 450, 0.9))
    syllables = ((0, 0.15, [420, 570, 540], 0.7), (0.2, 0.12, [520, 640, 590], 0.75), (0.36, 0.26, [560, 730, 740, 660], 0.9),
                 (0.66, (1.08, 0.98)[take], {0: 590, 0.1: 760, 0.6: 730, 0.85: 640, 1: 430}, 1))
    return echoing(mix(*((start, level * call(seconds, pitch, throat, HELD, (1.0, 1.12)[take], rough=0.25, breath=0.15, tilt=0.5))
                         for start, seconds, pitch, level in syllables)), 0.6, 0.25)
