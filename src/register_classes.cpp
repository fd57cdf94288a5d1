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

// In byte order of their names, but for Walker, which stands before its first subclass, and FarmInbox after FarmWolves.
void register_game() {
	GDREGISTER_CLASS(Achievements)
	GDREGISTER_CLASS(AddonModels)
	GDREGISTER_CLASS(Ahwa)
	GDREGISTER_CLASS(AutoQuality)
	GDREGISTER_CLASS(AvatarModels)
	GDREGISTER_CLASS(AvatarView)
	GDREGISTER_CLASS(Avatars)
	GDREGISTER_CLASS(Bench)
	GDREGISTER_CLASS(Boosts)
	GDREGISTER_CLASS(BotActions)
	GDREGISTER_CLASS(Buildings)
	GDREGISTER_CLASS(Walker)
	GDREGISTER_CLASS(Butcher)
	GDREGISTER_CLASS(Canteen)
	GDREGISTER_CLASS(CanteenModels)
	GDREGISTER_CLASS(CashTile)
	GDREGISTER_CLASS(Cinematic)
	GDREGISTER_CLASS(CoffeeModels)
	GDREGISTER_CLASS(Conveyor)
	GDREGISTER_CLASS(CoopUI)
	GDREGISTER_CLASS(CropField)
	GDREGISTER_CLASS(Customer)
	GDREGISTER_CLASS(Decor)
	GDREGISTER_CLASS(DinerTables)
	GDREGISTER_CLASS(DinerWaiter)
	GDREGISTER_CLASS(FarmAdvisor)
	GDREGISTER_CLASS(FarmAlbum)
	GDREGISTER_CLASS(FarmBank)
	GDREGISTER_CLASS(FarmCoop)
	GDREGISTER_CLASS(FarmDaily)
	GDREGISTER_CLASS(FarmData)
	GDREGISTER_CLASS(FarmEvents)
	GDREGISTER_CLASS(FarmGifts)
	GDREGISTER_CLASS(FarmHand)
	GDREGISTER_CLASS(FarmSchedule)
	GDREGISTER_CLASS(FarmSecurity)
	GDREGISTER_CLASS(FarmServices)
	GDREGISTER_CLASS(FarmSky)
	GDREGISTER_CLASS(FarmSounds)
	GDREGISTER_CLASS(FarmTips)
	GDREGISTER_CLASS(FarmWater)
	GDREGISTER_CLASS(FarmWolves)
	GDREGISTER_CLASS(FarmInbox)
	GDREGISTER_CLASS(FarmhouseModel)
	GDREGISTER_CLASS(FxLod)
	GDREGISTER_CLASS(GameLog)
	GDREGISTER_CLASS(Ghost)
	GDREGISTER_CLASS(GrillCook)
	GDREGISTER_CLASS(GrillFood)
	GDREGISTER_CLASS(Guard)
	GDREGISTER_CLASS(Harvester)
	GDREGISTER_CLASS(Hauler)
	GDREGISTER_CLASS(HomeModels)
	GDREGISTER_CLASS(Hotspot)
	GDREGISTER_CLASS(Hud)
	GDREGISTER_CLASS(IconModels)
	GDREGISTER_CLASS(Icons)
	GDREGISTER_CLASS(Item)
	GDREGISTER_CLASS(ItemBatch)
	GDREGISTER_CLASS(Joystick)
	GDREGISTER_CLASS(Lang)
	GDREGISTER_CLASS(Loading)
	GDREGISTER_CLASS(Machine)
	GDREGISTER_CLASS(Main)
	GDREGISTER_CLASS(MapPlot)
	GDREGISTER_CLASS(MapScenery)
	GDREGISTER_CLASS(Menu)
	GDREGISTER_CLASS(MetaUI)
	GDREGISTER_CLASS(MiniMap)
	GDREGISTER_CLASS(Missions)
	GDREGISTER_CLASS(Models)
	GDREGISTER_CLASS(MoneyStack)
	GDREGISTER_CLASS(Net)
	GDREGISTER_CLASS(NightFx)
	GDREGISTER_CLASS(Pet)
	GDREGISTER_CLASS(PetModels)
	GDREGISTER_CLASS(Pile)
	GDREGISTER_CLASS(Player)
	GDREGISTER_CLASS(PoultryButcher)
	GDREGISTER_CLASS(PrimStore)
	GDREGISTER_CLASS(Producer)
	GDREGISTER_CLASS(Qahwagi)
	GDREGISTER_CLASS(RegionGoals)
	GDREGISTER_CLASS(Reports)
	GDREGISTER_CLASS(RoadLights)
	GDREGISTER_CLASS(Save)
	GDREGISTER_CLASS(SellCounter)
	GDREGISTER_CLASS(ServiceModels)
	GDREGISTER_CLASS(ServiceWorker)
	GDREGISTER_CLASS(Sfx)
	GDREGISTER_CLASS(ShadowCull)
	GDREGISTER_CLASS(SharedMap)
	GDREGISTER_CLASS(StackCarrier)
	GDREGISTER_CLASS(StarBadge)
	GDREGISTER_CLASS(SupplyVan)
	GDREGISTER_CLASS(TeamHelp)
	GDREGISTER_CLASS(TeamUI)
	GDREGISTER_CLASS(TitleScene)
	GDREGISTER_CLASS(TradeHome)
	GDREGISTER_CLASS(TraderMarket)
	GDREGISTER_CLASS(TruckDepot)
	GDREGISTER_CLASS(Tutorial)
	GDREGISTER_CLASS(UI)
	GDREGISTER_CLASS(UnlockTile)
	GDREGISTER_CLASS(Updater)
	GDREGISTER_CLASS(VoiceChat)
	GDREGISTER_CLASS(Wardrobe)
	GDREGISTER_CLASS(WaterWorker)
	GDREGISTER_CLASS(Worker)
	GDREGISTER_CLASS(WorkerHomes)
	GDREGISTER_CLASS(World)
	GDREGISTER_CLASS(Zone)
}

} // namespace

void reset_core_statics() {
	Quorvel::reset_statics();
	WalkerCore::reset_statics();
	HaulerBrain::reset_statics();
	CustomerBrain::patience = 1;
	CounterCore::rush = false;
	CounterCore::spawn_mult = 1;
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
