#include "hud_fixture.h"

#include <godot_cpp/classes/scroll_container.hpp>

namespace godot {
namespace {

const Vector2 kField(360, 800);

struct Stick : HudTest {
	Joystick *stick = nullptr;
	int taps = 0;
	std::vector<int> zooms;

	void SetUp() override {
		HudTest::SetUp();
		show();
		stick = hud->joystick;
		stick->connect("tapped", counts(taps));
		stick->connect("zoomed", fn_call(hud, [this](const Variant **step, int) {
			zooms.push_back(*step[0]);
			return Variant();
		}));
	}

	bool steers_from(const Vector2 &start) {
		press(start);
		move(start + Vector2(0, 200));
		const bool steers = stick->move != Vector2();
		release(start + Vector2(0, 200));
		return steers;
	}
};

TEST_F(Stick, LeansWithTheMouseAndItsCentreFollows) {
	press(kField);
	move(kField + Vector2(5, 0));
	EXPECT_EQ(stick->move, Vector2());
	frame();
	EXPECT_TRUE(sees("DRAG TO MOVE"));
	move(kField + Vector2(30, 0));
	EXPECT_NEAR(stick->move.x, 0.476, 0.001);
	move(kField + Vector2(200, 0));
	EXPECT_EQ(stick->move, Vector2(1, 0));
	move(kField + Vector2(95, -63));
	EXPECT_TRUE(stick->move.is_equal_approx(Vector2(0, -1)));
	frame();
	shot("stick");
	release(kField);
	EXPECT_EQ(stick->move, Vector2());
	EXPECT_EQ(taps, 0);
	EXPECT_FALSE(sees("DRAG TO MOVE"));
	EXPECT_TRUE(Save::instance->moved);
}

TEST_F(Stick, OnlyAShortStillTouchIsATap) {
	const struct { double held_s; float travel; int taps; } cases[] = { { 0.25, 10, 1 }, { 0.32, 0, 0 }, { 0.1, 24, 0 } };
	for (const auto &c : cases) {
		taps = 0;
		press(kField);
		move(kField + Vector2(c.travel, 0));
		wait(c.held_s);
		release(kField);
		EXPECT_EQ(taps, c.taps) << c.held_s << " s, " << c.travel << " far";
	}
	finger_down(0, kField);
	finger_up(0, kField, true);
	EXPECT_EQ(taps, 0);
}

TEST_F(Stick, AButtonThatWasMissedTakesTheNextTapHoweverQuick) {
	int shown = 0;
	hud->alert_button->connect("pressed", counts(shown));
	const Rect2 button = on_screen(hud->alert_button);
	tap(button.position + Vector2(-8, 40));
	EXPECT_EQ(taps, 1);
	wait(0.1);
	tap(button.position + Vector2(8, 40));
	EXPECT_EQ(shown, 1);
}

TEST_F(Stick, DoesNotStartOnTheTopBandOnAButtonOrUnderACard) {
	EXPECT_FALSE(steers_from({ 400, 229 }));
	EXPECT_TRUE(steers_from({ 400, 230 }));

	const Vector2 zoom = hud->zoom_button->get_global_rect().get_center();
	EXPECT_FALSE(steers_from(zoom));
	hud->zoom_button->hide();
	EXPECT_TRUE(steers_from(zoom));

	hud->show_victory();
	EXPECT_FALSE(steers_from({ 20, 800 }));
	hud->close_panel();
	frame();
	EXPECT_TRUE(steers_from({ 20, 800 }));
}

TEST_F(Stick, ASecondFingerTurnsWalkingIntoPinching) {
	finger_down(0, kField - Vector2(50, 0));
	finger_move(0, kField);
	ASSERT_NE(stick->move, Vector2());
	finger_down(1, kField + Vector2(100, 0));
	EXPECT_EQ(stick->move, Vector2());
	finger_move(1, kField + Vector2(134, 0));
	EXPECT_TRUE(zooms.empty());
	finger_move(1, kField + Vector2(136, 0));
	finger_move(1, kField + Vector2(140, 0));
	finger_move(1, kField + Vector2(100, 0));
	EXPECT_EQ(zooms, (std::vector{ -1, 1 }));
}

TEST_F(Stick, LosingTheFocusStopsTheFarmerAndForgetsTheFingers) {
	finger_down(1, kField);
	finger_move(1, kField + Vector2(80, 0));
	root->propagate_notification(Node::NOTIFICATION_WM_WINDOW_FOCUS_OUT);
	EXPECT_EQ(stick->move, Vector2());
	EXPECT_TRUE(steers_from(kField));
}

TEST_F(Stick, TheWheelZoomsOverTheFieldAndScrollsAPanel) {
	move(kField);
	wheel(kField, -1);
	wheel(kField, 1);
	EXPECT_EQ(zooms, (std::vector{ -1, 1 }));
	zooms.clear();

	open_rows(30);
	const ScrollContainer *list = find<ScrollContainer>();
	wheel(kField, 2);
	frame();
	const int wheeled = list->get_v_scroll();
	EXPECT_GT(wheeled, 0);
	drag({ 250, 1000 }, { 250, 600 });
	frame();
	EXPECT_GT(list->get_v_scroll(), wheeled + 300);
	EXPECT_EQ(zooms.size(), 0u);
}

TEST_F(Stick, AWheelNotchIsOneStepHoweverTheSystemReportsIt) {
	move(kField);
	const struct {
		int notches;
		float factor;
		double each_s;
		size_t steps;
	} cases[] = {
		{ 3, 1, 0, 3 }, // a mouse
		{ 3, 0, 0, 3 }, // where the system gives no factor
		{ 1, 3, 0, 1 }, // a quick turn
		{ 3, 0.1f, 0.3, 3 }, // slow notches, as some systems report them
		{ 15, 0.05f, 0.01, 1 }, // a touchpad
		{ 1, 0.05f, 0, 0 }, // that was only touched
	};
	for (const auto &c : cases) {
		zooms.clear();
		wait(1);
		for (int i = 0; i < c.notches; i++) {
			wheel(kField, 1, c.factor);
			wait(c.each_s);
		}
		EXPECT_EQ(zooms, std::vector<int>(c.steps, 1)) << c.notches << " of " << c.factor;
	}
	wheel(kField, -1);
	EXPECT_EQ(zooms.back(), -1);
}

} // namespace
} // namespace godot
