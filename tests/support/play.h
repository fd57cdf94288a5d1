#pragma once

// The real game in the test's own process, played as a person would: autoload nodes, main scene, taps and keys.
//
//   TEST_F(Play, TheFarmIsKept) {
//       start({ "--play" });
//       tap("SAVE");
//       restart();
//       …
//
// With KESTOVA_SHOTS=folder in the environment, shot() saves its pictures there; KESTOVA_LOG=1 shows what the game prints.
// KESTOVA_LANG=ar plays in Arabic, for its pictures and its TRMISS lines: a test that looks closely at a text may fail then.

#include "support/fixture.h"
#include "support/input.h"

#include <godot_cpp/classes/control.hpp>

#include <functional>

namespace godot {

class Play : public KestovaTest {
public:
	using Words = std::vector<std::string>;
	static constexpr Vector2i kUpright = Vector2i(720, 1560), kWide = Vector2i(1920, 1080);
	static constexpr double kFirstDay = 1798279200; // Unix time at a test's start: 2026-12-26 10:00 UTC

	Vector2i window = kUpright; // of the next start
	double frame_s = 1.0 / 60.0; // of wait() and wait_until()

	// The program's life. `user://` stays from one start to the next, nothing else does.
	void start(const Words &switches = {});
	void end(); // by the window's close button
	void restart(const Words &switches = { "--play" }, double away_s = 0);
	void set_clock(double unix_time); // the system's; it runs on with the frames

	void wait(double seconds) { step(seconds, frame_s); }
	[[nodiscard]] bool wait_until(const std::function<bool()> &condition, double seconds);
	void hold(Key keycode, double seconds);

	// Controls by the text that they show, whole or else a part of it. Hidden ones don't count.
	Control *find_text(const String &text) const;
	bool sees(const String &text) const { return find_text(text); }
	void expect_text(const String &text, double within_s = 1);
	// Fails the test when the control is hidden, covered or off the screen. A frame passes.
	void tap(const String &text);
	void tap(Control *control);
	void tap(const Vector2 &position);
	bool can_tap(const Control *control) const; // nothing lies over its middle, it isn't a disabled button, and hasn't just come up by itself

	void scroll_to(Control *control); // by the wheel, until all of it shows
	static Rect2 on_screen(const Control *control) { return control->get_global_transform_with_canvas().xform(Rect2(Vector2(), control->get_size())); }

	template <class T>
	static T *around(Node *node) {
		while (node && !Object::cast_to<T>(node))
			node = node->get_parent();
		return Object::cast_to<T>(node);
	}

	void shot(const std::string &name); // draws this one frame
	std::string log() const; // all that the game has printed in this test

	// The first node of this class in the tree, and all of them
	template <class T>
	T *find() const {
		const std::vector<T *> all = find_all<T>();
		return all.empty() ? nullptr : all.front();
	}
	template <class T>
	std::vector<T *> find_all(Node *below = nullptr) const {
		std::vector<T *> found;
		each_node(below ? below : root, [&](Node *node) {
			if (T *one = Object::cast_to<T>(node))
				found.push_back(one);
		});
		return found;
	}

protected:
	void SetUp() override;
	void TearDown() override;
	virtual void on_start() {} // of each run of the game, before its first frame

private:
	static void each_node(Node *node, const std::function<void(Node *)> &visit);
	void new_process();
	std::string texts_seen() const;
};

} // namespace godot
