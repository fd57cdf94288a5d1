#pragma once

#include <godot_cpp/classes/ref_counted.hpp>

namespace godot {

// PCG32: the same numbers from the same seed on every platform.
struct Pcg32 {
	static constexpr uint64_t kStream = 1442695040888963407u;

	uint64_t state = 0;
	uint64_t increment = 0;
	uint64_t seeded_with = 0;

	void seed(uint64_t seed, uint64_t stream = kStream);
	uint32_t next();
	uint32_t below(uint32_t bound); // without bias
	double unit(); // 0 to 1
	float unit_float();
	int range(int from, int to);
};

class RandomNumberGenerator : public RefCounted {
	ENGINE_CLASS(RandomNumberGenerator, RefCounted)

	Pcg32 pcg;

protected:
	static void _bind_methods();

public:
	RandomNumberGenerator();

	void set_seed(uint64_t seed) { pcg.seed(seed); }
	uint64_t get_seed() { return pcg.seeded_with; }
	void randomize();

	uint32_t randi() { return pcg.next(); }
	float randf() { return pcg.unit_float(); }
	float randf_range(float from, float to) { return from + randf() * (to - from); }
	int32_t randi_range(int32_t from, int32_t to) { return pcg.range(from, to); }
};

} // namespace godot
