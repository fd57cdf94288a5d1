// The lane shows one timed card at a time, and any number that are urgent or stay. Each stands in a holder whose height
// is animated, so that the others slide.

#include "game/friends/team_ui.h"
#include "game/hud/hud_own.h"
#include "game/hud/joystick.h"
#include "game/hud/ui.h"
#include "game/sound/sfx.h"
#include "support/fn_callable.h"
#include "support/lasting.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/property_tweener.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr size_t kUprightQueue = 4, kWideQueue = 6; // for toasts, which count everything that waits
constexpr int kWaitingCards = 8; // for ready-made cards, which only count their own kind
constexpr float kHurried = 0.5f; // of its time: the most that a card has left while others wait
constexpr float kLaneWidth = 560, kNarrowestLane = 420;
constexpr float kWidestCard = 720, kStrip = 88; // an open card, and the room above it for two lines
constexpr float kGhostInset = 12, kGhostDrop = 9;

Label *count_label(const Control *card) {
	return card && card->has_meta(INTERNED("count")) ? live_in<Label>(card->get_meta(INTERNED("count"))) : nullptr;
}

struct Span {
	float left, right;
	float width() const { return right - left; }
};

// The part of a band across the screen that the blocks leave free.
Span free_span(const std::vector<Rect2> &blocks, float top, float height, float screen_width) {
	Span span{ 16, screen_width - 16 };
	for (const Rect2 &block : blocks) {
		if (block.get_end().y < top || block.position.y > top + height)
			continue;
		if (block.get_center().x < screen_width / 2)
			span.left = std::max(span.left, block.get_end().x + 10);
		else
			span.right = std::min(span.right, block.position.x - 10);
	}
	return span;
}

} // namespace

Control *Hud::LaneCard::card() const {
	const Control *frame = holder.get();
	return frame && frame->get_child_count() > 0 ? Object::cast_to<Control>(frame->get_child(0)) : nullptr;
}

Hud::Own::Lane::~Lane() {
	for (const LaneCard &card : waiting)
		if (Control *holder = card.holder.get())
			memdelete(holder); // it has no parent to go with
}

int Hud::Own::Lane::room() const {
	return 1 + shown.size() - std::ranges::count_if(shown, &LaneCard::is_timed);
}

Hud::LaneCard *Hud::Own::Lane::find(const Control *holder) {
	const auto found = std::ranges::find(shown, WeakNode<Control>(holder), &LaneCard::holder);
	return found == shown.end() ? nullptr : &*found;
}

void Hud::Own::Lane::drop(size_t place) {
	if (Control *holder = waiting[place].holder.get())
		holder->queue_free();
	waiting.erase(waiting.begin() + place);
}

void Hud::Own::Lane::forget(const Control *holder) {
	const auto found = std::ranges::find(waiting, WeakNode<Control>(holder), &LaneCard::holder);
	if (holder && found != waiting.end())
		drop(found - waiting.begin());
}

void Hud::_build_lane() {
	lane = UI::add(root, UI::column(8), Control::PRESET_TOP_LEFT, Rect2(16, side_top + 8, kLaneWidth, 0));
	_make_deck(own->toasts.deck, lane);
	_lane_layout();
}

// ---- Toasts

void Hud::toast(const String &text, int kind) {
	if (kind == BAD)
		return toast_now(text, kind);
	if (kind == REFUSAL)
		return own->refuse(text);
	Own::Lane &toasts = own->toasts;
	if (_toast_merge(text) || std::ranges::any_of(toasts.waiting, [&](const LaneCard &waiting) { return waiting.is_text() && waiting.key == text; }))
		return;
	if (toasts.has_room())
		_show_toast(text, kind);
	else
		own->queue_toast(text, kind);
}

// Replaces the refusal that answered the previous tap
void Hud::Own::refuse(const String &text) {
	Sfx::instance->play("ui_deny");
	if (hud->_toast_merge(text))
		return;
	for (size_t i = toasts.shown.size(); i-- > 0;)
		if (toasts.shown[i].kind == REFUSAL)
			hud->_lane_dismiss(i);
	hud->_show_toast(text, BAD, true);
	toasts.shown.back().kind = REFUSAL;
	toasts.shown.back().urgent = false; // what comes next needn't wait for it
}

void Hud::toast_now(const String &text, int kind) {
	Own::Lane &toasts = own->toasts;
	std::erase_if(toasts.waiting, [&](const LaneCard &waiting) { return waiting.is_text() && waiting.key == text; });
	if (_toast_merge(text))
		return;
	for (LaneCard &shown : toasts.shown)
		if (!shown.urgent)
			shown.left = std::min(shown.left, kHurried * shown.time);
	_show_toast(text, kind, true);
}

float Hud::toast_time(const String &text, int kind) {
	return std::min(2 + 0.04f * text.length(), 4.0f) + (kind == BAD ? 1 : 0);
}

bool Hud::_toast_merge(const String &key) {
	Own::Lane &toasts = own->toasts;
	const auto same = std::ranges::find_if(toasts.shown, [&](const LaneCard &shown) { return shown.key == key && shown.card(); });
	if (key.is_empty() || same == toasts.shown.end())
		return false;
	same->n++;
	same->left = same->time;
	if (Label *count = count_label(same->card())) {
		count->set_text(String::utf8("×") + itos(same->n));
		count->show();
	}
	UI::pop(same->card(), 1.08f);
	return true;
}

void Hud::_show_toast(const String &text, int kind, bool urgent) {
	_lane_add(UI::chip(kind, Variant(), text, lane_width()), toast_time(text, kind), text, urgent);
}

// When too many wait, plain news gives way first.
void Hud::Own::queue_toast(const String &text, int kind) {
	if (toasts.waiting.size() >= (hud->_portrait() ? kUprightQueue : kWideQueue)) {
		const auto news = std::ranges::find_if(toasts.waiting, [](const LaneCard &waiting) { return waiting.is_text() && waiting.kind == INFO; });
		if (news == toasts.waiting.end() && kind == INFO)
			return;
		toasts.drop(news == toasts.waiting.end() ? 0 : news - toasts.waiting.begin());
	}
	toasts.waiting.push_back({ .key = text, .kind = kind });
}

// ---- Cards in the lane

float Hud::lane_width() {
	_lane_layout();
	return lane->get_offset(SIDE_RIGHT) - lane->get_offset(SIDE_LEFT);
}

bool Hud::lane_shows(const Control *holder) const {
	return std::ranges::count(own->toasts.shown, WeakNode<Control>(holder), &LaneCard::holder) > 0;
}

Control *Hud::_lane_add(Control *card, float ttl, const String &key, bool urgent) {
	Own::Lane &toasts = own->toasts;
	Control *holder = UI::holder();
	holder->set_h_size_flags(Control::SIZE_SHRINK_CENTER);
	holder->add_child(card);
	const LaneCard added{ .holder = holder, .key = key, .time = ttl, .left = ttl, .urgent = urgent };
	if (!added.is_timed() || urgent || toasts.has_room()) {
		_lane_show(added);
		return holder;
	}
	const auto is_card = [](const LaneCard &waiting) { return !waiting.is_text(); };
	if (std::ranges::count_if(toasts.waiting, is_card) >= kWaitingCards)
		toasts.drop(std::ranges::find_if(toasts.waiting, is_card) - toasts.waiting.begin());
	toasts.waiting.push_back(added);
	return holder;
}

void Hud::lane_swap(Control *holder, Control *card, float ttl) {
	LaneCard *shown = own->toasts.find(holder);
	if (!shown) {
		own->toasts.forget(holder);
		_lane_add(card, ttl);
		return;
	}
	if (shown->entry.is_valid()) // it moves the old card, and would end at that one's height
		shown->entry->kill();
	shown->entry.unref();
	while (Control *old = shown->card()) {
		holder->remove_child(old);
		old->queue_free();
	}
	holder->add_child(card);
	shown->time = shown->left = ttl;
	shown->badge = 0;
	own->adopt_card(*shown);
	UI::pop(card, 1.08f);
}

void Hud::lane_remove(Control *holder) {
	if (const LaneCard *shown = own->toasts.find(holder))
		_lane_dismiss(shown - own->toasts.shown.data());
	else
		own->toasts.forget(holder);
}

void Hud::_lane_show(LaneCard shown) {
	Control *holder = shown.holder.get(), *card = shown.card();
	lane->add_child(holder);
	lane->move_child(holder, 0);
	own->toasts.shown.push_back(shown);
	own->adopt_card(shown);

	const Vector2 size = holder->get_custom_minimum_size();
	holder->set_custom_minimum_size(Vector2(size.x, 0));
	card->set_position(Vector2(0, -40));
	card->set_modulate(Color(card->get_modulate(), 0));

	const Ref<Tween> entry = holder->create_tween()->set_parallel()->set_ease(Tween::EASE_OUT);
	entry->tween_property(holder, "custom_minimum_size:y", size.y, 0.22)->set_trans(Tween::TRANS_CUBIC);
	entry->tween_property(card, "position:y", 0.0, 0.22)->set_trans(Tween::TRANS_BACK);
	entry->tween_property(card, "modulate:a", 1.0, 0.22);
	entry->chain()->tween_callback(fn(holder, [this, holder] { // the card may have grown meanwhile
		if (LaneCard *arrived = own->toasts.find(holder))
			arrived->entry.unref();
		_lane_fit(holder);
	}));
	own->toasts.shown.back().entry = entry;
	_lane_layout();
}

void Hud::Own::adopt_card(const LaneCard &shown) {
	Control *holder = shown.holder.get(), *card = shown.card();
	if (card->get_mouse_filter() == Control::MOUSE_FILTER_STOP) {
		hud->joystick->blockers.push_back(card);
		UI::hold_taps(card);
	}
	card->connect(INTERNED("minimum_size_changed"), fn(holder, [this, holder] { hud->_lane_fit(holder); }));
	hud->_lane_fit(holder);
}

void Hud::_lane_fit(const Control *holder) {
	const LaneCard *shown = own->toasts.find(holder);
	Control *card = shown ? shown->card() : nullptr;
	if (!card)
		return;
	const Vector2 size = card->get_combined_minimum_size();
	card->set_size(size);
	shown->holder->set_custom_minimum_size(Vector2(size.x, shown->entry.is_valid() ? holder->get_custom_minimum_size().y : size.y));
}

void Hud::_lane_dismiss(size_t place) {
	Own::Lane &toasts = own->toasts;
	const LaneCard leaving = toasts.shown[place];
	toasts.shown.erase(toasts.shown.begin() + place);
	Control *holder = leaving.holder.get();
	if (!holder)
		return;
	if (leaving.entry.is_valid())
		leaving.entry->kill();

	const Ref<Tween> exit = holder->create_tween();
	if (Control *card = leaving.card()) {
		exit->tween_property(card, "modulate:a", 0.0, 0.2);
		exit->parallel()->tween_property(card, "position:y", card->get_position().y - 20, 0.2)->set_trans(Tween::TRANS_SINE)->set_ease(Tween::EASE_IN);
	}
	exit->tween_property(holder, "custom_minimum_size:y", 0.0, 0.12);
	exit->tween_callback(fn(holder, [holder] { holder->queue_free(); }));
}

// ---- The frame

void Hud::_lane_tick(float delta) {
	Own::Lane &toasts = own->toasts;
	for (size_t i = toasts.shown.size(); i-- > 0;) {
		LaneCard &shown = toasts.shown[i];
		shown.left -= delta;
		if (!shown.holder || (shown.is_timed() && shown.left <= 0))
			_lane_dismiss(i);
	}
	own->drain_lane();
	_lane_badges();
	toasts.layout_in -= delta;
	if (toasts.layout_in <= 0) {
		toasts.layout_in = 0.25f;
		_lane_layout();
	}
	_lane_decks();
}

void Hud::Own::drain_lane() {
	while (!toasts.waiting.empty() && toasts.has_room()) {
		if (!toasts.waiting.front().is_text() && !toasts.waiting.front().card()) {
			toasts.drop(0);
			continue;
		}
		const LaneCard next = toasts.waiting.front();
		toasts.waiting.pop_front();
		if (next.is_text())
			hud->_show_toast(next.key, next.kind);
		else
			hud->_lane_show(next);
	}
}

void Hud::_lane_badges() {
	Own::Lane &toasts = own->toasts;
	const int waiting = toasts.waiting.size();
	for (LaneCard &shown : toasts.shown) {
		if (waiting > 0 && !shown.urgent)
			shown.left = std::min(shown.left, kHurried * shown.time);
		if (shown.n > 1 || shown.badge == waiting)
			continue;
		shown.badge = waiting;
		if (Label *count = count_label(shown.card())) {
			count->set_text(waiting > 0 ? vformat("+%d", waiting) : String());
			count->set_visible(waiting > 0);
		}
	}
}

void Hud::_lane_decks() {
	Own::Lane &toasts = own->toasts;
	Control *newest = nullptr;
	for (const LaneCard &shown : toasts.shown)
		if (shown.is_timed())
			newest = shown.card();
	_deck_follow(toasts.deck, newest, toasts.waiting.size());
	_stack_prompts();
}

void Hud::_make_deck(Deck &deck, Control *column) {
	deck.node = UI::add(root, UI::holder());
	deck.node->hide();
	root->move_child(deck.node, column->get_index());
	deck.node->connect("draw", fn(this, [&deck] { _draw_deck(deck); }));
}

void Hud::_deck_follow(Deck &deck, Control *card, int waiting) {
	const bool shown = card && waiting > 0 && card->is_visible_in_tree();
	deck.node->set_visible(shown);
	if (!shown)
		return;
	if (const float alpha = card->get_modulate().a; deck.node->get_modulate().a != alpha)
		deck.node->set_modulate(Color(1, 1, 1, alpha));
	const int ghosts = std::min(waiting, 2);
	if (deck.ghosts == ghosts && deck.card.get() == card && deck.node->get_global_rect().is_equal_approx(card->get_global_rect()))
		return;
	deck.ghosts = ghosts;
	deck.card = card;
	deck.node->set_global_position(card->get_global_position());
	deck.node->set_size(card->get_global_rect().size);
	deck.node->queue_redraw();
}

void Hud::_draw_deck(const Deck &deck) {
	const Ref<StyleBoxFlat> look = deck.card ? deck.card->get_theme_stylebox(INTERNED("panel")) : Ref<StyleBox>();
	const Vector2 size = deck.node->get_size();
	for (int i = deck.ghosts; i >= 1; i--) {
		const Rect2 rect(kGhostInset * i, kGhostDrop * i, size.x - 2 * kGhostInset * i, size.y);
		if (look.is_null()) {
			deck.node->draw_rect(rect, Color(1, 1, 1, 0.8f - 0.2f * i));
			continue;
		}
		const Ref<StyleBoxFlat> ghost = look->duplicate();
		ghost->set_bg_color(dim(look->get_bg_color(), 1 - 0.1f * i));
		ghost->set_border_color(dim(look->get_border_color(), 1 - 0.1f * i));
		ghost->set_shadow_size(0);
		deck.node->draw_style_box(ghost, rect);
	}
}

// ---- Where the lane stands: between the two columns, or below the left one if that is too narrow. To the right of
// an open card, or above it if there is no room there.

float Hud::card_top() const {
	const bool has_room_beside = view_size().x >= kWidestCard + 2 * (kNarrowestLane + 26);
	return has_room_beside ? 0 : side_top + kStrip;
}

std::vector<Rect2> Hud::Own::lane_blocks() const {
	if (!hud->panel_closed())
		return hud->card_top() > 0 ? std::vector<Rect2>() : std::vector{ Rect2(0, 0, (hud->view_size().x + kWidestCard) / 2, hud->view_size().y) };
	std::vector<Rect2> blocks = { Rect2(top.left_column->get_position(), top.left_column->get_combined_minimum_size()) };
	const auto avoid = [&](const Control *block) {
		if (block && block->is_visible() && block->get_size().y > 0)
			blocks.push_back(block->get_global_rect());
	};
	for (const Control *block : std::initializer_list<const Control *>{ hud->gift_button, hud->alert_button, side.column, hud->team_ui ? hud->team_ui->bar : nullptr })
		avoid(block);
	for (const Button *button : hud->_side_list())
		avoid(button);
	if (hud->room_box && hud->room_box->is_visible())
		blocks.push_back(room_rect());
	return blocks;
}

void Hud::_lane_layout() {
	UI::portrait = _portrait();
	const float screen_width = view_size().x;
	const float height = std::max(lane->get_combined_minimum_size().y, own->toasts.room() * (UI::portrait ? 64.0f : 80.0f));
	const std::vector<Rect2> blocks = own->lane_blocks();

	float y = side_top + 8;
	Span span = free_span(blocks, y, height, screen_width);
	if (span.width() < kNarrowestLane && !blocks.empty()) {
		y = blocks.front().get_end().y + 10;
		span = free_span(blocks, y, height, screen_width);
	}
	if (!panel_closed() && card_top() > 0) // several cards push the oldest up, not down over the open one
		y -= std::max(0.0f, lane->get_combined_minimum_size().y + 8 - kStrip);
	const float width = std::min(kLaneWidth, span.width());
	UI::place(lane, Control::PRESET_TOP_LEFT, Rect2((span.left + span.right - width) / 2, y, width, 0));
}

} // namespace godot
