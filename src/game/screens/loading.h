#pragma once

#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>

#include <functional>
#include <vector>

namespace godot {

class Entry;
class Control;
class Label;

// Covers the screen while a farm is made ready: bakes the models that it will need, asks for it (signal `build_world`),
// drives its build a little every frame, and fades away.
class Loading : public CanvasLayer {
	GDCLASS(Loading, CanvasLayer)

public:
	void _ready() override;
	void _process(double delta) override;

protected:
	static void _bind_methods();

private:
	enum class Phase { WARM_UP, ABOUT_TO_BUILD, BUILD, SETTLE, FADE };

	void lay_out();
	void plan_warm_up();
	void plan_entry(const Entry &entry, Dictionary &planned);
	void plan_bake(const String &key, const Callable &build);
	void warm_up();
	void build();
	void settle();
	float target() const;
	void show_progress(float dt);

	std::vector<std::function<void()>> plan;
	int done = 0, total = 1; // steps
	Phase phase = Phase::WARM_UP;
	int wait_frames = 0;
	float build_base = 0; // the progress at which the farm's build began
	float shown = 0; // 0 to 1
	int percent = 0; // as the label shows it

	Control *root = nullptr, *star = nullptr, *fill = nullptr;
	Label *label = nullptr;
	float star_angle = 0; // kept here, since the star's row resets its rotation whenever it sorts
};

} // namespace godot
