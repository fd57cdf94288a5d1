#pragma once

// Benchmarks that compare two ways of doing the same thing within one run, so that the machine's speed drops out.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <vector>

namespace godot {

extern size_t allocations; // counted by this program's operator new

// The median counts: single runs are at the mercy of whatever else the machine does.
inline void report_ratio(benchmark::State &state, std::vector<double> &ratios, double at_most) {
	std::nth_element(ratios.begin(), ratios.begin() + long(ratios.size() / 2), ratios.end());
	state.counters["ratio"] = ratios[ratios.size() / 2];
	state.counters["at_most"] = at_most;
}

// Runs both in turn and reports how many times as long `subject` takes (the median), how many times it may take, and
// what one run of it allocates.
template <class Base, class Subject>
void compare(benchmark::State &state, double at_most, Base base, Subject subject) {
	const auto time = [](auto &run) {
		const auto start = std::chrono::steady_clock::now();
		run();
		return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
	};
	base();
	subject();
	std::vector<double> ratios;
	size_t allocated = 0;
	for (auto _ : state) {
		const double base_s = time(base);
		const size_t before = allocations;
		const double subject_s = time(subject);
		allocated += allocations - before;
		state.SetIterationTime(subject_s);
		ratios.push_back(subject_s / base_s);
	}
	report_ratio(state, ratios, at_most);
	state.counters["allocations"] = double(allocated) / double(ratios.size());
}

} // namespace godot
