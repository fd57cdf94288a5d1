#pragma once

#include "game/hud/hud.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/tween.hpp>

#include <deque>
#include <functional>
#include <optional>
#include <vector>

namespace godot {

class HFlowContainer;
class TextureRect;
struct FoundHost;

// A card in the lane, or one that waits for its place.
struct Hud::LaneCard {
	WeakNode<Control> holder{}; // none: a toast that waits as its `key` and `kind`
	String key;
	int kind = INFO;
	float time = 0, left = 0;
	bool urgent = false; // it gets its full time, whatever waits
	int n = 1; // how often it came
	int badge = 0; // the number of waiting ones that it shows
	Ref<Tween> entry{}; // while it comes in

	bool is_text() const { return holder.id() == 0; }
	bool is_timed() const { return time > 0; }
	Control *card() const;
};

// Ghost cards behind a card, which show that more are coming.
struct Hud::Deck {
	Control *node = nullptr;
	int ghosts = 0;
	WeakNode<Control> card;
};

struct Hud::Prompt {
	String key, question;
	Control *card; // freed only by _close_prompt
	Ref<Tween> timer;
	bool modest;
	bool seen = false; // the timer runs
};

struct Hud::RoomChip {
	int peer;
	WeakNode<Control> avatar, talk_tile;
	Ref<Tween> talking{};
};

// The pieces of a card with a list of its own
VBoxContainer *scrolling_list(Node *box, const Vector2 &size, int separation);
VBoxContainer *row_lines(Label *title, Label *detail, float width);
Button *row_button(const RowAction &action, int font_size, const Vector2 &size);
RowAction priced(int64_t price, const Callable &on_press);
RowAction greyed(const String &text);

// What only the hud_….cpp files know of the HUD: the steps of their topics and their state, in the order of hud.h.
struct Hud::Own {
	Hud *const hud;
	explicit Own(Hud *p_hud) : hud(p_hud) {}

	// The shell
	Button *add_over_field(Button *button, Node *parent); // taps on it don't steer
	void build_drag_hint();
	void tick_drag_hint();

	// Top bar and tasks
	void build_counters(float y);
	void build_info_panel();
	void build_tasks();
	void refresh_tasks();
	struct {
		PanelContainer *gold_pill = nullptr, *money_pill = nullptr;
		Label *gold_label = nullptr, *money_label = nullptr;
		int64_t money_shown = -1;
		VBoxContainer *left_column = nullptr;
		HFlowContainer *status_chip = nullptr;
		Label *status_label = nullptr, *status_badge = nullptr;
		Label *level_label = nullptr, *next_level_label = nullptr, *happy_label = nullptr;
		Panel *progress_fill = nullptr;
		float progress = 0;
		Ref<Tween> progress_tween;
	} top;
	struct {
		Button *button = nullptr;
		PanelContainer *panel = nullptr;
		VBoxContainer *box = nullptr;
		String sig; // the rows as last built
		int openings = 0; // only the timer of the last one hides the panel
		String region_line;
	} task_list;

	// Toasts
	struct Lane {
		std::vector<LaneCard> shown; // the oldest first; without those that are leaving
		std::deque<LaneCard> waiting;
		float layout_in = 0;
		Deck deck;

		~Lane();
		int room() const; // for how many cards
		bool has_room() const { return int(shown.size()) < room(); }
		LaneCard *find(const Control *holder);
		void drop(size_t place); // of those that wait
		void forget(const Control *holder); // if it waits
	};
	void refuse(const String &text);
	void queue_toast(const String &text, int kind);
	void adopt_card(const LaneCard &shown);
	void drain_lane();
	std::vector<Rect2> lane_blocks() const;
	Lane toasts;

	// Note cards and the vet's card
	struct Note {
		Variant icon; // a texture, a gift box or the kind of a pet
		String title, body;
	};
	void queue_note(Note note);
	void write_med_card(const Dictionary &need);
	void place_cards(); // the vet's, the tip and MOVE: none covers another or a question
	void set_foot(Control *card, float y);
	float passing_foot(float height, float over_note = 0) const; // of what shows for a moment: above the map and the cards that it would touch
	float note_top() const; // above the bottom edge; 0 without a note
	struct {
		std::deque<Note> queue;
		bool showing = false;
		float top = 0; // of the one that shows, once it has come in
	} notes;
	struct {
		PanelContainer *card = nullptr;
		Label *header = nullptr, *text = nullptr, *timer = nullptr;
		Button *button = nullptr;
		uint64_t target = 0; // the sick animals' house
		String sig;
	} med;

	// Cards and side panels
	Control *backdrop(const Color &shade); // closes what is open, and keeps touches from the farm
	Control *modal_stage(const Color &shade); // on such a backdrop; its one child stands in the middle
	void tick_panel();
	bool ends_typing(const Vector2 &tap) const;
	void end_pause();
	Callable text_handler(std::function<void(const String &)> choose) const;
	struct {
		std::optional<Vector2> finger; // where it came down
		bool refresh_pending = false;
	} panel;
	void close_button(Node *box);
	// Both tell the player when a purchase failed.
	bool accepted(const String &refusal);
	bool afforded(bool paid);
	bool still_as_shown(bool is_so); // else the panel shows what has changed, and the tap does nothing

	// The right-hand column
	void build_menu_button(float y);
	void build_side_column();
	float layout_folded(); // returns where the blocks end
	void show_boost_lines();
	void show_sky_status();
	struct {
		bool open = false;
		bool visible = true; // no card is open
		std::vector<Button *> buttons; // after MARKET and BANK
		VBoxContainer *column = nullptr; // of the running boosts
		std::vector<Ref<Tween>> pulses;
		Ref<Tween> unfolding;
		float status_in = 0;
	} side;

	// Questions
	void build_prompt_box();
	void reword_prompt(const String &key, const String &text); // an open one changes only its question
	void word_questions(); // in the current language
	Callable answer(const String &key, const Control *card, const Callable &then);
	float free_foot(float y) const; // y, or higher where STOP FOLLOWING or a question shows
	Deck prompt_deck;

	// The tutorial's card
	void build_lesson();
	void size_lesson_text();
	struct {
		PanelContainer *card = nullptr;
		float over_note = 0; // the top of the note that was showing when it came up
		Label *header = nullptr, *text = nullptr;
		Button *button = nullptr;
		Callable next;
	} lesson;

	float move_over_note = 0; // the same for MOVE, which stays there

	// A visit
	void turn_visit_bar(); // into the current language

	// What to do next
	void show_advice(const Dictionary &advice);
	void follow_advice();
	Dictionary next_advice; // what the button shows

	// The market and the bank
	void market_tick();
	void size_bank_text();
	float bank_timer = 0;

	// The button of the gift boxes
	struct {
		TextureRect *icon = nullptr;
		Label *label = nullptr;
		int count = 0, secs = -1; // as last shown
		Ref<Tween> pulse;
	} gift;

	// The advisor's button
	void size_alerts_title();
	void wobble_alerts_button();
	struct {
		HBoxContainer *counted = nullptr, *ok = nullptr; // one of them shows
		PanelContainer *badge = nullptr;
		Label *number = nullptr, *title = nullptr;
		Ref<Tween> wobble;
	} problems;

	// The FRIENDS sheet
	struct FriendsPage : SheetPage {
		float checked_s = 0; // seconds since the last check
		String sig; // what it shows
		bool finder_rests = false; // while a game runs, or an attempt to host or join one
	};
	String friends_signature() const;
	int followed_peer() const;
	void fill_name_entry();
	void save_name(LineEdit *field);
	void back_to_lobby();
	static String mode_and_theme(const String &mode, const String &theme);
	static const FoundHost *found_game(const String &address); // null unless it was heard
	LineEdit *field_for(String &kept, const String &placeholder, bool numeric); // a data member, which keeps what is typed
	static String number_in(const String &typed); // an Arabic keyboard has digits of its own
	HBoxContainer *back_row(std::function<void()> leave);
	void fill_in_card(const std::function<void()> &fill);

	// The members of the session
	struct MemberPage : Page {
		int peer = 0; // whose sheet it is
		VBoxContainer *body = nullptr;
		String sig; // what it shows
		int fresh = 0; // lines that came since it was opened, and those unseen before
	};
	void rebuild_room(const std::vector<int> &members);
	float fit_room(float top);
	Rect2 room_rect() const; // with the tools beside it
	void confirm_leaving();
};

} // namespace godot
