#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

// Hints, each shown once per farm, and warnings: one at a time on the tutorial's card, while the tutorial doesn't need it.
class FarmTips : public Node {
	GDCLASS(FarmTips, Node)

public:
	static const Dictionary &tips(); // key: text

	void show(const String &key);
	// Shown before everything that waits. A Callable gives the text when its turn comes, or nothing if it no longer holds.
	void alert(const Variant &text);
	void _process(double delta) override;
	void _dismiss();

	void load_from(const Dictionary &farm, bool fresh); // the whole of it
	Array to_save() const { return seen.keys(); }

	World *world = nullptr;
	Dictionary seen; // key: true
	Array queue; // keys and warnings; a warning is a text after a "!", or a Callable

protected:
	static void _bind_methods();

private:
	void put_first(const Variant &warning);
	void check();
	void keep_true();
	void show_next();
	void end_banner();

	Variant shown; // the item of the last banner
	String words; // its text

	// Real seconds
	double banner_s = 0; // left for the one that shows; behind a card it pauses
	double gap_s = 2;
	double check_in_s = 3;
};

} // namespace godot
