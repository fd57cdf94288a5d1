// Goods and animals after a number, by the names that stand there in English.

#include "game/hud/arabic/arabic.h"

namespace godot {

namespace {

// clang-format off
constexpr Lang::CountedRow kRows[] = {
	{ "EGG",           "بيضة",        "بيضتين",        "بيضات" },
	{ "EGGS",          "بيضة",        "بيضتين",        "بيضات" },
	{ "GOLDEN EGG",    "بيضة دهب",    "بيضتين دهب",    "بيضات دهب" },
	{ "GOLDEN EGGS",   "بيضة دهب",    "بيضتين دهب",    "بيضات دهب" },
	{ "FISH",          "سمكة",        "سمكتين",        "سمكات" },
	{ "CALF",          "عجل",         "عجلين",         "عجول" },
	{ "CALVES",        "عجل",         "عجلين",         "عجول" },
	{ "HEN",           "دجاجة",       "دجاجتين",       "دجاجات" },
	{ "HENS",          "دجاجة",       "دجاجتين",       "دجاجات" },
	{ "CHICKENS",      "دجاجة",       "دجاجتين",       "دجاجات" },
	{ "DRUMSTICK",     "ورك دجاج",    "وركين دجاج",    "أوراك دجاج" },
	{ "CHICKEN",       "ورك دجاج",    "وركين دجاج",    "أوراك دجاج" },
	{ "BREAD",         "رغيف",        "رغيفين",        "أرغفة" },
	{ "CAKE",          "كيكة",        "كيكتين",        "كيكات" },
	{ "CAKES",         "كيكة",        "كيكتين",        "كيكات" },
	{ "APPLE",         "تفاحة",       "تفاحتين",       "تفاحات" },
	{ "APPLES",        "تفاحة",       "تفاحتين",       "تفاحات" },
	{ "ORANGE",        "برتقالة",     "برتقالتين",     "برتقالات" },
	{ "ORANGES",       "برتقالة",     "برتقالتين",     "برتقالات" },
	{ "BLANKET",       "بطانية",      "بطانيتين",      "بطانيات" },
	{ "BLANKETS",      "بطانية",      "بطانيتين",      "بطانيات" },
	{ "COWS",          "بقرة",        "بقرتين",        "بقرات" },
	{ "SHEEP",         "خروف",        "خروفين",        "خرفان" },
	{ "BEEHIVES",      "خلية نحل",    "خليتين نحل",    "خلايا نحل" },
	{ "APPLE TREES",   "شجرة تفاح",   "شجرتين تفاح",   "شجرات تفاح" },
	{ "ORANGE TREES",  "شجرة برتقال", "شجرتين برتقال", "شجرات برتقال" },
	{ "COFFEE SHRUBS", "شجرة بن",     "شجرتين بن",     "شجرات بن" },
};
// clang-format on

} // namespace

constinit const std::span<const Lang::CountedRow> arabic::counted = kRows;

} // namespace godot
