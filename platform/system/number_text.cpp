#include "system/number_text.h"

#include "core/text.h"

#include <array>
#include <cfloat>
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

constexpr auto kPowers = [] {
	std::array<uint64_t, 20> powers = { 1 };
	for (size_t i = 1; i < powers.size(); i++)
		powers[i] = powers[i - 1] * 10;
	return powers;
}();

// Most numbers are neither tiny nor huge: one multiplication turns them into a whole number of that many digits. Null when
// the last digit is too close to call.
char *put_common(char *to, double number, int digits) {
	if (LDBL_MANT_DIG < 64 || digits > 15 || number < 1e-3 || number >= 1e15)
		return nullptr;
	int decimals = digits; // after the point
	while (decimals > 0 && number >= double(kPowers[size_t(digits - decimals)]))
		decimals--;
	for (double size = number; size < 0.1; size *= 10)
		decimals++;
	const long double scaled = static_cast<long double>(number) * kPowers[size_t(decimals)];
	uint64_t all = uint64_t(scaled);
	const double rest = double(scaled - all);
	if (std::fabs(rest - 0.5) < 1e-2)
		return nullptr;
	all += rest > 0.5;
	for (int run : { 8, 4, 2, 1 })
		if (decimals >= run && all % kPowers[size_t(run)] == 0) {
			all /= kPowers[size_t(run)];
			decimals -= run;
		}
	to = std::to_chars(to, to + 20, all / kPowers[size_t(decimals)]).ptr;
	if (decimals == 0)
		return put_point(to);
	*to++ = '.';
	all %= kPowers[size_t(decimals)];
	for (int i = decimals; i-- > 0; all /= 10)
		to[i] = char('0' + all % 10);
	return to + decimals;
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

	if (char *end = put_common(to, number, digits))
		return size_t(end - text);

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
