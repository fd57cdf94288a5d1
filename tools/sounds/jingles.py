"""The jingles' notes, all in or near the music's C major. A higher rank gets a bigger band."""
import numpy as np
from scipy import signal

from band import (BAND_RATE, BASS, BASSOON, BRASS, CELESTA, CLARINET, DRUMS, FLUTE, GLOCKENSPIEL, GUITAR, HARP, HORN, MARIMBA,
                  MUSIC_BOX, MUTED_TRUMPET, PIZZICATO, STEEL_DRUM, STRINGS, TIMPANI, TROMBONE, TRUMPET, VIBRAPHONE, XYLOPHONE,
                  notes_of, played)
from blocks import RATE, count, curve

# name: seconds, beats a minute, then (instrument, velocity, notes) for each player
JINGLES = {
    "upgrade_done": (1, 190,
        (MARIMBA, 110, "C5:.5 E5 G5 C6:2"), (GLOCKENSPIEL, 75, "r:1.5 C6:2"), (PIZZICATO, 85, "C4:1.5 G4+E4:2")),
    "jingle_tut": (1, 180,
        (VIBRAPHONE, 105, "G5:1 C6:2"), (MARIMBA, 90, "E5:1 E5+G5:2")),
    "build_done": (1.5, 180,
        (DRUMS, 85, "block:1 block tambourine+kick"), (MARIMBA, 105, "G4:1 C5 E5:.5 G5 C6+E5:3"),
        (BRASS, 75, "r:3 C4+G4+E5:2.5"), (BASS, 100, "r:3 C2:3")),
    "jingle_small": (1, 190,
        (STEEL_DRUM, 105, "E5:.67 G5 C6:2"), (GUITAR, 85, "r:1.34 C4+E4+G4:2")),
    "jingle_mission": (1.5, 180,
        (STEEL_DRUM, 105, "C5:.5 E5 G5:1 A5:.5 B5 C6:3"), (MARIMBA, 90, "E4+G4:2 F4+G4:1 E4+G4+C5:3"),
        (BASS, 100, "C3:2 G2:1 C2:3"), (DRUMS, 65, "r:3 tambourine")),
    "gift_arrive": (1.2, 180,
        (CELESTA, 105, "G5:.5 C6 E6 D6 G6:2"), (HARP, 85, "C4:.5 G4 C5 G5 E5:2")),
    "rush_start": (1.5, 200,
        (XYLOPHONE, 100, "G5:.5 G5 A5 A5 B5 B5 C6 D6 E6:2"), (BRASS, 85, "G3+D4:1 r G3+F4 r C4+G4+C5:2.5"),
        (DRUMS, 70, "snare:.5 snare snare snare snare snare snare snare kick+tambourine")),
    "vip_announce": (1.5, 170,
        (TRUMPET, 105, "G4:.67 G4:.33 G4:.5 C5 E5:1 G5:2.7"), (HORN, 90, "E4:1.5 G4 C4+E4+C5:2.7"), (TIMPANI, 85, "r:3 C3:2")),
    "welcome_back": (2, 150,
        (FLUTE, 95, "G5:1 E5:.5 G5 A5:1 B5 C6:3"), (GUITAR, 90, "C3+E4+G4:2 F3+C4+A4:1 G3+D4+B4 C3+E4+G4+C5:3"),
        (GLOCKENSPIEL, 60, "r:4 C6:3")),
    "season_spring": (2, 150,
        (FLUTE, 95, "E5:.5 G5 C6 D6 E6:.25 G6 E6 G6 E6:1 C6:3"), (HARP, 90, "C4:.5 E4 G4 C5 F4 A4 C5 F5 C4+G4+E5:3")),
    "season_summer": (2, 150,
        (STEEL_DRUM, 105, "G5:1 E5:.5 G5:1 A5:.5 G5:1 E5+C6:3"), (BASS, 100, "C2:1.5 F2 G2:1 C2:3"),
        (DRUMS, 70, "conga:1 shaker:.5 tumba:1 slap:.5 conga:1 tambourine")),
    "season_autumn": (2, 140,
        (CLARINET, 90, "E5:1 D5:.5 C5 B4:1 G4:.5 A4:3"), (GUITAR, 95, "A2:.5 E3 A3 C4 E3 B3 G4 A2+E3+C4+E4:3")),
    "season_winter": (2, 150,
        (CELESTA, 105, "E6:1 B5 C6 G5 E5+A5+E6:3"), (STRINGS, 55, "A4+E5:6"), (DRUMS, 60, "sleigh:1 sleigh sleigh sleigh sleigh")),
    "jingle_star": (2, 160,
        (GLOCKENSPIEL, 85, "C5:.5 E5 G5 C6 D6:1 G5 E6:3"), (BRASS, 80, "C4+E4+G4:2 D4+G4+B4 E4+G4+C5:3.5"),
        (BASS, 100, "C2:2 G2 C2:3"), (DRUMS, 65, "r:4 triangle+tambourine+kick")),
    "land_open": (2, 160,
        (HARP, 95, "C4:.25 D4 E4 G4 A4 C5 D5 E5 G5 A5 C6:2"), (HORN, 105, "r:1 G3+C4 C4+F4:1.5 D4+G4:.5 E4+G4+C5:3.5"),
        (STRINGS, 80, "r:2 F4+A4+C5:2 G4+C5+E5:3.5"), (TIMPANI, 95, "r:3.5 G2:.5 C3:2"), (DRUMS, 55, "r:4 crash")),
    "jingle_big": (3, 160,
        (TRUMPET, 105, "G4:.67 C5 E5 G5:1.5 E5:.5 F5:1 A5 G5 B5 C6:4"),
        (BRASS, 80, "r:2 C4+E4+G4 C4+F4+A4 D4+G4+B4 E4+G4+C5:4"), (BASS, 105, "r:2 C2 F2 G2 C2:4"),
        (GLOCKENSPIEL, 70, "r:8 C5:.5 E5 G5 C6:2"), (DRUMS, 65, "r:2 kick+snare kick snare:.5 snare snare snare crash+kick")),
    "jingle_victory": (4, 150,
        (TRUMPET, 108, "C5:1 E5:.5 G5:1.5 E5:1 F5 A5:.5 C6:1.5 A5:1 G5 A5 B5 D6 C6:4.5"),
        (BRASS, 82, "C4+E4+G4:1.5 C4+E4+G4:2.5 C4+F4+A4:1.5 C4+F4+A4:2.5 D4+G4+B4:2 F4+G4+B4 E4+G4+C5:4.5"),
        (STRINGS, 75, "E5+G5:4 F5+A5 D5+B5 E5+C6:4.5"), (BASS, 105, "C2:3 G2:1 F2:3 A2:1 G2:2 B2 C2:4"),
        (TIMPANI, 90, "C3:4 F2 G2:1 G2 G2:.5 G2 G2 G2 C3:3"), (GLOCKENSPIEL, 72, "r:12 C5:.5 E5 G5 C6 E6:2"),
        (DRUMS, 62, "crash+kick:2 snare kick snare kick snare:.5 snare snare snare crash+kick")),
    "golden_egg_spawn": (1, 180,
        (GLOCKENSPIEL, 85, "C6:.33 E6 G6 A6 G6 C7:2"), (CELESTA, 85, "G5:.33 C6 E6 G6 E6 G6:2")),
    "dusk": (2, 120,
        (MUSIC_BOX, 90, "G5:1 E5 D5 C5:3"), (HARP, 75, "F3:.5 C4 A4:1 G3+B3 C3+G3+E4:3"), (STRINGS, 45, "A3+F4:3 G3+E4:2.5")),
    "alert_soft": (1, 160,
        (VIBRAPHONE, 100, "A5:1 F5:2"), (MARIMBA, 85, "D5:1 D5:2")),
    "alert_loss": (1, 170,
        (CLARINET, 95, "Eb5:1 D5 B4:2"), (MARIMBA, 100, "C4+G4:1 B3+F4 G3+D4:2")),
    "stall_losing": (1, 170,
        (MUTED_TRUMPET, 100, "G4:1 F#4 F4:2.2"), (TROMBONE, 80, "Eb3:1 D3 Db3:2.2")),
    "fox": (1, 190,
        (PIZZICATO, 110, "A3:.75 C4 D#4 E4 A4:1"), (BASSOON, 90, "A2:.4 r:1.1 D#3:.4 r:1.1 A2:.7")),
}


def jingle(name):
    """What still rings in the last quarter is damped, as a player's hand would."""
    seconds, bpm, *players = JINGLES[name]
    stereo = played([note for player in players for note in notes_of(*player)], bpm)
    sound = signal.resample_poly(stereo.mean(axis=1), RATE, BAND_RATE)
    onset = np.argmax(np.abs(sound) > 0.003 * np.abs(sound).max())
    return sound[onset:onset + count(seconds)] * curve(seconds, {0: 1, 0.72: 1, 1: 0})
