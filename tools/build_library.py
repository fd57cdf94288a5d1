#!/usr/bin/python3
"""Builds the game's library for the real engine into project/bin/: build_library.py BINDINGS [cmake options]

BINDINGS is the folder of the engine's official C++ bindings, with their own library built in its bin/ (template_release).
The options choose a compiler for another system: see README.md."""

import os
import pathlib
import subprocess
import sys

if len(sys.argv) < 2 or sys.argv[1].startswith("-"):
    sys.exit(__doc__)
bindings = pathlib.Path(sys.argv[1]).resolve()
root = pathlib.Path(__file__).resolve().parent.parent
folder = root / "build/library"
for command in (["cmake", "--fresh", "-S", root, "-B", folder, "-DCMAKE_BUILD_TYPE=Release", f"-DKESTOVA_BINDINGS={bindings.as_posix()}", *sys.argv[2:]],
                ["cmake", "--build", folder, "--config", "Release", "--parallel", str(os.cpu_count())]):
    if subprocess.run(command).returncode:
        sys.exit(1)
