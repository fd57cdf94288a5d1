// The sheet that a chip of the room bar opens: who a member is, what can be done with them, and their news.

#include "game/friends/avatar_view.h"
#include "game/friends/team_ui.h"
#include "game/hud/hud_own.h"
#include "game/hud/ui.h"
#include "game/net/hotspot.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/sound/sfx.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/unix_now.h"

#include <godot_cpp/classes/color_rect.hpp>
#include <godot_cpp/classes/h_flow_container.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/style_box_empty.hpp>

#include <algorithm>
#include <memory>

namespace godot {

namespace {

constexpr int kNewsLines = 5;
constexpr float kTopGap = 30;

const Color kStraw = "f3e6c8"_c;

// Everything that rebuilds the sheet when it changes. The id is in it because the buttons hold it, the minute because of
// the news' ages.
String member_signature(int peer) {
	const Net *net = Net::instance;
	const NetMember &member = net->member(peer);
	const std::vector<FeedLine> &news = net->feed_of(peer).lines;
	return vformat("%d|%s|%d|%d|%s|%s|%s|%d|%d|%d|%d|%s|%s|%s", peer, net->is_ready(peer), member.money, member.progress, member.visiting, member.act, net->reach_error(peer),
			int(news.size()), news.empty() ? 0 : news.front().at, unix_now() / 60, Hud::ping_band(peer), net->voice->is_muted_locally(peer), net->avatar_of(peer), net->is_muted(peer));
}

String status_of(int peer) {
	const Net *net = Net::instance;
	const NetMember &member = net->member(peer);
	if (net->is_ready(peer))
		return member.visiting ? String("VISITING A FARM") : member.act;
	return Hud::ping_text(peer);
}

HFlowContainer *member_pills(int peer) {
	auto *pills = memnew(HFlowContainer);
	pills->add_theme_constant_override("h_separation", 10);
	pills->add_theme_constant_override("v_separation", 8);
	if (Net::instance->is_ready(peer)) {
		const NetMember &member = Net::instance->member(peer);
		pills->add_child(Hud::_pill("$" + Hud::money(member.money), "e8f5e9"_c, Hud::col_forest));
		pills->add_child(Hud::_pill(vformat("FARM %d%%", member.progress), kStraw, Hud::col_cocoa));
	}
	const Color link = Hud::ping_colors[Hud::ping_band(peer)];
	pills->add_child(Hud::_pill(Hud::ping_text(peer), link.lightened(0.75f), dim(link, 0.55f)));
	return pills;
}

Button *member_action(const String &caption, const String &icon, const Color &color, bool disabled, const Callable &action) {
	Button *tile = Hud::_btn({ String(), color, action, disabled }, 22, 132);
	VBoxContainer *face = UI::add(tile, UI::column(4, BoxContainer::ALIGNMENT_CENTER), Control::PRESET_FULL_RECT, Rect2(0, 0, 0, -8));
	UI::add(face, UI::picture(UI::icon(icon), Vector2(0, 44)))->set_modulate(Color(1, 1, 1, disabled ? 0.5f : 1));
	UI::add(face, UI::label(caption, caption.length() < 9 ? 23 : 20, UI::white, 6))->set_autowrap_mode(TextServer::AUTOWRAP_WORD);
	return tile;
}

void tool_row(Node *card, const String &icon, const String &text, const String &sub, const Color &color, std::function<void()> action) {
	if (card->get_child_count() > 0) {
		auto *separator = UI::add(card, memnew(ColorRect));
		separator->set_color(kStraw);
		separator->set_custom_minimum_size(Vector2(0, 4));
		separator->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	}
	auto *button = UI::add(card, memnew(Button));
	button->set_focus_mode(Control::FOCUS_NONE);
	button->set_custom_minimum_size(Vector2(0, 94));
	UI::set_faces(button, Ref<StyleBox>(memnew(StyleBoxEmpty)), UI::style_box(Color(0, 0, 0, 0.05f), 20));
	UI::on_press(button, [action = std::move(action)] {
		Sfx::instance->play("ui_tap");
		action();
	});

	HBoxContainer *row = UI::add(button, UI::row(16), Control::PRESET_FULL_RECT, Rect2(16, 0, -32, 0));
	UI::add(row, UI::picture(UI::icon(icon), Vector2(44, 44)))->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	Hud::_text(row, text, 26, color);
	if (!sub.is_empty())
		row->add_child(UI::label(sub, 19, Hud::col_taupe));
}

void add_header(Hud *hud, VBoxContainer *body, int peer) {
	HBoxContainer *header = UI::add(body, UI::row(22));
	UI::add(header, Hud::member_avatar(peer, 124))->set_v_size_flags(Control::SIZE_SHRINK_BEGIN);

	VBoxContainer *lines = Hud::_lines(header, 8);
	Hud::_name_text(lines, Net::instance->name_of(peer), 42, dim(Hud::player_color(peer), 0.7f));
	lines->add_child(member_pills(peer));
	if (const String status = status_of(peer); !status.is_empty())
		Hud::_text(lines, status, 22, Hud::col_bark);

	Button *close = UI::add(header, UI::button(String(), Hud::col_wheat, 26, Vector2(76, 76)));
	UI::set_icon(close, "close", 28);
	close->set_icon_alignment(HORIZONTAL_ALIGNMENT_CENTER);
	close->set_v_size_flags(Control::SIZE_SHRINK_BEGIN);
	UI::on_press(UI::way_out(close), [hud] { hud->close_panel(); });
}

void add_actions(Hud *hud, VBoxContainer *body, int peer) {
	Net *net = Net::instance;
	HBoxContainer *row = UI::add(body, UI::row(14));
	const auto closing = [hud](std::function<void()> then) {
		return fn(hud, [hud, then] {
			hud->close_panel();
			then();
		});
	};

	const bool ready = net->is_ready(peer);
	if (!net->is_shared_map())
		row->add_child(member_action("VISIT", "home", Hud::col_teal, !ready || hud->visiting, closing([net, peer] { net->visit(peer); })));
	else if (hud->world->following && hud->world->follow_target() == peer)
		row->add_child(member_action("STOP FOLLOWING", "friends", Hud::col_red, false, closing([hud] { hud->world->set_following(false); })));
	else
		row->add_child(member_action("FOLLOW", "friends", Hud::col_teal, !ready || !hud->world->has_ghost(peer), closing([hud, peer] { hud->world->follow_friend(peer); })));

	const String unreachable = net->reach_error(peer);
	row->add_child(member_action("TRADE", "market", Hud::col_orange, !unreachable.is_empty(), fn(hud, [hud, peer] { hud->open_trade(peer); })));
	row->add_child(member_action("GIFT", "gift", "d81b60"_c, !unreachable.is_empty(), fn(hud, [hud, peer] { hud->open_trade(peer, String(), "GIFT"); })));
	row->add_child(member_action("CHAT", "chat", Hud::col_indigo, !ready || !hud->team_ui, closing([hud, net, peer] { hud->team_ui->show_chat(net->token_of(peer)); })));
	if (!unreachable.is_empty())
		Hud::_text(body, unreachable, 21, Hud::col_crimson);
}

void add_news(Hud *hud, VBoxContainer *body, int peer, int fresh) {
	const std::vector<FeedLine> &news = Net::instance->feed_of(peer).lines;
	Hud::_text(body, "LATEST NEWS", 21, Hud::col_brown);
	if (news.empty())
		Hud::_text(body, "NO NEWS YET", 22, Hud::col_taupe);
	for (int i = 0; i < std::min(int(news.size()), kNewsLines); i++) {
		HBoxContainer *row = UI::add(hud->_card(UI::white, Hud::col_sand, 18, body), UI::row(14));
		row->add_child(Hud::_dot(Hud::room_state_colors[std::clamp(news[i].level, 0, 2)], 18));
		Hud::_text(row, news[i].text, 23, Hud::col_slate);
		if (i < fresh)
			row->add_child(Hud::_pill("NEW", Hud::col_red, UI::white));
		row->add_child(UI::label(Hud::ago_text(news[i].at), 19, Hud::col_taupe));
	}
}

void add_tools(Hud *hud, VBoxContainer *body, int peer) {
	Net *net = Net::instance;
	const auto tool_card = [hud, body] {
		VBoxContainer *card = hud->_card(UI::white, Hud::col_sand, 6, body);
		card->add_theme_constant_override("separation", 0);
		return card;
	};

	const bool silenced = net->voice->is_muted_locally(peer);
	tool_row(tool_card(), silenced ? "mic" : "mute", silenced ? "UNMUTE VOICE" : "MUTE VOICE", "ONLY YOU", Hud::col_cocoa, [hud, net, peer, silenced] {
		net->voice->set_muted_locally(peer, !silenced);
		Sfx::instance->play(silenced ? "ui_toggle_on" : "ui_toggle_off");
		hud->_fill_room();
	});
	if (!net->is_host())
		return;

	HBoxContainer *heading = UI::add(body, UI::row(12));
	heading->add_child(UI::label("HOST TOOLS", 21, Hud::col_brown));
	heading->add_child(Hud::_pill("ONLY YOU SEE THIS", Hud::col_gold, UI::white));
	VBoxContainer *card = tool_card();
	const bool muted = net->is_muted(peer);
	tool_row(card, muted ? "mic" : "mute", muted ? "LET THEM TALK" : "MUTE", "FOR EVERYONE", Hud::col_cocoa, [hud, net, peer, muted] {
		net->set_muted(peer, !muted);
		hud->_fill_room();
	});
	tool_row(card, "exit", "REMOVE FROM THE GAME", String(), Hud::col_crimson, [hud, peer] {
		hud->close_panel(); // questions lie under the panels
		hud->_ask_kick(peer);
	});
}

} // namespace

String Hud::ago_text(int64_t at) {
	const int64_t seconds = unix_now() - at;
	if (seconds < 60)
		return "JUST NOW";
	return seconds < 3600 ? vformat("%d MIN AGO", seconds / 60) : vformat("%d H AGO", seconds / 3600);
}

void Hud::_show_feed(int peer) {
	if (!Net::instance->members.has(peer) || peer == Net::instance->my_id())
		return;
	auto sheet = std::make_unique<Own::MemberPage>();
	sheet->peer = peer;
	sheet->body = _bottom_sheet();
	page = std::move(sheet);
	_fill_room();
}

VBoxContainer *Hud::_bottom_sheet() {
	const Ref<StyleBox> nothing(memnew(StyleBoxEmpty));
	Button *outside = UI::add(own->backdrop(Color(col_dusk, 0.55f)), memnew(Button), Control::PRESET_FULL_RECT);
	UI::set_faces(outside, nothing, nothing);
	UI::on_press(outside, [this] { close_panel(); });

	const Ref<StyleBoxFlat> look = UI::padded(UI::style_box(col_cream, 52, UI::clear, 0, 18), 30, 30, 14, 40);
	look->set_corner_radius(CORNER_BOTTOM_LEFT, 0);
	look->set_corner_radius(CORNER_BOTTOM_RIGHT, 0);
	look->set_border_color(col_gold);
	PanelContainer *sheet = UI::add(panel_layer, UI::card(UI::lipped(look, 8, 0)));
	sheet->set_mouse_filter(Control::MOUSE_FILTER_STOP); // or a tap between its buttons would close it
	UI::place(sheet, Control::PRESET_BOTTOM_WIDE, Rect2());
	sheet->set_v_grow_direction(Control::GROW_DIRECTION_BEGIN);
	_cap_width(sheet, 0);
	const Callable shrink = fn(sheet, [this, sheet] { // long news must not push the name and the close button off the screen
		const Vector2 size = sheet->get_size();
		const float scale = std::min(1.0f, (view_size().y - std::max(safe_inset.x + kTopGap, card_top())) / size.y);
		sheet->set_pivot_offset(Vector2(size.x / 2, size.y));
		sheet->set_scale(Vector2(scale, scale));
	});
	sheet->connect("resized", shrink);
	panel_layer->connect("resized", shrink);
	sheet->set_modulate(Color(1, 1, 1, 0));
	sheet->create_tween()->tween_property(sheet, "modulate:a", 1.0, 0.18);
	return UI::add(sheet, UI::column(20));
}

void Hud::_fill_room() {
	Net *net = Net::instance;
	auto *sheet = open_page<Own::MemberPage>();
	if (!sheet)
		return;
	const int peer = sheet->peer;
	if (!net->in_session() || !net->members.has(peer)) {
		close_panel();
		UI::hold_taps(root); // this uncovers everything under it
		return;
	}
	if (own->panel.finger && !sheet->sig.is_empty())
		return;
	const String signature = member_signature(peer);
	if (signature == sheet->sig)
		return;
	sheet->sig = signature;
	sheet->fresh += net->feed_of(peer).unseen;

	VBoxContainer *body = sheet->body;
	UI::remove_children(body);
	Panel *handle = UI::add(body, UI::plate(UI::style_box("d7c49a"_c, 5)));
	handle->set_custom_minimum_size(Vector2(82, 10));
	handle->set_h_size_flags(Control::SIZE_SHRINK_CENTER);
	add_header(this, body, peer);
	add_actions(this, body, peer);
	add_news(this, body, peer, sheet->fresh);
	add_tools(this, body, peer);
	net->mark_feed_seen(peer); // last: this emits a signal that leads back here
}

// ---- Where the sheet and the bar lead

void Hud::open_trade(int peer, const String &kind, const String &side) {
	if (!Net::instance->members.has(peer))
		return;
	show_friends();
	trade_peer = peer;
	trade_side = side;
	trade_kind = String();
	if (!kind.is_empty()) {
		trade_kind = kind;
		trade_n = std::clamp(TradeHome::home_count(kind), 1, 10);
		trade_price = itos(fair_price(kind, trade_n));
	}
	refresh_panel();
}

void Hud::ask_leave() {
	Net *net = Net::instance;
	if (!net->in_session())
		return;
	if (net->is_host() && !_handover_peers().empty()) {
		show_friends();
		handover_open = true;
		refresh_panel();
	} else {
		own->confirm_leaving();
	}
}

void Hud::Own::confirm_leaving() {
	Net *net = Net::instance;
	const auto ends_it_for_all = [net] { return net->is_host() && !net->room().empty(); };
	const bool was_told = ends_it_for_all();
	const Callable leave = fn(hud, [this, net, ends_it_for_all, was_told] {
		if (ends_it_for_all() && !was_told)
			return hud->ask_leave(); // the player has become the host meanwhile, or somebody has joined
		hud->close_panel();
		net->leave();
		Hotspot::instance->stop();
		hud->toast("YOU LEFT THE GAME");
	});
	hud->close_panel(); // questions lie under the panels
	hud->_prompt("leave", was_told ? "END THE GAME FOR ALL?" : "LEAVE THE GAME AND PLAY ALONE?", "LEAVE", "NO", leave, Callable());
}

} // namespace godot
