#include <godot_cpp/classes/time.hpp>

#include "core/clock.h"

#include <ctime>

namespace godot {

ENGINE_CLASS_IMPL(Time)

namespace {

// For tests the system clock can be set; from then on it runs as the ticks do.
double set_at_s = 0; // the Unix time at tick 0; 0: the machine's own clock

double unix_time() {
	if (set_at_s != 0)
		return set_at_s + double(clock_ticks_usec()) / 1e6;
	timespec t;
	clock_gettime(CLOCK_REALTIME, &t);
	return double(t.tv_sec) + double(t.tv_nsec / 1000) / 1e6;
}

int64_t now() {
	return int64_t(unix_time());
}

tm parts_of(int64_t seconds, bool utc) {
	time_t when = time_t(seconds);
	tm parts = {};
	if (utc)
		gmtime_r(&when, &parts);
	else
		localtime_r(&when, &parts);
	return parts;
}

void put_date(Dictionary &d, const tm &t) {
	d["year"] = t.tm_year + 1900;
	d["month"] = t.tm_mon + 1;
	d["day"] = t.tm_mday;
	d["weekday"] = t.tm_wday;
}

void put_time(Dictionary &d, const tm &t) {
	d["hour"] = t.tm_hour;
	d["minute"] = t.tm_min;
	d["second"] = t.tm_sec;
}

Dictionary date_of(const tm &t) {
	Dictionary d;
	put_date(d, t);
	return d;
}

String format(const char *form, const tm &t) {
	char text[64];
	strftime(text, sizeof(text), form, &t);
	return text;
}

} // namespace

Time *Time::get_singleton() {
	static Time *one = memnew(Time);
	return one;
}

uint64_t Time::get_ticks_usec() const { return clock_ticks_usec(); }
uint64_t Time::get_ticks_msec() const { return clock_ticks_usec() / 1000; }

double Time::get_unix_time_from_system() const {
	return unix_time();
}

Dictionary Time::get_time_zone_from_system() const {
	tm local = parts_of(now(), false);
	Dictionary zone;
	zone["bias"] = int64_t(local.tm_gmtoff / 60);
	zone["name"] = local.tm_zone;
	return zone;
}

Dictionary Time::get_date_dict_from_system(bool utc) const { return date_of(parts_of(now(), utc)); }
String Time::get_date_string_from_system(bool utc) const { return format("%Y-%m-%d", parts_of(now(), utc)); }
String Time::get_time_string_from_system(bool utc) const { return format("%H:%M:%S", parts_of(now(), utc)); }

String Time::get_datetime_string_from_system(bool utc, bool use_space) const {
	return format(use_space ? "%Y-%m-%d %H:%M:%S" : "%Y-%m-%dT%H:%M:%S", parts_of(now(), utc));
}

Dictionary Time::get_datetime_dict_from_unix_time(int64_t seconds) const {
	tm t = parts_of(seconds, true);
	Dictionary d = date_of(t);
	put_time(d, t);
	return d;
}

int64_t Time::get_unix_time_from_datetime_dict(const Dictionary &datetime) const {
	tm t = {};
	t.tm_year = int(datetime.get("year", 1970)) - 1900;
	t.tm_mon = int(datetime.get("month", 1)) - 1;
	t.tm_mday = int(datetime.get("day", 1));
	t.tm_hour = int(datetime.get("hour", 0));
	t.tm_min = int(datetime.get("minute", 0));
	t.tm_sec = int(datetime.get("second", 0));
	return int64_t(timegm(&t));
}

void Time::_set_unix_time(double seconds) { set_at_s = seconds == 0 ? 0 : seconds - double(clock_ticks_usec()) / 1e6; }

} // namespace godot
