#pragma once

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

class Time : public Object {
	ENGINE_CLASS(Time, Object)

protected:
	static void _bind_methods() {}

public:
	enum Weekday {
		WEEKDAY_SUNDAY = 0,
		WEEKDAY_MONDAY = 1,
		WEEKDAY_TUESDAY = 2,
		WEEKDAY_WEDNESDAY = 3,
		WEEKDAY_THURSDAY = 4,
		WEEKDAY_FRIDAY = 5,
		WEEKDAY_SATURDAY = 6,
	};

	static Time *get_singleton();

	// Since the start: neither paused nor scaled.
	uint64_t get_ticks_msec() const;
	uint64_t get_ticks_usec() const;

	double get_unix_time_from_system() const;
	Dictionary get_time_zone_from_system() const; // "bias": minutes, positive east; "name"

	// Local time unless `utc`.
	Dictionary get_date_dict_from_system(bool utc = false) const;
	String get_datetime_string_from_system(bool utc = false, bool use_space = false) const;
	String get_date_string_from_system(bool utc = false) const;
	String get_time_string_from_system(bool utc = false) const;

	// UTC both ways.
	Dictionary get_datetime_dict_from_unix_time(int64_t unix_time_val) const;
	int64_t get_unix_time_from_datetime_dict(const Dictionary &datetime) const;

	// Tests stand still at this time of the system clock; 0 gives the real one back.
	void _set_unix_time(double seconds);
};

} // namespace godot
