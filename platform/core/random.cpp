#include <godot_cpp/classes/random_number_generator.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <chrono>
#include <cmath>

namespace godot {

ENGINE_CLASS_IMPL(RandomNumberGenerator)

// ---- PCG32 ----

void Pcg32::seed(uint64_t seed, uint64_t stream) {
	seeded_with = seed;
	state = 0;
	increment = stream << 1 | 1;
	next();
	state += seed;
	next();
}

uint32_t Pcg32::next() {
	uint64_t old = state;
	state = old * 6364136223846793005u + increment;
	uint32_t mixed = uint32_t((old >> 18 ^ old) >> 27);
	uint32_t turn = uint32_t(old >> 59);
	return mixed >> turn | mixed << (-turn & 31);
}

uint32_t Pcg32::below(uint32_t bound) {
	uint32_t unfair = -bound % bound; // this many of the lowest numbers would come up once too often
	while (true) {
		uint32_t number = next();
		if (number >= unfair)
			return number % bound;
	}
}

// A random exponent and 32 or 64 random digits: small numbers are as finely spread as large ones.
double Pcg32::unit() {
	uint32_t exponent = next();
	if (exponent == 0)
		return 0;
	uint64_t digits = uint64_t(next()) << 32;
	digits |= next() | 0x8000000000000001u;
	return std::ldexp(double(digits), -64 - __builtin_clz(exponent));
}

float Pcg32::unit_float() {
	uint32_t exponent = next();
	if (exponent == 0)
		return 0;
	return std::ldexp(float(next() | 0x80000001u), -32 - __builtin_clz(exponent));
}

int Pcg32::range(int from, int to) {
	if (from == to)
		return from;
	int low = std::min(from, to);
	uint32_t span = uint32_t(std::max(from, to)) - uint32_t(low);
	return int(uint32_t(low) + (span == UINT32_MAX ? next() : below(span + 1)));
}

// ---- one's own generator ----

static uint64_t clock_seed() {
	static uint64_t calls = 0;
	uint64_t time = uint64_t(std::chrono::system_clock::now().time_since_epoch().count());
	return (time + ++calls) * 6364136223846793005u;
}

RandomNumberGenerator::RandomNumberGenerator() { randomize(); }

void RandomNumberGenerator::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_seed", "seed"), &RandomNumberGenerator::set_seed);
	ClassDB::bind_method(D_METHOD("get_seed"), &RandomNumberGenerator::get_seed);
	ClassDB::bind_method(D_METHOD("randi"), &RandomNumberGenerator::randi);
	ClassDB::bind_method(D_METHOD("randf"), &RandomNumberGenerator::randf);
	ClassDB::bind_method(D_METHOD("randf_range", "from", "to"), &RandomNumberGenerator::randf_range);
	ClassDB::bind_method(D_METHOD("randi_range", "from", "to"), &RandomNumberGenerator::randi_range);
	ADD_PROPERTY(PropertyInfo(Variant::INT, "seed"), "set_seed", "get_seed");
}

void RandomNumberGenerator::randomize() { pcg.seed(clock_seed()); }

// ---- the global generator ----

static Pcg32 &global_generator() {
	static Pcg32 generator = [] {
		Pcg32 fresh;
		fresh.seed(clock_seed());
		return fresh;
	}();
	return generator;
}

void UtilityFunctions::seed(int64_t base) { global_generator().seed(uint64_t(base)); }
int64_t UtilityFunctions::randi() { return global_generator().next(); }
double UtilityFunctions::randf() { return global_generator().unit(); }
double UtilityFunctions::randf_range(double from, double to) { return from + randf() * (to - from); }

int64_t UtilityFunctions::randi_range(int64_t from, int64_t to) {
	int64_t low = std::min(from, to);
	uint64_t span = uint64_t(std::max(from, to)) - uint64_t(low);
	if (span < UINT32_MAX)
		return low + (span == 0 ? 0 : global_generator().below(uint32_t(span) + 1));
	uint64_t high = uint64_t(global_generator().next()) << 32;
	uint64_t number = high | global_generator().next();
	return int64_t(uint64_t(low) + (span == UINT64_MAX ? number : number % (span + 1)));
}

} // namespace godot
