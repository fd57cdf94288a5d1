// A child's hands: two quick taps on one spot, anywhere. The second tap may only act on what the first one has hit.
//
// KESTOVA_RANDOM_SECONDS of game time for each language and KESTOVA_RANDOM_SEED turn it into a long search.

#include "panel_play.h"

#include "game/world/unlock_tile.h"
#include "support/fn_callable.h"
#include "support/maths.h"

#include <godot_cpp/classes/file_dialog.hpp>

#include <random>

namespace godot {

namespace {

constexpr int64_t kRich = 1'000'000'000'000;

struct Pressed {
	uint64_t id = 0;
	std::string words; // with those of its row

	bool operator==(const Pressed &other) const { return id == other.id || words == other.words; }
};

struct QuickTaps : PanelPlay, testing::WithParamInterface<const char *> {
	void on_start() override {
		tree->connect("node_added", fn_call(tree, [this](const Variant **added, int) {
			if (Button *button = live_in<Button>(*added[0]); button && !button->has_meta("watched")) {
				button->set_meta("watched", true);
				button->connect("pressed", fn(button, [this, button] { pressed = { button->get_instance_id(), words_of(button) }; }));
			}
			if (FileDialog *dialog = live_in<FileDialog>(*added[0])) // the machine's folders
				fn(dialog, [dialog] { dialog->emit_signal("canceled"); }).call_deferred();
			return Variant();
		}));
		PanelPlay::on_start();
	}
	static std::string words_of(Button *button) {
		const std::string words = text(button->get_text());
		const TypedArray<Node> labels = (words.empty() ? button : button->get_parent())->find_children("*", "Label", true, false);
		if (!labels.is_empty())
			return words + " of " + text(live_in<Label>(labels[0])->get_text());
		return words.empty() ? text(String(button->get_path())) : words;
	}

	World *farm() const { return scene_root() && world() && !world()->building ? world() : nullptr; }
	bool is_on_a_tile() const { // which takes its price by itself
		return std::ranges::any_of(find_all<UnlockTile>(), [this](const UnlockTile *tile) { return ground_distance(tile->get_position(), farmer_at()) < 2; });
	}

	float up_to(float most) { return most * float(dice() % 10000) / 10000; }
	Vector2 somewhere() { // mostly on a button
		std::vector<Button *> buttons = find_all<Button>();
		std::erase_if(buttons, [this](const Button *button) { return !can_tap(button); });
		const Rect2 area = buttons.empty() || dice() % 4 == 0 ? root->get_visible_rect() : on_screen(buttons[dice() % buttons.size()]);
		const float x = up_to(1), y = up_to(1);
		return area.position + area.size * Vector2(x, y);
	}
	Pressed tap_at(const Vector2 &place) { // returns the button that this pressed, if any
		pressed = {};
		finger_down(0, place);
		wait(up_to(0.2f));
		finger_up(0, place);
		return pressed;
	}

	std::mt19937 dice;
	Pressed pressed;
};

} // namespace

TEST_P(QuickTaps, OnlyRepeatWhatTheFirstOneHit) {
	const auto from_environment = [](const char *name, double fallback) { return getenv(name) ? atof(getenv(name)) : fallback; };
	dice.seed(int(from_environment("KESTOVA_RANDOM_SEED", 1)));
	with_goals = true;
	int repeated = 0, refused = 0;
	for (double played_s = 0; played_s < from_environment("KESTOVA_RANDOM_SECONDS", 60) && !HasFailure(); played_s += 1.2) {
		if (!farm() || world()->money < kRich / 2) {
			if (Save::instance)
				end();
			play({ "--fresh", "--stage=300", std::string("--lang=") + GetParam() });
			world()->money = kRich;
		}
		const Vector2 place = somewhere();
		const Pressed first = tap_at(place);
		wait(up_to(0.25f));
		const World *before = farm();
		const int64_t money = before ? before->money : 0;
		const Vector3 farmer = before ? farmer_at() : Vector3();
		const Pressed second = tap_at(place + Vector2(up_to(20), up_to(20)));
		if (first.id && second.id) {
			EXPECT_EQ(first, second) << first.words << ", then " << second.words << " at " << text(place);
			repeated++;
		} else if (first.id && before && before == farm()) {
			EXPECT_TRUE(world()->money >= money || is_on_a_tile()) << "paid after " << first.words;
			EXPECT_LT(farmer.distance_to(farmer_at()), 5) << "travelled after " << first.words;
			refused++;
		}
		wait(0.4 + up_to(0.8f));
	}
	printf("%d second taps did the same again, %d did nothing\n", repeated, refused);
}

INSTANTIATE_TEST_SUITE_P(, QuickTaps, testing::Values("en", "ar"));

} // namespace godot
