#!/usr/bin/python3
"""Checks what a build here can't show: whether src/ suits the engine's official bindings.
Run it in the project's folder: tools/check_sources.py [COMPILER]"""

import pathlib
import re
import subprocess
import sys

# Other headers of the standard library happen to include these; the bindings' headers don't.
ALGORITHMS = re.compile(r"\bstd::(ranges::\w+|clamp|(any|all|none)_of|(stable_|partial_)?sort|find(_if(_not)?)?|count(_if)?|remove_if|reverse|"
		r"rotate|unique|shuffle|transform|for_each|copy_if|nth_element|(min|max|minmax)_element|(lower|upper)_bound|(min|max)(?=\(\{))\(")
# They don't include these either, but one of the game's own headers may.
STANDARD = {
	"functional": re.compile(r"\bstd::(function|invoke|reference_wrapper|c?ref)\b"),
	"memory": re.compile(r"\bstd::(make_(unique|shared)|(unique|shared|weak)_ptr)\b"),
	"utility": re.compile(r"\bstd::(exchange|as_const|to_underlying|in_range|cmp_\w+)\b"),
}
# What the engine calls; every other virtual in platform/include exists only in the stand-in.
CALLBACKS = set("""_draw _enter_tree _exit_tree _get_message _get_minimum_size _gui_input _has_point _input _physics_process _pressed
	_process _ready _toggled _unhandled_input _unhandled_key_input
	call get_argument_count get_as_text get_compare_equal_func get_compare_less_func get_object hash is_valid""".split())
INCLUDE = re.compile(r'^#include ([<"])(?!res://)(.+)[>"]', re.M)  # except those in the text of a shader
LAYERS = {"src/support": ("support/",), "src/cores": ("support/", "cores/"), "src/game/data": ("support/", "game/data/")}  # what each may include of src/
REFUSED = "tests/platform/refused_by_bindings.inc"


def include_faults(path):
	text = path.read_text()
	for bracket, name in INCLUDE.findall(text):
		if bracket == "<":
			if not (name.startswith("godot_cpp/") or name == "gdextension_interface.h" or re.fullmatch(r"[a-z_]+", name)):
				yield f"includes <{name}>, which is neither the bindings' nor the standard library's"
		elif ".." in name or not pathlib.Path("src", name).exists():
			yield f'includes "{name}", which is not a path from src/'
		elif not name.startswith(next((below for layer, below in LAYERS.items() if path.is_relative_to(layer)), "")):
			yield f'includes "{name}" from a layer above it'
	used = ALGORITHMS.search(text)
	if used and "#include <algorithm>" not in text:
		yield f"uses std::{used[1]} without #include <algorithm>"


def brings(path, header, seen):
	"""Whether a file includes a standard header, itself or through the game's own."""
	if path in seen or not path.exists():
		return False
	seen.add(path)
	return any(name == header if bracket == "<" else brings(pathlib.Path("src", name), header, seen) for bracket, name in INCLUDE.findall(path.read_text()))


def standard_faults(path):
	text = path.read_text()
	for header, names in STANDARD.items():
		used = names.search(text)
		if used and not brings(path, header, set()):
			yield f"uses {used[0]} without #include <{header}>"


def runtime_faults(paths):
	"""Where the game uses what only the stand-in has."""
	engine = "\n".join(path.read_text() for path in pathlib.Path("platform/include").rglob("*.hpp"))
	texts = {path: path.read_text() for path in paths}
	game = "\n".join(texts.values())
	virtual = re.compile(r"\bvirtual\b[^;{}()]*?\b(\w+)\(")
	taken = set(virtual.findall(engine)) - set(virtual.findall(game)) - CALLBACKS
	own = set(re.findall(r"[\w>*&] [*&]?(_\w+)\(", game))
	hidden = set(re.findall(r"\b(_[a-z]\w*)\(", engine)) - own - CALLBACKS
	for path, text in texts.items():
		for name in re.findall(r"^\s[^\n;{}()]*?\b(\w+)\([^\n;{}]*?\)[^\n;{}()]*\boverride\b", text, re.M):
			if name in taken:
				yield f"{path}: overrides {name}, which is virtual only in the stand-in"
		for name in re.findall(r"(?:->|\.)(_[a-z]\w*)\(", text):
			if name in hidden:
				yield f"{path}: calls {name}, which only the stand-in has"


def order_faults(paths):
	"""Constants that are copied while the library loads: some compilers do that before the headers' constants are set."""
	texts = {path: path.read_text() for path in paths}
	in_headers = {name for text in texts.values() for line in re.findall(r"\binline static const (.+)", text) for name in re.findall(r"(\w+)(?:\[\])? = ", line)}
	copy = re.compile(rf"\b\w+::({'|'.join(in_headers)})\b")
	for path, text in texts.items():
		for constant in re.findall(r"^const [^\n(;]+ = [^;]+;", text, re.M):
			if copied := copy.search(constant):
				yield f"{path}: copies {copied[0]} into a constant of its own"


def refusal_faults(compiler="c++"):
	run = subprocess.run([compiler, "-std=c++20", "-fsyntax-only", "-DSTRICT_BINDINGS", "-Werror=deprecated-declarations",
			"-Iplatform/include", "-x", "c++", REFUSED], capture_output=True, text=True, env={"LC_ALL": "C", "PATH": "/usr/bin:/bin"})
	failed = {int(line) for line in re.findall(rf"^{REFUSED}:(\d+):\d+: +(?:error|required from here)", run.stderr, re.M)}
	for number, line in enumerate(pathlib.Path(REFUSED).read_text().splitlines(), 1):
		if line.endswith("// refused") != (number in failed):
			yield f"{REFUSED}:{number}: {'fails' if number in failed else 'compiles'}: {line.strip()}"


sources = [path for path in sorted(pathlib.Path("src").rglob("*")) if path.suffix in (".h", ".cpp")]
faults = [f"{path}: {fault}" for path in sources for fault in (*include_faults(path), *standard_faults(path))]
faults += [*runtime_faults(sources), *order_faults(sources)]
faults += refusal_faults(*sys.argv[1:2])
print("\n".join(faults) or "The sources suit the official bindings.")
sys.exit(bool(faults))
