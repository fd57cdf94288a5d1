#pragma once

#include "support/color.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/classes/input_event.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace godot {

class AvatarView;
class Button;
class Control;
class CPUParticles2D;
class FarmBank;
class GridContainer;
class HBoxContainer;
class HSlider;
class Joystick;
class Label;
class LineEdit;
class MarginContainer;
class Panel;
class PanelContainer;
class TeamUI;
class TraderMarket;
class VBoxContainer;
class World;
struct AlertFix;

// A button of a list row, or the third one of a prompt.
struct RowAction {
	String text;
	Color color;
	Callable on_press;
	bool disabled = false;
};

struct PromptOptions {
	Variant icon{}; // a texture or a control
	String sub{}; // a smaller line under the question
	Control *body = nullptr; // between the question and the buttons
	std::optional<RowAction> alt{};
	bool automatic = true; // unanswered for 20 s means no
	bool modest = false; // all others go first, even later ones
	bool announced = false; // somebody waits for the answer: if a panel hides the question, a toast announces it
};

// Everything that the player reads and taps over the farm. The world makes it and sets `world` before adding it.
// Signals: `home_pressed`, `save_pressed`. Each section below is implemented in the file that it names.
class Hud : public CanvasLayer {
	GDCLASS(Hud, CanvasLayer)

public:
	struct Own; // the smaller steps and the state that only the topics' own files know (hud_own.h)
	const std::unique_ptr<Own> own;

	// ---- The shell (hud.cpp) ----
	World *world = nullptr;
	Control *root = nullptr;
	Joystick *joystick = nullptr;
	Control *panel_layer = nullptr; // holds the open card
	Button *zoom_button = nullptr;
	Vector2 safe_inset; // top and bottom, on a phone
	float side_top = 128; // where the columns under the top bar begin
	double time = 0;

	Hud();
	~Hud();
	void _ready() override;
	void _exit_tree() override;
	void _process(double delta) override;
	void _input(const Ref<InputEvent> &event) override;

	static void reset_statics();
	static String &start_tab(); // the tab on which a new HUD's market opens
	static String money_text(int64_t amount); // 9999, 12.5K, 1.25M, 1.25B
	static String money(int64_t amount) { return money_text(amount); }
	static String short_money(int64_t amount);

	// Heights above the bottom edge: the free band, the top of the mini-map, and the foot of the prompts.
	float bottom_band() const { return safe_inset.y + 30; }
	float map_top() const { return bottom_band() + 196; }
	float stack_base() const { return map_top() + 14 + 76 + 12; }
	static float bottom_reach() { return 344; } // how far the map and the buttons beside it reach to either side
	float bottom_x() const; // their middle; a wide window has them in a corner, where they don't hide the farmer's way
	void _keep_at_bottom_x(Control *control) const; // for one that is placed relative to the middle of the screen
	Vector2 view_size() const;
	bool _portrait() const;

	void apply_lang();
	void set_zoom(int level);
	void refresh_zoom_icon();
	void set_drag_hint(bool shown);

protected:
	static void _bind_methods();

private:
	void _fit_safe_area();

	bool lang_rtl = false; // as last laid out
	Control *drag_hint = nullptr;
	Label *drag_dot = nullptr;

	// ---- Top bar and tasks (hud_top_bar.cpp) ----
public:
	void set_gold_eggs(int count, bool pop = false);
	void set_home_money(int64_t amount);
	void set_progress(int built, int total);
	void set_happy(float fraction);
	void set_tasks(const Array &tasks);
	void set_region_line(const String &line); // a title, two spaces, a count
	void _show_tasks(bool show);
	void fly_money(int64_t amount, const Vector3 &from);

private:
	void _tween_progress(float duration);
	void _tasks_title(const Array &tasks);

	// ---- Toasts (hud_toasts.cpp) ----
public:
	enum ToastKind { INFO, GOOD, WARNING, BAD, REFUSAL }; // BAD, for danger and loss, never waits; nor does REFUSAL, the reply to a tap
	VBoxContainer *lane = nullptr;

	void toast(const String &text, int kind = INFO); // in English, already formatted
	void toast_now(const String &text, int kind = INFO); // ahead of everything that waits, and for its full time
	static float toast_time(const String &text, int kind);
	bool _toast_merge(const String &key);

	// For custom cards. Without a time to live a card stays until it is removed. Keep the holder in a WeakNode.
	Control *_lane_add(Control *card, float ttl, const String &key = String(), bool urgent = false);
	void lane_swap(Control *holder, Control *card, float ttl);
	void lane_remove(Control *holder);
	bool lane_shows(const Control *holder) const; // and it isn't leaving
	float lane_width(); // for a card made now

private:
	struct LaneCard;
	struct Deck;

	void _build_lane();
	void _show_toast(const String &text, int kind, bool urgent = false);
	void _lane_show(LaneCard shown);
	void _lane_fit(const Control *holder);
	void _lane_dismiss(size_t place);
	void _lane_tick(float delta);
	void _lane_badges();
	void _lane_decks();
	void _lane_layout();
	void _make_deck(Deck &deck, Control *column);
	static void _deck_follow(Deck &deck, Control *card, int waiting);
	static void _draw_deck(const Deck &deck);

	// ---- Note cards and the vet's card (hud_notes.cpp) ----
public:
	void push_note(const String &pet, const String &title, const String &body);
	void push_note_texture(const Ref<Texture2D> &icon, const String &title, const String &body);
	void push_gift_note(const Dictionary &box, const String &title, const String &body);
	void show_vet_need(const Dictionary &need); // an empty one hides the card

private:
	void _next_note();
	void _build_med_card();

	// ---- Cards and side panels (hud_panels.cpp) ----
public:
	// What a card knows only while it is open. Its file derives a struct, which is in `page` before the card is filled and
	// is destroyed on closing.
	struct Page {
		virtual ~Page() = default;
	};
	std::unique_ptr<Page> page;

	template <class T>
	T *open_page() const { return dynamic_cast<T *>(page.get()); } // null unless that card is open

	VBoxContainer *panel_body = nullptr; // of the open side panel
	Callable panel_fill;
	String style_tab = "OUTFITS";
	String goals_tab = "STARS";

	VBoxContainer *_modal_card(); // closes what is open; the caller fills the box
	void _open_panel(const String &title, const Color &color, const Callable &fill, const Array &tabs = Array(), const String &selected = String(), const Callable &on_tab = Callable(), std::unique_ptr<Page> card = nullptr);
	void close_panel();
	bool panel_closed() const; // still false in the frame of closing
	void go_back(); // does what BACK or CLOSE on the open card does; without a card it pauses
	float card_top() const; // cards stay below it: toasts that have no room beside a card go above
	void refresh_panel(); // after a press in it
	void request_refresh(); // for news from outside: waits while a finger is down or somebody types
	bool finger_in(const Rect2 &area) const; // a finger came down there: a rebuild would take the button away under it
	void refresh_goals();

	void _show_boosts();
	void _show_style();
	void _show_decor();
	void _show_goals();
	void show_goals_tab(const String &tab);

	// What fills a panel's body
	HBoxContainer *_list_row(const String &title, const String &detail, const Color &detail_color, const std::vector<RowAction> &actions = {}, const Ref<Texture2D> &icon = Ref<Texture2D>());
	void _body_text(const String &text, const Color &color, int size);
	void _button_row(LineEdit *field, const String &text, const Color &color, const Callable &on_press);

	// ---- Pause and settings (hud_pause.cpp) ----
public:
	void open_pause(); // unless a card is open
	void _show_pause();
	static HSlider *_slider(double min, double max, double step, double value);
	static Button *_outline_button(const String &text, const Color &fill, const Color &edge, const Color &font, const Vector2 &size);
	static void _raised_style(Button *button, const Color &fill, const Color &edge, const Color &font);

	// ---- The right-hand column (hud_side.cpp) ----
public:
	Button *menu_button = nullptr;
	Label *menu_badge = nullptr;
	bool visiting = false;

	void add_side_buttons(World *farm);
	void set_side_visible(bool on);
	void _set_side_open(bool open);
	void _layout_side();
	void pulse_buttons(bool on);

private:
	Button *_side_button(const String &text, const Color &color, const Callable &on_press);
	std::vector<Button *> _side_list() const;
	void _tick_status(float delta);

	// ---- Questions and text fields (hud_prompts.cpp) ----
public:
	VBoxContainer *prompt_box = nullptr; // made with the side buttons

	void _prompt(const String &key, const String &text, const String &yes_text, const String &no_text, const Callable &on_yes, const Callable &on_no, const PromptOptions &options = {});
	void _close_prompt(const String &key);
	bool has_prompt(const String &key) const;
	void ask_friends(const String &key, const String &text, const String &yes_text, const Callable &on_yes, const Callable &on_no);
	void _put_under_prompts(Control *control); // for what stays long: it may cover neither a question nor a card
	bool typing() const;
	static LineEdit *_line_edit(const String &text, const String &placeholder, bool numeric, const Callable &on_changed);

private:
	struct Prompt;
	std::vector<Prompt> prompts; // the first one shows

	void _stack_prompts();

	// ---- Welcome back, tutorial, moving house, victory (hud_cards.cpp) ----
public:
	void show_offline(int64_t secs, int64_t amount, const Callable &on_collect);
	void tutorial(const String &text, int step = 0, int steps = 0, const Callable &on_next = Callable()); // steps 0: a tip; -1: a warning
	void show_move(const String &id, World *farm); // "" hides the button
	void _show_move(World *farm);
	void show_victory();

private:
	String move_target;
	Button *move_button = nullptr;

	// ---- Pictures of the game's things (hud_icons.cpp): clear at first, drawn a few frames later ----
public:
	inline static const Vector3 icon_framing = Vector3(-1, 0.55f, -0.45f);

	static PanelContainer *_icon_frame(const Ref<Texture2D> &icon, int size);
	static Ref<Texture2D> model_icon(const String &key, const Callable &build); // of the usual size and view
	static Ref<Texture2D> item_icon(const String &product);
	static Ref<Texture2D> animal_icon(const String &trade_key);
	static Ref<Texture2D> pet_icon(const String &kind);
	static Ref<Texture2D> outfit_icon(const String &id);
	static Ref<Texture2D> decor_icon(const String &id);
	static Ref<Texture2D> helper_icon(const String &target);
	static Ref<Texture2D> kind_icon(const String &kind);
	static Ref<Texture2D> region_icon(const String &region);
	static Ref<Texture2D> gift_icon(const Dictionary &box);
	static Ref<Texture2D> plain_gift_icon(int tier); // with a golden egg on it
	static Ref<Texture2D> big_gift_icon(int tier);
	static Ref<Texture2D> golden_egg_icon();
	static Ref<Texture2D> trophy_icon();
	static Ref<Texture2D> _boost_icon(const String &kind);
	static Ref<Texture2D> tool_icon(const String &tool);
	static Ref<Texture2D> cart_icon(int level);
	static Ref<Texture2D> bank_picture();
	static Ref<Texture2D> reward_icon(const String &type, const String &kind); // may be null

	// ---- The bottom bar (hud_bottom_bar.cpp) ----
public:
	Button *next_button = nullptr; // made once the farm has been built

	void add_minimap(World *farm);

private:
	void _collect_all_button(World *farm);
	void _update_next(float delta);

	float next_timer = 0;

	// ---- The market (hud_market.cpp) ----
public:
	struct MarketRow;

	TraderMarket *market = nullptr;
	Button *market_button = nullptr;
	String market_tab = start_tab();
	String hire_search, hire_role; // which helpers are listed

	void show_market(TraderMarket *p_market); // adds its button
	void _show_market();
	void _fill_market();
	static void _market_row(Node *list, const MarketRow &content);
	void _helper_legend();
	void _fill_hires();

	// ---- The bank (hud_bank.cpp) ----
public:
	FarmBank *bank = nullptr;
	Button *bank_button = nullptr;

	void show_bank(FarmBank *p_bank); // adds its button
	void _show_bank();

private:
	void _fill_bank();
	void _bank_tick(float delta);

	// ---- Boosts, style and decorations (hud_shop.cpp) ----
private:
	void _fill_boosts();
	void _fill_style();
	void _fill_decor();

	// ---- The GOALS panel (hud_goals.cpp) and the gift boxes (hud_gift_boxes.cpp) ----
public:
	Button *gift_button = nullptr;

	void _fill_goals();
	void update_gift_button(int count, int secs, const Dictionary &box); // how many wait, when the next comes, the oldest
	void _show_gifts();
	void _gift_opened(const Dictionary &result);

private:
	void _build_gift_button();

	// ---- The advisor's alerts (hud_alerts.cpp) ----
public:
	Button *alert_button = nullptr;
	int alert_count = -1; // as shown; -1: none yet

	void set_alert_count(int n);
	void show_alerts(); // or the vet's card, when that has news
	void _fill_alerts();
	HBoxContainer *_fix_row(const AlertFix &fix);

private:
	void add_alerts_button();

	// ---- Inbox and leaderboard (hud_inbox.cpp) ----
public:
	String board_tab = "TODAY";

	// While a card is open, these two only show a toast.
	void show_inbox(const String &title, const String &body, const String &sub);
	void show_manager(const Dictionary &note); // shows what the inbox has already given
	void show_board(const String &tab);
	void refresh_board();
	void _fill_board();
	static CPUParticles2D *_sparkles(int amount, bool burst);

	// ---- What the friends' screens are made of (hud_widgets.cpp). Without a parent it goes into the panel's body. ----
public:
	struct Choice {
		String label, key;
	};
	struct Swatch {
		Color color;
		String caption{};
	};

	static Button *_btn(const String &text, const Color &color, int font_size, float height);
	static Button *_btn(const RowAction &action, int font_size, float height); // connected, and as wide as its row allows
	static Button *_flat_btn(const String &text, const Color &font, int font_size, const Vector2 &min_size, const Color &bg);
	static Control *_rule();
	static Panel *_dot(const Color &color, float size);
	static MarginContainer *_margin(Control *child, int left, int right, int top, int bottom);
	static Label *_text(Node *parent, const String &text, int font_size, const Color &color, HorizontalAlignment alignment = HORIZONTAL_ALIGNMENT_LEFT);
	static Label *_name_text(Node *parent, const String &name, int font_size, const Color &color); // never translated
	static void _cut_at(Label *label, int font_size, float widest); // as wide as its text, or cut with an ellipsis
	static VBoxContainer *_lines(Node *row, int separation); // a column that takes the rest of the row
	static HBoxContainer *_item_row(Node *parent, const String &title, const String &sub, const Color &sub_color, const std::vector<RowAction> &actions, Control *lead = nullptr, bool raw_title = false);
	static PanelContainer *_initial(const String &name, const Color &bg, const Color &font, float size, bool round);
	static void _mini_card(Node *parent, const String &title, const String &sub, const Color &color, bool raw_title = false);
	static PanelContainer *_pill(const String &text, const Color &bg, const Color &font);
	static GridContainer *_swatch_grid(int columns, const std::vector<Swatch> &swatches, float width, float height);
	static VBoxContainer *_tile(Node *grid, bool selected, const Callable &on_press, const Color &accent, const Color &fill);
	static void _row_lead(HBoxContainer *list_row, Control *lead);
	HBoxContainer *_name_row(const String &name, const String &sub, const Color &sub_color, const RowAction &action); // a list row
	void _cap_width(Control *control, float inset) const; // as wide as the screen, but never wider than an upright one; follows when the window turns
	VBoxContainer *_card(const Color &bg = Color(1, 1, 1), const Color &border = col_sand, int inset = 22, Node *parent = nullptr);
	void _seg(const std::vector<Choice> &options, const String &current, const std::function<void(const String &)> &on_pick, const Color &accent);
	void _status_row(const String &text, const String &right = String(), const Color &dot = Color(0, 0, 0, 0));
	GridContainer *_grid2();
	void _or_line();
	void _error_box(const String &text);

	// ---- The tall sheet and the phone's keyboard (hud_sheet.cpp) ----
public:
	struct SheetPage : Page {
		HBoxContainer *tools = nullptr; // right of the title
		VBoxContainer *footer = nullptr;
		bool footer_used = false;
	};

	VBoxContainer *_panel_frame(); // closes what is open; the caller fills the column
	void _sheet(const String &title, const Color &color, const Callable &fill, std::unique_ptr<SheetPage> sheet = std::make_unique<SheetPage>());
	// For the function that fills it. Without an action row the sheet gets a CLOSE button; the first chip wins.
	void _action_row(const std::vector<RowAction> &actions);
	void _head_chip(const String &text, const Color &bg, const Color &font, const Color &dot);
	void _foot_note(const String &text);
	RowAction _close_action();
	Callable _refreshing(std::function<void()> change); // makes the change, then fills the panel again

	static float kb_height(const Node *node); // of the keyboard over the node's viewport, in its units
	static void _kb_show(Control *control); // scrolls it into view in the next frame

private:
	void _close_row();
	void _kb_follow();

	WeakNode<Control> kb_panel; // lifted by kb_lift from the bottom offset kb_saved
	float kb_saved = 0, kb_lift = 0;
	inline static bool kb_seen = false; // the phone has reported a keyboard's height

	// ---- The FRIENDS sheet: news of the session (hud_net.cpp) and the choice of the page (hud_friends.cpp) ----
public:
	bool handover_open = false;
	String friends_tab = "wifi"; // or "phone"
	String game_tab; // "players", "rewards" or "activity"
	Dictionary pick; // the game about to be hosted or joined: act, ip, farm, mode, theme, phone

	void _net_ui(); // once, with the side buttons
	void show_friends();
	bool friends_open() const;
	void _me_card(); // the player's own picture and name
	void _profile_row(); // the same for a side panel
	void with_name(const Callable &then); // asks for the player's name first, when there is none

private:
	void _ask_join(int peer, const String &who);
	void _ask_offer(const Dictionary &offer);
	void _on_rekeyed(const Dictionary &map);
	void _on_net_changed();
	void _on_hotspot();
	void _tick_friends(float delta);
	bool _friends_changed();
	void _fill_friends();
	void _friends_chip();
	void _link_tabs();
	void _ui_test(); // hud_tour.cpp

	bool name_edit = false;
	String typed_name;
	Callable after_name;
	String last_gateway; // of the friend's network whose game was joined automatically

	// ---- Its pages before a game (hud_lobby.cpp, hud_pick.cpp) ----
public:
	void _net_act(const String &act, const String &ip = String()); // "host" or "join"
	static String _mode_title(const String &mode);

private:
	void _fill_lobby();
	void _fill_joining();
	void _fill_no_internet();
	void _invite_card();
	void _fill_pick();
	void _go_pick();

	String typed_address;
	bool code_hidden = false;

	// ---- Its pages in a game (hud_in_game.cpp, hud_trade.cpp) ----
public:
	int trade_peer = 0; // whose trade page is open
	String trade_side = "BUY"; // or "SELL" or "GIFT"
	std::vector<String> trade_kinds; // that it lists
	String trade_kind; // a good, "a:" and an animal, or "$"; empty while choosing
	int64_t trade_n = 1;
	String trade_price; // as typed

	static std::vector<int> _handover_peers(); // the best one first
	static int64_t fair_price(const String &kind, int64_t n);
	void _list_trade_kinds();
	void _fill_trade();

private:
	void _fill_in_game();
	void _session_card(bool hosting);
	void _players_page();
	void _friend_card(int peer);
	void _fill_handover();
	void _trade_list(const String &name);
	void _trade_composer(const String &name);

	// ---- The members of the session at the right edge (hud_room.cpp) ----
public:
	TeamUI *team_ui = nullptr;
	VBoxContainer *room_box = nullptr; // made with the side buttons
	String room_sig; // the chips as last built

	void _build_room();
	void _tick_room(float delta);
	void _pulse();
	Button *_room_chip(int peer);
	Button *_leave_chip();
	void _room_dm_badge(Control *chip, int peer, float x, float y);
	Button *_room_go(Control *chip, int peer, float y, float size); // without a chip the caller places it
	Button *_room_tool(const String &icon, const Color &color, const String &tooltip, std::function<void()> action);
	void _ask_kick(int peer);
	void _feed_toast(int peer, const String &text);
	PanelContainer *_friend_chip(Control *avatar, const Color &color, const String &text, bool raw); // a card for the lane

private:
	struct RoomChip;

	Button *_room_button();
	Button *_overflow_chip(int hidden);
	void _room_tools(Control *chip, int peer, float y);
	void _on_friend_event(int peer, const String &text, int level);

	float room_timer = 0;
	std::vector<RoomChip> room_chips;
	std::vector<int> pulse_marks; // whose chips pop when they are next built
	double last_feed_toast = 0;

	// ---- The sheet about one member, and leaving (hud_member.cpp) ----
public:
	void _show_feed(int peer);
	void _fill_room();
	void open_trade(int peer, const String &kind = String(), const String &side = "BUY");
	void ask_leave();
	static String ago_text(int64_t at);

private:
	VBoxContainer *_bottom_sheet();

	// ---- Visits, following, and news of the link (hud_visit.cpp) ----
public:
	WeakNode<Control> visit_bar;
	WeakNode<Control> link_banner; // in the lane while the link is in doubt
	bool banner_hold = false; // it stays whatever the link does

	void show_visit(const String &name, const Callable &back, const Callable &follow, const Callable &trade);
	void set_follow(bool on);
	void _watch_link();
	void _show_link_banner();
	void _end_link_banner(bool joined);
	void _on_note(const String &text);

private:
	bool following = false;
	WeakNode<Button> follow_btn, stop_follow_btn;

	// ---- How a member of the session is shown, the same on every screen (hud_members.cpp) ----
public:
	static Color player_color(int id);
	static int ping_band(int id); // an index into ping_colors
	static String ping_text(int id);
	static AvatarView *member_avatar(int id, float size);

	// ---- Colours that several of the screens share ----
public:
	inline static const Color col_panel = Color(0.06f, 0.08f, 0.11f, 0.92f);
	inline static const Color col_shade = Color(0.07f, 0.09f, 0.12f, 0.82f);
	inline static const Color col_dusk = Color(0.03f, 0.05f, 0.10f, 0.6f); // behind a card
	inline static const Color col_alert_glass = Color(0.55f, 0.16f, 0.12f, 0.85f);
	inline static const Color col_navy_glass = Color(0.102f, 0.137f, 0.494f, 0.92f);
	inline static const Color col_cream = "fff8e7"_c, col_linen = "f6efe0"_c, col_parchment = "f1e3c4"_c, col_wheat = "efe1c1"_c, col_sand = "efdcb4"_c;
	inline static const Color col_taupe = "a1887f"_c, col_brown = "8d6e63"_c, col_cocoa = "4e342e"_c, col_espresso = "3e2723"_c;
	inline static const Color col_gold = "f5b301"_c, col_amber = "ffb300"_c, col_lime = "c5f542"_c, col_red = "e53935"_c, col_crimson = "c62828"_c;
	inline static const Color col_slate = "37474f"_c, col_steel = "546e7a"_c, col_indigo = "3949ab"_c, col_violet = "8e24aa"_c;
	inline static const Color col_bark = "6d4c41"_c, col_green = "43a047"_c, col_forest = "2e7d32"_c, col_blue = "1e88e5"_c, col_teal = "00897b"_c;
	inline static const Color col_orange = "ef6c00"_c, col_rust = "e65100"_c;
	inline static const Color col_wood = "a1683a"_c, col_wood_dark = "6d4320"_c, col_wood_deep = "4e2f16"_c, col_board_paper = "fff6e0"_c;
	inline static const Color player_palette[] = { "ef5350"_c, "ab47bc"_c, "42a5f5"_c, "26a69a"_c, "ffa726"_c, "8d6e63"_c, "ec407a"_c, "9ccc65"_c };
	inline static const Color room_state_colors[] = { "90a4ae"_c, "42a5f5"_c, "ffb300"_c };
	inline static const Color ping_colors[] = { "43a047"_c, "fdd835"_c, "e53935"_c, "9e9e9e"_c }; // good, fair, bad, not measured
};

} // namespace godot
