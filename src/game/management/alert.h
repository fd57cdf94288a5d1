#pragma once

#include "support/maths.h"

#include <godot_cpp/variant/string.hpp>

#include <cstdint>
#include <vector>

namespace godot {

// One thing that the player can do about a problem. Its text is in English, already formatted.
struct AlertFix {
	enum Action {
		GO, // to `at`, or pay the hiring tile there; with no place it is only advice
		BUY, // a pack of the good `what` at the market, for `place`
		MEDICINE,
		HIRE, // one more helper for the post `what`, or all missing "guards", at `price`
		EXTRA, // one more building of the kind `what`
		MOVE, // the building `what`, which stands at `at`
		PAY, // the bank
	};

	String text;
	Vector3 at = nowhere();
	Action action = GO;
	String what = {};
	int64_t price = 0;
	String place = {}; // the station that lacks it, or "@feed"
	String in_short = {}; // without the reason or the price, for where there is little room; empty: use `text`

	bool operator==(const AlertFix &) const = default;
};

// A problem of the farm: what is wrong, why, and what helps.
struct Alert {
	static String kind_of(const String &key) { return key.get_slice(":", 0); }
	String kind() const { return kind_of(key); }

	String title;
	std::vector<AlertFix> fixes; // the best first
	String icon = {}; // a good, or none
	std::vector<String> why = {}; // the good that is short, then the one that its maker lacks, and so on
	String key = {}; // its kind, and after a colon which one of that kind

	bool operator==(const Alert &) const = default;
};

} // namespace godot
