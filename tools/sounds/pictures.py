"""A sheet of spectrograms for a family: pitch upwards by octaves, 80 dB deep, with the level below each."""
import numpy as np
from PIL import Image, ImageDraw
from scipy import signal

import files

SHEET_WIDTH, HEIGHT, LEVEL_HEIGHT, TITLE_HEIGHT = 1800, 170, 30, 14
LOW_HZ, HIGH_HZ = 60, 11000
SHADES = np.array(((0, 0, 8), (50, 15, 100), (180, 50, 110), (250, 150, 40), (255, 255, 210)))


def spectrogram(sound, rate, width):
    size = int(np.clip(2 ** round(np.log2(len(sound) / 50)), 256, 2048))
    padded = np.pad(sound, size // 2)
    frames = np.array([padded[at:at + size] for at in np.linspace(0, len(sound) - 1, width).astype(int)])
    spectra = np.abs(np.fft.rfft(frames * signal.get_window("hann", size), 4 * size))
    rows = np.round(np.geomspace(HIGH_HZ, LOW_HZ, HEIGHT) * 4 * size / rate).astype(int)
    depth = 1 + np.log10(spectra[:, rows].T / spectra.max() + 1e-9) / 4
    colours = [np.interp(depth, np.linspace(0, 1, len(SHADES)), channel) for channel in SHADES.T]
    return Image.fromarray(np.dstack(colours).astype(np.uint8))


def draw_sheet(recordings, assets, path):
    columns = 1 if len(recordings) == 1 else 3 if recordings[-1].kind.steady else 6
    width, height = SHEET_WIDTH // columns - 6, TITLE_HEIGHT + HEIGHT + LEVEL_HEIGHT
    sheet = Image.new("RGB", (SHEET_WIDTH, height * -(-len(recordings) // columns)), (30, 30, 30))
    pen = ImageDraw.Draw(sheet)
    for i, recording in enumerate(recordings):
        channels, rate = files.read(assets / recording.path)
        sound, left, top = channels.mean(axis=1), i % columns * (width + 6), i // columns * height
        pen.text((left, top + 2), f"{recording.name}  {len(sound) / rate:.2f} s")
        sheet.paste(spectrogram(sound, rate, width), (left, top + TITLE_HEIGHT))
        for x, stretch in enumerate(np.array_split(np.abs(sound), width), left):
            pen.line((x, top + height, x, top + height - LEVEL_HEIGHT * stretch.max()), (120, 200, 140))
    path.parent.mkdir(parents=True, exist_ok=True)
    sheet.save(path)
