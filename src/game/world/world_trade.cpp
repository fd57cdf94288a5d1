// What leaves the farm for a friend's and what comes from outside: goods arrive in the trade box, animals as levels of their houses.

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/hud/hud.h"
#include "game/models/models.h"
#include "game/net/net.h"
#include "game/net/net_trade.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/stations/item.h"
#include "game/stations/money_stack.h"
#include "game/stations/pile.h"
#include "game/stations/producer.h"
#include "game/world/trade_home.h"
#include "game/world/world_own.h"
#include "game/world/zone.h"
#include "support/color.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

const Vector3 kBoxAt(10, 0, 4.3f);
const Vector3 kSignAt(0, 0.45f, 1.15f); // from the box: in front, where no pile hides it
constexpr int kBoxHolds = 9999, kLayersShown = 6;
constexpr float kBoxCheckEvery_s = 0.5f;

void face_camera(Node3D *part) {
	const Vector3 camera = World::camera_offset();
	Models::set_pitch(part, -std::atan2(camera.y, camera.z));
}

Node3D *trade_box_model() {
	Node3D *root = memnew(Node3D);
	Node3D *pallet = Models::pallet();
	pallet->set_scale({ 0.75f, 1, 0.75f });
	root->add_child(pallet);
	for (float x : { -0.8f, 0.8f })
		Models::box({ 0.1f, 0.4f, 0.1f }, "6d4c41"_c, { x, 0.2f, kSignAt.z - 0.1f }, root, true); // posts
	for (const auto &[size, color] : { std::pair(Vector3(2.7f, 0.52f, 0.08f), "8d6e63"_c), std::pair(Vector3(2.6f, 0.42f, 0.1f), "ffe082"_c) })
		face_camera(Models::box(size, color, kSignAt, root, true));
	return root;
}

} // namespace

void World::_build_trade_box() {
	MeshInstance3D *model = Models::baked_mesh("trade_box", Models::fn_node(trade_box_model), true, false);
	model->set_position(kBoxAt);
	add_child(model);
	Label3D *words = Models::label("TRADE BOX", 33, "5d4037"_c, kBoxAt + kSignAt + Vector3(0, 0.06f, 0.05f), this, false, 0);
	face_camera(words);
	net_nodes = { model, words };
	for (Node3D *node : net_nodes)
		node->hide();

	trade_pile = memnew(Pile);
	trade_pile->spacing = Vector2(0.6f, 0.6f);
	trade_pile->layer_h = 0.55f;
	trade_pile->max_items = kBoxHolds; // a load keeps no more
	trade_pile->max_shown = trade_pile->cols * trade_pile->rows * kLayersShown;
	trade_pile->set_position(kBoxAt + Vector3(0, 0.14f, 0));
	add_child(trade_pile);

	const Ref<Zone> zone = Zone::make();
	zone->mode = "take";
	zone->pile = trade_pile;
	zone->group = "trade_box";
	zone->pos = kBoxAt;
	zone->size = Vector2(2.4f, 2.1f);
	zones.push_back(zone);
}

void World::_net_tick(float dt) {
	own->net_t -= dt;
	if (own->net_t > 0)
		return;
	own->net_t = kBoxCheckEvery_s;
	for (Node3D *node : net_nodes)
		node->set_visible(Net::instance->online() || trade_pile->count() > 0);
}

bool World::is_known_good(const String &key) {
	return Good::is_known(key);
}

std::vector<Producer *> World::producers_of(const String &product) const {
	std::vector<Producer *> houses = not_frozen(producers);
	std::erase_if(houses, [&](const Producer *house) { return house->kind != product; });
	return houses;
}

int World::max_level(const String &id) const {
	return std::max(1, int(Entry(read_dictionary(entries_by_id, id)).costs().size()));
}

std::vector<PileCore *> World::stock_piles() const {
	std::vector<PileCore *> piles = { trade_pile };
	for (int i = 0; i < zones.size(); i++)
		if (const Zone *zone = live_in<Zone>(zones[i]); zone->holds_stock() && std::ranges::find(piles, zone->pile) == piles.end())
			piles.push_back(zone->pile);
	return piles;
}

int World::trade_count(const String &key) const {
	int count = 0;
	if (Net::is_animal(key)) {
		for (const AnimalHouse &house : own->animal_houses(Good::product_of(key)))
			count += house.animals();
		return count;
	}
	for (const PileCore *pile : stock_piles())
		count += pile->count_kind(key);
	return count + player->stack->count_kind(key);
}

int World::trade_room(const String &key) const {
	if (Net::is_animal(key)) {
		int room = 0;
		for (const AnimalHouse &house : own->animal_houses(Good::product_of(key)))
			room += house.room();
		return room;
	}
	for (int i = 0; i < zones.size(); i++)
		if (const Zone *zone = live_in<Zone>(zones[i]); zone->mode == "give" && zone->accepts.has(key))
			return std::max(0, kBoxHolds - trade_pile->count());
	return 0;
}

Dictionary World::trade_caps() const {
	Dictionary accepted;
	for (int i = 0; i < zones.size(); i++)
		if (const Zone *zone = live_in<Zone>(zones[i]); zone->mode == "give")
			accepted.merge(zone->accepts);
	Array houses;
	for (const Producer *house : not_frozen(producers))
		houses.push_back(Array::make(house->id, house->kind, max_level(house->id)));
	return dictionary_of({ { "accepts", accepted.keys() }, { "houses", houses } });
}

// --- Taking and giving

Dictionary World::trade_take(const String &key, int n) {
	if (Net::is_animal(key))
		return own->move_animals(Good::product_of(key), n, -1);
	for (PileCore *pile : stock_piles())
		if (const int here = std::min(n, pile->count_kind(key)); here > 0) {
			pile->drop(key, here);
			n -= here;
		}
	for (; n > 0 && player->stack->has_kind(key); n--)
		player->stack->take(key)->queue_free();
	return Dictionary();
}

int World::trade_give(const String &key, int n, const Dictionary &houses) {
	int left = n;
	if (Net::is_animal(key)) {
		const String product = Good::product_of(key);
		for (const Producer *house : std::vector(producers)) { // even into one that the bank has frozen since
			const int level = level_of(house->id), back = std::min({ left, read_int(houses, house->id), max_level(house->id) - level });
			if (house->kind != product || back <= 0)
				continue;
			set_entry_level(house->id, level + back);
			left -= back;
		}
		own->move_animals(product, left, +1);
	} else {
		const Vector3 box = trade_pile->get_global_position();
		for (; left > 0 && !trade_pile->is_full(); left--)
			trade_pile->add(Item::spawn(key, box + Vector3(0, 2 + 0.05f * std::min(n - left, 20), 0)), 0.5f);
		_burst(box + Vector3(0, 1, 0), "ffd54f"_c);
	}
	TradeHome::keep_for_later(escrow, key, left);
	return n - left;
}

std::vector<AnimalHouse> World::Own::animal_houses(const String &product) const {
	std::vector<AnimalHouse> houses;
	for (const Producer *house : world->producers_of(product))
		houses.push_back({ house->id, world->level_of(house->id), world->max_level(house->id) });
	return houses;
}

Dictionary World::Own::move_animals(const String &product, int &n, int change) {
	return godot::move_animals(animal_houses(product), n, change, [this](const AnimalHouse &house) { world->set_entry_level(house.id, house.level); });
}

void World::set_entry_level(const String &id, int level) {
	levels[id] = level;
	if (Producer *house = station<Producer>(id))
		house->set_level(level);
	drop_tile(id);
	add_money_quiet(read_int64(paid, id)); // it was paid for another level
	paid.erase(id);
	_refresh_tiles();
	_update_progress();
}

void World::add_money_quiet(int64_t amount) {
	money = std::clamp(money + amount, -FarmData::kMostMoney, FarmData::kMostMoney);
	player->money_stack->set_amount(money);
}

// --- What is put up in open offers

void World::escrow_add(const Dictionary &offer) {
	escrow.push_back(Deal::from_stored(offer).stored());
	_refresh_tiles();
	_save();
}

void World::escrow_remove(const String &id) {
	TradeHome::drop_from(escrow, id);
	_refresh_tiles();
}

bool World::Own::has_animals_on_offer(const String &house) const {
	for (int i = 0; i < world->escrow.size(); i++)
		if (read_dictionary(world->escrow[i], "houses").has(house))
			return true;
	return false;
}

// Offers don't outlive the program, but their escrow does.
bool World::_refund_escrow(const Variant &stored) {
	const Array records = as_records(stored);
	bool refunded = false, cancelled = false;
	int on_offer = 0; // animals, each a level of its house
	own->level_told = INT32_MAX; // a level that comes back with an animal is no news
	for (int i = 0; i < records.size(); i++) {
		const Deal deal = Deal::from_stored(records[i]);
		bool is_back = false;
		if (Net::instance->has_offer(deal.id)) {
			escrow.push_back(deal.stored());
			on_offer += Net::is_animal(deal.kind) && !deal.buys() ? deal.n : 0;
		} else if (deal.buys()) {
			add_money_quiet(deal.price);
			is_back = true;
		} else if (is_known_good(deal.kind)) {
			is_back = trade_give(deal.kind, deal.n, deal.houses) > 0;
		}
		refunded |= is_back;
		cancelled |= is_back && !deal.id.is_empty(); // else it came while another farm was played, and was announced then
	}
	own->level_told = FarmData::level_for_xp(level_sum() + on_offer);
	if (!escrow.is_empty())
		_refresh_tiles(); // without those of the houses whose animals are still on offer
	if (cancelled)
		after(this, 1, [this] { hud->toast("OPEN TRADES CANCELLED, ITEMS RETURNED", Hud::WARNING); });
	return refunded;
}

// For animals whose only house was frozen by the bank.
void World::Own::house_kept_animals() {
	const Array records = world->escrow.duplicate();
	for (int i = 0; i < records.size(); i++)
		if (const Deal deal = Deal::from_record(records[i]); Net::is_animal(deal.kind) && !Net::instance->has_offer(deal.id)) {
			world->escrow_remove(deal.id);
			world->trade_give(deal.kind, deal.n);
		}
}

// Goods that came while the farm wasn't loaded. A save leaves the record out.
bool World::apply_trade_in(const Variant &stored) {
	const Dictionary goods = as_counts(stored, Deal::kMostStored);
	const Array kinds = goods.keys();
	for (int i = 0; i < kinds.size(); i++)
		if (const String kind = kinds[i]; is_known_good(kind) && !Net::is_animal(kind))
			trade_give(kind, goods[kinds[i]]);
	return !goods.is_empty();
}

} // namespace godot
