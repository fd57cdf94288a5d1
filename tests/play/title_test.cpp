// From the start of the program to a farm, and back: the title, its little farm, and the loading screen.

#include "play/farm_play.h"

#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/net/net.h"
#include "game/profile/updater.h"
#include "game/screens/loading.h"
#include "game/screens/menu.h"
#include "game/screens/title_scene.h"
#include "game/world/launch.h"
#include "game/world/world.h"
#include "support/made_up_peer.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/panel_container.hpp>
#include <godot_cpp/classes/rendering_server.hpp>

#include <filesystem>
#include <set>

namespace godot {

namespace {

struct Title : FarmPlay {
	Title() { frame_s = 0.05; }

	void open(const Words &switches = {}) {
		start(switches);
		wait(1);
	}
	void press(const String &text) { // and let what it opens slide in
		tap(text);
		wait(0.5);
	}
	void leave_farm() {
		world()->hud->open_pause();
		wait(0.5);
		tap("SAVE & MENU");
		wait(1.5);
	}
	std::vector<Button *> buttons(const String &text) const {
		std::vector<Button *> found = find_all<Button>();
		std::erase_if(found, [&](const Button *button) { return button->get_text() != text; });
		return found;
	}
};

struct TitleOnAnyScreen : Title, ::testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(, TitleOnAnyScreen, ::testing::Bool(), [](const auto &wide) { return wide.param ? "Wide" : "Upright"; });

TEST_P(TitleOnAnyScreen, ANewPlayerIsNamedFlownInStartsASecondFarmAndDeletesTheFirst) {
	window = GetParam() ? kWide : kUpright;
	const auto look = [this](const std::string &name) { shot((GetParam() ? "wide_" : "upright_") + name); };
	watches_intro = true;
	open();
	tap("NAME");
	type(" Nadia ");
	look("name");
	press("SAVE");
	EXPECT_EQ(text(Save::instance->name), "Nadia");
	expect_text("WELCOME, FARMER!");
	look("title");
	EXPECT_NEAR(on_screen(around<PanelContainer>(find_text("PLAY"))).size.x, 664, 1) << "beside the farmer";

	const WeakNode<TitleScene> diorama = find<TitleScene>();
	tap("PLAY");
	expect_text("LOADING");
	ASSERT_TRUE(wait_until([&] { return world() && !find<Menu>(); }, 5));
	EXPECT_EQ(find_all<TitleScene>(), std::vector{ diorama.get() }) << "it outlives the title";
	look("loading");
	wait_for_farm();
	EXPECT_FALSE(diorama);
	EXPECT_TRUE(world()->cinematic->playing);
	EXPECT_FALSE(world()->hud->is_visible());
	look("intro");
	ASSERT_TRUE(wait_until([&] { return world()->hud->is_visible(); }, 4.6));
	look("farm");

	world()->money = 1260;
	leave_farm();
	expect_text("WELCOME BACK, FARMER!");
	expect_text(U"FARM 1  •  0%");
	look("back");
	press("MY FARMS");
	godot::tap(on_screen(find_text("NEW FARM")).get_center()); // twice in one frame
	tap("NEW FARM");
	wait_for_farm();
	EXPECT_EQ(world()->money, 0);
	wait(4.6);
	world()->money = 7;

	leave_farm();
	press("MY FARMS");
	expect_text("$1.3K");
	look("farms");
	const Vector2 first = on_screen(buttons("DELETE").at(0)).get_center();
	tap(first);
	for (int taps = 0; taps < 3; taps++) { // an impatient hand, also where the answer is
		wait(0.3);
		tap(first);
		tap(on_screen(buttons("DELETE").back()).get_center());
	}
	look("asks");
	EXPECT_EQ(Save::instance->farms.size(), 2);
	expect_text("DELETE FARM 1?");
	expect_text(U"0%  •  $1.3K");
	wait(1);
	look("delete");
	press("KEEP THE FARM");
	EXPECT_TRUE(sees("FARM 1") && sees("FARM 2"));

	tap(buttons("DELETE")[0]);
	wait(2);
	press("DELETE");
	EXPECT_FALSE(sees("FARM 1"));
	press("CLOSE");

	restart({});
	wait(1);
	expect_text(U"FARM 2  •  0%");
	tap("CONTINUE");
	wait_for_farm();
	EXPECT_EQ(world()->money, 7);
}

TEST_F(Title, TheNameIsAskedForUntilOneIsGiven) {
	open();
	tap("NAME");
	type("   ");
	press("SAVE");
	press("LATER");
	press("MY FARMS");
	expect_text("FARM 1");
	scene_root()->_show_menu();
	wait(1);
	expect_text("WELCOME, FARMER!");

	restart({});
	expect_text("WHAT'S YOUR NAME?");
	wait(1);
	tap("NAME");
	type("Mona");
	key(KEY_ENTER);
	EXPECT_EQ(text(Save::instance->name), "Mona");
}

TEST_F(Title, SixFarmsAreTheMostAndFitAWideScreen) {
	window = kWide;
	open();
	while (Save::instance->new_farm()) {}
	restart({ "--showfarms" });
	wait(1);
	shot("six_farms");
	EXPECT_TRUE(buttons("NEW FARM").at(0)->is_disabled());
	EXPECT_GT(find_text("MY FARMS")->get_global_position().y, 0);
	tap(buttons("PLAY").at(0));
	wait_for_farm();
	EXPECT_EQ(Save::instance->active, 0);
}

struct LanTitle : CompanyPlay {};

TEST_F(LanTitle, JoiningAGameFromTheFarmListKeepsTheCurrentFarm) {
	play();
	scene_root()->_show_menu();
	wait(1.5);
	tap("LATER");
	tap("MY FARMS");
	wait(0.5);
	join_host("Hal");
	tap("NEW FARM");
	EXPECT_EQ(Save::instance->farms.size(), 1);
	expect_text("YOU PLAY THIS FARM WITH FRIENDS");
}

TEST_F(LanTitle, AFriendsFarmThatComesLateDoesntEndIt) {
	MadeUpPeer &host = join_host("Hal");
	host.tell_status();
	settle();
	Net::instance->visit(host.id());
	ASSERT_TRUE(Net::instance->awaits_farm_of(host.id()));
	scene_root()->_show_menu();
	wait(1);
	host.send("farm", { { "f", "{}" } });
	wait(1);
	EXPECT_TRUE(find<Menu>());
	EXPECT_FALSE(find<Loading>());
}

TEST_F(Title, APressedButtonLeavesTheKeysAlone) {
	open();
	press("LATER");
	press("MY FARMS");
	EXPECT_EQ(root->gui_get_focus_owner(), nullptr);
}

TEST_F(Title, MoneyIsWrittenShort) {
	const std::pair<int64_t, const char *> sums[] = { { -5000, "-5000" }, { 999, "999" }, { 1000, "1.0K" }, { 1'260'000, "1.3M" }, { 3'000'000'000, "3.0B" } };
	for (const auto &[sum, told] : sums)
		EXPECT_EQ(text(Menu::money_short(sum)), told);
}

TEST_F(Title, TheBackButtonEndsTheGameOnlyHere) {
	play();
	root->propagate_notification(Node::NOTIFICATION_WM_GO_BACK_REQUEST);
	EXPECT_FALSE(tree->_wants_quit());
	scene_root()->_show_menu();
	frame();
	EXPECT_FALSE(tree->is_paused());
	root->propagate_notification(Node::NOTIFICATION_WM_GO_BACK_REQUEST);
	EXPECT_TRUE(tree->_wants_quit());
}

TEST_F(Title, EscapeLeavesWhatLiesOverTheTitleStepByStep) {
	open();
	press("LATER");
	press("MY FARMS");
	press("DELETE");
	for (const char *next : { "MY FARMS", "WELCOME, FARMER!" }) {
		key(KEY_ESCAPE);
		wait(0.5);
		expect_text(next);
		EXPECT_EQ(sees("NEW FARM"), next == String("MY FARMS"));
	}
	tap("PLAY");
	key(KEY_ESCAPE);
	wait_for_farm();
	EXPECT_FALSE(tree->_wants_quit());
}

TEST_F(Title, EscapeIsTheBackButtonAndFirstLeavesAField) {
	play();
	for (const bool pauses : { true, false }) {
		key(KEY_ESCAPE);
		frame();
		EXPECT_EQ(tree->is_paused(), pauses);
	}
	restart({});
	wait(1);
	tap("NAME");
	key(KEY_ESCAPE);
	EXPECT_FALSE(tree->_wants_quit());
	key(KEY_ESCAPE);
	EXPECT_TRUE(tree->_wants_quit());
}

TEST_F(Title, AFarmIsAsFarAsItSaysInside) {
	play({ "--stage=200" });
	Save::instance->name = "Nadia";
	const String inside = vformat("%d%%", world()->farm_percent());
	expect_text("MY FARM " + inside);
	leave_farm();
	expect_text(String(U"FARM 1  •  ") + inside);
	press("MY FARMS");
	expect_text(inside + String(U"  •  $"));
}

// --- The little farm

TEST_F(Title, TheLittleFarmKeepsTheShapeOfTheWindow) {
	open();
	EXPECT_EQ(find<TitleScene>()->get_size(), kUpright);
	root->set_size(Vector2i(3840, 2160));
	frame();
	EXPECT_EQ(find<TitleScene>()->get_size(), Vector2i(1700, 956));
	EXPECT_EQ(root->get_content_scale_size(), Vector2i(720, 1250));
	press("LATER");

	memdelete(find<TitleScene>());
	tap("PLAY");
	frame();
	EXPECT_TRUE(find<TitleScene>()) << "one that has gone is made anew";
}

TEST_F(Title, TheLittleFarmHasSpringAfterAWinterNight) {
	play({ "--night", "--season=winter" });
	const auto shaders_have = [](const char *name) { return RenderingServer::get_singleton()->global_shader_parameter_get(name); };
	wait(0.5);
	EXPECT_EQ(float(shaders_have("farm_snow")), 1);
	leave_farm();
	EXPECT_EQ(float(shaders_have("farm_snow")), 0);
	EXPECT_EQ(Vector3(shaders_have("farm_key")), Vector3(1, 0.97f, 0.9f));
}

// --- News of an update

struct Update : Title {
	inline static std::vector<std::string> opened;

	void SetUp() override {
		Title::SetUp();
		opened.clear();
		OS::get_singleton()->_set_shell([](const String &address) { opened.push_back(text(address)); });
		open();
		press("LATER");
	}
	void TearDown() override {
		OS::get_singleton()->_set_shell(nullptr);
		Title::TearDown();
	}
	void hear(const String &manifest) {
		find<Updater>()->_on_done(HTTPRequest::RESULT_SUCCESS, 200, {}, manifest.to_utf8_buffer());
		wait(0.5);
	}
	std::vector<String> notes() const {
		std::vector<String> lines;
		for (const Label *label : find_all<Label>())
			if (label->get_text().begins_with(U"•  "))
				lines.push_back(label->get_text().substr(3));
		return lines;
	}
};

TEST_F(Update, IsOfferedAndCanBePutOff) {
	press("MY FARMS");
	hear(R"({"version":"1.2","page":"https://farm.example/get","notes":{"en":["Wolves at night","b","c","d","e","f","g"]}})");
	EXPECT_FALSE(sees("NEW FARM"));
	expect_text("NEW VERSION 1.2");
	expect_text("YOU HAVE 1.0");
	EXPECT_EQ(notes().size(), 6u);
	shot("update");
	wait(0.6);
	tap("DOWNLOAD");
	EXPECT_EQ(opened, std::vector<std::string>{ "https://farm.example/get" });
	press("KEEP PLAYING THIS VERSION");
	tap("PLAY");
	expect_text("LOADING");
}

TEST_F(Update, ARequiredUpdateBlocksTheTitle) {
	const Vector2 play_button = find_text("PLAY")->get_global_rect().get_center();
	hear(R"({"version":"2","min":"1.5"})");
	expect_text("THIS VERSION IS TOO OLD, PLEASE UPDATE");
	EXPECT_FALSE(sees("KEEP PLAYING") || sees("WHAT'S NEW"));
	tap(play_button);
	wait(0.2);
	EXPECT_FALSE(scene_root()->is_loading());
	key(KEY_ESCAPE);
	EXPECT_TRUE(tree->_wants_quit()) << "there is no way out of the card but that";
}

TEST_F(Update, IsNotTrusted) {
	for (const char *odd : { R"("notes":7)", R"("notes":{"en":"text"})", R"("notes":{"en":[null,{},[1],""]})", R"("min":[])" }) {
		hear(vformat(R"({"version":"2","page":"file:///bin/sh","files":{"linux":"/bin/sh"},%s})", odd));
		EXPECT_FALSE(sees("WHAT'S NEW")) << odd;
		tap("DOWNLOAD");
	}
	EXPECT_TRUE(opened.empty());

	root->set_size(kWide);
	Array endless;
	endless.resize(50);
	endless.fill(String("W\n").repeat(5000));
	hear(JSON::stringify(dictionary_of({ { "version", "2." + String("0").repeat(5000) }, { "notes", dictionary_of({ { "en", endless } }) } })));
	EXPECT_TRUE(root->get_visible_rect().encloses(find_text("NEW VERSION")->get_global_rect()));
	press("KEEP PLAYING THIS VERSION");
}

TEST_F(Update, IsDescribedInThePlayersLanguageIfPossible) {
	press(U"العربية");
	ASSERT_TRUE(Lang::arabic());
	shot("title_arabic");
	hear(UR"({"version":"2","notes":{"en":["Wolves"],"ar":["ذئاب"]}})");
	EXPECT_EQ(notes(), std::vector<String>{ U"ذئاب" });
	shot("update_arabic");
	hear(R"({"version":"2","notes":{"en":["Wolves"],"ar":[]}})");
	EXPECT_EQ(notes(), std::vector<String>{ "Wolves" });
}

// --- Loading

struct Loads : Title {
	// Waits until nothing loads any more, and returns how many farms were built
	int farms_built() {
		std::set<uint64_t> seen;
		for (int quiet = 0, frames = 0; quiet < 3 && frames < 500; frames++) {
			frame(0.1);
			EXPECT_LE(find_all<Loading>().size(), 1u);
			quiet = scene_root()->is_loading() ? 0 : quiet + 1;
			if (world() && world()->building)
				seen.insert(world()->get_instance_id());
		}
		EXPECT_EQ(find_all<World>().size(), 1u);
		EXPECT_FALSE(find<TitleScene>());
		return int(seen.size());
	}
	void reload_half_way() {
		world()->save_now();
		world()->emit_signal("go_reload");
		ASSERT_TRUE(wait_until([this] { return world()->building; }, 5));
	}
};

TEST_F(Loads, TheBarOnlyRisesAndIsFullWhenTheScreenFades) {
	start({ "--play" });
	int shown = 0;
	ASSERT_TRUE(wait_until([&] {
		const Label *label = Object::cast_to<Label>(find_text("LOADING"));
		const int now = label ? int(label->get_text().trim_prefix("LOADING ").to_int()) : shown;
		EXPECT_GE(now, shown);
		EXPECT_TRUE(now <= 40 || world()) << now;
		shown = now;
		return !label;
	}, 10));
	EXPECT_EQ(shown, 100);
	EXPECT_FALSE(world()->building);
}

TEST_F(Loads, ASecondReloadWaitsForTheFirst) {
	play_farm({ { "coop_a", 2 } }, { { "money", 500 } });
	reload_half_way();
	world()->emit_signal("go_reload");
	EXPECT_EQ(farms_built(), 2);
	EXPECT_EQ(world()->level_of("coop_a"), 2);
	EXPECT_EQ(world()->money, 500);
}

TEST_F(Loads, AVisitWaitsForTheOwnFarmAndLeavesItWhole) {
	play_farm({ { "coop_a", 2 } }, { { "money", 500 } });
	reload_half_way();
	launch.test_visit = true; // there is no session
	Net::instance->emit_signal("visit_ready", 7, dictionary_of({ { "levels", dictionary_of({ { "coop_a", 5 } }) }, { "money", 9 }, { "lots", 2 } }));
	EXPECT_EQ(farms_built(), 2);
	EXPECT_TRUE(world()->visiting);
	EXPECT_EQ(world()->level_of("coop_a"), 5);
	EXPECT_FALSE(world()->cinematic->playing);

	world()->emit_signal("go_home");
	EXPECT_EQ(farms_built(), 1);
	EXPECT_FALSE(world()->visiting);
	EXPECT_EQ(world()->level_of("coop_a"), 2);
	EXPECT_EQ(world()->money, 500);
}

TEST_F(Title, PicturesAreTakenOffTheScreen) {
	const std::string folder = user_dir + "/pictures";
	start({ "--shots=" + folder, "--shotsize=180x390", "--every=1" });
	wait(1.2);
	EXPECT_EQ(find<TitleScene>()->get_size(), Vector2i(180, 390));
	const Ref<Image> picture = Image::load_from_file((folder + "/shot_001.png").c_str());
	ASSERT_TRUE(picture.is_valid());
	const Color sky = picture->get_pixel(90, 10), grass = picture->get_pixel(170, 255);
	EXPECT_GT(sky.b, sky.r + 0.1f);
	EXPECT_GT(grass.g, grass.b + 0.1f);
	EXPECT_FALSE(std::filesystem::exists(folder + "/shot_002.png"));
}

} // namespace

} // namespace godot
