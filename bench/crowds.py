#!/usr/bin/env python3
"""Measures what hundreds of one thing cost: a level from a stranger may hold 1,000, five to a cell.

  bench/crowds.py build/release/cellarlight               # every kind that the editor offers
  bench/crowds.py build/release/cellarlight --close beetle cart

Shows the processor time until a level with 990 of them can be played, the time for each second of play, and the memory.
Starting a level and playing it for 4.5 s may take at most 3 s of processor time.
"""
import json
import os
import pathlib
import shutil
import subprocess
import sys
import tempfile
import uuid

ROOT = pathlib.Path(__file__).resolve().parent.parent
COUNT = 990
PLAY = 4.5  # seconds
WIDTH = 100
OPEN, STONE = 0, 2


def level(kind, in_one_cell):
    """A hall with a walled entrance, and the crowd side by side on its floor."""
    room = WIDTH - 10
    height = COUNT // in_one_cell // room + 9

    def block(x, y):
        is_wall = x in (0, WIDTH - 1) or y in (0, 1, height - 1) or (x == 5 and y < 5)
        return {"t": STONE if is_wall else OPEN, "v": (7 * x + 3 * y) % 10}

    def thing(name, x, y):
        return {"v": 1, "i": str(uuid.uuid4()), "ii": name, "c": [x, y]}

    things = [thing("entrance", 2, 2), thing("door", 4, 2)]
    for i in range(COUNT if kind else 0):
        cell = i // in_one_cell
        things.append(thing(kind, 7 + cell % room, 2 + cell // room))
    return {
        "st": {"mark": 0, "id": str(uuid.uuid4()), "size": [WIDTH, height], "name": "Crowd",
               "created": "2026-01-01T12:00:00Z", "counter": 0, "config": "cellar"},
        "w": {"t": [block(x, y) for y in range(height) for x in range(WIDTH)], "o": things},
    }


def play(program, folder, seconds):
    """Processor time in seconds and memory in MB."""
    script = folder / "play.txt"
    script.write_text(f"reach 2\nwait {seconds}\n")
    shutil.rmtree(folder / "saved", ignore_errors=True)
    environment = dict(os.environ, CELLARLIGHT_CONTENT=str(folder / "content"), XDG_DATA_HOME=str(folder / "saved"))
    game = subprocess.Popen([program, "--headless", "--level", "Crowd", "--input", script], env=environment,
                            stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
    _, status, used = os.wait4(game.pid, 0)
    if status:
        sys.exit(f"{program} cannot play this level")
    return used.ru_utime + used.ru_stime, used.ru_maxrss / 1024


def measure(program, folder, kind, in_one_cell):
    levels = folder / "content/levels/production"
    (levels / "01_crowd.level").write_text(json.dumps(level(kind, in_one_cell)))
    start, _ = play(program, folder, 0.1)
    whole, memory = play(program, folder, 0.1 + PLAY)
    print(f"{kind or 'nobody':16} {start:7.2f} s {(whole - start) / PLAY:7.2f} s {memory:7.0f} MB"
          f"{'   TOO SLOW' if whole > 3 else ''}", flush=True)


def main():
    program, *rest = sys.argv[1:] or sys.exit(__doc__)
    in_one_cell = 5 if "--close" in rest else 1
    kinds = [word for word in rest if word != "--close"]
    kinds = kinds or sorted(file.stem for file in (ROOT / "content/level_parts/objects").glob("*.json"))
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        for source in (pathlib.Path(program).resolve().parent / "content", ROOT / "content"):
            shutil.copytree(source, folder / "content", dirs_exist_ok=True)
        for shipped in (folder / "content/levels/production").glob("*.level"):
            shipped.unlink()
        print(f"{'':16} {'start':>9} {'1 s play':>9} {'memory':>10}")
        for kind in [None, *kinds]:
            if kind != "entrance":  # there can be only one
                measure(program, folder, kind, in_one_cell)


main()
