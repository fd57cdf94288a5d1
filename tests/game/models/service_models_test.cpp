// The service shops and what their trades are known by: what a picture doesn't show at a glance.

#include "game/management/farm_security.h"
#include "game/models/home_models.h"
#include "game/models/service_models.h"
#include "support/fixture.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/cpu_particles3d.hpp>

namespace godot {

struct Trades : KestovaTest {
	int parts_in(Node3D *model) { return int(Models::mesh_parts(add(model)).size()); }
	static Label3D *lettering(Node3D *model) { return live_in<Label3D>(model->find_children("*", "Label3D", true, false)[0]); }
};

TEST_F(Trades, ABakedShopIsOneMeshWithItsNameAndItsLightsOff) {
	const struct { const char *trade, *name; int lights; } shops[] = {
		{ "carpenter", "CARPENTER", 3 }, { "electric", "ELECTRICIAN", 3 }, { "vet", "VET CLINIC", 6 },
	};
	for (const auto &row : shops) {
		Node3D *shop = ServiceModels::bake_shop(ServiceModels::building(row.trade), String("service_") + row.trade);
		EXPECT_EQ(parts_in(shop), 1 + row.lights) << row.trade;
		EXPECT_EQ(shop->get_node<Node3D>("NightGlow")->get_child_count(), row.lights) << row.trade;
		EXPECT_FALSE(shop->get_node<Node3D>("NightGlow")->is_visible()) << row.trade;
		EXPECT_EQ(lettering(shop)->get_text(), String(row.name));
	}
}

TEST_F(Trades, EverySignReadsFromTheFront) {
	for (Node3D *model : { ServiceModels::carpenter_shop(), ServiceModels::electrician_shop(), ServiceModels::vet_clinic(), ServiceModels::damage_prop("vet"), FarmSecurity::office_model() })
		EXPECT_GT(lettering(add(model))->get_global_basis().get_column(2).z, 0.8f) << text(lettering(model)->get_text());
}

TEST_F(Trades, TheHomeTradesAreHandedOnAndAnUnknownOneHasNothing) {
	using Builder = Node3D *(*)(const String &);
	const struct { Builder any_trade, home_trade; } builders[] = {
		{ ServiceModels::building, HomeModels::service_shop },
		{ ServiceModels::tool, HomeModels::service_tool },
		{ ServiceModels::kit, HomeModels::service_kit },
		{ ServiceModels::trouble_marker, HomeModels::trouble_marker },
		{ ServiceModels::damage_prop, HomeModels::damage_prop },
	};
	for (const auto &row : builders) {
		for (const char *trade : { "plumber", "appliance" })
			EXPECT_EQ(parts_in(row.any_trade(trade)), parts_in(row.home_trade(trade))) << trade;
		for (const char *trade : { "", "heater", "Vet" })
			EXPECT_EQ(add(row.any_trade(trade))->get_child_count(), 0) << trade;
	}
	EXPECT_EQ(ServiceModels::look("plumber"), HomeModels::service_look("plumber"));
	EXPECT_TRUE(ServiceModels::look("heater").is_empty());
}

TEST_F(Trades, AFreshCampfireIsDark) {
	Node3D *fire = add(FarmSecurity::fire_model());
	EXPECT_FALSE(fire->get_node<CPUParticles3D>("Flame")->is_emitting());
	EXPECT_FALSE(fire->get_node<Node3D>("Glow")->is_visible());
}

} // namespace godot
