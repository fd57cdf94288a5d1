// The whole save file is written while people play: it may cost at most three times what the same values cost when a
// plain loop formats them and writes the bytes.

#include "game/save.h"

#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/file_access.hpp>

#include <benchmark/benchmark.h>

#include <cinttypes>
#include <cstdio>
#include <string>

using namespace godot;

namespace {

constexpr int kFarms = 6;
constexpr int kThings = 3000; // of each farm: about 2 MB in all

Array six_farms() {
	Array farms;
	for (int f = 0; f < kFarms; f++) {
		Array things;
		Dictionary levels;
		for (int i = 0; i < kThings; i++) {
			Dictionary thing;
			thing["kind"] = "grilled_chicken";
			thing["n"] = i;
			thing["x"] = i * 0.37;
			thing["z"] = -12.5 - i;
			things.append(thing);
			levels[vformat("x_coop_%d", i)] = i % 20;
		}
		Dictionary farm, slot;
		farm["money"] = int64_t(123456789012);
		farm["levels"] = levels;
		farm["things"] = things;
		slot["name"] = vformat("FARM %d", f + 1);
		slot["id"] = vformat("%08x", f);
		slot["farm"] = farm;
		farms.append(slot);
	}
	return farms;
}

void BM_SaveFile(benchmark::State &state) {
	Save *save = memnew(Save);
	save->path = "user://bench.json";
	save->farms = six_farms();
	save->farm = Dictionary(save->farms[0])["farm"];
	for (auto _ : state)
		save->write_file();
	state.counters["MB"] = double(FileAccess::open(save->path, FileAccess::READ)->get_length()) / 1e6;
	memdelete(save);
}

void BM_PlainLoop(benchmark::State &state) {
	const std::string path = text(ProjectSettings::get_singleton()->globalize_path("user://bench_plain.json"));
	std::string out;
	for (auto _ : state) {
		out.clear();
		char line[160];
		for (int f = 0; f < kFarms; f++)
			for (int i = 0; i < kThings; i++) {
				const int count = snprintf(line, sizeof(line), "{\"kind\":\"%s\",\"n\":%d,\"x\":%.14g,\"z\":%.14g},\"x_coop_%d\":%d,", "grilled_chicken", i, i * 0.37, -12.5 - i, i, i % 20);
				out.append(line, size_t(count));
			}
		FILE *file = fopen(path.c_str(), "wb");
		fwrite(out.data(), 1, out.size(), file);
		fclose(file);
	}
	state.counters["MB"] = double(out.size()) / 1e6;
}

BENCHMARK(BM_PlainLoop)->Unit(benchmark::kMillisecond);
BENCHMARK(BM_SaveFile)->Unit(benchmark::kMillisecond);

} // namespace
