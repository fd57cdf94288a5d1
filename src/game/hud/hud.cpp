#include "game/hud/hud_own.h"

#include "game/hud/joystick.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"
#include "game/world/launch.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/money_text.h"
#include "support/timer.h"

#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/h_flow_container.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/timer.hpp>
#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kTopMargin = 40;
constexpr int kNextZoom[] = { 2, 0, 1 }; // by the current one

Button *icon_button(const Color &color, const Vector2 &size) {
	Button *button = UI::button(String(), color, 34, size);
	button->set_icon_alignment(HORIZONTAL_ALIGNMENT_CENTER);
	return button;
}

void build_pause_button(Hud *hud, float y) {
	Button *pause = icon_button("42a5f5"_c, Vector2(76, 76));
	UI::set_icon(pause, "pause", 34);
	UI::place(pause, Control::PRESET_TOP_RIGHT, Rect2(-286, y, 76, 76));
	UI::on_press(hud->own->add_over_field(pause, hud->root), [hud] { hud->_show_pause(); });
}

void build_zoom(Hud *hud) {
	const Vector2 size(108, 93);
	Button *button = icon_button("26a69a"_c, size);
	button->set_tooltip_text("ZOOM");
	UI::place(button, Control::PRESET_CENTER_BOTTOM, Rect2(Vector2(Hud::bottom_reach() - size.x, -hud->map_top()), size));
	hud->zoom_button = UI::on_press(hud->own->add_over_field(button, hud->root), [hud] { hud->set_zoom(kNextZoom[std::clamp(Save::instance->zoom, 0, 2)]); });
	hud->_keep_at_bottom_x(button);

	hud->joystick->connect("zoomed", fn_call(hud, [hud](const Variant **step, int) {
		if (hud->panel_closed())
			hud->set_zoom(std::clamp(Save::instance->zoom + int(*step[0]), 0, 2));
		return Variant();
	}));
	hud->refresh_zoom_icon();
}

void read_switches(Hud *hud) {
	const Switches switches = Save::switches();
	if (switches.has("--uitest"))
		hud->call_deferred("_ui_test");
	if (switches.has("--tasks"))
		after(hud, 3, [hud] { hud->_show_tasks(true); });
	if (!switches.has("--zoomtest"))
		return;
	auto *timer = memnew(Timer);
	timer->set_wait_time(4);
	timer->set_autostart(true);
	timer->connect("timeout", fn(hud, [hud] {
		hud->zoom_button->emit_signal("pressed");
		UtilityFunctions::print("KESTOVA zoom ", Save::instance->zoom);
	}));
	hud->add_child(timer);
}

} // namespace

void Hud::_bind_methods() {
	ADD_SIGNAL(MethodInfo("home_pressed"));
	ADD_SIGNAL(MethodInfo("save_pressed"));
	ClassDB::bind_method(D_METHOD("_ui_test"), &Hud::_ui_test);
	ClassDB::bind_method(D_METHOD("refresh_panel"), &Hud::refresh_panel);
	ClassDB::bind_method(D_METHOD("_fill_alerts"), &Hud::_fill_alerts);
}

String &Hud::start_tab() {
	static String &tab = lasting<String>("BUY");
	return tab;
}

void Hud::reset_statics() {
	start_tab() = "BUY";
	kb_seen = false;
}

String Hud::money_text(int64_t amount) {
	return godot::money_text(amount);
}

String Hud::short_money(int64_t amount) {
	return godot::short_money(amount);
}

Hud::Hud() : own(std::make_unique<Own>(this)) {}

Hud::~Hud() = default;

// What is added later lies on top.
void Hud::_ready() {
	root = UI::holder();
	root->set_layout_direction(Control::LAYOUT_DIRECTION_LTR); // in Arabic only the cards are mirrored, the rest is laid out by hand
	root->set_theme(UI::theme());
	UI::add(this, root, Control::PRESET_FULL_RECT);
	joystick = UI::add(root, memnew(Joystick));
	_fit_safe_area();

	const float y = safe_inset.x + kTopMargin;
	own->build_counters(y);
	build_pause_button(this, y);
	build_zoom(this);
	read_switches(this);
	own->build_menu_button(y);

	side_top = y + 76 + 12;
	_build_gift_button();
	add_alerts_button();
	own->build_info_panel();
	own->build_tasks();
	own->build_drag_hint();
	own->build_side_column();
	panel_layer = UI::add(root, UI::holder(), Control::PRESET_FULL_RECT);
	_build_lane();
	apply_lang();
}

void Hud::_exit_tree() {
	own->end_pause(); // nobody could end it afterwards
	if (friends_open() && Net::instance)
		Net::instance->set_finding(false);
}

void Hud::_fit_safe_area() {
	if (!OS::get_singleton()->has_feature("mobile"))
		return;
	const int screen_height = DisplayServer::get_singleton()->screen_get_size().y;
	const Rect2i safe = DisplayServer::get_singleton()->get_display_safe_area();
	if (screen_height <= 0 || safe.size.y < 1)
		return;
	const float units_per_pixel = view_size().y / screen_height;
	safe_inset.x = std::max(0.0f, safe.position.y * units_per_pixel + 6 - kTopMargin);
	safe_inset.y = std::max(0.0f, (screen_height - safe.position.y - safe.size.y) * units_per_pixel + 6 - 30);
}

Vector2 Hud::view_size() const {
	return get_viewport()->get_visible_rect().size;
}

bool Hud::_portrait() const {
	const Vector2 view = view_size();
	return view.y > 1.15f * view.x;
}

float Hud::bottom_x() const {
	return _portrait() ? view_size().x / 2 : 16 + bottom_reach();
}

void Hud::_keep_at_bottom_x(Control *control) const {
	const Callable follow = fn(control, [this, control, left = control->get_offset(SIDE_LEFT), right = control->get_offset(SIDE_RIGHT)] {
		const float shift = bottom_x() - view_size().x / 2;
		control->set_offset(SIDE_LEFT, left + shift);
		control->set_offset(SIDE_RIGHT, right + shift);
	});
	follow.call();
	root->connect("resized", follow);
}

Button *Hud::Own::add_over_field(Button *button, Node *parent) {
	hud->joystick->blockers.push_back(button);
	return UI::add(parent, button);
}

void Hud::set_zoom(int level) {
	if (!world || level == Save::instance->zoom)
		return;
	world->step_zoom(level - Save::instance->zoom);
	refresh_zoom_icon();
	Sfx::instance->play("ui_tap");
}

void Hud::refresh_zoom_icon() {
	UI::set_icon(zoom_button, vformat("zoom%d", Save::instance->zoom), 34);
}

void Hud::Own::build_drag_hint() {
	Control *hint = UI::add(hud->root, UI::holder(), Control::PRESET_CENTER_BOTTOM, Rect2(0, -(hud->map_top() + 24 + 100), 0, 0));
	hint->add_child(UI::plate(UI::style_box(Color(1, 1, 1, 0.18f), 100, Color(1, 1, 1, 0.8f), 5), Rect2(-100, -100, 200, 200)));
	hud->drag_dot = UI::add(hint, UI::label(String::utf8("●"), 80, Color(1, 1, 1, 0.95f), 6), Control::PRESET_TOP_LEFT, Rect2(-50, -50, 100, 100));
	UI::add(hint, UI::label("DRAG TO MOVE", 50, UI::white, 16), Control::PRESET_TOP_LEFT, Rect2(-330, -194, 660, 80));
	hud->drag_hint = hint;
}

void Hud::set_drag_hint(bool shown) {
	drag_hint->set_visible(shown);
}

void Hud::Own::tick_drag_hint() {
	if (hud->joystick->moved) // even while the tutorial hides the hint, or it would come with the next start
		Save::instance->moved = true;
	if (!hud->drag_hint->is_visible() || hud->get_tree()->is_paused())
		return;
	hud->drag_dot->set_position(Vector2(std::sin(3 * hud->time) * 60 - 50, std::cos(2 * hud->time) * 20 - 50));
	if (Save::instance->moved || launch.bot_mode)
		hud->drag_hint->hide();
}

void Hud::_process(double delta) {
	time += delta;
	own->tick_panel();
	if (!own->notes.showing)
		_next_note();
	_bank_tick(delta);
	_tick_status(delta);
	_tick_friends(delta);
	_tick_room(delta);
	_watch_link();
	if (is_visible()) // else the flight over a new farm would hide its first news
		_lane_tick(delta);
	own->place_cards(); // after the lane, which may bring up the next question
	_pulse();
	_kb_follow();
	own->market_tick();
	_update_next(delta);
	own->tick_drag_hint();
}

void Hud::apply_lang() {
	auto &top = own->top;
	lang_rtl = Lang::arabic();
	UI::mirror_in_arabic(panel_layer);
	if (own->lesson.card) {
		UI::mirror_in_arabic(own->lesson.header->get_parent_control());
		own->size_lesson_text();
	}
	own->word_questions();
	if (visit_bar)
		own->turn_visit_bar();
	if (link_banner)
		_end_link_banner(false); // while the link is in doubt, it comes back
	top.level_label->set_horizontal_alignment(UI::reading_side());
	top.next_level_label->set_horizontal_alignment(UI::reading_side());
	top.happy_label->set_horizontal_alignment(UI::reading_side());
	UI::mirror_in_arabic(top.status_chip);
	own->task_list.sig = String();
	own->refresh_tasks();
	_tween_progress(0);
	own->size_alerts_title();
	own->size_bank_text();
}

} // namespace godot
