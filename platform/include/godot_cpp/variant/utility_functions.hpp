#pragma once

#include <godot_cpp/core/math.hpp>
#include <godot_cpp/variant/variant.hpp>

namespace godot {

class UtilityFunctions {
	template <class... A>
	static String joined(const char *between, const A &...values) {
		Variant list[sizeof...(A) + 1] = { Variant(values)... };
		return join_texts(list, sizeof...(A), between);
	}
	static String join_texts(const Variant *values, size_t count, const char *between);
	static void print_text(const String &text);
	static void print_error_text(const String &text);
	static void push_error_text(const String &text, bool is_warning);

public:
	// the texts of all values, with nothing between
	template <class... A>
	static String str(const A &...values) { return joined("", values...); }
	template <class... A>
	static void print(const A &...values) { print_text(joined("", values...)); }
	template <class... A>
	static void prints(const A &...values) { print_text(joined(" ", values...)); }
	template <class... A>
	static void printerr(const A &...values) { print_error_text(joined("", values...)); }
	template <class... A>
	static void push_error(const A &...values) { push_error_text(joined("", values...), false); }
	template <class... A>
	static void push_warning(const A &...values) { push_error_text(joined("", values...), true); }

	static void seed(int64_t base);
	static int64_t randi(); // 0 to 4294967295
	static double randf(); // may return 1
	static int64_t randi_range(int64_t from, int64_t to); // both ends in
	static double randf_range(double from, double to);

	static double ease(double x, double curve) { return Math::_ease(x, curve); }
	static double rotate_toward(double from, double to, double step) { return Math::_rotate_toward(from, to, step); }
	static double angle_difference(double from, double to) { return Math::_angle_difference(from, to); }
	static double linear_to_db(double linear) { return Math::_linear_to_db(linear); }
	static double db_to_linear(double db) { return Math::_db_to_linear(db); }

	static int64_t hash(const Variant &value) { return value.hash(); }

	// the engine's binary form, without objects
	static PackedByteArray var_to_bytes(const Variant &value);
	static Variant bytes_to_var(const PackedByteArray &bytes);

	static Object *instance_from_id(int64_t id); // null as soon as the object is freed
	RUNTIME_ONLY static bool is_instance_valid(const Variant &instance);
};

} // namespace godot
