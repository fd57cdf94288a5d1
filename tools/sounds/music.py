"""The farm's tune: a calypso in C major, eight sections of eight bars."""
from band import (BAND_RATE, BASS, CLARINET, DRUMS, FLUTE, GLOCKENSPIEL, GUITAR, MARIMBA, STEEL_DRUM, VIBRAPHONE, Note, key_of,
                  notes_of, played)
from blocks import between, dice, folded

BPM = 112
BAR = 8  # eighths
SECTION = 8 * BAR

OPENING = "E5:1 G5:2 E5:1 C5:2 D5:1 E5 | F5:1 A5:2 F5:1 C5:3 r:1 | D5:1 G5:2 D5:1 B4:2 C5:1 D5 | "

# A strain: its chords, one a bar, and its melody.
QUESTION = ("C F G C Am Dm G G7", OPENING + "E5:3 C5:1 G4:2 r | A4:1 C5:2 E5:1 A5:2 G5:1 E5 | F5:3 E5:1 D5:2 F5:1 A5 | "
            "G5:2 r:1 G5 F5 E5 D5 C5 | D5:4 r:2 G4:1 B4 |")
ANSWER = ("C F G Am F C G7 C", OPENING + "E5:3 A5:1 E5:2 r | F5:1 A5:2 C6:1 A5:2 G5:1 F5 | E5:1 G5:2 E5:1 C5:2 E5:1 G5 | "
          "F5:1 D5:2 B4:1 G4:2 B4:1 D5 | C5:4 r |")
CHORUS = ("F G Em Am Dm G C G7", "A5:3 A5:1 G5:2 F5 | G5:3 D5 r:2 | G5:3 G5:1 A5:2 B5 | C6:3 A5 r:2 | F5:3 A5:1 D6:2 C6 | "
          "B5:3 A5:1 G5:2 F5 | E5:2 G5:1 C6:3 B5:1 A5 | G5:4 r |")
BRIDGE = ("Am Em F C Dm Am D7 G7", "C5:1 B4 A4:2 E5:3 r:1 | B4:1 A4 G4:2 E5:3 r:1 | A4:1 C5 F5:2 E5:1 D5 C5:2 | E5:3 G4 r:2 | "
          "D5:1 E5 F5:2 A5:3 r:1 | C5:1 D5 E5:2 A5:3 r:1 | F#5:2 A5:1 F#5:2 D5:1 E5 F#5 | G5:2 r:1 F5:2 D5:1 B4 G4 |")

# chord: the bass's root and fifth, the guitar's grip
CHORDS = {
    "C":  ("C2 G2", "G3 C4 E4 G4"),
    "Dm": ("D2 A2", "A3 D4 F4 A4"),
    "D7": ("D2 A2", "A3 C4 D4 F#4"),
    "Em": ("E2 B2", "G3 B3 E4 G4"),
    "F":  ("F2 C3", "A3 C4 F4 A4"),
    "G":  ("G2 D2", "G3 B3 D4 G4"),
    "G7": ("G2 D2", "G3 B3 D4 F4"),
    "Am": ("A2 E2", "A3 C4 E4 A4"),
}
STRUMS = ((0, 1.6, 58), (2, 0.7, 70), (3, 1.6, 60), (5, 0.7, 58), (6, 0.7, 70), (7, 0.7, 52))  # eighth, length, velocity

# One bar of drums: (velocity, notes) for each hand.
LIGHT = ((58, "shaker:2 shaker shaker shaker"), (42, "r:1 shaker:2 shaker shaker shaker"), (66, "kick:4 kick"), (52, "r:3 rim rim"))
FULL = LIGHT + ((62, "r:2 slap:1 conga:2 slap:1 tumba tumba"), (40, "r:2 tambourine:4 tambourine"))
FILL = LIGHT[:3] + ((70, "r:2 slap:1 conga conga:.5 conga slap:1 tumba:.5 tumba tumba:1"),)

# strain, drums, who picks out the chords, then (instrument, velocity, semitones) for each who plays the melody
FORM = (
    (QUESTION, LIGHT, None,       (MARIMBA, 108, 0)),
    (ANSWER,   FULL,  None,       (MARIMBA, 108, 0), (GLOCKENSPIEL, 58, 0)),
    (CHORUS,   FULL,  MARIMBA,    (FLUTE, 84, 0)),
    (ANSWER,   FULL,  None,       (STEEL_DRUM, 92, 0)),
    (BRIDGE,   LIGHT, VIBRAPHONE, (CLARINET, 82, 0)),
    (QUESTION, FULL,  MARIMBA,    (STEEL_DRUM, 92, 0)),
    (CHORUS,   FULL,  MARIMBA,    (FLUTE, 80, 0), (STEEL_DRUM, 72, -12)),
    (ANSWER,   FULL,  VIBRAPHONE, (MARIMBA, 100, 0), (FLUTE, 70, 0)),
)
PANS = {GUITAR: -26, MARIMBA: 14, VIBRAPHONE: 30, GLOCKENSPIEL: 24, FLUTE: -8, STEEL_DRUM: 6}
MUSIC_S = len(FORM) * SECTION * 30 / BPM


def strummed(grip, start):
    """Down on the beat, up between."""
    keys = [key_of(name) for name in grip]
    return [Note(GUITAR, start + at + 0.03 * string, length, key, velocity)
            for at, length, velocity in STRUMS for string, key in enumerate(keys[::-1] if at % 2 else keys)]


def accompaniment(chord, drums, picker, start):
    (root, fifth), grip = (names.split() for names in CHORDS[chord])
    notes = notes_of(BASS, 96, f"{root}:3 {fifth} {root}:2", start) + strummed(grip, start)
    if picker:
        notes += notes_of(picker, 62, "r:1 {1} {2} {3}:2 {2}:1 {1} {2}".format(*grip), start)
    return notes + [note for velocity, hand in drums for note in notes_of(DRUMS, velocity, hand, start)]


def by_hand(note):
    return note._replace(start=note.start + between(0, 0.025), velocity=note.velocity + dice.randint(-5, 6))


def tune(_):
    notes = []
    for section, ((chords, melody), drums, picker, *leads) in enumerate(FORM):
        start = section * SECTION
        for instrument, velocity, shift in leads:
            notes += notes_of(instrument, velocity, melody, start, shift)
        for bar, chord in enumerate(chords.split()):
            notes += accompaniment(chord, FILL if bar == 7 else drums, picker, start + bar * BAR)
    return folded(played([by_hand(note) for note in notes], BPM, PANS), round(MUSIC_S * BAND_RATE))
