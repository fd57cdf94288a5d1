// The five trades with their shops, men and troubles; guards, the thief and the wolf; the lake and its tanks.

#include "game/management/farm_security.h"
#include "game/management/farm_water.h"
#include "game/management/farm_wolves.h"
#include "game/management/guard.h"
#include "game/management/raiders.h"
#include "game/models/parts.h"
#include "support/gallery.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/cpu_particles3d.hpp>

namespace godot {

using parts::placed;

// The gallery's camera stands too far away for lettering to show.
static Node3D *lettered(Node3D *model) {
	const Array labels = model->find_children("*", "Label3D", true, false);
	for (int i = 0; i < int(labels.size()); i++)
		live_in<Label3D>(labels[i])->set_visibility_range_end(0);
	return model;
}

static Node3D *baked_shop(const String &trade, bool lit) {
	Node3D *shop = ServiceModels::bake_shop(ServiceModels::building(trade), "service_" + trade);
	shop->get_node<Node3D>("NightGlow")->set_visible(lit);
	return lettered(shop);
}

static Node3D *repairman(const String &trade) {
	Node3D *man = Models::person_rig(ServiceModels::look(trade));
	placed(ServiceModels::tool(trade), { 0, -0.42f, 0 }, man->get_node<Node3D>("Body/ArmR"));
	placed(ServiceModels::kit(trade), { 0, 0.98f, 0.25f }, man);
	return man;
}

static Node3D *guard() {
	Node3D *man = Models::person_rig(Guard::look());
	man->get_node<Node3D>("Body/ArmR")->add_child(Guard::stick_model());
	return man;
}

static Node3D *thief() {
	Node3D *man = Models::person_rig(FarmSecurity::thief_look());
	FarmSecurity::thief_sack(man);
	raiders::mark(man)->set_position({ 0, 2.6f, 0 });
	return lettered(man);
}

static Node3D *booth_of_a_sleeper() {
	Node3D *booth = FarmSecurity::booth_model();
	FarmSecurity::sleep_label(booth);
	return lettered(booth);
}

static Node3D *burning_fire() {
	Node3D *fire = FarmSecurity::fire_model();
	fire->get_node<CPUParticles3D>("Flame")->set_emitting(true);
	fire->get_node<Node3D>("Glow")->show();
	return fire;
}

#define TRADE(m_trade)                                                                                                \
	GALLERY_PAIR("trade_" m_trade "_shop", lettered(ServiceModels::building(m_trade)), baked_shop(m_trade, false)) \
	GALLERY("trade_" m_trade "_shop_lit", baked_shop(m_trade, true))                                               \
	GALLERY("trade_" m_trade "_man", repairman(m_trade))                                                           \
	GALLERY("trade_" m_trade "_tool", ServiceModels::tool(m_trade))                                                \
	GALLERY("trade_" m_trade "_kit", ServiceModels::kit(m_trade))                                                  \
	GALLERY("trade_" m_trade "_marker", ServiceModels::trouble_marker(m_trade))                                    \
	GALLERY("trade_" m_trade "_damage", lettered(ServiceModels::damage_prop(m_trade)))
TRADE("carpenter")
TRADE("electric")
TRADE("vet")
TRADE("plumber")
TRADE("appliance")

GALLERY("guard", guard())
GALLERY("guard_office", lettered(FarmSecurity::office_model()))
GALLERY("guard_booth", booth_of_a_sleeper())
GALLERY("guard_fire", FarmSecurity::fire_model())
GALLERY("guard_fire_burning", burning_fire())
GALLERY("thief", thief())
GALLERY_PAIR("wolf", FarmWolves::_build_wolf(), FarmWolves::wolf_model())

GALLERY_PAIR("water_tank", FarmWater::tank_model(), Models::merge_node(FarmWater::tank_model()))
GALLERY_PAIR("water_jetty", FarmWater::jetty_model(), Models::merge_node(FarmWater::jetty_model()))
GALLERY("water_lake", FarmWater::lake_model(-12, 12))

} // namespace godot
