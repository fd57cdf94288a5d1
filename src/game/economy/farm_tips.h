#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

// Hints, each once a farm, and warnings: one at a time on the tutorial's card, while the tutorial doesn't need it.
class FarmTips : public Node {
	GDCLASS(FarmTips, Node)

public:
	static const Dictionary &tips(); // key: text

	void show(const String &key);
	// Before all that waits. A Callable tells the text once it can be seen, and nothing if it no longer holds.
	void alert(const Variant &text);
	void _process(double delta) override;
	void _dismiss();

	void load_from(const Dictionary &f, bool fresh); // from the whole farm
	Array to_save() const { return seen.keys(); }

	World *world = nullptr;
	Dictionary seen; // key: true
	Array queue; // keys, and warnings: behind a "!", or Callables

protected:
	static void _bind_methods();

private:
	void put_first(const Variant &warning);
	void check();
	void keep_true();
	void show_next();
	void end_banner();

	Variant shown; // the item of the last banner
	String words; // that it told

	// Real seconds
	double banner_s = 0; // left of the one that shows; it rests behind a card
	double gap_s = 2;
	double check_in_s = 3;
};

} // namespace godot
