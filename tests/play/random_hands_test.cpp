// A player who has no idea what he is doing: random taps, drags and keys, mostly on the buttons that he has tried least.
// A crash, an error line, money below zero, a pause without a way out and a farm that doesn't load back fail the test.
//
// KESTOVA_RANDOM_SECONDS (of game time for each farm) and KESTOVA_RANDOM_SEED turn it into a long search. The same two
// give the same moves again; KESTOVA_LOG=1 prints them.

#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/net/net.h"
#include "game/world/unlock_tile.h"
#include "game/world/world.h"
#include "game/world/zone.h"
#include "gui/viewport_gui.h"
#include "support/fn_callable.h"
#include "support/made_up_peer.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/file_dialog.hpp>
#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/slider.hpp>

#include <deque>
#include <map>
#include <random>

namespace godot {

namespace {

constexpr double kSitting_s = 240; // then the game is closed, and the test's farm is built again: the hands may have deleted it
constexpr int kFingers = 3;
constexpr Key kWalkKeys[] = { KEY_W, KEY_A, KEY_S, KEY_D, KEY_UP, KEY_LEFT, KEY_DOWN, KEY_RIGHT, KEY_V };
constexpr Key kOtherKeys[] = { KEY_ENTER, KEY_SPACE, KEY_ESCAPE, KEY_TAB, KEY_BACKSPACE, KEY_DELETE, KEY_HOME, KEY_END, KEY_LEFT, KEY_A, KEY_V, KEY_F11 };
constexpr Vector2i kWindows[] = { Play::kUpright, Play::kWide, { 360, 640 }, { 800, 800 }, { 2560, 700 }, { 200, 1400 }, { 40, 30 } };
constexpr const char *kTyped[] = { "Mona", " ", "0", "99999999999999999999", "-5", "127.0.0.1", "%s%d{0}[b]\\", "مزرعة 7", "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW" };
constexpr const char *kFriends[] = { "Ann", "Bob" };
constexpr const char *kTraded[] = { "egg", "milk", "wheat", "a:egg" };

struct Sitting {
	const char *name;
	const char *farm; // a launch switch
	enum { ALONE, HOST, GUEST } role;
	const char *mode; // of the session
	double short_run_s;
};
constexpr Sitting kSittings[] = {
	{ "New",      "--tut",       Sitting::ALONE, "",    40 },
	{ "Grown",    "--stage=300", Sitting::ALONE, "",    30 },
	{ "Finished", "--maxfarm",   Sitting::ALONE, "",    10 },
	{ "Hosting",  "--stage=60",  Sitting::HOST,  "sep", 30 },
	{ "OnOneMap", "--stage=60",  Sitting::HOST,  "map", 20 },
	{ "Guest",    "--stage=60",  Sitting::GUEST, "sep", 20 },
};

void PrintTo(const Sitting &sitting, std::ostream *out) {
	*out << sitting.name;
}

double number_from_environment(const char *name, double fallback) {
	const char *value = getenv(name);
	return value ? atof(value) : fallback;
}

bool wants_taps(const Control *control) {
	return Object::cast_to<BaseButton>(control) || Object::cast_to<LineEdit>(control) || Object::cast_to<Slider>(control) ||
			control->has_connections("gui_input") || control->is_class("MiniMap");
}

// Any tap may host or search, hence the name.
class LanRandomHands : public CompanyPlay, public ::testing::WithParamInterface<Sitting> {
public:
	void play_at_random(double seconds, int seed) {
		dice.seed(seed);
		seed_random(seed);
		with_goals = watches_intro = true;
		frame_s = 0.05;
		while (played_s < seconds && !has_gone_wrong()) {
			sit_down();
			for (const double until = MIN(seconds, played_s + kSitting_s); played_s < until && !has_gone_wrong();)
				make_a_move();
			if (!has_gone_wrong())
				close_and_load_back();
		}
		if (has_gone_wrong())
			ADD_FAILURE() << "seed " << seed << ", after " << played_s << " s and these moves:" << last_moves();
		printf("%d moves in %.0f s, on %d kinds of buttons\n", moves_made, played_s, int(taps_on.size()));
	}

protected:
	void on_start() override {
		tree->connect("process_frame", fn(tree, [this] {
			played_s += frame_s;
			if (farm() && farm()->money < 0 && !HasFailure())
				ADD_FAILURE() << "the money is " << farm()->money;
			stuck_s = tree->is_paused() && farm() && farm()->hud->panel_closed() ? stuck_s + frame_s : 0;
			if (stuck_s > 1 && !HasFailure())
				ADD_FAILURE() << "the game is paused, and no card is there to go on";
		}));
		// The hands stay out of the machine's folders.
		tree->connect("node_added", fn_call(tree, [this](const Variant **added, int) {
			if (FileDialog *dialog = live_in<FileDialog>(*added[0])) {
				dialog->set_current_dir(String::utf8(user_dir.c_str()));
				fn(dialog, [dialog] { dialog->emit_signal("canceled"); }).call_deferred();
			}
			return Variant();
		}));
	}

private:
	bool has_gone_wrong() const { return HasFailure() || !errors().empty(); }
	World *farm() const { return scene_root() && world() && !world()->building && !world()->closed ? world() : nullptr; }

	// --- chance ---

	int below(size_t count) { return int(dice() % count); }
	float up_to(float most) { return most * float(below(10000)) / 10000; }
	bool one_in(int count) { return below(count) == 0; }
	template <class List>
	auto any_of(const List &list) { return list[below(std::size(list))]; }
	Vector2 anywhere() {
		const float x = up_to(1.04f) - 0.02f, y = up_to(1.04f) - 0.02f; // a drag may leave the window
		return root->get_visible_rect().size * Vector2(x, y);
	}

	// --- a sitting ---

	void sit_down() {
		play({ "--fresh", GetParam().farm, "--name=Me" });
		if (GetParam().role == Sitting::HOST)
			host_with({ kFriends[0], kFriends[1] }, GetParam().mode);
		else if (GetParam().role == Sitting::GUEST)
			join_host(kFriends[0], { kFriends[1] }, GetParam().mode);
	}

	static std::string possessions(const World *of) {
		return text(JSON::stringify(Array::make(of->levels, of->extras.size(), of->decor.size(), of->outfits, of->pets, of->horse_lv, of->gold_eggs)));
	}

	void close_and_load_back() {
		note("closes the window");
		// What is under way to or from a friend comes home with the next start.
		const bool is_settled = farm() && !farm()->visiting && farm()->escrow.is_empty() && Save::instance->net_ship.is_empty();
		const std::string owned = is_settled ? possessions(farm()) : "";
		const int64_t money = is_settled ? farm()->money + farm()->money_in_the_air : 0;
		const int farms = MAX(1, int(Save::instance->farms.size()));
		tree->_close_request();
		start();
		for (const char *name : kFriends)
			peer(name).close();
		EXPECT_EQ(Save::instance->farms.size(), farms);
		if (is_settled) {
			EXPECT_EQ(read_int64(Save::instance->farm, "money"), money);
		}
		scene_root()->_start();
		wait_for_farm();
		if (is_settled) {
			EXPECT_EQ(possessions(world()), owned);
		}
		Save::instance->net_last = Dictionary(); // or the next start looks for this session
		Net::instance->leave();
		end();
	}

	// --- moves ---

	void make_a_move() {
		struct Move {
			int weight;
			void (LanRandomHands::*make)();
		};
		static constexpr Move kMoves[] = {
			{ 50, &LanRandomHands::tap_a_button },
			{ 4,  &LanRandomHands::tap_twice_in_a_frame },
			{ 5,  &LanRandomHands::hold_or_let_go },
			{ 5,  &LanRandomHands::tap_anywhere },
			{ 5,  &LanRandomHands::drag_anywhere },
			{ 2,  &LanRandomHands::turn_the_wheel },
			{ 3,  &LanRandomHands::walk_by_keys },
			{ 4,  &LanRandomHands::hit_a_key },
			{ 5,  &LanRandomHands::stand_somewhere },
			{ 3,  &LanRandomHands::look_on },
			{ 4,  &LanRandomHands::open_a_side_panel },
			{ 1,  &LanRandomHands::resize },
			{ 1,  &LanRandomHands::look_away },
			{ 1,  &LanRandomHands::switch_language },
			{ 6,  &LanRandomHands::let_a_friend_act },
		};
		int total = 0;
		for (const Move &one : kMoves)
			total += one.weight;
		const Move *chosen = kMoves;
		for (int lot = below(total); (lot -= chosen->weight) >= 0;)
			chosen++;
		(this->*chosen->make)();
		moves_made++;
		for (const char *name : kFriends)
			answer_as(peer(name));
		wait(one_in(2) ? 0 : up_to(0.5f));
	}

	void note(const std::string &what) {
		if (getenv("KESTOVA_LOG"))
			printf("%.2f %s\n", played_s, what.c_str()), fflush(stdout);
		trail.push_back(what);
		if (trail.size() > 25)
			trail.pop_front();
	}
	std::string last_moves() const {
		std::string lines;
		for (const std::string &what : trail)
			lines += "\n  " + what;
		return lines;
	}

	// The same for buttons that differ only in a price or a count
	std::string kind_of(Control *control) const {
		const Button *button = Object::cast_to<Button>(control);
		String words = button ? button->get_text() : String();
		if (const std::vector<Label *> labels = find_all<Label>(control); words.is_empty() && !labels.empty())
			words = labels.front()->get_text();
		std::string kind = text(words);
		std::erase_if(kind, [](char letter) { return letter >= '0' && letter <= '9'; });
		return kind.empty() ? text(control->get_class()) + " " + std::to_string(control->get_index()) + " of " + text(control->get_parent()->get_class()) : kind;
	}

	// What is scrolled out of sight counts when its list isn't covered.
	bool is_in_reach(Control *control) const {
		Control *seen = around<ScrollContainer>(control) ? around<ScrollContainer>(control) : control;
		for (const ViewportGui *gui : ViewportGui::all())
			if (Control *taker = gui->viewport == root ? gui->control_at(on_screen(seen).get_center()) : nullptr)
				return taker == seen || seen->is_ancestor_of(taker);
		return false;
	}

	// A place on a button, which is scrolled into sight first
	Vector2 aim_at_a_button(const char *how) {
		Control *chosen = nullptr;
		float lowest = INFINITY;
		const bool is_curious = !one_in(3); // else all are alike, and a long list gets more taps than its CLOSE
		for (Control *control : find_all<Control>()) {
			if (!control->is_visible_in_tree() || !wants_taps(control) || !is_in_reach(control))
				continue;
			if (const float lot = up_to(is_curious ? float(1 + taps_on[kind_of(control)]) : 1); lot < lowest)
				lowest = lot, chosen = control;
		}
		if (!chosen)
			return anywhere();
		taps_on[kind_of(chosen)]++;
		note(how + (" " + kind_of(chosen)));
		if (ScrollContainer *list = around<ScrollContainer>(chosen)) // at once: a list may be refilled in any frame
			list->set_v_scroll(list->get_v_scroll() + int(on_screen(chosen).get_center().y - on_screen(list).get_center().y));
		const WeakNode<Control> aimed = chosen;
		frame(frame_s);
		const float along = 0.1f + up_to(0.8f);
		return aimed && aimed->is_inside_tree() ? on_screen(aimed.get()).position + on_screen(aimed.get()).size * Vector2(along, 0.5f) : anywhere();
	}

	void tap_a_button() {
		godot::tap(aim_at_a_button("taps"));
		if (!Object::cast_to<LineEdit>(root->gui_get_focus_owner()) || one_in(3))
			return;
		const char *words = any_of(kTyped);
		note(std::string("types ") + words);
		type(String::utf8(words));
		if (one_in(2))
			key(KEY_ENTER);
	}

	// Most of the game lies two taps deep, behind MENU.
	void open_a_side_panel() {
		for (const char *way_in : { "CLOSE", "MENU" })
			if (const Control *button = find_text(Lang::t(way_in))) {
				note(std::string("taps ") + way_in);
				godot::tap(on_screen(button).get_center());
				wait(0.4);
			}
		tap_a_button();
	}

	void tap_twice_in_a_frame() {
		const Vector2 first = aim_at_a_button("taps, in one frame,");
		const Vector2 second = one_in(2) ? first : aim_at_a_button("and");
		godot::tap(first);
		godot::tap(second);
	}

	void hold_or_let_go() {
		const int finger = below(kFingers);
		if (std::optional<Vector2> &place = fingers[finger]) {
			note("lifts finger " + std::to_string(finger));
			finger_up(finger, *std::exchange(place, std::nullopt));
		} else {
			finger_down(finger, place.emplace(one_in(2) ? aim_at_a_button("holds") : anywhere()));
			if (one_in(2))
				finger_move(finger, place.emplace(anywhere()));
			note("finger " + std::to_string(finger) + " is at " + text(*place));
		}
	}

	void tap_anywhere() {
		const Vector2 place = anywhere();
		note("taps at " + text(place));
		godot::tap(place);
	}

	void drag_anywhere() {
		const Vector2 from = anywhere(), to = anywhere();
		note("drags from " + text(from) + " to " + text(to));
		press(from);
		for (const float part : { 0.1f, 0.5f, 1.0f }) {
			move(from.lerp(to, part));
			wait(up_to(0.4f));
		}
		release(to);
	}

	void turn_the_wheel() {
		note("turns the wheel");
		const Vector2 place = anywhere();
		wheel(place, below(21) - 10);
	}

	void walk_by_keys() {
		const Key held = any_of(kWalkKeys);
		note("holds the key " + std::to_string(held));
		hold(held, up_to(1.5f));
	}

	void hit_a_key() {
		const Key hit = any_of(kOtherKeys);
		note("hits the key " + std::to_string(hit));
		const bool shift = one_in(5), ctrl = one_in(5);
		key(hit, shift, ctrl);
	}

	// Random steps would hardly ever find a price tile or a door.
	void stand_somewhere() {
		if (!farm() || tree->is_paused())
			return;
		const std::vector<UnlockTile *> tiles = find_all<UnlockTile>();
		const Array zones = farm()->zones;
		if (!tiles.empty() && one_in(2))
			put_farmer(any_of(tiles)->get_global_position());
		else if (!zones.is_empty())
			put_farmer(live_in<Zone>(zones[below(zones.size())])->pos);
		note("stands at " + text(farmer_at()));
		wait(up_to(2));
	}

	void look_on() { wait(up_to(3)); }

	void resize() {
		root->set_size(any_of(kWindows));
		note("resizes to " + text(root->get_size()));
	}

	void look_away() {
		if (world() && one_in(2)) { // on the title it would end the game
			note("goes back");
			return tree->_go_back_request();
		}
		note("looks away");
		for (const int notice : { Node::NOTIFICATION_WM_WINDOW_FOCUS_OUT, Node::NOTIFICATION_APPLICATION_FOCUS_OUT, Node::NOTIFICATION_APPLICATION_PAUSED })
			root->_send_window_notice(notice);
		wait(up_to(1));
		for (const int notice : { Node::NOTIFICATION_APPLICATION_RESUMED, Node::NOTIFICATION_APPLICATION_FOCUS_IN, Node::NOTIFICATION_WM_WINDOW_FOCUS_IN })
			root->_send_window_notice(notice);
	}

	void switch_language() {
		note("switches the language");
		Save::instance->set_lang(Lang::code() == "ar" ? "en" : "ar");
	}

	// --- the friends ---

	void let_a_friend_act() {
		if (GetParam().role == Sitting::ALONE)
			return;
		MadeUpPeer &who = peer(any_of(kFriends));
		if (Net::instance->state == NetState::OFF && farm()) {
			note("hosts");
			Net::instance->host("", GetParam().mode, "");
		}
		if (!who.is_connected()) {
			note(text(who.name) + " knocks");
			who.connect();
			wait(0.2);
			return who.ask_to_join();
		}
		if (one_in(30)) {
			note(text(who.name) + " is gone without a word");
			return who.close();
		}
		const String id = vformat("id%d", moves_made), kind = any_of(kTraded);
		const int count = 1 + below(8);
		const std::pair<const char *, Dictionary> messages[] = {
			{ "offer", dictionary_of({ { "id", id }, { "side", "sell" }, { "kind", kind }, { "n", count }, { "price", below(500) } }) },
			{ "offer", dictionary_of({ { "id", id }, { "side", "buy" }, { "kind", kind }, { "n", count }, { "price", below(500) } }) },
			{ "gift", dictionary_of({ { "id", id }, { "kind", kind }, { "n", count } }) },
			{ "gift", dictionary_of({ { "id", id }, { "kind", "$" }, { "n", 1000 * count } }) },
			{ "chat", dictionary_of({ { "id", id }, { "t", String::utf8(any_of(kTyped)) }, { "to", one_in(2) ? Save::instance->net_token() : String() } }) },
			{ "st", dictionary_of({ { "m", below(100000) }, { "p", below(101) }, { "nd", Array::make(kind) } }) },
			{ "fol_ask", Dictionary() },
			{ "farm_req", Dictionary() },
			{ one_in(3) ? "bye" : "hold", Dictionary() },
		};
		const auto [type, body] = any_of(messages);
		note(text(who.name) + " sends " + type);
		who.stand_at(float(count), 2);
		who.send(type, body);
		if (type == std::string("bye"))
			who.close();
	}

	// They agree to all that is asked of them.
	void answer_as(MadeUpPeer &who) {
		constexpr std::pair<const char *, const char *> kAnswers[] = { { "offer", "accept" }, { "accept", "go" }, { "gift", "gift_ok" }, { "fol_ask", "fol_ok" } };
		for (const auto &[asked, answer] : kAnswers)
			for (const Dictionary &message : who.messages(asked))
				who.send(answer, message);
		if (who.got("join_ok"))
			who.tell_status();
		if (who.got("farm_req"))
			who.send("farm", { { "f", JSON::stringify(Save::instance->farm_state()) } });
		who.forget();
	}

	std::mt19937 dice;
	double played_s = 0;
	double stuck_s = 0;
	int moves_made = 0;
	std::map<std::string, int> taps_on; // by the kind of button
	std::optional<Vector2> fingers[kFingers]; // those that are down
	std::deque<std::string> trail;
};

TEST_P(LanRandomHands, BreakNothing) {
	play_at_random(number_from_environment("KESTOVA_RANDOM_SECONDS", GetParam().short_run_s), int(number_from_environment("KESTOVA_RANDOM_SEED", 1)));
}

INSTANTIATE_TEST_SUITE_P(, LanRandomHands, ::testing::ValuesIn(kSittings), ::testing::PrintToStringParamName());

} // namespace

} // namespace godot
