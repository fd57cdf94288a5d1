#!/usr/bin/python3
"""Makes the game's sound files and checks them."""
import argparse
import pathlib
import sys
import zlib

sys.dont_write_bytecode = True

import checks
import files
from blocks import dice
from finishing import finished
from pictures import draw_sheet
from recipes import RECORDINGS


def make(recording, assets):
    dice.seed(zlib.crc32(recording.name.encode()))
    files.write(assets / recording.path, finished(recording.recipe(recording.take), recording), recording.kind.rate)


def main():
    parser = argparse.ArgumentParser(description=__doc__)
    parser.add_argument("names", nargs="*", help="families, or beginnings of files' names (default: all)")
    parser.add_argument("--assets", type=pathlib.Path, default=pathlib.Path(__file__).resolve().parents[2] / "project/assets")
    parser.add_argument("--check", action="store_true", help="make nothing, only check")
    parser.add_argument("--pictures", type=pathlib.Path, metavar="FOLDER", help="draw each family's spectrograms there")
    options = parser.parse_args()
    chosen = [r for r in RECORDINGS if r.family in options.names or r.name.startswith(tuple(options.names) or "")]
    if not chosen:
        parser.error("no such sound")

    if not options.check:
        for recording in chosen:
            make(recording, options.assets)
    faults = [f"{r.name} {fault}" for r in chosen for fault in checks.faults(r, options.assets)]
    faults += checks.folder_faults(options.assets)
    print("\n".join(faults) or f"{len(chosen)} sound files are in order.")
    if options.pictures:
        for family in {r.family for r in chosen}:
            draw_sheet([r for r in chosen if r.family == family], options.assets, options.pictures / f"{family}.png")
    return bool(faults)


if __name__ == "__main__":
    sys.exit(main())
