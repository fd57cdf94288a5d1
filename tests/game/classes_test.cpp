// The library's classes: saved scenes, the engine and the game's own calls by name know them by these names.

#include "support/fixture.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

struct Classes : KestovaTest {};

namespace {

struct ClassRow {
	const char *name, *parent;
};

// In the order of registration.
constexpr ClassRow kClasses[] = {
	{ "Quorvel", "Object" },
	{ "WalkerBrain", "RefCounted" },
	{ "WalkerCore", "Node3D" },
	{ "ShadowCullCore", "Node" },
	{ "ItemCore", "Node3D" },
	{ "ItemBatchCore", "Node3D" },
	{ "PileCore", "Node3D" },
	{ "ZoneCore", "RefCounted" },
	{ "CashCore", "Node3D" },
	{ "StackCore", "Node3D" },
	{ "HaulerBrain", "WalkerBrain" },
	{ "WorkerBrain", "WalkerBrain" },
	{ "CustomerBrain", "WalkerBrain" },
	{ "CounterCore", "Node3D" },
	{ "MachineCore", "Node3D" },
	{ "TruckCore", "Node3D" },
	{ "ConveyorCore", "Node3D" },
	{ "ProducerCore", "Node3D" },
	{ "PetCore", "Node3D" },
	{ "FieldCore", "Node3D" },
	{ "MoneyCore", "Node3D" },
	{ "Achievements", "RefCounted" },
	{ "AddonModels", "RefCounted" },
	{ "Ahwa", "Node3D" },
	{ "AutoQuality", "Node" },
	{ "AvatarModels", "RefCounted" },
	{ "AvatarView", "Control" },
	{ "Avatars", "RefCounted" },
	{ "Bench", "Node" },
	{ "Boosts", "Node" },
	{ "BotActions", "Node" },
	{ "Buildings", "RefCounted" },
	{ "Walker", "WalkerCore" },
	{ "Butcher", "Walker" },
	{ "Canteen", "Node3D" },
	{ "CanteenModels", "RefCounted" },
	{ "CashTile", "CashCore" },
	{ "Cinematic", "Node" },
	{ "CoffeeModels", "RefCounted" },
	{ "Conveyor", "ConveyorCore" },
	{ "CoopUI", "RefCounted" },
	{ "CropField", "FieldCore" },
	{ "Customer", "Walker" },
	{ "Decor", "RefCounted" },
	{ "DinerTables", "Node3D" },
	{ "DinerWaiter", "Walker" },
	{ "FarmAdvisor", "Node" },
	{ "FarmAlbum", "Node" },
	{ "FarmBank", "Node" },
	{ "FarmCoop", "Node" },
	{ "FarmDaily", "Node" },
	{ "FarmData", "RefCounted" },
	{ "FarmEvents", "Node" },
	{ "FarmGifts", "Node" },
	{ "FarmHand", "Walker" },
	{ "FarmSchedule", "Node" },
	{ "FarmSecurity", "Node" },
	{ "FarmServices", "Node" },
	{ "FarmSky", "Node3D" },
	{ "FarmSounds", "Node" },
	{ "FarmTips", "Node" },
	{ "FarmWater", "Node" },
	{ "FarmWolves", "Node" },
	{ "FarmInbox", "Node" },
	{ "FarmhouseModel", "RefCounted" },
	{ "FxLod", "Node" },
	{ "GameLog", "Node" },
	{ "Ghost", "Walker" },
	{ "GrillCook", "Walker" },
	{ "GrillFood", "RefCounted" },
	{ "Guard", "Walker" },
	{ "Harvester", "Node3D" },
	{ "Hauler", "Walker" },
	{ "HomeModels", "RefCounted" },
	{ "Hotspot", "Node" },
	{ "Hud", "CanvasLayer" },
	{ "IconModels", "RefCounted" },
	{ "Icons", "Node" },
	{ "Item", "ItemCore" },
	{ "ItemBatch", "ItemBatchCore" },
	{ "Joystick", "Control" },
	{ "Lang", "Translation" },
	{ "Loading", "CanvasLayer" },
	{ "Machine", "MachineCore" },
	{ "Main", "Node" },
	{ "MapPlot", "Node3D" },
	{ "MapScenery", "RefCounted" },
	{ "Menu", "CanvasLayer" },
	{ "MetaUI", "RefCounted" },
	{ "MiniMap", "Control" },
	{ "Missions", "RefCounted" },
	{ "Models", "RefCounted" },
	{ "MoneyStack", "MoneyCore" },
	{ "Net", "Node" },
	{ "NightFx", "Node3D" },
	{ "Pet", "PetCore" },
	{ "PetModels", "RefCounted" },
	{ "Pile", "PileCore" },
	{ "Player", "Walker" },
	{ "PoultryButcher", "Walker" },
	{ "PrimStore", "Resource" },
	{ "Producer", "ProducerCore" },
	{ "Qahwagi", "Walker" },
	{ "RegionGoals", "Node" },
	{ "Reports", "Node" },
	{ "RoadLights", "Node3D" },
	{ "Save", "Node" },
	{ "SellCounter", "CounterCore" },
	{ "ServiceModels", "RefCounted" },
	{ "ServiceWorker", "Walker" },
	{ "Sfx", "Node" },
	{ "ShadowCull", "ShadowCullCore" },
	{ "SharedMap", "Node3D" },
	{ "StackCarrier", "StackCore" },
	{ "StarBadge", "Control" },
	{ "SupplyVan", "Node3D" },
	{ "TeamHelp", "Node" },
	{ "TeamUI", "Node" },
	{ "TitleScene", "SubViewport" },
	{ "TradeHome", "RefCounted" },
	{ "TraderMarket", "Node" },
	{ "TruckDepot", "TruckCore" },
	{ "Tutorial", "Node" },
	{ "UI", "RefCounted" },
	{ "UnlockTile", "Node3D" },
	{ "Updater", "Node" },
	{ "VoiceChat", "Node" },
	{ "Wardrobe", "RefCounted" },
	{ "WaterWorker", "Walker" },
	{ "Worker", "Walker" },
	{ "WorkerHomes", "Node3D" },
	{ "World", "Node3D" },
	{ "Zone", "ZoneCore" },
};

} // namespace

TEST_F(Classes, AllRegisterInOneOrder) {
	static_assert(std::size(kClasses) == 133);
	std::vector<std::string> expected, registered;
	for (const ClassRow &row : kClasses)
		expected.push_back(std::string(row.name) + " on " + row.parent);
	for (const ClassInfo *info : ClassDB::_all()) {
		if (!info->is_extension)
			continue;
		registered.push_back(text(info->name) + " on " + text(info->parent->name));
		EXPECT_TRUE(info->create) << registered.back();
	}
	for (size_t i = 0; i < std::min(registered.size(), expected.size()); i++)
		ASSERT_EQ(registered[i], expected[i]) << "at place " << i;
	EXPECT_EQ(registered.size(), expected.size());
}

} // namespace godot
