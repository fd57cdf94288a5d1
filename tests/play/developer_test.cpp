// The developers' launch switches: reports on the scene, actions on a built farm, scenarios, pictures, the profiler.

#include "play/farm_play.h"

#include "core/clock.h"
#include "game/economy/farm_bank.h"
#include "game/economy/farm_gifts.h"
#include "game/hud/hud.h"
#include "game/management/farm_advisor.h"
#include "game/screens/bench.h"
#include "game/sky/farm_sky.h"
#include "game/sky/night_fx.h"
#include "game/stations/money_stack.h"
#include "game/world/world.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

namespace godot {

namespace {

using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

struct Developer : FarmPlay {
	Developer() { frame_s = 0.125; }

	// The switches act on a small farm with a dairy, from the moment at which it stands.
	void play_dairy(const Words &switches) {
		play_farm({ { "coop_a", 2 }, { "coop_b", 1 }, { "stall_egg2", 1 }, { "land_dairy", 1 }, { "barn_a", 2 }, { "stall_milk", 1 }, { "svc_vet_1", 1 }, { "svc_pharmacy_1", 1 } }, { { "money", 5000 } });
		play_again(switches);
	}
	void expect_lines(std::initializer_list<const char *> patterns) const {
		for (const char *pattern : patterns)
			EXPECT_THAT(log(), ContainsRegex(pattern));
	}
	MeshInstance3D *add_box(const Vector3 &size, const Vector3 &at) {
		Ref<BoxMesh> mesh;
		mesh.instantiate();
		mesh->set_size(size);
		mesh->set_name(vformat("box%d", int(size.x)));
		MeshInstance3D *box = memnew(MeshInstance3D);
		box->set_mesh(mesh);
		box->set_position(at);
		root->add_child(box);
		return box;
	}
};

TEST_F(Developer, EachReportComesAtItsTimeAndFindsWhatChanges) {
	play({ "--labelscan", "--moves", "--census", "--tris", "--perfx=big,hud,people,ground" });
	Label *counter = memnew(Label);
	counter->set_name("Counter");
	world()->hud->add_child(counter);
	MeshInstance3D *drifting = add_box({ 1, 1, 1 }, {});
	tree->connect("process_frame", fn(counter, [=] { counter->set_text(itos(counter->get_text().to_int() + 1)); }));
	tree->connect("process_frame", fn(drifting, [=] { drifting->translate({ 0, 0.01f, 0 }); }));
	wait(20);
	EXPECT_THAT(log(), Not(ContainsRegex("LABELS|MOVES|census|TRIS|PERFX")));
	wait(36);
	expect_lines({ "LABELS changes/frame over 30 frames, labels=[1-9]", "LABELS   1.0 hud.gd:Counter", "MOVES total [1-9][0-9]* of [1-9]", "MOVES     1 \\?:MeshInstance3D",
			"KESTOVA census \\{.*\"world.gd\": 1", "KESTOVA meshes in view [1-9][0-9]* casters=[1-9].*\"world.gd/Mesh\"", "KESTOVA classes \\{.*\"Label3D\": [1-9].* tweens=", "TRIS total [1-9][0-9]*k",
			"PERFX off \\[\"big\", \"hud\", \"people\", \"ground\"\\] classes .*\"ground\": [1-9]", "PERFX big n=[1-9]", "PERFX big \\[" });
	EXPECT_FALSE(world()->hud->is_visible());
	EXPECT_FALSE(world()->player->is_visible());
}

TEST_F(Developer, TrianglesOffTheScreenCountOnlyInLargeThings) {
	play();
	wait(1); // the camera settles
	world()->hide();
	add_box({ 35, 1, 1 }, { 500, 0, 0 });
	MeshInstance3D *far_off = add_box({ 20, 1, 1 }, { 500, 0, 0 }), *near = add_box({ 2, 1, 1 }, world()->cam_at);
	Ref<MultiMesh> many;
	many.instantiate();
	many->set_transform_format(MultiMesh::TRANSFORM_3D);
	many->set_mesh(near->get_mesh());
	many->set_instance_count(120);
	many->set_visible_instance_count(100);
	for (int i = 0; i < 120; i++)
		many->set_instance_transform(i, Transform3D());
	MultiMeshInstance3D *batch = memnew(MultiMeshInstance3D);
	batch->set_multimesh(many);
	near->add_child(batch);
	scene_root()->_tris();
	expect_lines({ "TRIS    1200 \\?:mm box2/12x100", "TRIS      12 \\?:box35/12", "TRIS      12 \\?:box2/12" });
	EXPECT_THAT(log(), Not(HasSubstr("box20")));

	scene_root()->_perfx(String("offbox").split(","));
	EXPECT_FALSE(far_off->is_visible());
	EXPECT_TRUE(near->is_visible());
}

TEST_F(Developer, TheLastWordSetsTheScene) {
	play({ "--night", "--hour=19", "--season=wiNter", "--at=5", "--atz=-3", "--hideplayer", "--noproc=Hud", "--noproc=night_fx,cinematic" });
	EXPECT_NEAR(world()->sky->t, 330, 3);
	EXPECT_TRUE(world()->sky->is_winter());
	EXPECT_EQ(world()->fixed_cam_at, Vector3(5, 0, -3));
	EXPECT_FALSE(find<NightFx>()->is_processing());
	EXPECT_FALSE(world()->cinematic->is_processing());
	EXPECT_TRUE(world()->hud->is_processing());
}

TEST_F(Developer, AHiddenFarmerTakesHisMoneyAndHisPointerAlong) {
	play({ "--hideplayer", "--money=500" });
	wait(1);
	EXPECT_FALSE(world()->player->is_visible());
	EXPECT_FALSE(world()->guide_mark->is_visible());
	const Array &money = world()->player->money_stack->items;
	ASSERT_FALSE(money.is_empty());
	EXPECT_FALSE(live_in<Node3D>(money[0])->is_visible());
}

TEST_F(Developer, AnotherSavesFarmIsVisitedAndTheOwnStaysAsItWas) {
	play({ "--save=pal", "--coffee" });
	play_again({ "--visitsave=pal" });
	ASSERT_TRUE(wait_until([] { return World::visited_peer == 2; }, 4));
	wait_for_farm();
	wait(5);
	EXPECT_TRUE(world()->visiting);
	EXPECT_TRUE(world()->stations.has("coffee_grinder"));
	play_again();
	EXPECT_FALSE(world()->stations.has("coffee_grinder"));
}

TEST_F(Developer, OnlyTheOwnFarmIsFinishedAtOnce) {
	play({ "--maxfarm" });
	EXPECT_GT(world()->level_of("coop_a"), 2);
	visit_stored(dictionary_of({ { "levels", dictionary_of({ { "coop_a", 2 } }) }, { "lots", 2 } }));
	EXPECT_EQ(world()->level_of("coop_a"), 2);
}

TEST_F(Developer, ActionsFollowTheBuild) {
	play_dairy({ "--pet=horse,dragon,horse", "--horse=3,99", "--notify", "--brk=vet,plumb", "--buymed=5", "--gifts=4,open", "--gold=7", "--gold=1000", "--fill=99", "--allcash=2", "--tapat=barn_a",
			"--tapat=nothing", "--alertsign", "--nohud" });
	wait(6.5);
	expect_lines({ "FILL cap [0-9]+ has [1-9]", "BREAK vet true", "BREAK plumber (true|false)", "BUYMED .* shown=", "ALLCASH flying 0 money", "ALLCASH after money", "TAP at \\(" });
	EXPECT_EQ(world()->pet_nodes.keys(), Array::make("horse"));
	EXPECT_EQ(world()->horse_lv, 3);
	EXPECT_EQ(world()->gifts->waiting.size(), 3);
	EXPECT_GE(world()->gold_eggs, 1007);
	EXPECT_EQ(world()->hud->alert_count, 6);
	EXPECT_FALSE(world()->hud->is_visible());
}

TEST_F(Developer, TheWalkRestsAndTheTourReachesEveryStop) {
	play_dairy({ "--walk=2" });
	wait(2);
	EXPECT_NEAR(World::forced_move->length(), 2, 0.001);
	ASSERT_TRUE(wait_until([] { return World::forced_move == Vector2(); }, 2.7));
	ASSERT_TRUE(wait_until([] { return World::forced_move != Vector2(); }, 2.7));

	play_again({ "--alertgo", "--alerts=61" });
	wait(66);
	expect_lines({ "ALERT .* why=\\[.* fixes=\\[\"", "ALERTGO problems=[1-9]", "ALERTGO stops=[1-9]", "ALERTGO 5 d=[0-2].* at=.* player=.* cam=.* \\| " });
}

TEST_F(Developer, AMoveDropsTheOldFarmsActionsAndTheNewOneGetsItsOwn) {
	play_dairy({ "--moveto=coop_b,dairy,x", "--allcash=9" });
	const WeakNode<World> old = world();
	ASSERT_TRUE(wait_until([&] { return !old; }, 10));
	wait_for_farm();
	EXPECT_TRUE(world()->moves.has("coop_b"));
	wait(5);
	expect_lines({ "MOVE lots \\{.*\"dairy\"" });
	EXPECT_THAT(log(), Not(HasSubstr("ALLCASH after")));
}

TEST_F(Developer, PanelsOpenByName) {
	play();
	for (const char *name : { "BOOST", "STYLE", "PETS", "DECOR", "GOALS", "BANK", "GIFTS", "DAILY", "AREA", "ALBUM", "COOP", "NONE" }) {
		world()->hud->close_panel();
		scene_root()->arg_panel = name;
		scene_root()->_world_built(world()->get_instance_id());
		wait(1.75);
		EXPECT_EQ(world()->hud->panel_closed(), String(name) == "NONE") << name;
	}
	play_again({ "--pause" });
	wait(1.25);
	EXPECT_TRUE(tree->is_paused());
}

TEST_F(Developer, ThePerksAndTheMarketAreTriedOut) {
	play_dairy({ "--perktest" });
	wait(2.5);
	expect_lines({ "PTEST outfit runner ''", "PTEST outfit [a-z]+ '[A-Z]", "PTEST cowboy speed 1", "PTEST pet dog ''", "PTEST boost buy bag true use true", "PTEST boosts on: speed", "PTEST boosts2 machine 2",
			"PTEST decor flowers ''", "PTEST charm [1-9]", "PTEST sky t=[0-9]+ night=false weather=clear status='", "PTEST mults price 1" });
	play_again({ "--mtest", "--market" });
	wait(2.5);
	expect_lines({ "MTEST available [1-9]", "MTEST buy [a-z]+ true", "MTEST build coop \\$[0-9]+ -> ''", "MTEST tool stack true", "MTEST extras [1-9][0-9]* tools \\{" });
	EXPECT_TRUE(world()->hud->panel_closed());
	wait(2);
	EXPECT_FALSE(world()->hud->panel_closed());
}

TEST_F(Developer, ABrokeFarmIsGivenTwoLateDaysAndItsLoanIsThereAfterARestart) {
	play_dairy({ "--btest=broke", "--bankday=10" });
	wait(6);
	expect_lines({ "BANK options \\[\\{", "BANK take true \\{", "BANK t=[0-9]+ money=0 overdue=0 remaining=[1-9][0-9]* frozen=\\[\\] loan=0/0" });
	ASSERT_TRUE(wait_until([&] { return log().find("BANK gave one day") != std::string::npos; }, 20));
	EXPECT_EQ(world()->money, world()->bank->late_day_amount() + 10);
	ASSERT_TRUE(world()->bank->pay_late_day());
	wait(2.25);
	expect_lines({ "BANK gave the last late day" });
	play_again({ "--btest=broke" });
	wait(2.5);
	expect_lines({ "BANK reload ok, loan \\{" });
}

TEST_F(Developer, PicturesGoIntoAFolderThatIsMadeAndOneThatFailsIsReported) {
	const std::filesystem::path folder = std::filesystem::path(user_dir) / "not/there/yet";
	play({ "--shots=" + folder.string(), "--shotsize=72x156", "--every=4" });
	ASSERT_TRUE(wait_until([&] { return log().find("shot 1 cam (") != std::string::npos; }, 5));
	EXPECT_GT(std::filesystem::file_size(folder / "shot_001.png"), 0u);

	std::filesystem::remove_all(folder);
	expect_error("shot_002.png");
	wait(4.5);
	EXPECT_THAT(log(), Not(HasSubstr("shot 2 cam")));
}

// Makes one frame take `takes_s` longer on the tests' clock.
class Slowpoke : public Node {
	GDCLASS(Slowpoke, Node)

public:
	void _process(double) override {
		if (takes_s > 0)
			add_child(memnew(Node3D));
		engine_clock.stepped_s += std::exchange(takes_s, 0);
	}
	double takes_s = 0;

protected:
	static void _bind_methods() {}
};

TEST_F(Developer, TheProfilerNamesSlowFramesAndReportsEveryFiveRealSeconds) {
	GDREGISTER_CLASS(Slowpoke)
	start({ "--bench", "--timescale=4" });
	Slowpoke *slowpoke = memnew(Slowpoke);
	root->add_child(slowpoke);
	wait(1);
	slowpoke->takes_s = 0.008;
	wait(1);
	EXPECT_THAT(log(), Not(HasSubstr("SLOWFRAME")));
	slowpoke->takes_s = 0.009;
	wait(2);
	expect_lines({ "SLOWFRAME 9.0 ms added=1 \\{ \"Node3D\": 1 \\}" });
	EXPECT_THAT(log(), Not(HasSubstr("BENCH")));
	wait(1.5);
	expect_lines({ "BENCH process_ms=0.4[0-9] worst=9.0 frame_ms=1[12][0-9].* slow=1 ", "BENCH draws=", "BENCH after_proc=", "BENCH added/5s \\[\"", "BENCH processing \\[.*\"Bench=2\"" });
}

} // namespace

} // namespace godot
