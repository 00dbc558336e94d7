#!/usr/bin/env python3
"""Makes the game's sounds from notes, and the list that the game reads them by.

    make_sounds.py                  writes assets/myresources/audio/ (needs lame: apt-get install lame)
    make_sounds.py --wav FOLDER     writes WAV files there, to look at and to compare

All are struck on one instrument of glazed tiles, tuned to five notes that sound well in any order: a good event
goes up, a bad one goes down, a touch is one dry tick. Every sound is brought to the loudness of its kind and measured.
"""
import math
import pathlib
import random
import subprocess
import sys
import tempfile
import wave
from array import array
from xml.sax.saxutils import escape

RATE = 44100
AUDIO = pathlib.Path(__file__).resolve().parent.parent / "assets" / "myresources" / "audio"

# Partials of each voice: multiple of the pitch, strength, seconds until it has fallen to a third.
VOICES = {
    "tile": [(1, 1, 0.11), (2.76, 0.34, 0.05), (5.4, 0.16, 0.022)],
    "tick": [(1, 1, 0.014), (2.76, 0.6, 0.009), (5.4, 0.35, 0.005)],
    "wood": [(1, 1, 0.035), (1.62, 0.5, 0.02), (3.1, 0.2, 0.01)],
    "coin": [(1, 1, 0.16), (2.41, 0.5, 0.11), (4.07, 0.22, 0.06)],
    "bowl": [(1, 1, 0.38), (2.0, 0.28, 0.24), (2.76, 0.2, 0.12), (5.4, 0.06, 0.04)],
    "reed": [(1, 1, 0.2), (2, 0.5, 0.18), (3, 0.42, 0.16), (4, 0.2, 0.12), (5, 0.16, 0.1)],
}
SEMITONES = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}


def hertz(note):
    """"C5" or "Bb3"."""
    flat = len(note) - 2
    return 440 * 2 ** ((SEMITONES[note[0]] - flat - 9) / 12 + int(note[-1]) - 4)


def run(notes, voice, step, start=0.0, strength=1.0, growth=1.0):
    """Notes one after the other, each stronger or weaker than the last by `growth`."""
    return [(start + i * step, note, voice, strength * growth ** i) for i, note in enumerate(notes.split())]


def rattle(seed, count, seconds, voice="tick", notes="E6 G6 A6 C7 D7", start=0.0, strength=0.7):
    """Many tiles at once, close together first."""
    chance = random.Random(seed)
    return [(start + seconds * (i / count) ** 1.3 + chance.uniform(0, 0.025), chance.choice(notes.split()), voice,
             strength * chance.uniform(0.5, 1)) for i in range(count)]


def slide(first, last, seconds, start=0.0, strength=1.0):
    return [(start, (hertz(first), hertz(last), seconds), "slide", strength)]


def air(first, last, seconds, start=0.0, strength=0.3):
    """A breath whose colour moves from one frequency to another."""
    return [(start, (first, last, seconds), "air", strength)]


TOUCH, EVENT, REWARD = -22, -18, -15  # dB of the loudest tenth of a second, at the volume that the game plays it with

# Key, whose switch counts, kind, volume in the game, level of the music meanwhile, what it is, notes.
GAME, EFFECT = True, False
SOUNDS = [
    ("coin_explosion", EFFECT, REWARD, 0.6, None, "Coins burst out of the daily bonus",
     slide("C4", "C5", 0.12, strength=0.5) + rattle(3, 22, 0.9, "coin", "C6 E6 G6 A6 C7 E7", 0.05)),
    ("magic_coin_collect", EFFECT, REWARD, 0.7, None, "The coins of the daily bonus land",
     run("G5 A5 C6 D6 E6 G6 A6 C7", "coin", 0.06, growth=1.04) + air(2000, 7000, 0.5, strength=0.06)),
    ("ZoomIn", GAME, EVENT, 0.7, None, "The table is enlarged",
     air(400, 2600, 0.28) + run("E5 A5", "tile", 0.1, 0.06, 0.5)),
    ("ZoomOut", GAME, EVENT, 0.7, None, "The table returns to its size",
     air(2600, 400, 0.28) + run("A5 E5", "tile", 0.1, 0.06, 0.5)),
    ("OtherTurn", GAME, TOUCH, 0.55, None, "Another player's turn", run("A4 G4", "tile", 0.11, growth=0.8)),
    ("Click2", GAME, TOUCH, None, None, "A button", run("A6", "tick", 0) + run("A5", "wood", 0, strength=0.5)),
    ("Click", GAME, TOUCH, None, None, "A button of the game",
     run("E6", "tick", 0) + run("E5", "wood", 0, strength=0.6)),
    ("ReshuffleTilesBack", GAME, EVENT, None, None, "New tiles fall into the rack",
     rattle(7, 14, 0.42) + run("G4 C5", "wood", 0.07, 0.44, 0.8)),
    ("AddingRobot", EFFECT, EVENT, None, None, "A robot joins",
     slide("C5", "G5", 0.07) + slide("G5", "D5", 0.07, 0.1) + slide("D5", "C6", 0.1, 0.2)),
    ("MeldEffectGood", EFFECT, EVENT, None, None, "A good set", run("C5 E5 G5", "bowl", 0.075, growth=1.1)),
    ("MeldEffectBest", EFFECT, REWARD, None, None, "A splendid set",
     run("C5 E5 G5 C6", "bowl", 0.075, growth=1.1) + rattle(5, 9, 0.5, "coin", "E6 G6 C7", 0.3, 0.3)),
    ("TileToRack", GAME, TOUCH, None, None, "A tile comes back to the rack",
     run("A5", "tick", 0) + run("C5", "wood", 0, 0.006) + run("G4", "wood", 0, 0.05, 0.3)),
    ("StartingGame", EFFECT, REWARD, 0.7, 0.3, "The game begins",
     run("G4 C5 E5 G5", "bowl", 0.11) + run("C5 E5 G5 C6", "bowl", 0, 0.5, 0.6)),
    ("reshuffle", EFFECT, EVENT, None, None, "All tiles of the rack are changed",
     rattle(11, 26, 0.8) + air(700, 2400, 0.8, strength=0.1)),
    ("WonGame", EFFECT, REWARD, None, None, "The player wins",
     run("C5 E5 G5", "bowl", 0.12) + run("A5 G5 C6", "bowl", 0.16, 0.42) + run("C5 E5 G5 C6 E6", "bowl", 0, 0.94, 0.7)
     + rattle(13, 16, 0.9, "coin", "C6 E6 G6 C7 E7", 0.96, 0.25)),
    ("LostGame", EFFECT, EVENT, None, None, "The player loses",
     run("A4 G4 E4", "bowl", 0.2, growth=0.9) + run("C4 G4", "bowl", 0, 0.66, 0.7)),
    ("sort1", EFFECT, EVENT, None, None, "The rack is sorted by number",
     run("C5 D5 E5 G5 A5", "tile", 0.045) + run("C7 C7 C7 C7 C7", "tick", 0.045, strength=0.5)),
    ("sort2", EFFECT, EVENT, None, None, "The rack is sorted by colour",
     run("C5 E5 D5 G5 E5 A5", "tile", 0.045) + run("C7 C7 C7 C7 C7 C7", "tick", 0.045, strength=0.5)),
    ("WinnerCreditsAnimation", EFFECT, REWARD, None, None, "Coins fly to the winner",
     rattle(17, 18, 1.1, "coin", "G5 A5 C6 D6 E6 G6", 0, 0.6) + run("C6 G6", "bowl", 0.09, 1.15)),
    ("OutOfCredits", EFFECT, EVENT, None, None, "Not enough coins",
     run("E5 C5", "coin", 0.13) + run("A4", "bowl", 0, 0.27, 0.9)),
    ("LockRoom", EFFECT, EVENT, None, None, "The room is still locked",
     run("C5 C5", "wood", 0.1) + run("E6 E6", "tick", 0.1, strength=0.7)),
    ("bubble", EFFECT, EVENT, None, None, "Somebody says something", slide("D5", "D6", 0.075)),
    ("CreditsUp", EFFECT, REWARD, None, None, "The balance rises", run("E6 G6 C7", "coin", 0.07, growth=1.1)),
    ("alert", GAME, EVENT, None, None, "These tiles make no set",
     run("Bb4 A4", "tile", 0.12) + run("E4", "wood", 0, 0.12, 0.8)),
    ("TileDown", GAME, TOUCH, None, None, "A tile lies on the table",
     run("D6", "tick", 0) + run("D5", "wood", 0, 0.004)),
    ("ClockTick", GAME, TOUCH, None, None, "A second of the last ones", run("G6", "tick", 0) + run("G5", "wood", 0)),
    ("TimeoutAlert", GAME, EVENT, None, None, "The turn is nearly over",
     run("G5 G5", "tile", 0.13) + run("G6 G6", "tick", 0.13, strength=0.6)),
    ("ErrorAlert", EFFECT, EVENT, None, None, "The tiles go back to where they were",
     run("E4 Eb4", "reed", 0.14) + run("A3 Ab3", "reed", 0.14, strength=0.6)),
    ("SelfTurn", GAME, EVENT, 0.4, None, "The player's own turn",
     run("G4 C5", "tile", 0.1) + run("E5", "bowl", 0, 0.2)),
    ("Buzzer", GAME, EVENT, None, None, "The player's time is over",
     run("A3 A3 A3 A3", "reed", 0.07) + run("Bb3 Bb3 Bb3 Bb3", "reed", 0.07, strength=0.8)),
]


def strike(samples, at, note, voice, strength):
    start = int(at * RATE)
    pitch = hertz(note)
    for multiple, level, fall in VOICES[voice]:
        step = 2 * math.pi * pitch * multiple / RATE
        if step > 2.5:  # too near to what a file can hold
            continue
        decay = math.exp(-1 / (fall * RATE))
        height = strength * level
        for i in range(min(int(fall * 7 * RATE), len(samples) - start)):
            samples[start + i] += height * math.sin(step * i) * min(i / 40, 1)
            height *= decay


def glide(samples, at, way, strength):
    first, last, seconds = way
    start, count = int(at * RATE), int(seconds * RATE * 1.6)
    phase = 0.0
    for i in range(min(count, len(samples) - start)):
        part = min(i / (seconds * RATE), 1)
        phase += 2 * math.pi * first * (last / first) ** part / RATE
        samples[start + i] += strength * (math.sin(phase) + 0.2 * math.sin(2 * phase)) * bow(i / count)


def breathe(samples, at, way, strength):
    """Noise through a filter that lets one moving band pass."""
    first, last, seconds = way
    start, count = int(at * RATE), int(seconds * RATE)
    chance = random.Random(1)
    low = band = 0.0
    for i in range(min(count, len(samples) - start)):
        tune = 2 * math.sin(math.pi * first * (last / first) ** (i / count) / RATE)
        low += tune * band
        band += tune * (chance.uniform(-1, 1) - low - 0.5 * band)
        samples[start + i] += strength * band * bow(i / count)


def bow(part):
    """In quickly, out slowly."""
    return math.sin(math.pi * part ** 0.6) ** 2


def render(notes):
    length = max(at + (7 * max(p[2] for p in VOICES[voice]) if voice in VOICES else 1.6 * note[2])
                 for at, note, voice, _ in notes)
    samples = [0.0] * int((length + 0.12) * RATE)
    for at, note, voice, strength in notes:
        if voice == "slide":
            glide(samples, at, note, strength)
        elif voice == "air":
            breathe(samples, at, note, strength)
        else:
            strike(samples, at, note, voice, strength)
    for late, level in ((0.0113, 0.16), (0.0237, 0.11), (0.0411, 0.07)):  # the table and the walls around it
        back = int(late * RATE)
        for i in range(len(samples) - 1, back, -1):
            samples[i] += level * samples[i - back]
    return samples


def filtered(samples, b, a):
    x1 = x2 = y1 = y2 = 0.0
    result = []
    for x in samples:
        y = b[0] * x + b[1] * x1 + b[2] * x2 - a[0] * y1 - a[1] * y2
        x2, x1, y2, y1 = x1, x, y1, y
        result.append(y)
    return result


def loudness(samples):
    """dB of the loudest tenth of a second, as ears weigh it (the K curve of broadcasting)."""
    heard = filtered(samples, (1.5308, -2.6510, 1.1690), (-1.6636, 0.7125))
    heard = filtered(heard, (1, -2, 1), (-1.98917, 0.98920))
    window = RATE // 10
    heard += [0.0] * window
    loudest = now = sum(x * x for x in heard[:window])
    for i in range(window, len(heard)):
        now += heard[i] ** 2 - heard[i - window] ** 2
        loudest = max(loudest, now)
    return 10 * math.log10(loudest / window + 1e-12)


def finish(samples, wanted):
    """At the wanted loudness, without a peak that would clip, and without silence at the end."""
    peak = max(map(abs, samples))
    gain = min(10 ** ((wanted - loudness(samples)) / 20), 0.8 / peak)
    samples = [x * gain for x in samples]
    last = max(i for i, x in enumerate(samples) if abs(x) > 0.002)
    samples = samples[:last + 1]
    fade = min(400, len(samples))
    for i in range(fade):
        samples[-1 - i] *= i / fade
    return samples


def write_wav(samples, path):
    with wave.open(str(path), "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        file.writeframes(array("h", (round(32767 * x) for x in samples)).tobytes())


def write_list():
    lines = ['<?xml version="1.0" encoding="UTF-8"?>', "<!-- Made by scripts/make_sounds.py. -->", "<Sounds>"]
    for key, is_game, _, volume, music, description, _ in SOUNDS:
        lines += ["    <Sound>", f"        <FileName>{key}</FileName>",
                  f"        <IsGameSound>{str(is_game).lower()}</IsGameSound>"]
        lines += [f"        <Volume>{volume}</Volume>"] if volume else []
        lines += [f"        <BgMusicVolume>{music}</BgMusicVolume>"] if music else []
        lines += [f"        <Desc>{escape(description)}</Desc>", "    </Sound>"]
    (AUDIO / "Sounds.xml").write_text("\n".join(lines + ["</Sounds>", ""]), encoding="utf-8")


def main():
    wav_folder = pathlib.Path(sys.argv[2]) if sys.argv[1:2] == ["--wav"] and len(sys.argv) == 3 else None
    if len(sys.argv) > 1 and not wav_folder:
        sys.exit(__doc__)
    (wav_folder or AUDIO / "sounds").mkdir(parents=True, exist_ok=True)
    print(f"{'':24}seconds    dB  peak")
    for key, _, kind, volume, _, _, notes in SOUNDS:
        quieter = 20 * math.log10(volume or 1)
        samples = finish(render(notes), kind - quieter)
        print(f"{key:24}{len(samples) / RATE:7.2f}{loudness(samples) + quieter:6.1f}{max(map(abs, samples)):6.2f}")
        if wav_folder:
            write_wav(samples, wav_folder / f"{key}.wav")
            continue
        with tempfile.NamedTemporaryFile(suffix=".wav") as file:
            write_wav(samples, file.name)
            try:
                subprocess.run(["lame", "--quiet", "-V", "4", "-m", "m", file.name, AUDIO / "sounds" / f"{key}.mp3"],
                               check=True)
            except FileNotFoundError:
                sys.exit("lame is missing, which writes MP3 files: apt-get install lame")
    if not wav_folder:
        write_list()


if __name__ == "__main__":
    main()
