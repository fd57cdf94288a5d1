// The HUD on a real farm

#include "farm_play.h"
#include "game/data/farm_data.h"
#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/profile/save.h"
#include "game/sky/farm_sky.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/panel_container.hpp>
#include <godot_cpp/classes/v_box_container.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>

#include <algorithm>
#include <vector>

namespace godot {
namespace {

struct HudPlay : FarmPlay {
	Hud *hud() const { return world()->hud; }

	bool walks_with(Key keycode) {
		const Vector3 before = farmer_at();
		hold(keycode, 0.3);
		wait(0.5);
		return ground_distance(before, farmer_at()) > 0.3f;
	}

	Vector3 place_of(const String &id) const { return on_ground(read_vector2(FarmData::entry_by_id(id), "pos")); }
	void tap_building(const String &id) {
		world()->teleport(place_of(id) + Vector3(0, 0, 4), "HERE");
		wait(1);
		tap(world()->camera->unproject_position(place_of(id)));
		wait(0.3);
	}
};

TEST_F(HudPlay, KeysWalkTheFarmerButNotInAPauseOrWhileTyping) {
	play();
	wait(1);
	shot("farm");
	EXPECT_TRUE(walks_with(KEY_S));
	EXPECT_TRUE(walks_with(KEY_UP));

	hud()->open_pause();
	EXPECT_FALSE(walks_with(KEY_S));
	tap("RESUME");

	LineEdit *field = Hud::_line_edit("", "YOUR NAME", false, Callable());
	hud()->_prompt("name", "WHO ARE YOU?", "DONE", "NO", Callable(), Callable(), { .body = field });
	wait(0.5);
	tap(field);
	EXPECT_FALSE(walks_with(KEY_S));
	tap("DONE");
	EXPECT_TRUE(walks_with(KEY_S));
}

TEST_F(HudPlay, APinchWithAFingerOnAButtonOnlyZooms) {
	play_farm({ { "coop_a", 1 } }, { { "money", 500 } });
	wait(3);
	std::vector<Button *> buttons = find_all<Button>();
	std::erase_if(buttons, [this](const Button *button) { return !can_tap(button); });
	ASSERT_GT(buttons.size(), 5u);
	int pressed = 0;
	for (Button *button : buttons)
		button->connect("pressed", fn(tree, [&pressed] { pressed++; }));

	const Vector2 field(360, 1000);
	for (const int first_up : { 0, 1 })
		for (const Button *button : buttons) {
			SCOPED_TRACE(text(String(button->get_path())));
			Save::instance->zoom = 1;
			const Vector2 places[] = { on_screen(button).get_center(), field };
			for (int finger : { 0, 1 })
				finger_down(finger, places[finger]);
			finger_move(1, field.lerp(places[0], 0.4f));
			wait(0.4);
			EXPECT_EQ(Save::instance->zoom, 2);
			for (int finger : { first_up, 1 - first_up })
				finger_up(finger, places[finger]);
			wait(0.4);
			ASSERT_EQ(pressed, 0);
		}
	tap("MENU");
	EXPECT_EQ(pressed, 1);
}

TEST_F(HudPlay, TheTextCursorIsSeenAtEveryPlaceInASmallWindow) {
	window = kUpright / 2;
	start();
	wait(1);
	tap("NAME");
	LineEdit *field = find<LineEdit>();
	field->add_theme_color_override("caret_color", Color(1, 0, 0));
	for (int letters = 1; letters <= 12; letters++) {
		type(letters % 2 ? "i" : "a");
		frame();
		const Ref<Image> picture = root->get_texture()->get_image();
		const int y = int(on_screen(field).get_center().y / 2);
		int red = 0;
		for (int x = 0; x < picture->get_width(); x++)
			red += picture->get_pixel(x, y).is_equal_approx(Color(1, 0, 0));
		EXPECT_GT(red, 0) << letters;
	}
}

TEST_F(HudPlay, ThePauseCardSavesAndTheVictoryCardLeadsToTheTitle) {
	play();
	world()->money = 4321;
	hud()->open_pause();
	wait(0.5);
	tap("SAVE GAME");
	EXPECT_EQ(read_int(Save::instance->farm, "money"), 4321);
	tap("RESUME");

	hud()->show_victory();
	wait(0.5);
	tap("MENU");
	EXPECT_TRUE(wait_until([&] { return !world(); }, 2));
}

TEST_F(HudPlay, ZoomGoesRoundByItsButtonAndStopsAtTheEndsByTheWheel) {
	play();
	for (int level : { 0, 2, 1 }) {
		tap(hud()->zoom_button);
		EXPECT_EQ(Save::instance->zoom, level);
	}
	const Vector2 field(360, 800);
	move(field);
	wheel(field, 3);
	EXPECT_EQ(Save::instance->zoom, 2);
	hud()->show_victory();
	wheel(field, -1);
	EXPECT_EQ(Save::instance->zoom, 2);
}

TEST_F(HudPlay, ABuildingIsMovedAndBroughtBack) {
	play({ "--stage=60" });
	const Vector3 built_at = place_of("coop_a");
	tap_building("coop_a");
	shot("move_button");
	tap("MOVE");
	wait(0.5);
	EXPECT_FALSE(sees("BACK TO WHERE IT WAS BUILT"));
	EXPECT_TRUE(sees(String::utf8("★ EGGS")));
	tap("MILK");
	wait_for_farm();
	EXPECT_NE(place_of("coop_a"), built_at);

	tap_building("coop_a");
	tap("MOVE");
	wait(0.5);
	wheel(Vector2(360, 800), 10);
	frame();
	shot("move_panel");
	tap("MOVE");
	wait_for_farm();
	EXPECT_EQ(place_of("coop_a"), built_at);

	tap_building("coop_a");
	tap("MOVE");
	wait(0.5);
	const Array site = world()->free_slot("dairy");
	world()->register_extra(dictionary_of({ { "type", "homes" }, { "n", world()->next_extra_n() }, { "region", site[0] }, { "slot", site[1] }, { "k", 1 } }));
	tap("MILK");
	EXPECT_TRUE(world()->moves.is_empty()) << "something else is built there by now";
}

TEST_F(HudPlay, TheMenuUnfoldsOntoTheScreenAlsoWhenTheWindowTurns) {
	window = kWide;
	play();
	tap(hud()->menu_button);
	root->set_size(kUpright);
	wait(1);
	tap("GOALS");
	EXPECT_FALSE(hud()->panel_closed());
}

TEST_F(HudPlay, TheButtonsStayWhereTheyAreWhenTheTasksOpen) {
	with_goals = true;
	for (const char *language : { "en", "ar" }) {
		play({ "--fresh", "--nodaily", "--stage=6", "--weather=storm", std::string("--lang=") + language });
		wait(3);
		const Control *top_10 = find_text(Lang::t("TOP 10"));
		const Vector2 before = top_10->get_global_position();
		tap(Lang::t("TASKS"));
		wait(0.3);
		shot(std::string("tasks_") + language);
		EXPECT_EQ(top_10->get_global_position(), before) << language;
		end();
	}
}

TEST_F(HudPlay, WordsFadeInWhereTheFarmerComesAndFadeOutBehindHim) {
	play({ "--stage=60" });
	for (const char *group : { "pad_label", "up_label", "water_label" }) {
		SCOPED_TRACE(group);
		std::vector<const Label3D *> words;
		for (const Variant &word : tree->get_nodes_in_group(group))
			words.push_back(live_in<Label3D>(word));
		ASSERT_GT(words.size(), 4u);
		std::ranges::sort(words, {}, [](const Label3D *word) { return word->get_global_position().x; });
		put_farmer(on_ground(from_above(words.front()->get_global_position())));
		wait(1);
		for (const auto &[here, there] : { std::pair(words.back(), words.front()), std::pair(words.front(), words.back()) }) {
			EXPECT_TRUE(there->is_visible() && !here->is_visible());
			put_farmer(on_ground(from_above(here->get_global_position())));
			const auto is_half_seen = [](const Label3D *label) { return label->is_visible() && label->get_modulate().a > 0.2f && label->get_modulate().a < 0.8f; };
			EXPECT_TRUE(wait_until([&] { return is_half_seen(here) && is_half_seen(there); }, 1));
			wait(1);
			EXPECT_TRUE(here->is_visible() && here->get_modulate().a == 1 && here->get_outline_modulate().a == 1);
			EXPECT_FALSE(there->is_visible());
		}
	}
}

TEST_F(HudPlay, TheStatusOfAWetNightLeavesTheGiftsTheirPlace) {
	play();
	world()->sky->from_dict(dictionary_of({ { "t", 400 } }));
	world()->sky->set_weather("storm");
	for (const char *language : { "en", "ar" }) {
		Save::instance->set_lang(language);
		wait(0.5);
		const Rect2 status = on_screen(around<PanelContainer>(find_text(Lang::t("NIGHT: +50% PRICES"))));
		EXPECT_LT(status.get_end().x, on_screen(hud()->gift_button).position.x) << language;
		shot(std::string("wet_night_") + language);
	}
}

TEST_F(HudPlay, MoneyFliesIntoTheCounterAndTheLayoutFollowsTheLanguage) {
	window = kWide;
	play({ "--stage=60" });
	wait(1);
	hud()->fly_money(12'500, farmer_at());
	hud()->toast("MISSION DONE! +$240", Hud::GOOD);
	wait(0.3);
	shot("farm_wide");
	ASSERT_TRUE(sees("+$12.5K"));
	EXPECT_LT(find_text("+$12.5K")->get_index(), hud()->panel_layer->get_index()) << "it flies over an open card";
	wait(0.6);
	EXPECT_FALSE(sees("+$12.5K"));

	Save::instance->set_lang("ar");
	wait(0.3);
	EXPECT_EQ(Object::cast_to<Label>(find_text(Lang::t("HAPPY 100%")))->get_horizontal_alignment(), HORIZONTAL_ALIGNMENT_RIGHT);
	hud()->toast("WATER 75%", Hud::WARNING);
	hud()->ask_friends("rejoin", "GIFT MY FARMS TO Omar", "YES", Callable(), Callable());
	hud()->push_note("pig", "MY FARMS", "20% OFF");
	wait(2.5);
	shot("farm_arabic");
}

} // namespace
} // namespace godot
