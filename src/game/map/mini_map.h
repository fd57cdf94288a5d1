#pragma once

#include "game/hud/flat_shapes.h"

#include <godot_cpp/classes/control.hpp>
#include <godot_cpp/classes/input_event.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class World;

// Where the farmer is, and one tap to anywhere else. It shows the farm's regions as two rows of cards that scroll, or
// the four plots of the shared map. Set `world` before it enters the tree.
class MiniMap : public Control {
	GDCLASS(MiniMap, Control)

public:
	static const Dictionary &region_labels(); // region id: its name in one word

	void _ready() override;
	void _process(double delta) override;
	void _draw() override;
	void _gui_input(const Ref<InputEvent> &event) override;

	bool shared_on() const;
	bool map_shown() const; // instead of the cards

	// In its own pixels
	Rect2 card_rect(int region) const;
	Rect2 arrow_rect(Side side) const; // a signpost, left or right
	Rect2 toggle_rect() const;
	Rect2 plot_rect(int slot) const;
	float max_scroll() const;

	World *world = nullptr;
	bool map_view = false; // the toggle's choice; away from the player's own land the map always shows
	float scroll = 0;

protected:
	static void _bind_methods() {}

private:
	// What the farm view shows
	struct Card {
		bool owned, mortgaged, here;
		unsigned used_slots; // one bit each
		bool operator==(const Card &) const = default;
	};
	struct Truck {
		int region;
		Vector3 dock;
		bool one_good, waits;
		bool operator==(const Truck &) const = default;
	};
	struct Seen {
		bool map = false, toggle = false, arabic = false;
		std::vector<Card> cards; // by region
		std::vector<Truck> trucks;
		bool operator==(const Seen &) const = default;
	};

	// mini_map.cpp
	int columns() const;
	int region_here() const; // -1: none
	float across(int region, float x) const; // 0 to 1
	float scroll_target(int region) const;
	bool can_page(Side side) const;
	bool has_toggle() const;
	Vector2 truck_point(const Truck &truck) const;
	Vector2 map_point(const Vector2 &place) const;
	void _look();
	void _look_at_cards();
	void _look_at_trucks();
	void _blink();
	bool _is_in_sight(int region) const;
	void _scroll_to(float pixels, float hold_s);
	void _touch(int index, bool pressed, const Vector2 &at);
	void _tap(const Vector2 &at);
	void _tap_map(const Vector2 &at);

	// mini_map_drawing.cpp
	void _draw_farm();
	void _draw_cards();
	void _draw_card(int region);
	void _name_card(int region);
	void _draw_house();
	void _draw_glows();
	void _draw_farmer();
	void _draw_truck(const Truck &truck);
	void _mark_truck(const Truck &truck);
	void _draw_arrows();
	void _draw_arrow(Side side);
	void _draw_map();
	void _draw_plot(int slot, int member);
	void _draw_toggle();
	static void _draw_dot(FlatShapes &layer, const Vector2 &at, float radius, float rim, const Color &color);
	void _name(const String &text, const Rect2 &over, float baseline, int font_size, int outline, const Color &color, const Color &edge = Color(0, 0, 0, 0.55f));
	void _draw_names();
	bool _is_covered(float from, float to) const;

	struct Name { // a text over the shapes
		String text;
		Vector2 start;
		float width;
		int font_size, outline;
		Color color, edge;
	};

	std::vector<String> regions; // their ids
	FlatShapes shapes, dots; // for drawing; the names go over the shapes, and the map's dots over the names
	std::vector<Name> names;
	Ref<ArrayMesh> ground, markers; // what shows them
	MeshInstance2D *cards = nullptr; // of the farm view, under the ground
	MeshInstance2D *glows = nullptr, *trucks = nullptr; // on the cards, and move with them
	Seen seen, seen_before, drawn;
	Vector2 drawn_size; // the map's, when its cards were drawn
	float redraw_timer = 0;
	float hold_timer = 0; // while it runs the cards don't follow the farmer
	int touch_index = -1; // the finger that is followed
	Vector2 press_at;
	float press_scroll = 0;
	bool dragged = false, press_counts = true;
};

} // namespace godot
