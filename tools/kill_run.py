#!/usr/bin/python3
"""Kills the game again and again while the bot plays one farm, every other time in the middle of a save.

    tools/kill_run.py                       100 kills of the release (./play builds it)
    tools/kill_run.py --kills 10 --seed 7

After each kill the game starts on a copy of what is left, and must load the last whole save or the one that was being
written. Also fails on an error line, and when the game goes too long without saving. The player's own farms aren't touched.
"""

import argparse
import json
import os
import random
import re
import shutil
import socket
import subprocess
import sys
import tempfile
import time
from collections import Counter
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
SAVE = "godot/app_userdata/Kestova/save.json"
ERROR = re.compile(r"^(?:USER |SCRIPT |USER SCRIPT )?ERROR:.*|^handle_crash:.*", re.MULTILINE)
FPS = 10
LONGEST_UNSAVED_S = 30  # it saves every 20 seconds of play, and the bot pauses now and then
LOADING_S = 5  # at most


class Game:
    """One run of the game, which makes a frame only when told to."""

    def __init__(self, options, home, switches):
        self.save, self.log = home / SAVE, home / "log.txt"
        self.turns, theirs = socket.socketpair()
        command = [options.program, "--path", ROOT / "project", "--headless", "--strict", "--seed", random.randrange(1, 10**9),
                   "--fixed-fps", FPS, "--turns", theirs.fileno(), "--", "--play",
                   "--wolves=9999", *switches]  # wolves take animals, and with each a level
        with theirs, open(self.log, "w") as log:
            self.process = subprocess.Popen(map(str, command), env=os.environ | {"XDG_DATA_HOME": str(home)},
                                            stdout=log, stderr=log, pass_fds=[theirs.fileno()])
        self.end_frame()

    def begin_frame(self):
        self.turns.send(b".")

    def end_frame(self):
        if not self.turns.recv(1):
            sys.exit(f"The game ended by itself: see {self.log}.")

    def is_seen_saving(self):
        """Watches the frame that has begun until it writes a save, or ends."""
        while os.path.exists(f"{self.save}.turn/free"):
            try:
                self.turns.recv(1, socket.MSG_PEEK | socket.MSG_DONTWAIT)
                return False
            except BlockingIOError:
                pass
        return True

    def stamp(self):
        return self.save.stat().st_mtime_ns if self.save.exists() else 0

    def farm(self):
        profile = json.loads(self.save.read_text())
        return profile["farms"][profile["active"]]["farm"]

    def play_until_saved(self):
        """Returns the farm, and the seconds that it took."""
        before = self.stamp()
        for frame in range(100 * FPS):
            self.begin_frame()
            self.end_frame()
            if self.stamp() != before:
                return self.farm(), frame / FPS
        sys.exit(f"The game never saves: see {self.log}.")

    def kill(self):
        self.process.kill()
        self.process.wait()
        self.turns.close()
        return ERROR.findall(self.log.read_text(errors="replace"))


def play_and_kill(game, last_saved, aims_at_a_save):
    """Returns the last farm that was saved whole, and what went wrong."""
    stamp, unsaved, faults = game.stamp(), -LOADING_S * FPS, []  # the farm has to load first
    frames = random.randrange(60 * FPS)
    while True:
        game.begin_frame()
        frames -= 1
        if frames < 0 and (not aims_at_a_save or faults or game.is_seen_saving()):
            break
        game.end_frame()
        unsaved += 1
        if game.stamp() != stamp:
            stamp, unsaved, last_saved = game.stamp(), 0, game.farm()
        if unsaved == LONGEST_UNSAVED_S * FPS:
            faults.append(f"No save for {LONGEST_UNSAVED_S} seconds.")
    until = time.perf_counter() + random.choice([0, 0.0001, 0.0003, 0.001]) * random.random()
    while time.perf_counter() < until:  # a sleep would be far too long
        pass
    return last_saved, faults + game.kill()


def where_it_died(game):
    turn = Path(f"{game.save}.turn")
    left = {file.name for file in turn.glob("*/*")}
    if not game.save.exists():
        return "between the renames"
    if "old" in left:
        return "before the last rename"
    if "new" in left:
        return "before the renames"
    return "outside a save" if (turn / "free").exists() else "while writing"


def check_next_start(options, home, last_saved):
    """On a copy, so that the bot's next run also starts from what the kill left."""
    copy = home.with_name("copy")
    shutil.rmtree(copy, ignore_errors=True)
    shutil.copytree(home, copy)
    game = Game(options, copy, ["--calm"])
    loaded, played_s = game.play_until_saved()
    faults = game.kill()
    faults += [f"{entry} has lost a level." for entry, level in last_saved["levels"].items() if loaded["levels"].get(entry, 0) < level]
    # The farm's own clock tells one save from the next. It ran during all of this start except the loading.
    ahead_s = loaded["sky"]["season_t"] - played_s - last_saved["sky"]["season_t"]
    if not -LOADING_S <= ahead_s <= LONGEST_UNSAVED_S:
        faults.append(f"The loaded farm's clock is {ahead_s:+.1f} seconds from that of the last save.")
    last_saved["sky"]["season_t"] += max(ahead_s, 0)  # the save that was being written was completed, and must stay
    return faults


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("--kills", type=int, default=100)
    parser.add_argument("--seed", type=int, default=1)
    parser.add_argument("--program", type=Path, default=ROOT / "build/release/kestova")
    options = parser.parse_args()
    if not options.program.is_file():
        sys.exit(f"{options.program} is missing: ./play builds the release.")
    random.seed(options.seed)

    home = Path(tempfile.mkdtemp(prefix="kestova_kill_run_")) / "home"
    home.mkdir()
    first = Game(options, home, ["--stage=40"])
    last_saved, _ = first.play_until_saved()
    first.kill()
    places = Counter()
    for kill in range(1, options.kills + 1):
        game = Game(options, home, ["--autoplay"])
        last_saved, faults = play_and_kill(game, last_saved, kill % 2 == 0)
        places[where_it_died(game)] += 1
        if faults := faults + check_next_start(options, home, last_saved):
            sys.exit("\n".join([f"Kill {kill}, {where_it_died(game)}; its files are in {home}:", *faults[:20]]))
    print(f"{options.kills} kills lost nothing that was saved:", ", ".join(f"{count} {place}" for place, count in places.most_common()))
    print(f"The farm has {sum(last_saved['levels'].values())} upgrades now.")
    shutil.rmtree(home.parent)


main()
