#!/usr/bin/python3
"""Checks what keeps src/ fit for the engine's official bindings and that a build here can't show:
check_sources.py [COMPILER], in the project's folder."""

import pathlib
import re
import subprocess
import sys

# The standard library's other headers bring these in by chance; the bindings' headers don't.
ALGORITHMS = re.compile(r"\bstd::(ranges::\w+|clamp|(any|all|none)_of|(stable_|partial_)?sort|find(_if(_not)?)?|count(_if)?|remove_if|reverse|"
		r"rotate|unique|shuffle|transform|for_each|copy_if|nth_element|(min|max|minmax)_element|(lower|upper)_bound|(min|max)(?=\(\{))\(")
INCLUDE = re.compile(r'^#include ([<"])(?!res://)(.+)[>"]', re.M)  # but for those in the text of a shader
LAYERS = {"src/support": ("support/",), "src/cores": ("support/", "cores/"), "src/game/data": ("support/", "game/data/")}  # what each may include of src/
REFUSED = "tests/platform/refused_by_bindings.inc"


def include_faults(path):
	text = path.read_text()
	for bracket, name in INCLUDE.findall(text):
		if bracket == "<":
			if not (name.startswith("godot_cpp/") or name == "gdextension_interface.h" or re.fullmatch(r"[a-z_]+", name)):
				yield f"includes <{name}>, which is neither the bindings' nor the standard library's"
		elif ".." in name or not pathlib.Path("src", name).exists():
			yield f'includes "{name}", which is no path from src/'
		elif not name.startswith(next((below for layer, below in LAYERS.items() if path.is_relative_to(layer)), "")):
			yield f'includes "{name}" from a layer above it'
	used = ALGORITHMS.search(text)
	if used and "#include <algorithm>" not in text:
		yield f"uses std::{used[1]} without #include <algorithm>"


def refusal_faults(compiler="c++"):
	run = subprocess.run([compiler, "-std=c++20", "-fsyntax-only", "-DSTRICT_BINDINGS", "-Werror=deprecated-declarations",
			"-Iplatform/include", "-x", "c++", REFUSED], capture_output=True, text=True, env={"LC_ALL": "C", "PATH": "/usr/bin:/bin"})
	failed = {int(line) for line in re.findall(rf"^{REFUSED}:(\d+):\d+: error", run.stderr, re.M)}
	for number, line in enumerate(pathlib.Path(REFUSED).read_text().splitlines(), 1):
		if line.endswith("// refused") != (number in failed):
			yield f"{REFUSED}:{number}: {'fails' if number in failed else 'compiles'}: {line.strip()}"


faults = [f"{path}: {fault}" for path in sorted(pathlib.Path("src").rglob("*")) if path.suffix in (".h", ".cpp") for fault in include_faults(path)]
faults += refusal_faults(*sys.argv[1:2])
print("\n".join(faults) or "The sources are fit for the official bindings.")
sys.exit(bool(faults))
