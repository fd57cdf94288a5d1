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
	void alert(const String &text); // before all that waits
	void _process(double delta) override;
	void _dismiss();

	void load_from(const Dictionary &f, bool fresh); // from the whole farm
	Array to_save() const { return seen.keys(); }

	World *world = nullptr;
	Dictionary seen; // key: true
	Array queue; // keys, and warnings behind a "!"

protected:
	static void _bind_methods();

private:
	void check();
	void show_next();
	void end_banner();

	// Real seconds
	double banner_s = 0; // left of the one that shows
	double gap_s = 2;
	double check_in_s = 3;
};

} // namespace godot
