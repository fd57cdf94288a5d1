// The room bar: a chip for every other member of the session, with what is new about them, and one to leave.

#include "game/friends/avatar_view.h"
#include "game/friends/team_ui.h"
#include "game/hud/hud_own.h"
#include "game/hud/joystick.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/countdown.h"
#include "support/fn_callable.h"
#include "support/lasting.h"

#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/property_tweener.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kCheck_s = 0.5f;
constexpr double kToastGap_s = 8;
constexpr size_t kMostChips = 6; // including the overflow chip
constexpr int kLongestWholeName = 7;
constexpr int kHighestCount = 9; // on a badge
constexpr float kChipWidth = 96, kAvatar = 62, kToolsWidth = 56;
constexpr float kBottomBarWidth = 688, kSmallestBar = 0.6f;

// Those with news first
std::vector<int> members_in_bar() {
	const Net *net = Net::instance;
	std::vector<int> members = net->in_session() ? net->room() : std::vector<int>();
	std::ranges::sort(members, {}, [net](int peer) { return std::pair(net->feed_of(peer).unseen == 0, peer); });
	return members;
}

int unread_from(int peer) {
	const String token = Net::instance->token_of(peer);
	return token.is_empty() ? 0 : Net::instance->chat.unread_of(token);
}

// Everything that rebuilds the chips when it changes
String room_signature(const std::vector<int> &members, const World *world) {
	if (members.empty())
		return WORD("alone");
	const Net *net = Net::instance;
	String signature = vformat("map%s;", net->is_shared_map());
	for (int peer : members) {
		const NetMember &member = net->member(peer);
		signature += vformat("%d|%s|%d|%d|%s|%d|%d|%s|%s|%s|%s;dm%d;", peer, member.name, member.progress, net->feed_of(peer).unseen, member.visiting,
				Hud::ping_band(peer), member.color, member.avatar, world && world->has_ghost(peer), net->is_muted(peer), net->is_host(), unread_from(peer));
	}
	return signature;
}

Button *plain_button(const Ref<StyleBox> &resting, const Ref<StyleBox> &pressed, const Vector2 &size, const String &tooltip = String()) {
	auto *button = memnew(Button);
	button->set_focus_mode(Control::FOCUS_NONE);
	button->set_tooltip_text(tooltip);
	button->set_custom_minimum_size(size);
	UI::set_faces(button, resting, pressed);
	return UI::on_press(button, [] { Sfx::instance->play("ui_tap"); });
}

Button *rimmed_button(const Color &color, float pressed_shade, int rim, const Vector2 &size, const String &tooltip) {
	const auto face = [&](const Color &fill) { return UI::padded(UI::style_box(fill, int(size.y / 2), UI::white, rim), 0, 0, 0, 0); };
	return plain_button(face(color), face(dim(color, pressed_shade)), size, tooltip);
}

template <class T>
T *put(Control *chip, T *part, const Rect2 &rect) {
	return UI::add(chip, part, Control::PRESET_TOP_LEFT, rect);
}

Node *lines_of(const Button *chip) {
	return chip->get_child(0);
}

CenterContainer *add_centred(const Button *chip, Control *picture) {
	auto *middle = UI::add(lines_of(chip), memnew(CenterContainer));
	middle->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	middle->add_child(picture);
	return middle;
}

PanelContainer *disc(const Color &color, float size, float margin, Control *content) {
	PanelContainer *card = UI::card(UI::padded(UI::style_box(color, int(size / 2), UI::white, 3, 4), margin, margin, margin, margin));
	card->set_custom_minimum_size(Vector2(size, size));
	card->add_child(content);
	return card;
}

String short_name(const String &name) {
	return name.length() <= kLongestWholeName ? name : name.left(kLongestWholeName - 1) + String::utf8("…");
}

Color presence_tint(int peer) {
	if (Net::instance->is_away(peer))
		return Color(0.6f, 0.6f, 0.6f, 0.45f);
	return Color(1, 1, 1, Net::instance->member(peer).visiting ? 0.6f : 1);
}

PanelContainer *talk_tile() {
	PanelContainer *tile = UI::icon_tile(Hud::col_lime, Ref<Texture2D>(), "wave", 22);
	UI::remove_children(tile); // the tile's own glyph is white
	tile->add_child(UI::glyph("wave", 15.84f, Hud::col_espresso));
	tile->hide();
	return tile;
}

PanelContainer *news_badge(int unseen) {
	PanelContainer *badge = UI::card(UI::padded(UI::style_box(Hud::col_amber, 13, UI::white, 2), 4, 6, 0, 0));
	HBoxContainer *row = UI::add(badge, UI::row(1));
	UI::add(row, UI::picture(UI::icon("bell"), Vector2(16, 16)))->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	row->add_child(UI::label(itos(std::min(unseen, kHighestCount)), 18, Hud::col_espresso));
	return badge;
}

// `times` 0: forever
Ref<Tween> throb(Control *avatar, float scale, double out_s, double back_s, int times) {
	avatar->set_pivot_offset(Vector2(kAvatar, kAvatar) / 2);
	const Ref<Tween> tween = avatar->create_tween()->set_loops(times)->set_trans(Tween::TRANS_SINE);
	tween->tween_property(avatar, "scale", Vector2(scale, scale), out_s);
	tween->tween_property(avatar, "scale", Vector2(1, 1), back_s);
	return tween;
}

} // namespace

void Hud::_build_room() {
	room_box = UI::add(root, UI::column(6), Control::PRESET_TOP_RIGHT, Rect2(-16 - kChipWidth, side_top, kChipWidth, 0));
	room_box->hide();
	room_box->set_pivot_offset(Vector2(kChipWidth, 0));
	root->connect("resized", fn(this, [this] { _layout_side(); }));
	_put_under_prompts(room_box);
	joystick->blockers.push_back(room_box);
	Net::instance->connect("friend_event", fn_call(this, [this](const Variant **event, int) {
		_on_friend_event(*event[0], *event[1], *event[2]);
		return Variant();
	}));
}

void Hud::_tick_room(float delta) {
	if (!room_box || !runs_out(room_timer, delta, kCheck_s))
		return;
	_fill_room();
	const std::vector<int> members = members_in_bar();
	const String signature = room_signature(members, world);
	if (signature == room_sig || finger_in(own->room_rect()))
		return;
	room_sig = signature;
	const auto order = [this] {
		std::vector<int> peers;
		for (const RoomChip &chip : room_chips)
			peers.push_back(chip.peer);
		return peers;
	};
	const std::vector<int> before = order();
	own->rebuild_room(members);
	if (order() != before)
		UI::hold_taps(room_box);
}

void Hud::Own::rebuild_room(const std::vector<int> &members) {
	UI::remove_children(hud->room_box);
	hud->room_chips.clear();
	hud->joystick->forget_freed_blockers();

	const size_t shown = members.size() <= kMostChips ? members.size() : kMostChips - 1;
	for (size_t i = 0; i < shown; i++)
		hud->room_box->add_child(hud->_room_chip(members[i]));
	if (shown < members.size())
		hud->room_box->add_child(hud->_overflow_chip(members.size() - shown));
	if (!members.empty()) {
		hud->room_box->add_child(UI::holder(Vector2(0, 8)));
		hud->room_box->add_child(hud->_leave_chip());
	}
	hud->_layout_side();
}

// Shrinks a full bar until it ends on the screen, or above the bottom controls if it would cover them. Returns that end.
float Hud::Own::fit_room(float top) {
	const Vector2 view = hud->view_size();
	const bool over_bottom_bar = view.x - 16 - kChipWidth - kToolsWidth < (view.x + kBottomBarWidth) / 2;
	const float floor = !over_bottom_bar ? view.y - hud->bottom_band() : view.y + (hud->visit_bar ? hud->visit_bar->get_offset(SIDE_TOP) - 10 : -hud->stack_base());
	const float height = hud->room_box->get_combined_minimum_size().y;
	const float scale = std::clamp((floor - top) / height, kSmallestBar, 1.0f);
	hud->room_box->set_scale(Vector2(scale, scale));
	return top + scale * height;
}

Rect2 Hud::Own::room_rect() const {
	const bool has_tools = Net::instance->is_host() || Net::instance->is_shared_map();
	return hud->room_box->get_global_rect().grow_side(SIDE_LEFT, has_tools ? kToolsWidth : 0);
}

// ---- Chips

Button *Hud::_room_button() {
	const Color lit = col_shade.lerp(Color(1, 1, 1, col_shade.a), 0.08f);
	Button *chip = plain_button(UI::style_box(col_shade, 22), UI::style_box(lit, 22), Vector2(kChipWidth, 128));
	UI::add(chip, UI::column(-9), Control::PRESET_FULL_RECT, Rect2(0, 6, 0, -6));
	joystick->blockers.push_back(chip);
	return chip;
}

Button *Hud::_room_chip(int peer) {
	const NetMember &member = Net::instance->member(peer);
	Button *chip = UI::on_press(_room_button(), [this, peer] { _show_feed(peer); });
	AvatarView *avatar = member_avatar(peer, kAvatar);
	avatar->ring_width = 4;
	avatar->set_modulate(presence_tint(peer));
	add_centred(chip, avatar);
	const String name = short_name(member.name);
	lines_of(chip)->add_child(UI::raw_label(name, UI::fitting_size(name, kChipWidth - 8, 20, 13)));
	lines_of(chip)->add_child(UI::raw_label(vformat("%d%%", member.progress), 20, col_lime));

	chip->add_child(UI::plate(UI::style_box(ping_colors[ping_band(peer)], 7, Color(col_shade, 1), 2), Rect2(62, 51, 14, 14)));
	room_chips.push_back({ peer, avatar, put(chip, talk_tile(), Rect2(11, 2, 22, 22)) });
	if (const int unseen = Net::instance->feed_of(peer).unseen; unseen > 0)
		put(chip, news_badge(unseen), Rect2(57, -2, 26, 26));
	_room_dm_badge(chip, peer, 17, 6);
	_room_tools(chip, peer, 12);

	if (std::erase(pulse_marks, peer) > 0) // it has no tweens before it is in the tree
		avatar->connect("ready", fn(avatar, [avatar] { throb(avatar, 1.18f, 0.18, 0.22, 3); }));
	return chip;
}

Button *Hud::_overflow_chip(int hidden) {
	Button *chip = UI::on_press(_room_button(), [this] { show_friends(); });
	add_centred(chip, disc(col_shade, kAvatar, 0, UI::label(vformat("+%d", hidden), 26, UI::white, 6)))->set_v_size_flags(Control::SIZE_EXPAND_FILL);
	return chip;
}

Button *Hud::_leave_chip() {
	Button *chip = UI::on_press(_room_button(), [this] { ask_leave(); });
	add_centred(chip, disc(col_alert_glass, 50, 10, UI::picture(UI::icon("exit"))));
	const Label *caption = UI::add(lines_of(chip), UI::label("LEAVE", 20));
	chip->set_custom_minimum_size(Vector2(kChipWidth, caption->get_minimum_size().y + 56 + 8));
	return chip;
}

// ---- What sits on a chip or beside it

void Hud::_room_dm_badge(Control *chip, int peer, float x, float y) {
	const int unread = unread_from(peer);
	if (unread < 1 || !team_ui)
		return;
	const Vector2 size(48, 30);
	Button *badge = put(chip, rimmed_button(col_violet, 0.8f, 2, size, "PRIVATE CHAT"), Rect2(Vector2(x - 20, y + kAvatar - size.y - 10), size));
	put(badge, UI::picture(UI::icon("chat")), Rect2(5, 5, 20, 20));
	put(badge, UI::label(itos(std::min(unread, kHighestCount)), 18), Rect2(24, 0, 20, 30))->set_v_grow_direction(Control::GROW_DIRECTION_BOTH);
	joystick->blockers.push_back(UI::on_press(badge, [this, peer] { team_ui->show_chat(Net::instance->token_of(peer)); }));
}

void Hud::_room_tools(Control *chip, int peer, float y) {
	Net *net = Net::instance;
	if (!net->is_host()) {
		if (net->is_shared_map())
			_room_go(chip, peer, y, 50);
		return;
	}
	VBoxContainer *tools = put(chip, UI::column(4), Rect2(-44, 2, 38, 0));
	if (net->is_shared_map())
		tools->add_child(_room_go(nullptr, peer, 0, 38));
	const bool muted = net->is_muted(peer);
	const auto flip = [net, peer, muted] { net->set_muted(peer, !muted); };
	tools->add_child(muted ? _room_tool("mic", col_crimson.lightened(0.15f), "LET THEM TALK", flip) : _room_tool("mute", col_steel, "MUTE", flip));
	tools->add_child(_room_tool("exit", col_crimson, "REMOVE FROM THE GAME", [this, peer] { _ask_kick(peer); }));
}

Button *Hud::_room_go(Control *chip, int peer, float y, float size) {
	Button *button = rimmed_button(player_color(peer), 0.75f, 3, Vector2(size, size), "GO TO THEM");
	button->add_theme_stylebox_override("disabled", button->get_theme_stylebox("normal"));
	put(button, UI::glyph("pin", 0.62f * size, UI::white), Rect2(0.19f * size, 0.17f * size, 0, 0));
	button->set_disabled(Net::instance->is_away(peer) || !world || !world->has_ghost(peer));
	button->set_modulate(Color(1, 1, 1, button->is_disabled() ? 0.45f : 1));
	joystick->blockers.push_back(UI::on_press(button, [this, peer] { world->go_to_friend(peer); }));
	return chip ? put(chip, button, Rect2(-6 - size, y, size, size)) : button;
}

Button *Hud::_room_tool(const String &icon, const Color &color, const String &tooltip, std::function<void()> action) {
	Button *button = rimmed_button(color, 0.75f, 2, Vector2(38, 38), tooltip);
	put(button, UI::picture(UI::icon(icon)), Rect2(7.6f, 7.6f, 22.8f, 22.8f));
	joystick->blockers.push_back(button);
	return UI::on_press(button, std::move(action));
}

// By token: he may come back under another id while the question is open.
void Hud::_ask_kick(int peer) {
	Net *net = Net::instance;
	const String token = net->token_of(peer);
	const Callable kick = fn(this, [net, token] { net->kick(net->peer_by_token(token)); });
	_prompt("kick_" + token, vformat("REMOVE %s FROM THE GAME?", net->name_of(peer)), "REMOVE", "NO", kick, Callable(),
			{ .icon = UI::icon("exit"), .sub = "THEY CANNOT COME BACK INTO THIS GAME" });
}

// ---- Talk and news

void Hud::_pulse() {
	for (RoomChip &chip : room_chips) {
		const bool talks = Net::instance->voice->is_talking(chip.peer);
		if (talks == chip.talking.is_valid() || !chip.avatar)
			continue;
		chip.talk_tile->set_visible(talks);
		if (talks) {
			chip.talking = throb(chip.avatar.get(), 1.08f, 0.35, 0.35, 0);
			continue;
		}
		chip.talking->kill();
		chip.talking.unref();
		chip.avatar->set_scale(Vector2(1, 1));
	}
}

void Hud::_on_friend_event(int peer, const String &text, int level) {
	if (level <= 0)
		return;
	const auto *sheet = open_page<Own::MemberPage>();
	if (sheet && sheet->peer == peer)
		Net::instance->mark_feed_seen(peer);
	else if (std::ranges::count(pulse_marks, peer) == 0)
		pulse_marks.push_back(peer);
	room_timer = 0;
	if (level == 1 || time - last_feed_toast < kToastGap_s)
		return;
	last_feed_toast = time;
	_feed_toast(peer, text);
}

void Hud::_feed_toast(int peer, const String &text) {
	const String key = vformat("%s: %s", Net::instance->name_of(peer), text);
	if (!_toast_merge(key))
		_lane_add(_friend_chip(member_avatar(peer, 55), player_color(peer), key, false), toast_time(key, INFO), key);
}

PanelContainer *Hud::_friend_chip(Control *avatar, const Color &color, const String &text, bool raw) {
	PanelContainer *chip = UI::chip(INFO, avatar, text, lane_width(), raw);
	Ref<StyleBoxFlat>(chip->get_theme_stylebox("panel"))->set_border_color(color); // every chip has its own
	return chip;
}

} // namespace godot
