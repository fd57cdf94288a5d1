// The whole save file is written while people play.

#include "ratio.h"

#include "game/profile/save.h"

#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/os.hpp>

#include <charconv>
#include <cstdio>
#include <filesystem>
#include <string>

namespace godot {

namespace {

constexpr int kFarms = 6;
constexpr int kPlaced = 4500; // things on each farm: about 2 MB in all

double place(int i) {
	return i * 0.37 - 72;
}

Array full_farms() {
	Array farms;
	for (int f = 0; f < kFarms; f++) {
		Array decorations;
		Dictionary levels;
		for (int i = 0; i < kPlaced; i++) {
			Dictionary decoration;
			decoration["id"] = "flower_bed";
			decoration["n"] = i;
			decoration["x"] = place(i);
			decorations.append(decoration);
			levels[vformat("x_coop_%d", i)] = i % 20;
		}
		Dictionary farm, slot;
		farm["decor"] = decorations;
		farm["levels"] = levels;
		slot["name"] = vformat("FARM %d", f + 1);
		slot["farm"] = farm;
		farms.append(slot);
	}
	return farms;
}

// The same values, without engine values, sorting or a safe place for the old file.
void write_plainly(const std::string &path, std::string &out) {
	const auto add = [&out](auto number) {
		char digits[32];
		out.append(digits, std::to_chars(digits, digits + sizeof(digits), number).ptr);
	};
	out.clear();
	for (int f = 0; f < kFarms; f++) {
		out += "{\"farm\":{\"decor\":[";
		for (int i = 0; i < kPlaced; i++) {
			out += "{\"id\":\"flower_bed\",\"n\":";
			add(i);
			out += ",\"x\":";
			add(place(i));
			out += "},";
		}
		out += "],\"levels\":{";
		for (int i = 0; i < kPlaced; i++) {
			out += "\"x_coop_";
			add(i);
			out += "\":";
			add(i % 20);
			out += ",";
		}
		out += "}},";
	}
	FILE *file = fopen(path.c_str(), "wb");
	fwrite(out.data(), 1, out.size(), file);
	fclose(file);
}

void write_six_full_farms(benchmark::State &state) {
	const std::filesystem::path folder = std::filesystem::temp_directory_path() / "kestova_save_bench";
	std::filesystem::create_directories(folder);
	OS::get_singleton()->_set_user_data_dir(String::utf8(folder.c_str()));
	Save *save = memnew(Save);
	save->farms = full_farms();
	save->farm = Dictionary(save->farms[0])["farm"];
	std::string out;
	compare(state, 3,
			[&] { write_plainly(folder / "plain.json", out); },
			[&] { save->write_file(); });
	state.counters["MB"] = double(FileAccess::open(save->path, FileAccess::READ)->get_length()) / 1e6;
	state.counters["plain_MB"] = double(out.size()) / 1e6;
	memdelete(save);
	OS::get_singleton()->_set_user_data_dir("");
	std::filesystem::remove_all(folder);
}
BENCHMARK(write_six_full_farms)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
} // namespace godot
