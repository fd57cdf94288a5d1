"""Turns note lists into sound, through FluidSynth and the Fluid sound font.

A note list is words like "C5:2 E5 r:1 C4+E4+G4:4 |": a pitch, a chord or a rest, and after the colon its length in
eighths, which holds until the next colon. A bar line is checked.
"""
import pathlib
import re
import struct
import subprocess
import tempfile
from collections import namedtuple

import numpy as np

SOUND_FONT = "/usr/share/sounds/sf2/FluidR3_GM.sf2"
BAND_RATE = 44100
TICKS = 240  # to an eighth
RING_OUT = 16  # eighths

# General MIDI programs, and the keys of its drum kit.
CELESTA, GLOCKENSPIEL, MUSIC_BOX, VIBRAPHONE, MARIMBA, XYLOPHONE = 8, 9, 10, 11, 12, 13
GUITAR, BASS, PIZZICATO, HARP, TIMPANI, STRINGS = 24, 32, 45, 46, 47, 48
TRUMPET, TROMBONE, MUTED_TRUMPET, HORN, BRASS, BASSOON, CLARINET, FLUTE, STEEL_DRUM = 56, 57, 59, 60, 61, 70, 71, 73, 114
DRUMS = None
DRUM_KEYS = {"kick": 36, "rim": 37, "snare": 38, "crash": 49, "tambourine": 54, "slap": 62, "conga": 63, "tumba": 64,
             "shaker": 70, "clave": 75, "block": 76, "triangle": 81, "sleigh": 83}

# The font's instruments aren't equally loud: measured one by one, and set so that a melody stands above its band.
TRIMS_DB = {GLOCKENSPIEL: 7, MUSIC_BOX: 3, VIBRAPHONE: 7, XYLOPHONE: 10, GUITAR: -3, BASS: -2, TIMPANI: 4, TRUMPET: 4, HORN: -3,
            BASSOON: 5, STEEL_DRUM: 6, DRUMS: 4}
VOLUME, PAN, REVERB = 7, 10, 91  # MIDI controllers

Note = namedtuple("Note", "instrument start length key velocity")  # start and length in eighths


def key_of(name):
    if name in DRUM_KEYS:
        return DRUM_KEYS[name]
    letter, sign, octave = re.fullmatch(r"([A-G])([#b]?)(\d)", name).groups()
    return 12 * (int(octave) + 1) + "C D EF G A B".index(letter) + {"#": 1, "b": -1, "": 0}[sign]


def notes_of(instrument, velocity, text, start=0, shift=0):
    notes, at, length = [], 0, 1
    for word in text.split():
        if word == "|":
            if at % 8:
                raise ValueError(f"a bar ends after {at} eighths in: {text}")
            continue
        names, _, new_length = word.partition(":")
        length = float(new_length or length)
        if names != "r":
            notes += [Note(instrument, start + at, length, key_of(name) + shift, velocity) for name in names.split("+")]
        at += length
    return notes


def midi_number(value):
    groups = [value & 127]
    while value := value >> 7:
        groups.insert(0, value & 127 | 128)
    return bytes(groups)


def midi_file(notes, bpm, pans):
    instruments = list(dict.fromkeys(note.instrument for note in notes if note.instrument is not DRUMS))
    channels = {**dict(zip(instruments, (c for c in range(16) if c != 9))), DRUMS: 9}
    events = [(0, b"\xff\x51\x03" + round(60e6 / bpm).to_bytes(3, "big"))]
    for instrument, channel in channels.items():
        controls = {VOLUME: round(70 * 10 ** (TRIMS_DB.get(instrument, 0) / 40)), PAN: 64 + pans.get(instrument, 0),
                    REVERB: 10 if instrument == BASS else 45}
        events.append((0, bytes((0xC0 | channel, instrument or 0))))
        events += [(0, bytes((0xB0 | channel, *control))) for control in controls.items()]
    for note in notes:
        channel = channels[note.instrument]
        events += [(round(note.start * TICKS), bytes((0x90 | channel, note.key, note.velocity))),
                   (round((note.start + 0.92 * note.length) * TICKS), bytes((0x80 | channel, note.key, 0)))]
    events.sort(key=lambda event: event[0])
    events.append((events[-1][0] + RING_OUT * TICKS, b"\xff\x2f\x00"))
    before = [0] + [tick for tick, _ in events]
    track = b"".join(midi_number(tick - last) + data for (tick, data), last in zip(events, before))
    return struct.pack(">4sIHHH4sI", b"MThd", 6, 0, 1, 2 * TICKS, b"MTrk", len(track)) + track


def played(notes, bpm, pans=None):
    """Two channels at BAND_RATE, ringing out past the last note."""
    if not pathlib.Path(SOUND_FONT).exists():  # FluidSynth would go on with some other font
        raise FileNotFoundError(SOUND_FONT)
    with tempfile.TemporaryDirectory() as folder:
        score, sound = pathlib.Path(folder, "score.mid"), pathlib.Path(folder, "sound.raw")
        score.write_bytes(midi_file(notes, bpm, pans or {}))
        subprocess.run(["fluidsynth", "-niq", "-C0", "-r", str(BAND_RATE), "-o", "synth.dynamic-sample-loading=1",
                        "-o", "synth.reverb.room-size=0.4", "-o", "synth.reverb.level=0.6", "-T", "raw", "-O", "float", "-E", "little",
                        "-F", sound, SOUND_FONT, score], check=True, capture_output=True)
        return np.fromfile(sound, "<f4").reshape(-1, 2).astype(float)
