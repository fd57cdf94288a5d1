"""Writes and reads WAV and Ogg Vorbis files."""
import io
import subprocess
import wave

import numpy as np

FULL_SCALE = 32767
VORBIS_QUALITY = "2"


def wav_bytes(sound, rate):
    data = io.BytesIO()
    with wave.open(data, "wb") as file:
        file.setparams((sound.shape[1], 2, rate, len(sound), "NONE", ""))
        file.writeframes(np.round(sound * FULL_SCALE).astype("<i2").tobytes())
    return data.getvalue()


def write(path, sound, rate):
    data = wav_bytes(sound, rate)
    if path.suffix == ".ogg":  # the stream's serial number would be random
        data = subprocess.run(["oggenc", "-Q", "-q", VORBIS_QUALITY, "--serial", "1", "-"], input=data, check=True, capture_output=True).stdout
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_bytes(data)


def read(path):
    """The sound and its rate."""
    if path.suffix == ".ogg":
        data = subprocess.run(["oggdec", "-Q", "-o", "-", path], check=True, capture_output=True).stdout
    else:
        data = path.read_bytes()
    with wave.open(io.BytesIO(data)) as file:
        samples = np.frombuffer(file.readframes(file.getnframes()), "<i2")
        return samples.reshape(-1, file.getnchannels()) / FULL_SCALE, file.getframerate()
