#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Hud;

// Draws the co-op rewards and the gift page into the HUD's open panel. It keeps no state.
class CoopUI : public RefCounted {
	GDCLASS(CoopUI, RefCounted)

public:
	static void rewards(Hud *hud); // what today's play together has earned
	static void _goals(Hud *hud); // the CO-OP tab of the goals
	static void gift_page(Hud *hud, int peer, const String &name);
	static String trade_bonus_text();

protected:
	static void _bind_methods() {}

private:
	static void _week_card(Hud *hud);
	static void _pick_list(Hud *hud);
	static void _pick_row(Hud *hud, const String &kind, const String &sub);
	static void _gift_composer(Hud *hud, int peer, const String &name);
};

} // namespace godot
