"""Goods, money, tools and buttons. What has a pitch is tuned to C major, like the music."""
import numpy as np

from blocks import (beats, between, buzz, count, curve, echoing, folded, hiss, layers, mix, peaked, resonance, scattered, tone,
                    unit, wander)
from materials import BAR, BELL, DISC, PAIL, PLANK, SHELL, air, bubble, bubbles, coin, grains, pop, puff, rubbing, struck

TRICKLE_S = 1.5


def item_pick(take):
    """The takes differ in colour, not in pitch: the game plays them as a scale."""
    return layers(pop((300, 340, 270)[take], 659, 0.024), 0.25 * struck(SHELL, (1050, 1320, 1180)[take], 0.006))


def item_drop(take):
    return layers(pop((620, 570, 680)[take], 294, 0.025), 0.3 * struck(PLANK, (200, 230, 180)[take], 0.014))


def stack_full(_):
    return mix((0, struck(BAR, 262, 0.035)), (0.13, struck(BAR, 220, 0.045)), (0.13, 0.4 * struck(PLANK, 147, 0.03)))


def coin_pick(take):
    return mix((0, 0.6 * coin(1568, 0.02)), ((0.04, 0.05, 0.033)[take], coin(2093, 0.032)))


def coin_shower(seconds, coins):
    starts = np.append(0, between(0, 1, coins) ** 1.5 * seconds)
    return mix(*((start, coin() * between(0.4, 1) * (1 - 0.7 * start / seconds)) for start in starts))


def coin_all(_):
    return coin_shower(0.82, 46)


def item_give(_):
    return mix((0, 0.1 * air(0.07, [1200, 2400], 900, [0, 1, 0])), (0.015, pop(400, 523, 0.022)))


def sale(_):
    return mix((0, 0.5 * struck(PLANK, 620, 0.008, 0.6)), (0.012, 0.25 * coin()), (0.035, struck(BELL, 2093, 0.055)))


def money(pitches):
    chimes = ((0.07 * i, struck(BELL, hz, 0.06)) for i, hz in enumerate(pitches))
    return mix(*chimes, (0, 0.4 * coin_shower(0.22, 6)))


def build_trickle(_):
    coins = scattered(beats(TRICKLE_S, 1 / 24, 0.7), lambda: between(0.5, 1) * coin())
    return folded(coins, count(TRICKLE_S))


def fox_steal(_):
    rustle = grains(0.34, 900, 1200, 6000) * curve(0.34, [0, 1, 0.3, 0.8, 0.3, 0])
    return mix((0, air(0.13, [600, 3200], 700, [0, 0.4, 1, 0])), (0.1, 2.5 * pop(500, 1100, 0.012)), (0.12, 0.55 * rustle))


def milk_pail(take):
    def squirt(pail_hz):
        jet = (hiss(0.33, 1200, 6000) + grains(0.33, 1500, 900, 5000)) * curve(0.33, {0: 0, 0.1: 1, 0.6: 0.7, 1: 0})
        jet = layers(jet, np.zeros(count(0.1)))
        ring = unit(sum(level * resonance(jet, pail_hz * ratio, 14) for ratio, level, _ in PAIL))
        return layers(0.3 * jet + 0.6 * ring, bubbles(between(0.04, 0.3, 16), 700, 2400))
    hz = (610, 690)[take]
    return mix((0, squirt(hz)), (0.44, 0.85 * squirt(hz * 1.02)))


def fish_splash(take):
    return mix((0, 0.8 * puff(0.05, 500, 6000, 0.006)), (0.02, 0.7 * bubble((280, 350)[take])),
               (0.03, 0.45 * bubbles(between(0, 1, 60) ** 2 * 0.4, 600, 3800)),
               ((0.2, 0.14)[take], 0.35 * puff(0.07, 900, 6000, 0.02)), (0.35, 0.25 * bubbles(between(0, 0.5, 10), 900, 2800)))


def grain_pour(_):
    seeds = grains(1.45, [300, 3500, 3500, 2000, 60], 1500, 7000)
    trough = unit(sum(resonance(grains(1.45, [300, 900, 300, 30], 300, 900), hz, 50) for hz in (310, 520, 800)))
    return (seeds + 0.45 * trough) * curve(1.45, {0: 0, 0.1: 1, 0.7: 0.9, 1: 0})


def scissors(take):
    def snip(hz):
        blades = air(0.08, [hz, 1.7 * hz], 1200, [0, 0.5, 1, 0.8, 0]) * (1 + 0.6 * wander(0.08, 300))
        return mix((0, 0.2 * blades), (0.07, struck(DISC, 0.7 * hz, 0.012, 0.7)))
    hz = (3000, 3400)[take]
    return mix((0, snip(hz)), (0.2, 0.85 * snip(hz * 0.94)))


def chop(take):
    return mix((0, 0.3 * puff(0.008, 1500, 6000)), (0.012, struck(PLANK, (240, 275, 215)[take], 0.03, 0.8)),
               (0.012, 0.12 * struck(DISC, 2500 + 200 * take, 0.04)), (0.012, 0.5 * puff(0.02, 200, 1500)))


def crate_thud(take):
    hz = (125, 142, 112)[take]
    return mix((0, struck(PLANK, hz, 0.045, 0.5)), (0, 0.5 * puff(0.025, 150, 1100)),
               (0.05 + 0.015 * take, 0.45 * struck(PLANK, 2.1 * hz, 0.025, 0.5)), (0.12, 0.12 * struck(PLANK, 4.3 * hz, 0.015)))


def creak(take):
    slips = ([35, 70, 110, 60], [120, 85, 50, 28], [45, 95, 60, 130, 70])[take]
    return rubbing(0.76, slips, np.array((330, 560, 870, 1350, 2100)) * (1, 0.85, 1.15)[take], 0.2)


def squeak(take):
    return rubbing(0.56, ([620, 900, 1020, 860], [1050, 820, 900, 640])[take], (950, 1800, 2700, 3500), 0.025)


def tap(take):
    return layers(struck(SHELL, (784, 830)[take], 0.013, 0.15), 0.5 * pop(520, 392, 0.012))


def card_open(_):
    return mix((0, 0.08 * air(0.14, [700, 2600], 900, [0, 1, 0])), (0, 0.6 * pop(392, 523, 0.018)), (0.065, pop(587, 784, 0.028)))


def toggle(first_hz, second_hz):
    return mix((0, 0.6 * struck(SHELL, first_hz, 0.007)), (0.032, struck(SHELL, second_hz, 0.011)))


def deny(_):
    def hum(seconds, hz):
        return tone(curve(seconds, [hz, hz, 0.95 * hz]), (1, 0.5, 0.55, 0.2, 0.2, 0.08)) * curve(seconds, {0: 0, 0.08: 1, 0.6: 0.7, 1: 0})
    return mix((0, hum(0.1, 247)), (0.12, hum(0.17, 196)))


def travel(_):
    swell = {0: 0, 0.5: 1, 0.75: 0.35, 1: 0}
    return air(0.49, [300, 700, 2000, 900], 450, swell) + 0.35 * air(0.49, [900, 2000, 4200, 2000], 1200, swell)


def gift_rattle(take):
    knocks = ((start, level * struck(PLANK, between(380, 720), 0.009, 0.6)) for start, level in ((0, 1), (0.022 + 0.005 * take, 0.6), (0.06, 0.8)))
    return mix(*knocks, (0.01, 0.15 * coin(decay_s=0.018)))


def lunch_whistle(_):
    def pipe(hz):
        pitch = hz * curve(1.25, {0: 0.86, 0.12: 1, 0.82: 1, 1: 0.88}) * (1 + 0.004 * wander(1.25, 30))
        return tone(pitch, (1, 0.15, 0.25, 0.04, 0.06)) + 0.25 * unit(resonance(hiss(1.25, 200, 5000), pitch, 50))
    steam = pipe(523) + pipe(659) + 0.8 * pipe(784) + 0.2 * hiss(1.25, 1500, 6000)
    return echoing(steam * curve(1.25, {0: 0, 0.08: 1, 0.82: 1, 1: 0}), 0.5, 0.3)


def horn(*blasts):
    """Two reeds a third apart, blown for each (start, seconds)."""
    def blast(seconds):
        reeds = sum(buzz(hz * curve(seconds, {0: 0.93, 0.15: 1, 0.85: 1, 1: 0.96}), 0.8) for hz in (349, 440))
        flare = sum(level * resonance(reeds, hz, 350) for hz, level in ((520, 1), (1250, -0.8), (2400, 0.4)))
        return peaked(flare) * curve(seconds, {0: 0, 0.08: 1, 0.82: 0.95, 1: 0})
    return echoing(mix(*((start, blast(seconds)) for start, seconds in blasts)), 0.25, 0.15)
