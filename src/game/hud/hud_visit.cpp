// What keeps a player oriented in a session: whose farm this is, whom the farmer follows, and the state of the link.

#include "game/friends/avatar_view.h"
#include "game/hud/hud_own.h"
#include "game/hud/joystick.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/world/world.h"

#include <godot_cpp/classes/property_tweener.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr const char *kWarningWords[] = { "LOST", "LEFT", "ENDED", "EXPIRED", "SAID NO", "CANCELLED", "FAILED", "COULD NOT", "FULL", "DIFFERENT", "DECLINED" };
constexpr const char *kGoodWords[] = { "JOINED", "IS BACK", "HOST NOW", "NEW HOST", "AGAIN" };
constexpr const char *kRefusalWords[] = { "MUTED YOU", "NOT ALLOWED" }; // about the microphone
constexpr float kTitleRoom = 590; // in the bar of a visit, beside the picture
constexpr const char *kLinkLost = "RECONNECTING...", *kLinkBack = "CONNECTED AGAIN!";

Hud::ToastKind kind_of_note(const String &text) {
	const auto is_in_it = [&](const char *word) { return text.contains(word); };
	if (std::ranges::any_of(kRefusalWords, is_in_it))
		return Hud::REFUSAL;
	if (std::ranges::any_of(kWarningWords, is_in_it))
		return Hud::WARNING;
	return std::ranges::any_of(kGoodWords, is_in_it) ? Hud::GOOD : Hud::INFO;
}

// Two members may share a name, so it only decides when nobody is being visited. 0: none.
int owner_of_farm(const String &name) {
	if (Net::instance->members.has(World::visited_peer))
		return World::visited_peer;
	int named = 0;
	for (const NetMember &member : Net::instance->members)
		if (member.name == name && World::visited_peer == 0)
			named = member.id;
	return named;
}

HBoxContainer *visit_title(const String &name) {
	HBoxContainer *row = UI::row(10, BoxContainer::ALIGNMENT_CENTER);
	const int owner = owner_of_farm(name);
	AvatarView *avatar = UI::add(row, owner ? Hud::member_avatar(owner, 40) : memnew(AvatarView)->setup(String(), String(), UI::white, 0));
	avatar->set_custom_minimum_size(Vector2(40, 40));
	avatar->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	row->add_child(UI::label(vformat("VISITING %s'S FARM", name), 28, UI::white, 6));
	return row;
}

Button *button_with_icon(const String &text, const String &icon, const Color &color, int font_size, const Vector2 &size) {
	Button *button = UI::button(text, color, font_size, size);
	UI::set_icon(button, icon, font_size);
	return button;
}

} // namespace

void Hud::show_visit(const String &name, const Callable &back, const Callable &follow, const Callable &trade) {
	visiting = true;
	own->task_list.button->hide(); // the friend's tasks
	following = false;
	const Vector2 size(680, 132);
	PanelContainer *bar = UI::card(UI::padded(UI::style_box(col_navy_glass, 28, UI::col_paper, 4, 8), 16, 16, 8, 8));
	UI::add(root, bar, Control::PRESET_CENTER_BOTTOM, Rect2(Vector2(-size.x / 2, -stack_base() - size.y), size));
	bar->set_h_grow_direction(Control::GROW_DIRECTION_BOTH);
	_keep_at_bottom_x(bar);
	_put_under_prompts(bar);
	joystick->blockers.push_back(bar);

	VBoxContainer *rows = UI::add(bar, UI::column(6, BoxContainer::ALIGNMENT_CENTER));
	rows->add_child(visit_title(name));
	HBoxContainer *buttons = UI::add(rows, UI::row(10, BoxContainer::ALIGNMENT_CENTER));
	const auto offer = [buttons](Button *button, std::function<void()> action) { return UI::on_press(UI::add(buttons, button), std::move(action)); };
	offer(UI::button("TRADE", col_orange, 26, Vector2(168, 72)), [trade] { trade.call(); });
	follow_btn = offer(button_with_icon("FOLLOW", "friends", col_teal, 24, Vector2(226, 72)), [this, follow] { follow.call(!following); });
	offer(button_with_icon("BACK HOME", "home", col_blue, 24, Vector2(226, 72)), [back] { back.call(); });

	visit_bar = bar;
	own->turn_visit_bar();
	_layout_side();
}

void Hud::Own::turn_visit_bar() {
	Control *rows = Object::cast_to<Control>(hud->visit_bar->get_child(0));
	UI::mirror_in_arabic(rows);
	Label *title = Object::cast_to<Label>(rows->get_child(0)->get_child(1));
	title->add_theme_font_size_override("font_size", UI::fitting_size(Lang::t(title->get_text()), kTitleRoom, 28, 18));
}

void Hud::set_follow(bool on) {
	following = on;
	if (follow_btn)
		follow_btn->set_text(on ? "WALK ALONE" : "FOLLOW");
	const bool at_home = on && world && !world->visiting;
	if (at_home && !stop_follow_btn) {
		const Vector2 size(330, 76);
		Button *button = button_with_icon("STOP FOLLOWING", "friends", col_red, 26, size);
		UI::place(button, Control::PRESET_CENTER_BOTTOM, Rect2(Vector2(bottom_reach() - size.x, -(map_top() + 14 + size.y)), size));
		button->set_h_grow_direction(Control::GROW_DIRECTION_BEGIN);
		_keep_at_bottom_x(button);
		stop_follow_btn = UI::on_press(own->add_over_field(button, root), [this] { world->set_following(false); });
		_put_under_prompts(button);
	}
	if (stop_follow_btn)
		stop_follow_btn->set_visible(at_home);
}

// ---- The link

void Hud::_watch_link() {
	const bool shaky = Net::instance->is_shaky();
	const bool up = link_banner && lane_shows(link_banner.get());
	if (shaky && !up)
		_show_link_banner();
	else if (!shaky && up && !banner_hold)
		_end_link_banner(Net::instance->state == NetState::JOINED);
}

void Hud::_show_link_banner() {
	PanelContainer *tile = UI::icon_tile(UI::kind_colors[WARNING], nullptr, "refresh", 44);
	link_banner = _lane_add(UI::chip(WARNING, tile, kLinkLost, lane_width()), 0);
	tile->set_pivot_offset(Vector2(22, 22));
	tile->create_tween()->set_loops()->tween_property(tile, "rotation", Math_TAU, 1.0)->from(0.0);
}

void Hud::_end_link_banner(bool joined) {
	if (joined)
		lane_swap(link_banner.get(), UI::chip(GOOD, Variant(), kLinkBack, lane_width()), 1.5f);
	else
		lane_remove(link_banner.get());
	link_banner = {};
}

void Hud::_on_note(const String &text) {
	if (text == kLinkLost) // the card says so
		return;
	if (text != "RECONNECTED!")
		toast(text, kind_of_note(text));
	else if (!lane_shows(link_banner.get()))
		toast(kLinkBack, GOOD);
}

} // namespace godot
