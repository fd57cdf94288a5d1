#include "game/hud/hud.h"

#include "game/hud/joystick.h"
#include "game/hud/ui.h"
#include "support/lasting.h"

namespace godot {

void Hud::_bind_methods() {
	ADD_SIGNAL(MethodInfo("home_pressed"));
	ADD_SIGNAL(MethodInfo("save_pressed"));
}

Hud::Hud() = default;
Hud::~Hud() = default;

String &Hud::start_tab() {
	static String &tab = lasting<String>("BUY");
	return tab;
}

void Hud::reset_statics() {
	start_tab() = "BUY";
}

String Hud::money_text(int64_t amount) {
	if (amount >= 1'000'000'000)
		return vformat("%.2fB", amount / 1e9);
	if (amount >= 1'000'000)
		return vformat("%.2fM", amount / 1e6);
	return short_money(amount);
}

String Hud::short_money(int64_t amount) {
	if (amount >= 1'000'000)
		return vformat("%.1fM", amount / 1e6);
	return amount >= 10'000 ? vformat("%.1fK", amount / 1e3) : String::num_int64(amount);
}

void Hud::_ready() {
	root = UI::add(this, UI::holder());
	joystick = UI::add(root, memnew(Joystick));
	panel_layer = UI::add(root, UI::holder());
}

void Hud::_process(double delta) {}

void Hud::_input(const Ref<InputEvent> &event) {}

} // namespace godot
