// The room bar, the member sheet, the visit bar and the news of the link, with made-up friends.

#include "play/room_play.h"

#include "game/friends/avatar_view.h"
#include "game/friends/ghost.h"
#include "game/hud/joystick.h"
#include "play/by_hand.h"
#include "support/fn_callable.h"
#include "support/unix_now.h"

namespace godot {
namespace {

struct LanRoom : RoomPlay {
	Button *chip(int place) const { return Object::cast_to<Button>(hud()->room_box->get_child(place)); }
	std::string chip_texts() const {
		std::string texts;
		for (int i = 0; i < hud()->room_box->get_child_count(); i++)
			if (const std::vector<Label *> labels = find_all<Label>(hud()->room_box->get_child(i)); !labels.empty())
				texts += (texts.empty() ? "" : " ") + text(labels.front()->get_text());
		return texts;
	}
	Button *tool(int place, const String &tooltip) const {
		for (Button *button : find_all<Button>(chip(place)))
			if (button->get_tooltip_text() == tooltip)
				return button;
		return nullptr;
	}
	Button *tile(const String &caption) const { return around<Button>(find_text(caption)); }
	int count_in_sheet(const String &words) const {
		return std::ranges::count_if(find_all<Label>(hud()->panel_layer), [&](const Label *label) { return label->get_text().begins_with(words); });
	}
	void news(int who, const String &what, int level) { says(who, "act", { { "t", what }, { "l", level }, { "w", "" } }); }
	void open_sheet(int place = 0) {
		tap(on_screen(chip(place)).get_center() + Vector2(0, 20)); // below the badges
		wait(0.3);
	}
};

struct LanRoomSizes : LanRoom, testing::WithParamInterface<Vector2i> {};
INSTANTIATE_TEST_SUITE_P(, LanRoomSizes, testing::Values(Play::kUpright, Play::kWide), [](const auto &row) { return row.index ? "Wide" : "Upright"; });

TEST_P(LanRoomSizes, TheBarAndTheFullestSheetStayOnTheScreen) {
	window = GetParam();
	host_game();
	const struct {
		int friends;
		const char *chips;
	} kRooms[] = {
		{ 1, "Salma LEAVE" },
		{ 3, "Salma Omar Maximi… LEAVE" },
		{ 6, "Salma Omar Maximi… Rosalie Kim Noor LEAVE" },
		{ 7, "Salma Omar Maximi… Rosalie Kim +2 LEAVE" },
	};
	for (const auto &room : kRooms) {
		fill_room(room.friends);
		EXPECT_EQ(chip_texts(), room.chips);
		expect_on_screen(hud()->room_box);
		for (const Control *below : { hud()->zoom_button, hud()->next_button })
			EXPECT_FALSE(on_screen(hud()->room_box).intersects(on_screen(below)));
		picture("bar" + std::to_string(room.friends));
	}
	tap(tile("+2"));
	expect_text("PLAYERS 7");
	hud()->close_panel();

	let_news_pass();
	for (int i = 0; i < 7; i++)
		news(2, i == 6 ? String("BUILT THE DAIRY FARM!") : String("UPGRADED THE MOST WONDERFUL CHEESE FACTORY OF THE WHOLE WIDE VALLEY TO LEVEL ") + itos(i), i == 6 ? 2 : 1);
	writes(2, "psst", Save::instance->net_token());
	wait(0.6);
	picture("news");
	EXPECT_FALSE(on_screen(tool(0, "PRIVATE CHAT")).intersects(on_screen(find_all<Label>(chip(0)).front())));
	open_sheet();
	EXPECT_EQ(count_in_sheet("JUST NOW"), 5);
	expect_on_screen(around<PanelContainer>(find_text("LATEST NEWS")));
	picture("sheet");
}

TEST_F(LanRoom, WideNamesStayOnTheirChips) {
	host_game();
	for (const char *name : { "Mohammed", "GAMER99", "WWWWWWWW" })
		bring_in(name);
	wait(0.6);
	for (int place = 0; place < 3; place++)
		EXPECT_TRUE(on_screen(chip(place)).encloses(on_screen(find_all<Label>(chip(place)).front()))) << place;
}

TEST_F(LanRoom, NothingIsRebuiltWhileNothingThatItShowsChanges) {
	host_game(2);
	const auto mic_face = [&] { return team()->mic_button->get_theme_stylebox("normal"); };
	const WeakNode<Button> first = chip(0);
	const Ref<StyleBox> face = mic_face();
	for (int i = 0; i < 10; i++) {
		says(0, "st", { { "m", 100 * i } });
		news(0, vformat("SOLD %d EGG", i), 0);
		wait(0.5);
	}
	EXPECT_EQ(chip(0), first.get());
	EXPECT_EQ(mic_face(), face);

	const int64_t blockers = hud()->joystick->blockers.size();
	for (int percent = 50; percent < 60; percent++) {
		says(0, "st", { { "p", percent } });
		wait(0.55);
	}
	EXPECT_TRUE(sees("59%"));
	EXPECT_LT(hud()->joystick->blockers.size(), 2 * blockers);
}

TEST_F(LanRoom, AChipThatNewsBringsUnderTheFingerTakesNoTapAtOnce) {
	host_game(2);
	let_news_pass();
	news(1, "HIRED A HELPER", 1);
	ASSERT_TRUE(wait_until([&] { return chip_texts() == "Omar Salma LEAVE"; }, 2));
	tap(on_screen(tool(0, "MUTE")).get_center());
	EXPECT_FALSE(net()->is_muted(friends[1]->id())) << "Salma was there";
	wait(0.6);
	tap(on_screen(tool(0, "MUTE")).get_center());
	EXPECT_TRUE(net()->is_muted(friends[1]->id()));
}

TEST_F(LanRoom, AChipUnderTheFingerStays) {
	host_game(2);
	let_news_pass();
	const Vector2 salma = on_screen(chip(0)).get_center() + Vector2(0, 20);
	press(salma);
	news(1, "HIRED A HELPER", 1);
	wait(1);
	EXPECT_EQ(chip_texts(), "Salma Omar LEAVE");
	release(salma);
	wait(0.6);
	EXPECT_EQ(count_in_sheet("Salma"), 1);
	EXPECT_EQ(chip_texts(), "Omar Salma LEAVE");
}

TEST_F(LanRoom, NewsMovesAChipUpAndOnlyGreatNewsIsToasted) {
	host_game(3);
	let_news_pass();
	news(1, "HIRED A HELPER", 1);
	EXPECT_EQ(chip_texts(), "Omar Salma Maximi… LEAVE");
	EXPECT_GT(find_all<AvatarView>(chip(0)).front()->get_scale().x, 1.05f);
	EXPECT_FALSE(sees("Omar: HIRED"));

	news(1, "BUILT A BARN", 2);
	news(1, "BUILT A MILL", 2);
	expect_text("Omar: BUILT A BARN");
	EXPECT_FALSE(wait_until([&] { return sees("Omar: BUILT A MILL"); }, 5));

	open_sheet();
	news(1, "BOUGHT A HORSE", 1);
	wait(0.6);
	EXPECT_EQ(count_in_sheet("JUST NOW"), 4);
	EXPECT_EQ(count_in_sheet("NEW"), 3);
	tap(find_text("LATEST NEWS"));
	EXPECT_EQ(count_in_sheet("Omar"), 1);
	tap(Vector2(360, 60));
	wait(0.6);
	EXPECT_TRUE(hud()->panel_closed());
	EXPECT_EQ(chip_texts(), "Salma Omar Maximi… LEAVE");

	const Vector2 place = on_screen(chip(0)).get_center() + Vector2(0, 20);
	for (int taps = 0; taps < 2; taps++)
		tap(place);
	EXPECT_FALSE(hud()->panel_closed()) << "the second one was meant for the chip, too";
}

TEST_F(LanRoom, TheHostMutesAndRemovesFromTheBarAndFromTheSheet) {
	host_game(2);
	tap(tool(0, "MUTE"));
	wait(0.6);
	EXPECT_TRUE(net()->is_muted(friends[0]->id()));
	EXPECT_TRUE(tool(0, "LET THEM TALK"));

	open_sheet();
	tap(tile("LET THEM TALK"));
	EXPECT_FALSE(net()->is_muted(friends[0]->id()));
	frame();
	tap(tile("MUTE VOICE"));
	EXPECT_TRUE(net()->voice->is_muted_locally(friends[0]->id()));
	expect_text("UNMUTE VOICE");
	tap(tile("REMOVE FROM THE GAME"));
	wait(0.6);
	picture("kick");
	tap("REMOVE");
	wait(1.2);
	EXPECT_EQ(chip_texts(), "Omar LEAVE");

	tap(tool(0, "REMOVE FROM THE GAME"));
	expect_text("REMOVE Omar FROM THE GAME?");
}

TEST_F(LanRoom, TheSheetLeadsOnAndClosesWhenItsMemberGoes) {
	host_game(1);
	open_sheet();
	press(on_screen(tile("GIFT")).get_center()); // his money changes under the finger
	says(0, "st", { { "m", 777 } });
	wait(0.6);
	release(on_screen(tile("GIFT")).get_center());
	wait(0.3);
	EXPECT_EQ(hud()->trade_peer, friends[0]->id());
	EXPECT_EQ(text(hud()->trade_side), "GIFT");
	hud()->close_panel();
	frame();

	open_sheet();
	EXPECT_TRUE(sees("$777"));
	tap(tile("CHAT"));
	expect_text("ONLY YOU AND Salma SEE THIS CHAT");
	hud()->close_panel();

	writes(0, "psst", Save::instance->net_token());
	wait(0.6);
	tap(tool(0, "PRIVATE CHAT"));
	wait(0.5);
	tap("TRADE");
	wait(0.3);
	EXPECT_EQ(hud()->trade_peer, friends[0]->id());
	EXPECT_FALSE(team()->chat_open());
	hud()->close_panel();
	frame();

	open_sheet();
	tap(find_all<Button>(around<PanelContainer>(find_text("LATEST NEWS"))).front()); // the cross
	EXPECT_TRUE(hud()->panel_closed());
	open_sheet();
	tap(tile("VISIT"));
	settle();
	EXPECT_TRUE(friends[0]->got("farm_req"));

	open_sheet();
	leaves(0);
	wait(0.6);
	EXPECT_TRUE(hud()->panel_closed());
	EXPECT_FALSE(hud()->room_box->is_visible() || team()->bar->is_visible());
}

TEST_F(LanRoom, AHostWithASuccessorHandsOverAndOneWithoutEndsTheGame) {
	host_game(1);
	says(0, "st", { { "ip", "10.0.0.2" } });
	tap(tile("LEAVE"));
	EXPECT_TRUE(hud()->handover_open);
	hud()->close_panel();

	net()->members.find(friends[0]->id())->ip = String();
	hud()->show_friends();
	hud()->ask_leave();
	wait(0.6);
	EXPECT_TRUE(sees("END THE GAME FOR ALL?"));
	tap(find_all<Button>(hud()->prompt_box).front());
	EXPECT_FALSE(net()->in_session());
	expect_text("YOU LEFT THE GAME", 6);
}

TEST_F(LanRoom, ANewHostIsAskedAgainBeforeHeEndsTheGame) {
	play_small_farm();
	MadeUpPeer &host = join_host("Cem", { "Dina" });
	hud()->ask_leave();
	host.close();
	ASSERT_TRUE(wait_until([this] { return net()->is_host(); }, 15));
	EXPECT_TRUE(sees("LEAVE THE GAME AND PLAY ALONE?"));
	tap(find_all<Button>(hud()->prompt_box).front());
	EXPECT_TRUE(net()->is_host());
	wait(0.6);
	ASSERT_TRUE(sees("END THE GAME FOR ALL?"));
	tap(find_all<Button>(hud()->prompt_box).front());
	EXPECT_FALSE(net()->in_session());
}

TEST_P(LanRoomSizes, TheVisitBarShowsTheVisitedFriendAmongNamesakes) {
	window = GetParam();
	host_game(2);
	says(1, "st", { { "n", "Salma" } });
	let_news_pass();
	int trades = 0, returns = 0;
	const Callable follow = fn_call(hud(), [&](const Variant **on, int) {
		hud()->set_follow(*on[0]);
		return Variant();
	});
	World::visited_peer = friends[0]->id();
	hud()->show_visit("Salma", fn(hud(), [&] { returns++; }), follow, fn(hud(), [&] { trades++; }));
	World::visited_peer = 0;
	frame();
	EXPECT_EQ(find_all<AvatarView>(hud()->visit_bar.get()).front()->peer, friends[0]->id());
	expect_on_screen(hud()->visit_bar.get());
	picture("visit");
	for (const char *button : { "FOLLOW", "WALK ALONE", "TRADE", "BACK HOME" })
		tap(button);
	EXPECT_EQ(std::pair(trades, returns), std::pair(1, 1));
}

TEST_P(LanRoomSizes, OnASharedMapAFriendIsGoneToAndFollowed) {
	window = GetParam();
	host_game(3, "map");
	let_news_pass();
	EXPECT_TRUE(tool(0, "GO TO THEM")->is_disabled());
	friends[0]->stand_at(3, 4);
	wait(1.2);
	tap(tool(0, "GO TO THEM"));
	EXPECT_LT(farmer_at().distance_to(world()->ghost_of(friends[0]->id())->get_global_position()), 2.5f);

	ASSERT_TRUE(wait_until([&] { return hud()->next_button->is_visible(); }, 2));
	open_sheet();
	tap(tile("FOLLOW"));
	settle();
	says(0, "fol_ok");
	ASSERT_TRUE(world()->following);
	wait(1.2);
	EXPECT_FALSE(hud()->next_button->is_visible()) << "STOP FOLLOWING has its place";
	picture("following");
	const auto expect_clear = [this](const Control *card) { EXPECT_FALSE(on_screen(card).intersects(on_screen(tile("STOP FOLLOWING")))) << text(on_screen(card)); };
	const Dictionary sick = dictionary_of({ { "name", "VITAMINS" }, { "animals", "HENS" }, { "cause", "COLD" }, { "price", 12500 }, { "pharmacy", true }, { "afford", true }, { "left", 60 } });
	hud()->show_vet_need(sick);
	frame();
	hud()->show_vet_need(sick);
	expect_clear(around<PanelContainer>(find_text("BUY  $12.5K")));
	picture("following_vet");
	hud()->show_vet_need(Dictionary());
	hud()->push_note("pig", "YOUR PIG FOUND A GOLDEN EGG!", "+1 GOLDEN EGG");
	wait(0.5);
	expect_clear(around<PanelContainer>(find_text("+1 GOLDEN EGG")));
	wait(4);
	hud()->show_move("coop_a", world());
	wait(0.5);
	expect_clear(tile("MOVE"));
	hud()->show_move("", world());
	open_sheet();
	picture("sheet_following");
	EXPECT_EQ(count_in_sheet("STOP FOLLOWING"), 1);
	hud()->close_panel();
	frame();
	tap("STOP FOLLOWING");
	EXPECT_FALSE(world()->following || sees("STOP FOLLOWING"));

	for (const bool own_sheet : { true, false }) {
		world()->start_follow(friends[0]->id());
		own_sheet ? open_sheet() : hud()->show_friends();
		wait(0.5);
		by_hand::press(*this, "STOP FOLLOWING");
		EXPECT_TRUE(hud()->panel_closed() && !world()->following) << own_sheet;
		frame();
	}
}

TEST_F(LanRoom, AChipShowsWhoTalks) {
	host_game(1);
	const auto avatar = [&] { return find_all<AvatarView>(chip(0)).front(); }; // a new ping may rebuild the chip
	PackedByteArray loud;
	loud.resize(VoicePacket::kBytes);
	loud.fill(100);
	friends[0]->call("_vo", loud);
	wait(0.25);
	EXPECT_GT(avatar()->get_scale().x, 1);
	picture("chip_talks");
	wait(0.5);
	EXPECT_EQ(avatar()->get_scale().x, 1);
}

TEST_P(LanRoomSizes, ACardStaysWhileTheHostIsSilent) {
	window = GetParam();
	play_small_farm();
	MadeUpPeer &host = join_host("Cem", { "Dina" });
	hud()->close_panel();
	wait(1);
	EXPECT_FALSE(tool(0, "MUTE"));
	host.is_silent = true;
	expect_text("RECONNECTING...", 6);
	wait(0.6);
	picture("reconnecting");
	const WeakNode<Control> card = hud()->link_banner;
	host.is_silent = false;
	expect_text("CONNECTED AGAIN!", 2);
	EXPECT_TRUE(card->is_ancestor_of(find_text("CONNECTED AGAIN!")));
	EXPECT_FALSE(sees("RECONNECTING..."));

	host.is_silent = true;
	expect_text("RECONNECTING...", 6);
	tap(tile("LEAVE"));
	wait(0.6);
	EXPECT_TRUE(sees("LEAVE THE GAME AND PLAY ALONE?"));
	tap(find_all<Button>(hud()->prompt_box).front());
	wait(0.5);
	EXPECT_FALSE(sees("RECONNECTING...") || sees("CONNECTED AGAIN!"));
}

TEST_F(LanRoom, ANotesWordsChooseItsColour) {
	play_small_farm();
	const struct {
		const char *note, *shown;
		Hud::ToastKind kind;
	} kNotes[] = {
		{ "OMAR LEFT", "OMAR LEFT", Hud::WARNING },
		{ "OMAR JOINED", "OMAR JOINED", Hud::GOOD },
		{ "LOST AGAIN", "LOST AGAIN", Hud::WARNING },
		{ "Omar left", "Omar left", Hud::INFO },
		{ "RECONNECTED!", "CONNECTED AGAIN!", Hud::GOOD },
	};
	for (const auto &row : kNotes) {
		net()->emit_signal("note", row.note);
		expect_text(row.shown, 6);
		const Ref<StyleBoxFlat> look = around<PanelContainer>(find_text(row.shown))->get_theme_stylebox("panel");
		EXPECT_EQ(look->get_border_color(), UI::kind_colors[row.kind]) << row.note;
	}
}

TEST_F(LanRoom, TimesPastAreGivenInMinutesAndHours) {
	const std::pair<int, const char *> kAges[] = { { -5, "JUST NOW" }, { 59, "JUST NOW" }, { 60, "1 MIN AGO" }, { 3599, "59 MIN AGO" }, { 7200, "2 H AGO" } };
	for (const auto &[seconds, told] : kAges)
		EXPECT_EQ(text(Hud::ago_text(unix_now() - seconds)), told);
}

} // namespace
} // namespace godot
