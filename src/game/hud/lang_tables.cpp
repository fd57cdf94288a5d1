#include "game/hud/lang.h"

namespace godot {

namespace {

constexpr Lang::Row kExact[] = {
	{ "ALL $", "الكل $" },
	{ "MY FARMS", "مزارعي" },
	{ "OPENS AT LEVEL %d", "تفتح عند ليفل %d" },
};

// U+200F in front makes a line run right to left whatever its first slot holds.
constexpr Lang::Row kPatterns[] = {
	{ "WATER {#}%", "مية {0}%" },
	{ "{#}% OFF", "خصم {0}%" },
	{ "BECAUSE YOU PLAYED {#} H {#} MIN YESTERDAY", "عشان لعبت امبارح {0} ساعة و{1} دقيقة" },
	{ "GIFT {} TO {}", "\u200fهدية {0} لـ {1}" },
};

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
};

} // namespace

std::span<const Lang::Row> Lang::exact_rows() {
	return kExact;
}

std::span<const Lang::Row> Lang::pattern_rows() {
	return kPatterns;
}

std::span<const Lang::Row> Lang::composition_rows() {
	return kCompositions;
}

} // namespace godot
