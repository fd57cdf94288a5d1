#!/usr/bin/python3
"""Has the bot play new farms without drawing, one for each seed and all at once, and prints how they grew.

    tools/long_run.py                       ten hours of game time, three seeds, the release (./play builds it)
    tools/long_run.py --hours 2 --seeds 7

Fails on a crash, an error line, a command that never ran, and an hour in which an unfinished farm didn't grow.
The player's own farms aren't touched. The logs and saves stay in the folder that is printed at the end.
"""

import argparse
import os
import re
import shutil
import subprocess
import sys
import tempfile
import time
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
COMMANDS = 17
COLUMNS = "hour level upgrades percent money regions nodes objects memory_mb real_s".split()
ERROR = re.compile(r"(USER |SCRIPT |USER SCRIPT )?ERROR:|handle_crash:")
COMMAND = re.compile(r"KESTOVA BOT (\w+) -> ")


def memory_mb(pid):
    try:
        return int(re.search(r"VmRSS:\s*(\d+)", Path(f"/proc/{pid}/status").read_text())[1]) // 1024
    except (OSError, TypeError):  # it has just ended
        return 0


def play(options, seed, home):
    """Returns the farm's hours and what went wrong."""
    home.mkdir(parents=True)
    frames = (options.hours * 3600 + 60) * options.fps  # the last hour is logged up to 15 s late
    command = [options.program, "--path", ROOT / "project", "--headless", "--strict", "--seed", seed, "--fixed-fps", options.fps,
               "--quit-after", frames, "--", "--play", "--autoplay"]
    if shutil.which("stdbuf"):  # so that the memory is read in the hour that a line is about
        command = ["stdbuf", "-oL"] + command
    hours, faults, commands, start = [], [], set(), time.monotonic()
    with open(home / "log.txt", "w", buffering=1) as log, subprocess.Popen(map(str, command), env=os.environ | {"XDG_DATA_HOME": str(home)},
            stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True, errors="replace") as game:
        for line in game.stdout:
            log.write(line)
            if ERROR.match(line):
                faults.append(line.strip())
            elif ran := COMMAND.match(line):
                commands.add(ran[1])
            elif line.startswith("KESTOVA BOT hour="):
                hour = {name: int(value) for name, value in re.findall(r"(\w+)=(-?\d+)", line)}
                hours.append(hour | {"memory_mb": memory_mb(game.pid), "real_s": round(time.monotonic() - start)})
    if game.returncode != 0:
        faults.append(f"The game ended with status {game.returncode}.")
    if len(hours) < options.hours:
        faults.append(f"The bot played only {len(hours)} whole hours.")
    if len(commands) < COMMANDS:
        faults.append(f"Only {len(commands)} of the {COMMANDS} commands ran.")
    faults += [f"The farm didn't grow in hour {now['hour']}." for before, now in zip([{"upgrades": 0}] + hours, hours)
               if now["upgrades"] <= before["upgrades"] and not now["won"]]
    return hours, faults


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("--hours", type=int, default=10)
    parser.add_argument("--seeds", type=int, nargs="+", default=[1, 2, 3])
    parser.add_argument("--fps", type=int, default=20, help="frames in a second of game time")
    parser.add_argument("--program", type=Path, default=ROOT / "build/release/kestova")
    options = parser.parse_args()
    if not options.program.is_file():
        sys.exit(f"{options.program} is missing: ./play builds the release.")

    folder = Path(tempfile.mkdtemp(prefix="kestova_long_run_"))
    with ThreadPoolExecutor(len(options.seeds)) as pool:
        runs = list(pool.map(lambda seed: play(options, seed, folder / f"seed_{seed}"), options.seeds))
    for seed, (hours, faults) in zip(options.seeds, runs):
        print(f"Seed {seed}")
        for row in [COLUMNS] + [[hour[column] for column in COLUMNS] for hour in hours]:
            print("".join(f"{cell:>11}" for cell in row))
        for fault in list(dict.fromkeys(faults))[:20]:
            print("  FAILED:", fault)
    print("The logs are in", folder)
    sys.exit(any(faults for _, faults in runs))


main()
