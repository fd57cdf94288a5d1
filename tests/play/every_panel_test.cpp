// Every card that opens over the farm fits the screen, can be read and used to its end, and keeps taps from what lies behind it.

#include "by_hand.h"
#include "game/economy/farm_bank.h"
#include "game/economy/farm_gifts.h"
#include "game/friends/team_ui.h"
#include "game/profile/farm_inbox.h"
#include "room_play.h"

#include <godot_cpp/classes/panel_container.hpp>

namespace godot {
namespace {

struct SidePanel {
	const char *button;
	std::vector<const char *> tabs;
};
const SidePanel kSidePanels[] = {
	{ "MARKET", { "DEALS", "BUY", "SELL", "BUILD", "MORE" } },
	{ "BANK", {} },
	{ "BOOST", {} },
	{ "STYLE", { "OUTFITS", "PETS" } },
	{ "DECOR", {} },
	{ "GOALS", { "STARS", "DAILY", "AREA", "ALBUM", "CO-OP" } },
};

// A list follows the finger wherever it comes down, and nothing there is pressed by that.
void swipe_from_buttons(FarmPlay &game, ScrollContainer *list) {
	const bool sideways = list->get_vertical_scroll_mode() == ScrollContainer::SCROLL_MODE_DISABLED;
	const auto scrolled = [&] { return sideways ? list->get_h_scroll() : list->get_v_scroll(); };
	const auto buttons = [&] { return game.find_all<Button>(list); }; // the page may be built again after each
	for (size_t i = 0; i < buttons().size(); i++) {
		const WeakNode<Button> button = buttons()[i];
		const std::string name = text(String(button->get_path())) + " " + text(button->get_text());
		const Vector2 thumb = FarmPlay::on_screen(button.get()).get_center();
		if (!FarmPlay::on_screen(list).has_point(thumb) || !button->is_visible_in_tree())
			continue;
		bool pressed = false;
		const Callable watch = fn(button.get(), [&pressed] { pressed = true; });
		button->connect("pressed", watch);
		const Vector2 room = Object::cast_to<Control>(list->get_child(0))->get_size() - list->get_size();
		const int before = scrolled(), most = MAX(0, int(sideways ? room.x : room.y));
		const int way = before > most / 2 ? -1 : 1;
		finger_down(0, thumb);
		for (int moves = 1; moves <= 4; moves++) {
			finger_move(0, thumb - (sideways ? Vector2(30, 0) : Vector2(0, 30)) * way * moves);
			game.frame();
		}
		EXPECT_NEAR(scrolled(), CLAMP(before + 120 * way, 0, most), 9) << "from " << name;
		finger_move(0, thumb); // back onto the button
		game.frame();
		game.frame(); // it rests, or the list would glide on
		finger_up(0, thumb);
		game.frame();
		finger_down(0, thumb);
		finger_move(0, thumb + Vector2(70, 0)); // across a wide button
		finger_up(0, thumb + Vector2(70, 0));
		game.frame();
		EXPECT_FALSE(pressed) << name;
		if (button)
			button->disconnect("pressed", watch);
	}
}

struct InEachLanguage : ::testing::WithParamInterface<const char *> {
	const std::string own_language = getenv("KESTOVA_LANG") ? getenv("KESTOVA_LANG") : "en";
	std::string scene;

	InEachLanguage() { setenv("KESTOVA_LANG", GetParam(), true); }
	~InEachLanguage() { setenv("KESTOVA_LANG", own_language.c_str(), true); }

	void check_both_ways(FarmPlay &game, const std::string &farm, const std::function<void()> &check_all) {
		for (const Vector2i &size : { Play::kUpright, Play::kWide }) {
			game.root->set_size(size);
			game.wait(0.5);
			scene = farm + (size == Play::kWide ? "_wide_" : "_upright_") + GetParam();
			check_all();
		}
	}
	void check_card(FarmPlay &game, const std::string &name) const {
		SCOPED_TRACE(scene + " " + name);
		const std::vector<PanelContainer *> cards = game.find_all<PanelContainer>(game.world()->hud->panel_layer);
		ASSERT_FALSE(cards.empty());
		for (int i = 0; getenv("KESTOVA_SHOTS") && i < 120; i++)
			game.frame(); // its icons are drawn one by one
		game.shot(scene + "_" + name);
		EXPECT_TRUE(game.root->get_visible_rect().encloses(game.on_screen(cards[0]))) << text(game.on_screen(cards[0]));
		by_hand::expect_whole_words(game, cards[0]);
		by_hand::tap_corners(game, cards[0]);

		for (ScrollContainer *scroller : game.find_all<ScrollContainer>(cards[0])) {
			swipe_from_buttons(game, scroller);
			if (game.find_all<Button>(scroller).empty() || scroller->get_vertical_scroll_mode() == ScrollContainer::SCROLL_MODE_DISABLED)
				continue;
			WeakNode<Button> last;
			while (!last) { // again if its page was rebuilt while it was scrolled to
				last = game.find_all<Button>(scroller).back();
				game.scroll_to(last.get());
			}
			EXPECT_TRUE(game.on_screen(scroller).grow(1).encloses(game.on_screen(last.get()))) << "the list's last button";
		}
	}
};

struct EveryPanel : PanelPlay, InEachLanguage {
	EveryPanel() {
		with_goals = true;
		frame_s = 0.1;
	}
	void check_card(const std::string &name) { InEachLanguage::check_card(*this, name); }
	// Upright by this button, wide by the key that does the same
	void close_by(const String &button) {
		EXPECT_TRUE(sees(button)) << scene << " " << text(button);
		hud()->_portrait() ? tap(button) : key(KEY_ESCAPE);
		frame();
		EXPECT_TRUE(hud()->panel_closed()) << scene << " " << text(button);
	}
	void check_and_close(const std::string &name, const String &last_button) {
		wait(0.5);
		check_card(name);
		close_by(last_button);
	}

	void check_all() {
		for (const SidePanel &panel : kSidePanels) {
			open(panel.button);
			if (panel.tabs.empty())
				check_card(panel.button);
			for (const char *tab : panel.tabs) {
				choose_tab(tab);
				check_card(std::string(panel.button) + "_" + tab);
			}
			close_by("CLOSE");
		}
		check_notes();
		check_gifts();
		check_loan();
		check_inbox();
		tap(hud()->alert_button);
		check_and_close("alerts", "CLOSE");
		hud()->open_pause();
		check_and_close("pause", "RESUME");
		hud()->team_ui->show_profile(Callable());
		check_and_close("profile", "CLOSE");
		hud()->show_offline(8 * 3600, 999'990'000, Callable());
		check_and_close("welcome", "COLLECT");
		hud()->show_victory();
		check_and_close("victory", "KEEP PLAYING");
		hud()->show_move("coop_a", world());
		hud()->_show_move(world());
		check_and_close("move", "CLOSE");
		hud()->show_move("", world());
	}

	void check_notes() {
		hud()->push_note("pig", "YOUR PIG FOUND A GOLDEN EGG!", "+1 GOLDEN EGG");
		wait(0.6);
		by_hand::tap_corners(*this, around<PanelContainer>(find_text("+1 GOLDEN EGG")));
		wait(3.5);

		const auto keep_the_vet = [this] {
			hud()->show_vet_need(dictionary_of({ { "name", "VITAMINS" }, { "animals", "HENS" }, { "cause", "COLD" }, { "price", 12500 }, { "pharmacy", true }, { "afford", true }, { "left", 60 } }));
		};
		keep_the_vet();
		frame();
		keep_the_vet();
		by_hand::tap_corners(*this, around<PanelContainer>(find_text("BUY  $12.5K")), keep_the_vet);
		hud()->show_vet_need(Dictionary());
	}

	void check_gifts() {
		world()->gifts->waiting.clear();
		tap(hud()->gift_button);
		check_and_close("gift_rules", "CLOSE");
		world()->gifts->add_sent(FarmGifts::kTiers, 1);
		tap(hud()->gift_button);
		wait(0.5);
		check_card("gift");
		tap("OPEN!");
		ASSERT_TRUE(wait_until([&] { return !sees("OPEN!"); }, 5));
		wait(1.5);
		check_card("gift_opened");
		tap(find_all<Button>(hud()->panel_layer).back());
		frame();
		EXPECT_TRUE(hud()->panel_closed());
	}

	// At its longest: two days late
	void check_loan() {
		const std::vector<LoanOffer> offers = world()->bank->offers();
		if (offers.empty())
			return;
		const int64_t debt = 2 * world()->money; // or the bank would help itself
		world()->bank->loan = Loan{ .region = offers.back().region, .principal = offers.back().amount, .installment = debt, .start = FarmBank::now(), .missed_n = 2 };
		open(hud()->bank_button);
		check_and_close("loan", "CLOSE");
		world()->bank->set_frozen(false);
		world()->bank->loan.reset();
		wait(0.6);
	}

	void check_inbox() {
		hud()->show_inbox("A MESSAGE FOR YOU", "$25.0K", "THANK YOU FOR TELLING US ABOUT THE FOX THAT GOT STUCK BEHIND THE BARN");
		check_and_close("message", "CLOSE");

		const Dictionary notes = dictionary_of({
				{ "reward", dictionary_of({ { "t", 4 }, { "n", 100 }, { "g", 12 }, { "m", 135 }, { "lucky", true }, { "s", 12 }, { "next", 180 } }) },
				{ "present", dictionary_of({ { "kind", "gift" }, { "group", "money" }, { "what", "$25.0K" }, { "text", "HAPPY HARVEST!" } }) },
				{ "offline", dictionary_of({ { "kind", "offline" } }) },
		});
		for (const char *name : { "reward", "present", "offline" }) {
			hud()->show_manager(notes[name]);
			wait(1.1);
			check_card(std::string("manager_") + name);
			Button *button = find_all<Button>(hud()->panel_layer).at(0);
			EXPECT_TRUE(root->get_visible_rect().encloses(on_screen(around<Control>(button->get_parent())))) << scene << " " << name;
			close_by(button->get_text());
		}

		Array rows;
		for (int i = 0; i < 10; i++)
			rows.append(dictionary_of({ { "name", i == 1 ? "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW" : "MONA" }, { "farm", "FARM 1" }, { "money", 999'000'000 >> 2 * i }, { "me", i == 4 } }));
		world()->inbox->top = dictionary_of({ { "today", rows }, { "rich", rows }, { "rank_rich", 57 } });
		tap("TOP 10");
		wait(0.5);
		check_card("board_richest");
		choose_tab("TODAY");
		check_and_close("board_today", "CLOSE");
	}
};

TEST_P(EveryPanel, FitsOnANewFarm) {
	play({ "--nodaily" });
	ASSERT_TRUE(wait_until([&] { return world()->tutorial; }, 30));
	tap("SKIP");
	Save::instance->moved = true; // the hint on how to move stands where the next purchase is offered
	check_both_ways(*this, "new", [this] { check_all(); });
}

TEST_P(EveryPanel, FitsOnAFinishedFarm) {
	play({ "--maxfarm", "--nodaily" });
	wait(2);
	hud()->close_panel();
	world()->set_process_mode(Node::PROCESS_MODE_DISABLED); // the HUD runs on; the farm's work would only cost time
	check_both_ways(*this, "finished", [this] { check_all(); });
}

struct LanEveryPanel : RoomPlay, InEachLanguage {
	void check_card(const std::string &name) {
		wait(0.3);
		InEachLanguage::check_card(*this, name);
	}
	void check_sheets() {
		if (friends.empty()) {
			host_with();
			fill_room(2);
		}
		hud()->show_friends();
		for (const char *tab : { "PLAYERS 2", "REWARDS", "ACTIVITY" }) {
			by_hand::press(*this, tab);
			check_card("friends_" + text(String(tab).to_lower().get_slice(" ", 0)));
		}
		for (const String &key : { String(), friends[0]->token }) {
			team()->show_chat(key);
			check_card(key.is_empty() ? "chat_team" : "chat_private");
		}
		hud()->_show_feed(friends[0]->id());
		check_card("member");
		for (const char *side : { "BUY", "SELL", "GIFT" }) {
			hud()->open_trade(friends[0]->id(), String(), side);
			check_card(std::string("trade_") + side);
		}
		team()->show_profile(Callable());
		check_card("own_profile");
		hud()->close_panel();
	}

	// How many times the key is pressed until no card is open; the farm must still run then
	int steps_out() {
		int steps = 0;
		for (; !hud()->panel_closed() && steps < 9; steps++) {
			key(KEY_ESCAPE);
			frame();
		}
		EXPECT_FALSE(tree->is_paused());
		return steps;
	}
};

TEST_P(LanEveryPanel, EscapeLeavesEachPageOfAFriendsSheetByItsOwnWayOut) {
	play({ "--nodaily" });
	host_with();
	fill_room(2);
	const int friend_id = friends[0]->id();
	const struct { std::function<void()> open; int steps; } pages[] = {
		{ [&] { hud()->show_friends(); }, 1 },
		{ [&] { hud()->open_trade(friend_id, String(), "SELL"); }, 2 },
		{ [&] { hud()->open_trade(friend_id, "egg", "GIFT"); }, 3 },
		{ [&] { hud()->show_friends(), hud()->handover_open = true, hud()->refresh_panel(); }, 2 },
		{ [&] { hud()->_show_feed(friend_id); }, 1 },
		{ [&] { team()->show_chat(friends[0]->token); }, 1 },
		{ [&] { team()->show_profile(Callable()); }, 1 },
		{ [&] { team()->show_profile(fn(hud(), [this] { hud()->show_friends(); })); }, 2 },
	};
	for (const auto &page : pages) {
		page.open();
		frame();
		EXPECT_EQ(steps_out(), page.steps) << "page " << &page - pages;
	}
}

TEST_P(LanEveryPanel, FitsOnANewFarm) {
	play({ "--nodaily" });
	ASSERT_TRUE(wait_until([&] { return world()->tutorial; }, 30));
	tap("SKIP");
	check_both_ways(*this, "new", [this] { check_sheets(); });
}

TEST_P(LanEveryPanel, FitsOnAFinishedFarm) {
	play({ "--maxfarm", "--nodaily" });
	wait(2);
	world()->set_process_mode(Node::PROCESS_MODE_DISABLED); // its helpers would spend money meanwhile
	check_both_ways(*this, "finished", [this] { check_sheets(); });
}

const auto language_name = [](const auto &language) { return std::string(language.param); };
INSTANTIATE_TEST_SUITE_P(, EveryPanel, ::testing::Values("en", "ar"), language_name);
INSTANTIATE_TEST_SUITE_P(, LanEveryPanel, ::testing::Values("en", "ar"), language_name);

} // namespace
} // namespace godot
