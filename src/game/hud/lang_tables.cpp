#include "game/hud/lang.h"

#include "game/hud/arabic/arabic.h"

#include <cstring>

namespace godot {

namespace {

constexpr Lang::Row kCompositions[] = {
	{ "{} + {}", "{0} + {1}" },
	{ "+ {}", "+ {0}" },
	{ "{} +{#}", "{0} +{1}" },
	{ "{} +${#}", "{0} +${1}" },
	{ "{} {#}/{#}", "{0} {1}/{2}" },
	{ "{} {#}", "{0} {1}" },
	{ "{#} {}", "{0} {1}" },
	{ "{}!", "{0}!" },
	{ "{}: {}", "{0}: {1}" },
	{ "{} ({})", "{0} ({1})" },
};

std::vector<Lang::Row> rows_of_all_topics(bool with_slots) {
	using namespace arabic;
	std::vector<Lang::Row> rows;
	for (const std::span<const Lang::Row> topic : { goods, buildings, events, shops, goals, screens, session, friends })
		for (const Lang::Row &row : topic)
			if ((std::strchr(row.english, '{') != nullptr) == with_slots)
				rows.push_back(row);
	return rows;
}

} // namespace

std::vector<Lang::Row> Lang::exact_rows() {
	return rows_of_all_topics(false);
}

std::vector<Lang::Row> Lang::pattern_rows() {
	return rows_of_all_topics(true);
}

std::span<const Lang::Row> Lang::composition_rows() {
	return kCompositions;
}

std::span<const Lang::CountedRow> Lang::counted_rows() {
	return arabic::counted;
}

} // namespace godot
