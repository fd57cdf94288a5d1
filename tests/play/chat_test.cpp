// The chat and the microphone, by taps, keys and typing.

#include "play/room_play.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/line_edit.hpp>

namespace godot {
namespace {

struct LanChat : RoomPlay {
	VoiceChat *voice() const { return net()->voice; }
	String me() const { return Save::instance->net_token(); }
	LineEdit *field() const { return find_all<LineEdit>(hud()->panel_layer).back(); }
	std::vector<Button *> input_buttons() const { return find_all<Button>(field()->get_parent()); } // the microphone, SEND
	std::string badge() const {
		const Label *label = find_all<Label>(team()->chat_button).front();
		return label->is_visible() ? text(label->get_text()) : "";
	}
	void open_chat() {
		tap(team()->chat_button);
		wait(0.3);
	}
	Button *tab(const String &name) const {
		for (Button *button : find_all<Button>(hud()->panel_layer))
			if (button->get_text().strip_edges() == name)
				return button;
		return nullptr;
	}
	void tap_tab(const String &name) {
		tap(tab(name));
		wait(0.3);
	}
	std::string chat_heard_by(int who) {
		settle();
		std::string heard;
		for (const Dictionary &line : friends[who]->messages("chat"))
			if (read_text(line, "k") == me())
				heard += (heard.empty() ? "" : "|") + text(read_text(line, "t") + read_text(line, "p"));
		return heard;
	}
	// Stores a line directly, past the host's limit on how fast one may write
	void arrives(const String &words, const String &to = String(), double said_s = 0) { // late, if it says when it was said
		net()->_store_chat({ vformat("line%d", ++lines), friends[0]->token, "Salma", "", words, "", 0, to, said_s, said_s > 0 }, true);
	}
	int lines = 0;
};

struct LanChatSizes : LanChat, testing::WithParamInterface<Vector2i> {};
INSTANTIATE_TEST_SUITE_P(, LanChatSizes, testing::Values(Play::kUpright, Play::kWide), [](const auto &row) { return row.index ? "Wide" : "Upright"; });

TEST_P(LanChatSizes, FriendsWriteToTheTeamAndToEachOther) {
	window = GetParam();
	host_game(7);
	let_news_pass();
	open_chat();
	EXPECT_TRUE(sees("NO MESSAGES YET. SAY HELLO!"));
	tap(field());
	type("  Who has eggs? ");
	key(KEY_ENTER);
	tap("OK!");
	writes(1, String("W").repeat(200));
	writes(0, String::utf8("أهلاً! هل تريد أن نتبادل خمس بيضات؟"));
	writes(2, "", "", "heart");
	writes(0, "I have some, but don't tell the others", me());
	wait(0.3);
	EXPECT_FALSE(sees("NO MESSAGES YET. SAY HELLO!"));
	EXPECT_EQ(team()->shown_lines(), 5);
	EXPECT_EQ(text(field()->get_text()), "");
	EXPECT_EQ(net()->unread_count(), 1);
	expect_on_screen(Object::cast_to<Control>(hud()->panel_layer->get_child(1)));
	picture("team");

	tap(field());
	type("thanks");
	frame();
	tap_tab("Salma");
	EXPECT_EQ(net()->unread_count(), 0);
	tap(input_buttons().back()); // the draft came along
	press(on_screen(input_buttons().front()).get_center());
	wait(0.3);
	EXPECT_TRUE(sees("TALKING..."));
	picture("private");
	release(Vector2(5, 5));
	EXPECT_FALSE(voice()->ptt);
	team()->show_chat(friends[0]->token);
	EXPECT_EQ(text(field()->get_text()), "") << "what was sent is no longer a draft";
	EXPECT_EQ(chat_heard_by(0), "Who has eggs?|ok|thanks");
	EXPECT_EQ(chat_heard_by(1), "Who has eggs?|ok");

	leaves(0);
	tap(field());
	type("still there?");
	key(KEY_ENTER);
	expect_text("THIS PLAYER IS NOT CONNECTED", 6);
	EXPECT_EQ(text(field()->get_text()), "still there?");
	hud()->close_panel();
	wait(6);

	writes(2, "", "", "heart");
	wait(0.4);
	picture("toast");
	wait(3);
	writes(2, String("Would you sell me some flour? ").repeat(7), me());
	wait(0.4);
	expect_on_screen(around<PanelContainer>(find_text("REPLY")));
	picture("toast_long");
}

TEST_F(LanChat, OneLineAfterAnotherIsTypedWithoutATap) {
	host_game(1);
	open_chat();
	tap(field());
	for (const char *line : { "one", "two" }) {
		type(line);
		key(KEY_ENTER);
		settle();
	}
	EXPECT_EQ(chat_heard_by(0), "one|two");
	tap(on_screen(find_text("two")).get_center()); // nor does a tap on a text end the typing
	type("thr");
	key(KEY_ESCAPE);
	type("ee");
	EXPECT_EQ(text(field()->get_text()), "thr");
	EXPECT_FALSE(hud()->typing());
}

TEST_F(LanChat, AFingerThatSlipsALittleStillTaps) {
	host_game(2);
	open_chat();
	const Vector2 salma = on_screen(tab("Salma")).get_center();
	drag(salma, salma + Vector2(9, 4));
	expect_text("ONLY YOU AND Salma SEE THIS CHAT");
	wait(0.3);
	const Vector2 reply = on_screen(find_text("OK!")).get_center();
	drag(reply, reply + Vector2(40, 0)); // that moves the strip
	EXPECT_EQ(chat_heard_by(0), "");
	drag(reply, reply - Vector2(9, 4));
	EXPECT_EQ(chat_heard_by(0), "ok");
}

TEST_F(LanChat, ATabUnderTheFingerStays) {
	host_game(2);
	open_chat();
	const Vector2 salma = on_screen(tab("Salma")).get_center();
	press(salma);
	writes(1, "psst", me());
	wait(0.2);
	release(salma);
	expect_text("ONLY YOU AND Salma SEE THIS CHAT");
}

TEST_F(LanChat, TeamToastsAreRationedAndATapAnswers) {
	host_game(1);
	wait(4);
	for (const char *words : { "one", "two", "three" })
		arrives(words);
	expect_text("Salma: one");
	EXPECT_FALSE(wait_until([&] { return sees("Salma: two"); }, 4.1));
	for (int i = 0; i < 7; i++)
		arrives("secret", me());
	wait(0.4);
	EXPECT_EQ(badge(), "9+");
	tap(around<PanelContainer>(find_text("Salma (PRIVATE): secret")));
	wait(0.3);
	EXPECT_EQ(team()->shown_lines(), 7);
	EXPECT_EQ(badge(), "3");

	hud()->close_panel();
	net()->mark_read("");
	arrives("again", me());
	frame();
	open_chat();
	EXPECT_TRUE(sees("ONLY YOU AND Salma SEE THIS CHAT"));
}

TEST_F(LanChat, ThePrivateLinesOfOneWhoLeftDontStayUnread) {
	host_game(2);
	let_news_pass();
	writes(0, "bye then", me());
	leaves(0);
	EXPECT_EQ(badge(), "1");
	open_chat();
	EXPECT_EQ(badge(), "");
}

TEST_F(LanChat, NewLinesAreAppendedUntilTheOldestIsDropped) {
	host_game(1);
	for (int i = 0; i < 99; i++)
		arrives(vformat("old %d", i));
	open_chat();
	const WeakNode<Control> row = find_text("old 50");
	const auto shows_whole = [&](const char *words) { return on_screen(around<ScrollContainer>(find_text(words))).encloses(on_screen(find_text(words))); };
	EXPECT_TRUE(shows_whole("old 98"));
	arrives("hundred");
	wait(0.15);
	EXPECT_TRUE(row);
	EXPECT_TRUE(shows_whole("hundred"));
	arrives("one more");
	wait(0.15);
	EXPECT_EQ(team()->shown_lines(), 100);
	EXPECT_FALSE(sees("old 0"));
	EXPECT_TRUE(shows_whole("one more"));
	arrives("late", "", 2);
	arrives("before it", "", 1);
	wait(0.15);
	EXPECT_TRUE(shows_whole("before it"));
	arrives("one more");
	wait(0.15);
	root->set_size(kWide);
	wait(0.15);
	EXPECT_TRUE(shows_whole("one more"));
	root->set_size(window);

	DisplayServer::get_singleton()->_phone_window = window;
	DisplayServer::get_singleton()->_keyboard_height = 600;
	tap(field());
	wait(0.2);
	EXPECT_LT(on_screen(field()).get_end().y, 1560 - 600);
	EXPECT_TRUE(shows_whole("one more"));
	picture("keyboard");
}

TEST_F(LanChat, ThePanelMayCloseAtAnyMoment) {
	host_game(2);
	const auto nodes = [&] { return find_all<Node>(hud()->root).size(); };
	let_news_pass();
	const size_t before = nodes();
	for (int i = 0; i < 10; i++) {
		team()->show_chat(friends[i % 2]->token);
		if (i % 3 == 0)
			frame();
		net()->connect("chat_received", fn(hud(), [&] { hud()->close_panel(); }), Object::CONNECT_ONE_SHOT);
		arrives("bye", me());
		voice()->set_enabled(i % 2);
		EXPECT_EQ(team()->shown_lines(), -1);
		hud()->_show_feed(friends[0]->id());
		hud()->close_panel();
		hud()->_fill_room();
		frame();
	}
	net()->mark_read(friends[0]->token);
	wait(1);
	EXPECT_EQ(nodes(), before);
}

TEST_F(LanChat, EveryHoldOfTheMicrophoneEnds) {
	host_game(1);
	const Vector2 mic = on_screen(team()->mic_button).get_center();
	finger_down(0, mic);
	finger_down(1, mic);
	finger_up(0, mic);
	EXPECT_TRUE(voice()->ptt);
	wait(0.2);
	picture("talking");
	finger_up(1, Vector2(10, 900));
	EXPECT_FALSE(voice()->ptt);

	const struct {
		Key named, place;
		bool talks;
	} kKeys[] = { { Key(0x0631), KEY_V, true }, { KEY_UNKNOWN, KEY_V, true }, { KEY_V, KEY_PERIOD, true }, { KEY_K, KEY_V, false } }; // in Arabic; as Dvorak has them
	for (const auto &[named, place, talks] : kKeys) {
		key_down(named, place);
		EXPECT_EQ(voice()->ptt, talks) << named;
		key_up(KEY_K, place); // the keyboard has been switched meanwhile
		EXPECT_FALSE(voice()->ptt) << named;
	}

	const struct {
		const char *what;
		std::function<void()> happens;
	} kMeanwhile[] = {
		{ "the window loses the focus", [&] { root->propagate_notification(Node::NOTIFICATION_WM_WINDOW_FOCUS_OUT); } },
		{ "the farm is loaded anew", [&] { play_small_farm(); } },
		{ "the open microphone is chosen", [&] { voice()->enabled = true, key_up(KEY_V), voice()->enabled = false; } },
		{ "the friend leaves", [&] { leaves(0), key_up(KEY_V); } },
	};
	for (const auto &row : kMeanwhile) {
		key_down(KEY_V);
		EXPECT_TRUE(voice()->ptt) << row.what;
		row.happens();
		EXPECT_FALSE(voice()->ptt || voice()->mic_on()) << row.what;
		key_up(KEY_V);
	}
	key_down(KEY_V); // nobody listens
	EXPECT_FALSE(voice()->ptt);
}

TEST_F(LanChat, TheOpenMicrophoneIsTappedAndOutlastsTheFocus) {
	host_game(1);
	open_chat();
	tap(field());
	key_down(KEY_V);
	EXPECT_FALSE(voice()->ptt);
	key_up(KEY_V);

	tap("OPEN MIC: OFF");
	EXPECT_TRUE(sees("OPEN MIC: ON") && sees("MIC OFF"));
	tap(input_buttons().front());
	EXPECT_TRUE(sees("MIC ON"));
	root->propagate_notification(Node::NOTIFICATION_WM_WINDOW_FOCUS_OUT);
	root->propagate_notification(Node::NOTIFICATION_APPLICATION_FOCUS_OUT);
	EXPECT_TRUE(voice()->live);
	hud()->close_panel();
	frame();
	tap(team()->mic_button);
	EXPECT_FALSE(voice()->live || voice()->ptt);
	picture("mic_off");

	open_chat();
	tap(input_buttons().front());
	leaves(0);
	EXPECT_TRUE(sees("MIC OFF"));
	tap(input_buttons().front());
	EXPECT_TRUE(sees("MIC OFF")) << "nobody listens, and the next one would";

	net()->members.find(net()->my_id())->muted = true;
	expect_text("THE HOST MUTED YOU");
}

TEST_F(LanChat, TheTeamScenarioRunsToItsEnd) {
	play({ "--panel=TEAM" });
	wait(3);
	picture("scenario");
	wait(7);
	for (const char *line : { "TEAMTEST chat lines=3 unread=0", "TEAMTEST profile open, avatar=p:", "TEAMTEST closed" })
		EXPECT_NE(log().find(line), std::string::npos) << line;
}

TEST_F(LanChat, ATextReadsAsItsFirstLetterDoes) {
	const std::pair<const char *, bool> kTexts[] = { { "20 دقيق", true }, { "ok دقيق", false }, { "123 ?!", false }, { "", false } };
	for (const auto &[words, rtl] : kTexts)
		EXPECT_EQ(TeamUI::_is_rtl(String::utf8(words)), rtl) << words;
}

} // namespace
} // namespace godot
