#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Hud;

// Three tabs of the GOALS panel. Each function adds its controls to the empty body of the HUD's open panel.
class MetaUI : public RefCounted {
	GDCLASS(MetaUI, RefCounted)

public:
	static void fill_daily(Hud *hud);
	static void fill_area(Hud *hud);
	static void fill_album(Hud *hud);

	static Ref<Texture2D> reward_icon(int step); // of the daily ladder
	static Ref<Texture2D> _sticker(const String &id);

	inline static int album_page = 0; // kept from one opening to the next
	static void reset_statics() { album_page = 0; }

protected:
	static void _bind_methods() {}
};

} // namespace godot
