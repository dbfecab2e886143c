#!/usr/bin/python3
"""Makes the sounds beside this file. Run it after a change and commit what it writes."""

import math
import os
import struct
import wave

RATE = 44100


def bell(frequency, start, length, loudness):
    """A struck tone: (start, samples), with overtones that fade sooner than the ground."""
    samples = []
    for i in range(int(length * RATE)):
        t = i / RATE
        tone = sum(part * math.sin(2 * math.pi * frequency * overtone * t) * math.exp(-t * fade)
                   for overtone, part, fade in ((1, 1.0, 9), (2, 0.35, 16), (3, 0.12, 26)))
        samples.append(loudness * tone * min(1, t / 0.004) * min(1, (length - t) / 0.03))
    return int(start * RATE), samples


def save(name, *tones):
    mixed = [0.0] * max(start + len(samples) for start, samples in tones)
    for start, samples in tones:
        for i, value in enumerate(samples):
            mixed[start + i] += value
    path = os.path.join(os.path.dirname(os.path.abspath(__file__)), name)
    with wave.open(path, "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        file.writeframes(b"".join(struct.pack("<h", round(max(-1, min(1, value)) * 32767)) for value in mixed))


save("msg.wav", bell(880, 0, 0.4, 0.4), bell(1318.5, 0.11, 0.5, 0.4))
