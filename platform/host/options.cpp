#include "host/options.h"

#include <charconv>
#include <filesystem>

namespace godot {

namespace {

template <class Number>
bool read_number(const std::string &text, Number &into) {
	Number number = 0;
	auto [stop, bad] = std::from_chars(text.data(), text.data() + text.size(), number);
	if (bad != std::errc() || stop != text.data() + text.size() || !(number > 0) || number > Number(1000000000))
		return false;
	into = number;
	return true;
}

bool read_size(const std::string &text, Options &options) {
	size_t x = text.find('x');
	int width = 0, height = 0;
	if (x == std::string::npos || !read_number(text.substr(0, x), width) || !read_number(text.substr(x + 1), height) || width > 16384 || height > 16384)
		return false;
	options.width = width;
	options.height = height;
	return true;
}

struct Option {
	const char *name;
	const char *value; // what follows it; null: nothing
	const char *help;
	bool (*take)(Options &options, const std::string &value);
};

const Option kOptions[] = {
	{ "--path", "DIR", "the project's folder (this one)", [](Options &o, const std::string &v) { o.project = v; return !v.empty(); } },
	{ "--headless", nullptr, "no window and no drawing, everything else", [](Options &o, const std::string &) { return o.is_headless = true; } },
	{ "--resolution", "WxH", "the window's size in pixels", [](Options &o, const std::string &v) { return read_size(v, o); } },
	{ "--rendering-method", "NAME", "draw as the engine does with forward_plus or gl_compatibility (the project's)",
			[](Options &o, const std::string &v) { o.rendering_method = v; return v == "forward_plus" || v == "gl_compatibility"; } },
	{ "--fixed-fps", "N", "every frame lasts 1/N seconds for the game, however long it takes", [](Options &o, const std::string &v) { return read_number(v, o.fixed_fps); } },
	{ "--real-clock", nullptr, "with --fixed-fps: the engine's clock tells real time, for measuring, and doesn't follow the frames", [](Options &o, const std::string &) { return o.keeps_real_clock = true; } },
	{ "--turns", "SOCKET", "before each frame, write a byte to this descriptor and wait for one: keeps several copies in step", [](Options &o, const std::string &v) { return read_number(v, o.turns); } },
	{ "--packet-loss", "PERCENT", "lose so many of the datagrams that arrive", [](Options &o, const std::string &v) { return read_number(v, o.packet_loss) && o.packet_loss <= 100; } },
	{ "--seed", "N", "the same random numbers in every run", [](Options &o, const std::string &v) { return read_number(v, o.seed); } },
	{ "--time-scale", "X", "how fast time passes in the game (1)", [](Options &o, const std::string &v) { return read_number(v, o.time_scale); } },
	{ "--quit-after", "FRAMES", "end after so many frames", [](Options &o, const std::string &v) { return read_number(v, o.quit_after); } },
	{ "--write-movie", "FILE.png", "write each frame as a picture, numbered before the ending", [](Options &o, const std::string &v) { o.movie = v; return v.size() > 4 && v.ends_with(".png"); } },
	{ "--strict", nullptr, "a call by an unknown name or with wrong arguments is an error line", [](Options &o, const std::string &) { return o.is_strict = true; } },
	{ "--help", nullptr, "show this", [](Options &o, const std::string &) { return o.wants_help = true; } },
};

} // namespace

std::string help_text() {
	std::string text = "kestova [options] [-- switches of the game]\n\n";
	for (const Option &option : kOptions) {
		std::string left = std::string("  ") + option.name + (option.value ? std::string(" ") + option.value : "");
		left.resize(26, ' ');
		text += left + option.help + "\n";
	}
	return text;
}

bool read_options(int count, char **words, Options &options, std::string &fault) {
	int i = 1;
	for (; i < count && std::string(words[i]) != "--"; i++) {
		std::string word = words[i];
		const Option *found = nullptr;
		for (const Option &option : kOptions) {
			if (word == option.name || (word == "-h" && option.name == std::string("--help")))
				found = &option;
		}
		if (!found) {
			fault = "Unknown option '" + word + "'. The game's own switches come after a lone --; --help lists the others.";
			return false;
		}
		std::string value;
		if (found->value && i + 1 < count && std::string(words[i + 1]) != "--")
			value = words[++i];
		if (!found->take(options, value)) {
			fault = word + " needs " + found->value + (value.empty() ? "" : ", not '" + value + "'") + ": " + found->help + ".";
			return false;
		}
	}
	for (i++; i < count; i++)
		options.game_words.push_back(words[i]);
	if (options.movie.empty() || options.wants_help)
		return true;
	const std::filesystem::path folder = std::filesystem::path(options.movie).parent_path();
	std::error_code unknown;
	if (!folder.empty() && !std::filesystem::is_directory(folder, unknown)) {
		fault = "The folder " + folder.string() + " for --write-movie is missing: make it first.";
		return false;
	}
	if (options.is_headless) {
		fault = "--write-movie has nothing to write with --headless: leave one of them out. SDL_VIDEODRIVER=offscreen draws without a window.";
		return false;
	}
	return true;
}

} // namespace godot
