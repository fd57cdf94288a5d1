#include "register_classes.h"

#include "cores/farm_animals.h"
#include "cores/farm_belts.h"
#include "cores/farm_fields.h"
#include "cores/farm_items.h"
#include "cores/farm_shop.h"
#include "cores/hauler_brain.h"
#include "cores/quorvel.h"

#include "game/data/farm_data.h"
#include "game/economy/achievements.h"
#include "game/economy/boosts.h"
#include "game/economy/farm_album.h"
#include "game/economy/farm_bank.h"
#include "game/economy/farm_daily.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/farm_tips.h"
#include "game/economy/meta_ui.h"
#include "game/economy/missions.h"
#include "game/economy/region_goals.h"
#include "game/economy/trader_market.h"
#include "game/economy/tutorial.h"
#include "game/friends/avatar_models.h"
#include "game/friends/avatar_view.h"
#include "game/friends/avatars.h"
#include "game/friends/coop_ui.h"
#include "game/friends/farm_coop.h"
#include "game/friends/ghost.h"
#include "game/friends/team_help.h"
#include "game/friends/team_ui.h"
#include "game/hud/hud.h"
#include "game/hud/joystick.h"
#include "game/hud/lang.h"
#include "game/hud/star_badge.h"
#include "game/hud/ui.h"
#include "game/management/farm_advisor.h"
#include "game/management/farm_events.h"
#include "game/management/farm_schedule.h"
#include "game/management/farm_security.h"
#include "game/management/farm_services.h"
#include "game/management/farm_water.h"
#include "game/management/farm_wolves.h"
#include "game/management/guard.h"
#include "game/management/road_lights.h"
#include "game/management/service_worker.h"
#include "game/management/water_worker.h"
#include "game/map/map_plot.h"
#include "game/map/map_scenery.h"
#include "game/map/mini_map.h"
#include "game/map/shared_map.h"
#include "game/models/addon_models.h"
#include "game/models/buildings.h"
#include "game/models/canteen_models.h"
#include "game/models/coffee_models.h"
#include "game/models/farmhouse_model.h"
#include "game/models/grill_food.h"
#include "game/models/home_models.h"
#include "game/models/icon_models.h"
#include "game/models/icons.h"
#include "game/models/models.h"
#include "game/models/pet_models.h"
#include "game/models/prim_store.h"
#include "game/models/service_models.h"
#include "game/net/hotspot.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/people/butcher.h"
#include "game/people/farm_hand.h"
#include "game/people/grill_cook.h"
#include "game/people/harvester.h"
#include "game/people/hauler.h"
#include "game/people/pet.h"
#include "game/people/player.h"
#include "game/people/poultry_butcher.h"
#include "game/people/qahwagi.h"
#include "game/people/stack_carrier.h"
#include "game/people/supply_van.h"
#include "game/people/walker.h"
#include "game/people/worker.h"
#include "game/profile/farm_inbox.h"
#include "game/profile/game_log.h"
#include "game/profile/reports.h"
#include "game/profile/save.h"
#include "game/profile/updater.h"
#include "game/screens/bench.h"
#include "game/screens/bot_actions.h"
#include "game/screens/cinematic.h"
#include "game/screens/loading.h"
#include "game/screens/main.h"
#include "game/screens/menu.h"
#include "game/screens/title_scene.h"
#include "game/sky/auto_quality.h"
#include "game/sky/farm_sky.h"
#include "game/sky/fx_lod.h"
#include "game/sky/night_fx.h"
#include "game/sky/shadow_cull.h"
#include "game/sound/farm_sounds.h"
#include "game/sound/sfx.h"
#include "game/stations/ahwa.h"
#include "game/stations/canteen.h"
#include "game/stations/cash_tile.h"
#include "game/stations/conveyor.h"
#include "game/stations/crop_field.h"
#include "game/stations/customer.h"
#include "game/stations/diner_tables.h"
#include "game/stations/diner_waiter.h"
#include "game/stations/item.h"
#include "game/stations/item_batch.h"
#include "game/stations/machine.h"
#include "game/stations/money_stack.h"
#include "game/stations/pile.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/stations/truck_depot.h"
#include "game/stations/worker_homes.h"
#include "game/world/decor.h"
#include "game/world/trade_home.h"
#include "game/world/unlock_tile.h"
#include "game/world/wardrobe.h"
#include "game/world/world.h"
#include "game/world/zone.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

namespace {

void register_cores() {
	GDREGISTER_RUNTIME_CLASS(Quorvel)
	GDREGISTER_RUNTIME_CLASS(WalkerBrain)
	GDREGISTER_RUNTIME_CLASS(WalkerCore)
	GDREGISTER_RUNTIME_CLASS(ShadowCullCore)
	GDREGISTER_RUNTIME_CLASS(ItemCore)
	GDREGISTER_RUNTIME_CLASS(ItemBatchCore)
	GDREGISTER_RUNTIME_CLASS(PileCore)
	GDREGISTER_RUNTIME_CLASS(ZoneCore)
	GDREGISTER_RUNTIME_CLASS(CashCore)
	GDREGISTER_RUNTIME_CLASS(StackCore)
	GDREGISTER_RUNTIME_CLASS(HaulerBrain)
	GDREGISTER_RUNTIME_CLASS(WorkerBrain)
	GDREGISTER_RUNTIME_CLASS(CustomerBrain)
	GDREGISTER_RUNTIME_CLASS(CounterCore)
	GDREGISTER_RUNTIME_CLASS(MachineCore)
	GDREGISTER_RUNTIME_CLASS(TruckCore)
	GDREGISTER_RUNTIME_CLASS(ConveyorCore)
	GDREGISTER_RUNTIME_CLASS(ProducerCore)
	GDREGISTER_RUNTIME_CLASS(PetCore)
	GDREGISTER_RUNTIME_CLASS(FieldCore)
	GDREGISTER_RUNTIME_CLASS(MoneyCore)
}

// In byte order of their names, except Walker, which comes before its first subclass, and FarmInbox after FarmWolves.
void register_game() {
	GDREGISTER_RUNTIME_CLASS(Achievements)
	GDREGISTER_RUNTIME_CLASS(AddonModels)
	GDREGISTER_RUNTIME_CLASS(Ahwa)
	GDREGISTER_RUNTIME_CLASS(AutoQuality)
	GDREGISTER_RUNTIME_CLASS(AvatarModels)
	GDREGISTER_RUNTIME_CLASS(AvatarView)
	GDREGISTER_RUNTIME_CLASS(Avatars)
	GDREGISTER_RUNTIME_CLASS(Bench)
	GDREGISTER_RUNTIME_CLASS(Boosts)
	GDREGISTER_RUNTIME_CLASS(BotActions)
	GDREGISTER_RUNTIME_CLASS(Buildings)
	GDREGISTER_RUNTIME_CLASS(Walker)
	GDREGISTER_RUNTIME_CLASS(Butcher)
	GDREGISTER_RUNTIME_CLASS(Canteen)
	GDREGISTER_RUNTIME_CLASS(CanteenModels)
	GDREGISTER_RUNTIME_CLASS(CashTile)
	GDREGISTER_RUNTIME_CLASS(Cinematic)
	GDREGISTER_RUNTIME_CLASS(CoffeeModels)
	GDREGISTER_RUNTIME_CLASS(Conveyor)
	GDREGISTER_RUNTIME_CLASS(CoopUI)
	GDREGISTER_RUNTIME_CLASS(CropField)
	GDREGISTER_RUNTIME_CLASS(Customer)
	GDREGISTER_RUNTIME_CLASS(Decor)
	GDREGISTER_RUNTIME_CLASS(DinerTables)
	GDREGISTER_RUNTIME_CLASS(DinerWaiter)
	GDREGISTER_RUNTIME_CLASS(FarmAdvisor)
	GDREGISTER_RUNTIME_CLASS(FarmAlbum)
	GDREGISTER_RUNTIME_CLASS(FarmBank)
	GDREGISTER_RUNTIME_CLASS(FarmCoop)
	GDREGISTER_RUNTIME_CLASS(FarmDaily)
	GDREGISTER_RUNTIME_CLASS(FarmData)
	GDREGISTER_RUNTIME_CLASS(FarmEvents)
	GDREGISTER_RUNTIME_CLASS(FarmGifts)
	GDREGISTER_RUNTIME_CLASS(FarmHand)
	GDREGISTER_RUNTIME_CLASS(FarmSchedule)
	GDREGISTER_RUNTIME_CLASS(FarmSecurity)
	GDREGISTER_RUNTIME_CLASS(FarmServices)
	GDREGISTER_RUNTIME_CLASS(FarmSky)
	GDREGISTER_RUNTIME_CLASS(FarmSounds)
	GDREGISTER_RUNTIME_CLASS(FarmTips)
	GDREGISTER_RUNTIME_CLASS(FarmWater)
	GDREGISTER_RUNTIME_CLASS(FarmWolves)
	GDREGISTER_RUNTIME_CLASS(FarmInbox)
	GDREGISTER_RUNTIME_CLASS(FarmhouseModel)
	GDREGISTER_RUNTIME_CLASS(FxLod)
	GDREGISTER_RUNTIME_CLASS(GameLog)
	GDREGISTER_RUNTIME_CLASS(Ghost)
	GDREGISTER_RUNTIME_CLASS(GrillCook)
	GDREGISTER_RUNTIME_CLASS(GrillFood)
	GDREGISTER_RUNTIME_CLASS(Guard)
	GDREGISTER_RUNTIME_CLASS(Harvester)
	GDREGISTER_RUNTIME_CLASS(Hauler)
	GDREGISTER_RUNTIME_CLASS(HomeModels)
	GDREGISTER_RUNTIME_CLASS(Hotspot)
	GDREGISTER_RUNTIME_CLASS(Hud)
	GDREGISTER_RUNTIME_CLASS(IconModels)
	GDREGISTER_RUNTIME_CLASS(Icons)
	GDREGISTER_RUNTIME_CLASS(Item)
	GDREGISTER_RUNTIME_CLASS(ItemBatch)
	GDREGISTER_RUNTIME_CLASS(Joystick)
	GDREGISTER_RUNTIME_CLASS(Lang)
	GDREGISTER_RUNTIME_CLASS(Loading)
	GDREGISTER_RUNTIME_CLASS(Machine)
	GDREGISTER_RUNTIME_CLASS(Main)
	GDREGISTER_RUNTIME_CLASS(MapPlot)
	GDREGISTER_RUNTIME_CLASS(MapScenery)
	GDREGISTER_RUNTIME_CLASS(Menu)
	GDREGISTER_RUNTIME_CLASS(MetaUI)
	GDREGISTER_RUNTIME_CLASS(MiniMap)
	GDREGISTER_RUNTIME_CLASS(Missions)
	GDREGISTER_RUNTIME_CLASS(Models)
	GDREGISTER_RUNTIME_CLASS(MoneyStack)
	GDREGISTER_RUNTIME_CLASS(Net)
	GDREGISTER_RUNTIME_CLASS(NightFx)
	GDREGISTER_RUNTIME_CLASS(Pet)
	GDREGISTER_RUNTIME_CLASS(PetModels)
	GDREGISTER_RUNTIME_CLASS(Pile)
	GDREGISTER_RUNTIME_CLASS(Player)
	GDREGISTER_RUNTIME_CLASS(PoultryButcher)
	GDREGISTER_RUNTIME_CLASS(PrimStore)
	GDREGISTER_RUNTIME_CLASS(Producer)
	GDREGISTER_RUNTIME_CLASS(Qahwagi)
	GDREGISTER_RUNTIME_CLASS(RegionGoals)
	GDREGISTER_RUNTIME_CLASS(Reports)
	GDREGISTER_RUNTIME_CLASS(RoadLights)
	GDREGISTER_RUNTIME_CLASS(Save)
	GDREGISTER_RUNTIME_CLASS(SellCounter)
	GDREGISTER_RUNTIME_CLASS(ServiceModels)
	GDREGISTER_RUNTIME_CLASS(ServiceWorker)
	GDREGISTER_RUNTIME_CLASS(Sfx)
	GDREGISTER_RUNTIME_CLASS(ShadowCull)
	GDREGISTER_RUNTIME_CLASS(SharedMap)
	GDREGISTER_RUNTIME_CLASS(StackCarrier)
	GDREGISTER_RUNTIME_CLASS(StarBadge)
	GDREGISTER_RUNTIME_CLASS(SupplyVan)
	GDREGISTER_RUNTIME_CLASS(TeamHelp)
	GDREGISTER_RUNTIME_CLASS(TeamUI)
	GDREGISTER_RUNTIME_CLASS(TitleScene)
	GDREGISTER_RUNTIME_CLASS(TradeHome)
	GDREGISTER_RUNTIME_CLASS(TraderMarket)
	GDREGISTER_RUNTIME_CLASS(TruckDepot)
	GDREGISTER_RUNTIME_CLASS(Tutorial)
	GDREGISTER_RUNTIME_CLASS(UI)
	GDREGISTER_RUNTIME_CLASS(UnlockTile)
	GDREGISTER_RUNTIME_CLASS(Updater)
	GDREGISTER_RUNTIME_CLASS(VoiceChat)
	GDREGISTER_RUNTIME_CLASS(Wardrobe)
	GDREGISTER_RUNTIME_CLASS(WaterWorker)
	GDREGISTER_RUNTIME_CLASS(Worker)
	GDREGISTER_RUNTIME_CLASS(WorkerHomes)
	GDREGISTER_RUNTIME_CLASS(World)
	GDREGISTER_RUNTIME_CLASS(Zone)
}

} // namespace

void reset_core_statics() {
	Quorvel::reset_statics();
	WalkerCore::reset_statics();
	HaulerBrain::reset_statics();
	CustomerBrain::patience = 1;
	CounterCore::rush = false;
	CounterCore::spawn_mult = 1;
	CounterCore::serving = 1;
	MachineCore::boost = 1;
	FieldCore::weather_mult = 1;
}

void reset_statics() {
	reset_core_statics();
	Hud::reset_statics();
	Icons::reset_statics();
	Models::reset_statics();
	Avatars::reset_statics();
	Bench::reset_statics();
	Customer::reset_statics();
	Decor::reset_statics();
	FarmData::reset_catalog();
	Lang::reset_statics();
	MapPlot::reset_statics();
	MapScenery::reset_statics();
	PetModels::reset_statics();
	SharedMap::reset_statics();
	FarmSky::reset_statics();
	UI::reset_statics();
	World::reset_statics();
	AutoQuality::reset_statics();
	FarmBank::reset_statics();
	FarmInbox::reset_statics();
	Menu::reset_statics();
	BotActions::reset_statics();
	MetaUI::reset_statics();
	TradeHome::reset_statics();
	UnlockTile::reset_statics();
	TeamHelp::reset_statics();
	SellCounter::reset_statics();
}

void register_classes() {
	register_cores();
	reset_statics();
	register_game();
}

} // namespace godot
