#include "register_classes.h"

#include "farm_animals.h"
#include "farm_belts.h"
#include "farm_fields.h"
#include "farm_items.h"
#include "farm_shop.h"
#include "hauler_brain.h"
#include "quorvel.h"

#include "game/addon_models.h"
#include "game/buildings.h"
#include "game/coffee_models.h"
#include "game/farm_data.h"
#include "game/game_log.h"
#include "game/icons.h"
#include "game/lang.h"
#include "game/models.h"
#include "game/prim_store.h"
#include "game/reports.h"
#include "game/save.h"
#include "game/service_models.h"
#include "game/trader_market.h"
#include "game/updater.h"
#include "game/wardrobe.h"
#include "game/world.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

namespace {

void register_cores() {
	GDREGISTER_CLASS(Quorvel)
	GDREGISTER_CLASS(WalkerBrain)
	GDREGISTER_CLASS(WalkerCore)
	GDREGISTER_CLASS(ShadowCullCore)
	GDREGISTER_CLASS(ItemCore)
	GDREGISTER_CLASS(ItemBatchCore)
	GDREGISTER_CLASS(PileCore)
	GDREGISTER_CLASS(ZoneCore)
	GDREGISTER_CLASS(CashCore)
	GDREGISTER_CLASS(StackCore)
	GDREGISTER_CLASS(HaulerBrain)
	GDREGISTER_CLASS(WorkerBrain)
	GDREGISTER_CLASS(CustomerBrain)
	GDREGISTER_CLASS(CounterCore)
	GDREGISTER_CLASS(MachineCore)
	GDREGISTER_CLASS(TruckCore)
	GDREGISTER_CLASS(ConveyorCore)
	GDREGISTER_CLASS(ProducerCore)
	GDREGISTER_CLASS(PetCore)
	GDREGISTER_CLASS(FieldCore)
	GDREGISTER_CLASS(MoneyCore)
}

// No static of an engine type may be constructed while the library loads, so they get their start values here.
void reset_statics() {
	Icons::reset_statics();
	Models::reset_statics();
	FarmData::reset_catalog();
	Lang::reset_statics();
}

// In byte order of their names, but for Walker, which stands before its first subclass, and FarmInbox after FarmWolves.
void register_game() {
	GDREGISTER_CLASS(AddonModels)
	GDREGISTER_CLASS(Buildings)
	GDREGISTER_CLASS(CoffeeModels)
	GDREGISTER_CLASS(FarmData)
	GDREGISTER_CLASS(GameLog)
	GDREGISTER_CLASS(Icons)
	GDREGISTER_CLASS(Lang)
	GDREGISTER_CLASS(Models)
	GDREGISTER_CLASS(PrimStore)
	GDREGISTER_CLASS(Reports)
	GDREGISTER_CLASS(Save)
	GDREGISTER_CLASS(ServiceModels)
	GDREGISTER_CLASS(TraderMarket)
	GDREGISTER_CLASS(Updater)
	GDREGISTER_CLASS(Wardrobe)
	GDREGISTER_CLASS(World)
}

} // namespace

void register_classes() {
	register_cores();
	reset_statics();
	register_game();
}

} // namespace godot
