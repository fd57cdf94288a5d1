#pragma once

#include "game/data/entry.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>

namespace godot {

class Label3D;
class World;

// A pad on the ground that sells the next level of a catalogue entry to the farmer who stands on it.
//
// Signal: completed(tile), as soon as it is paid. It then shrinks and frees itself.
class UnlockTile : public Node3D {
	GDCLASS(UnlockTile, Node3D)

public:
	static void reset_statics();
	static constexpr float kWalks = 1; // metres a second; a farmer at this pace only crosses, and pays nothing

	void setup(const Dictionary &p_d, int p_lvl, int64_t p_price, const String &p_title, int64_t already_paid = 0); // before it is added
	void _ready() override;
	void _process(double delta) override;

	float half() const { return tile_scale * (lvl < 1 ? 1.68f : 1.3f); } // of the ground on which it sells: as far as its frame swells, or its plate
	int64_t remaining() const { return price - paid; }
	Entry entry() const { return d; }
	bool sells_land() const { return read_text(d, KEY("kind")) == WORD("land"); } // not by entry(): it is asked all the time
	void on_stand(World *world, float dt);
	void on_leave();
	void set_held(bool on); // held, it takes no money until the farmer has stepped off it, and says so
	bool is_held() const { return note; }
	void set_near(bool on); // it is the nearest to the farmer: no other title covers its text
	void complete();
	void set_title(const String &t);

	Node3D *_preview(const String &kind) const; // a small model of what it sells (unlock_tile_previews.cpp)
	void _refresh();

	Dictionary d; // the entry's row
	int64_t price = 100, paid = 0;
	bool done = false;
	int lvl = 0; // of the entry now; 0: not built yet
	String title;
	float tile_scale = 1;
	float stand_t = 0; // seconds since the farmer stepped on
	float pay_t = 0; // the part of them that isn't paid for yet

	Node3D *fill = nullptr;
	Label3D *price_label = nullptr, *title_label = nullptr;
	Label3D *note = nullptr; // while it is held
	Node3D *frame = nullptr; // around a new build

protected:
	static void _bind_methods();
	void _notification(int what);

private:
	void add_plate();
	void add_labels();
	void add_frame();
	void place_title();

	Ref<StandardMaterial3D> frame_paint;
	double pulse_t = 0;
};

} // namespace godot
