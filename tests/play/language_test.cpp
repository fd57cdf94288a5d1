// The language is switched on the pause card of a farm at work.

#include "game/hud/lang.h"
#include "panel_play.h"

#include <gmock/gmock.h>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/reg_ex.hpp>
#include <godot_cpp/classes/reg_ex_match.hpp>
#include <godot_cpp/classes/texture_rect.hpp>

#include <set>

namespace godot {
namespace {

using testing::IsEmpty;
using testing::UnorderedElementsAre;

constexpr const char *kEnglishWord = "[A-Z]{2}", *kArabicWord = "[ء-ي]";

struct Language : PanelPlay {
	// Those of the texts shown below this node that match this pattern
	std::set<std::string> texts_with(const char *word, Node *below) const {
		const Ref<RegEx> wanted = RegEx::create_from_string(String::utf8(word));
		std::set<std::string> found;
		const auto collect = [&](const auto &nodes) {
			for (const auto *node : nodes)
				if (const String shown = node->atr(node->get_text()); node->is_visible_in_tree() && wanted->search(shown).is_valid())
					found.insert(text(shown));
		};
		collect(find_all<Label>(below));
		collect(find_all<Button>(below));
		collect(find_all<Label3D>(below));
		return found;
	}
	void switch_to(const String &language, double wait_s = 0.25) {
		hud()->open_pause();
		wait(0.4);
		tap(language);
		wait(wait_s);
	}
	void resume() {
		tap(Lang::t("RESUME"));
		wait(1);
	}
};

TEST_F(Language, TheCardAndTheTopBarFollowAtOnceAndTheFarmWhenPlayGoesOn) {
	with_goals = true;
	play({ "--nodaily", "--stage=6" });
	wait(20); // for the toasts to go, which keep their language
	const auto english_in_top_bar = [&] { return sees("MY FARM") || sees("HAPPY ") || sees("SPRING") || sees("TASKS"); };

	switch_to(U"العربية");
	EXPECT_THAT(texts_with(kEnglishWord, hud()->panel_layer), UnorderedElementsAre("ENGLISH"));
	EXPECT_FALSE(english_in_top_bar());
	resume();
	shot("switched_to_arabic");
	EXPECT_THAT(texts_with(kEnglishWord, root), IsEmpty());

	switch_to("ENGLISH");
	EXPECT_THAT(texts_with(kArabicWord, hud()), UnorderedElementsAre("العربية"));
	resume();
	EXPECT_THAT(texts_with(kArabicWord, root), IsEmpty());
}

TEST_F(Language, WhatWasSetUpInArabicTurnsEnglish) {
	play({ "--nodaily", "--stage=200", "--lang=ar", "--fakemap=1" }); // with a security office
	wait(30); // for a gift, and for the toasts to go
	hud()->show_move("coop_a", world());
	switch_to("ENGLISH");
	resume();
	expect_text("MOVE COOP");
	expect_text("OPEN!");
	EXPECT_THAT(texts_with(kArabicWord, root), UnorderedElementsAre("سكن العمال")) << "which is a name";
}

TEST_F(Language, TheNextLandsSignFollows) {
	play_farm({ { "coop_a", 1 }, { "coop_b", 2 }, { "stall_egg2", 1 } });
	for (const char *language : { "ar", "en" }) {
		Save::instance->set_lang(language);
		EXPECT_THAT(texts_with("OPENS|تفتح", world()), UnorderedElementsAre(text(Lang::t("OPENS AT LEVEL 4")))) << language;
		world()->emit_signal("go_reload"); // for a sign that was set up in this language
		wait_for_farm();
	}
}

TEST_F(Language, InArabicACardReadsFromTheRight) {
	play_dairy(100'000);
	const auto middle = [](const Control *control) { return on_screen(control).get_center().x; };
	const auto place_of = [&](const char *english) { return middle(find_text(Lang::t(english))); };

	switch_to(U"العربية", 0);
	EXPECT_GT(place_of("HOW TO PLAY"), place_of("SAVE GAME")) << "the open card turns round at once";
	resume();

	open(hud()->market_button);
	choose_tab(Lang::t("BUY"));
	EXPECT_GT(place_of("DEALS"), place_of("MORE"));
	auto *row = around<HBoxContainer>(find_text(Lang::t("20 EGGS")));
	EXPECT_GT(middle(find_all<TextureRect>(row).front()), place_of("20 EGGS"));
	EXPECT_GT(place_of("20 EGGS"), middle(find_all<Button>(row).front()));
}

} // namespace
} // namespace godot
