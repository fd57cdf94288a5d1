#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class DirectionalLight3D;
class Viewport;

// Sets the saved picture quality; without a graphics card it starts below the best. On a phone it also watches the frame
// rate, and steps down a level at a time.
class AutoQuality : public Node {
	GDCLASS(AutoQuality, Node)

public:
	inline static bool forced = false; // also measures on a desktop
	inline static bool fixed = false; // the level was set by a launch switch
	inline static AutoQuality *instance = nullptr; // of the farm that is shown
	inline static bool in_software = false; // no graphics card draws
	static void reset_statics() { forced = fixed = in_software = false; }

	static void look_for_card(); // once the window is there
	static int level();
	static void show_in(Viewport *picture, DirectionalLight3D *sun); // at this level

	// Saved, and shown at once. Where the frame rate is watched, watching goes on from this level.
	static void set_level(int level);

	~AutoQuality();
	void _ready() override;
	void _process(double delta) override;
	void apply();

	DirectionalLight3D *sun = nullptr;

protected:
	static void _bind_methods() {}
	void _notification(int what);

private:
	void begin_window();
	void step_down(double fps);

	double settle = 12; // real seconds until frames count
	uint64_t window_start = 0; // the engine's microseconds
	int frames = 0; // since then
};

} // namespace godot
