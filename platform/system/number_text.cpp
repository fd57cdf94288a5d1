#include "system/number_text.h"

#include "core/text.h"

#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>

namespace godot {

namespace {

char *put(char *to, const char *text, size_t count) {
	memcpy(to, text, count);
	return to + count;
}

char *put_zeros(char *to, int count) {
	for (; count > 0; count--)
		*to++ = '0';
	return to;
}

// "3.0", or "3" when a test asks for the old form
char *put_point(char *to) {
	return whole_floats_have_point ? put(to, ".0", 2) : to;
}

} // namespace

size_t write_number(char *text, double number, int digits) {
	char *to = text;
	if (std::signbit(number) && number != 0)
		*to++ = '-';
	number = std::fabs(number);
	if (number < 1e15 && number == double(int64_t(number))) {
		to = std::to_chars(to, text + kNumberTextMost, int64_t(number)).ptr;
		return size_t(put_point(to) - text);
	}
	if (number >= 1e15) {
		to = std::to_chars(to, text + kNumberTextMost, number, std::chars_format::fixed, 0).ptr;
		return size_t(put_point(to) - text);
	}

	// "d.ddde±xx": the shortest that reads back the same, or cut to the digits allowed
	char form[40];
	char *end = std::to_chars(form, form + sizeof(form), number, std::chars_format::scientific).ptr;
	if (memchr(form, 'e', size_t(end - form)) > form + digits + 1)
		end = std::to_chars(form, form + sizeof(form), number, std::chars_format::scientific, digits - 1).ptr;
	*end = 0;
	char *e = strchr(form, 'e');
	int point = atoi(e + 1) + 1; // digits before the decimal point
	if (form[1] == '.')
		memmove(form + 1, form + 2, size_t(e-- - form - 2));
	int count = int(e - form);
	while (count > 1 && form[count - 1] == '0')
		count--;

	if (point <= 0) {
		to = put_zeros(put(to, "0.", 2), -point);
		return size_t(put(to, form, size_t(count)) - text);
	}
	if (count <= point) { // rounding left no decimals
		to = put_zeros(put(to, form, size_t(count)), point - count);
		return size_t(put_point(to) - text);
	}
	to = put(to, form, size_t(point));
	*to++ = '.';
	return size_t(put(to, form + point, size_t(count - point)) - text);
}

} // namespace godot
