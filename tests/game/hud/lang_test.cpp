#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "support/play.h"

#include <godot_cpp/classes/canvas_layer.hpp>

namespace godot {
namespace {

struct Arabic : Play {
	// The marks that keep a run left to right, as < and >
	static std::string marked(const String &shown) { return text(shown.replace(String::chr(0x2066), "<").replace(String::chr(0x2069), ">")); }
};

TEST_F(Arabic, FindsATextWholeOrByItsPieces) {
	start({ "--lang=ar" });
	const std::pair<const char *, const char *> cases[] = {
		{ "MY FARMS", "مزارعي" },
		{ "  MY FARMS ", "  مزارعي " },
		{ "WATER 75%", "مية <75%>" },
		{ "BECAUSE YOU PLAYED 2 H 15 MIN YESTERDAY", "عشان لعبت امبارح <2> س و<15> د" },
		{ "GIFT MY FARMS TO Omar", "\u200fهدية مزارعي لـ\u00a0Omar" },
		{ "MY FARMS\n\nALL $", "مزارعي\n\nالكل $" },
		{ "MY FARMS   ALL $  MY FARMS", "مزارعي   الكل $  مزارعي" },
		{ "MY FARMS +$1.5K", "مزارعي <+$1.5K>" },
		{ "MY FARMS 3/8", "مزارعي <3/8>" },
		{ "MY FARMS: 20% OFF", "مزارعي: خصم <20%>" },
		{ "NO SUCH (TEXT)", "NO SUCH (TEXT)" },
		{ "1.5K EGGS", "\u200f<1.5K> بيضة" },
		{ "MY FARMS\n1.5K EGGS", "مزارعي\n\u200f<1.5K> بيضة" }, // each line by itself
		{ "12", "<12>" },
		{ "", "" },
	};
	for (const auto &[english, arabic] : cases)
		EXPECT_EQ(marked(Lang::t(english)), arabic);
}

TEST_F(Arabic, LabelsFollowTheLanguageButtonAndLeaveNumbersAlone) {
	start();
	auto *layer = add(memnew(CanvasLayer));
	layer->set_layer(100);
	Label *label = UI::add(layer, UI::label("MY FARMS", 30));
	Button *toggle = UI::add(layer, UI::lang_button(26, Vector2(240, 80)));
	EXPECT_EQ(text(Lang::t("MY FARMS")), "MY FARMS");

	tap(toggle);
	EXPECT_EQ(text(label->atr(label->get_text())), "مزارعي");
	EXPECT_EQ(text(toggle->get_text()), "ENGLISH");
	for (const char *same : { "II", "12", "$1.5K", "+20%" })
		EXPECT_EQ(text(label->atr(same)), same);

	tap(toggle);
	EXPECT_EQ(text(label->atr(label->get_text())), "MY FARMS");
	EXPECT_EQ(text(toggle->get_text()), "العربية");
}

TEST_F(Arabic, ReportsAMissingTextOnceEvenAfterTheCacheOverflowed) {
	start({ "--lang=ar", "--trmiss" });
	Lang::t("NOWHERE");
	for (int i = 0; i < 3100; i++)
		Lang::t(itos(i));
	Lang::t("NOWHERE");
	Lang::trace_misses = false;
	EXPECT_NE(log().find("TRMISS NOWHERE"), std::string::npos);
	EXPECT_EQ(log().find("TRMISS NOWHERE"), log().rfind("TRMISS NOWHERE"));
	EXPECT_EQ(text(Lang::t("MY FARMS")), "مزارعي");
}

TEST_F(Arabic, NamesAndSumsAreMarkedOnlyOnce) {
	start({ "--lang=ar" });
	const String once = UI::bidi("Omar has 3 hens $1.5K");
	EXPECT_EQ(marked(once), "<Omar has 3 hens> <$1.5K>");
	EXPECT_EQ(UI::bidi(once), once);
	const String news = UI::bidi(String::utf8("Omar معاه 3"));
	EXPECT_EQ(marked(news), "\u200f<Omar> معاه <3>") << "it reads from the right, though the first letter is Latin";
	EXPECT_EQ(UI::bidi(news), news);
}

} // namespace
} // namespace godot
