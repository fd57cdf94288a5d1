#include "game/stations/diner_tables.h"

#include "game/data/farm_data.h"
#include "game/models/addon_models.h"
#include "game/models/parts.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/sound/sfx.h"
#include "game/stations/cash_tile.h"
#include "game/stations/customer.h"
#include "game/stations/item.h"
#include "game/stations/machine.h"
#include "game/stations/pile.h"
#include "game/stations/sell_counter.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/joints.h"
#include "support/random.h"

#include <algorithm>

namespace godot {

namespace {

// In the order in which they are bought
const Vector2 kTablePlaces[] = {
	{ 337, -4.6f }, { 340.5f, -4.6f }, { 344, -4.6f },
	{ 337, -1.8f }, { 340.5f, -1.8f }, { 344, -1.8f },
	{ 337, 3.6f }, { 340.5f, 3.6f }, { 344, 3.6f },
	{ 347, -4.6f }, { 347, -1.8f }, { 347, 3.6f },
};
const Vector3 kMiddle(342, 0, -0.5f); // of the tables: the node itself is nowhere near them
constexpr float kTableTop = 0.74f;
constexpr float kRoadZ = 13.6f, kEntranceZ = 6.0f; // guests come and go along these lines

constexpr float kMeal_s = 5, kTipLies_s = 3;
constexpr float kPlayerReach = 1.8f; // from a table's middle
constexpr double kVipChance = 0.07;

// From a table's middle towards one of its seats.
Vector3 towards(int seat, float distance) {
	return Vector3(seat == 0 ? -distance : distance, 0, 0);
}

double tip_rate(float mood) {
	return mood >= 1.0f ? 0.25 : (mood >= 0.7f ? 0.1 : 0);
}

void move_fork(Customer *guest) {
	const double seconds = guest->get_instance_id() % 7 + clock_s();
	guest->pitch_limb(Walker::ARM_L, 1.0f + 0.6f * std::max(0.0f, wave(4 * seconds)));
	guest->pitch_limb(Walker::ARM_R, 0.7f);
}

} // namespace

void DinerTables::_bind_methods() {
	ClassDB::bind_method(D_METHOD("serve", "i", "s", "plate"), &DinerTables::serve);
	ClassDB::bind_method(D_METHOD("waiting"), &DinerTables::waiting);
	ClassDB::bind_method(D_METHOD("kitchen_pile"), &DinerTables::kitchen_pile);
	ClassDB::bind_method(D_METHOD("set_level", "l"), &DinerTables::set_level);
	ClassDB::bind_method(D_METHOD("seat_pos", "t", "s"), &DinerTables::seat_pos);
	ClassDB::bind_method(D_METHOD("table_count"), &DinerTables::table_count);
}

// --- The furniture

void DinerTables::_ready() {
	Quorvel::slow_add(this);
	tips = memnew(CashTile);
	tips->set_position({ 334, 0, 4.6f });
	world->add_child(tips);
	world->cash_tiles.append(tips);
	Models::label("TIPS", 44, "fff59d"_c, { 334, 0.6f, 3.4f }, world, true, 10);
	set_level(level);
}

int DinerTables::table_count() const {
	return std::min(int(std::size(kTablePlaces)), 2 * level);
}

void DinerTables::set_level(int p_level) {
	level = p_level;
	while (int(tables.size()) < table_count())
		_add_table(on_ground(kTablePlaces[tables.size()]));
}

void DinerTables::_add_table(const Vector3 &pos) {
	parts::placed(Models::baked_mesh("diner_table", Models::fn_node(AddonModels::diner_table), true, false), pos, world);
	world->player->blockers.push_back(rect_around(pos, { 0.9f, 0.8f }));

	Table &table = tables.emplace_back();
	table.pos = pos;
	table.tip = parts::placed(Models::baked_mesh("diner_tip", Models::fn_node(AddonModels::diner_tip), false, false), pos + Vector3(0.18f, kTableTop, 0.1f), world);
	table.tip->hide();
}

Vector3 DinerTables::seat_pos(int t, int s) const {
	ERR_FAIL_INDEX_V(t, int(tables.size()), Vector3());
	return tables[t].pos + towards(s, 0.62f);
}

Machine *DinerTables::kitchen() const {
	return world->station<Machine>(kitchen_id);
}

Pile *DinerTables::kitchen_pile() const {
	const Machine *machine = kitchen();
	return machine ? Object::cast_to<Pile>(machine->output) : nullptr;
}

// --- Guests

void DinerTables::_process(double delta) {
	float dt = delta;
	if (!_far.due(Quorvel::in_view(kMiddle, 8), 0.25f, dt))
		return;
	_spawn_s -= dt;
	if (_spawn_s <= 0) {
		_spawn_s = _next_guest_s();
		_send_guest();
	}
	for (int t = 0; t < int(tables.size()); t++) {
		Table &table = tables[t];
		if (table.tip_s > 0 && (table.tip_s -= dt) <= 0)
			table.tip->hide();
		for (int s : { 0, 1 })
			_tend({ t, s }, dt);
	}
	_let_player_serve();
}

// The more breakfasts are ready in the kitchen, the sooner.
float DinerTables::_next_guest_s() const {
	const Pile *ready = kitchen_pile();
	const float draw = 1 + (ready ? std::min(ready->count(), 40) / 20.0f : 0);
	return CounterCore::spawn_mult * random_between(2.5f, 5.0f) / (1 + 0.2f * (level - 1)) / draw;
}

void DinerTables::_send_guest() {
	std::vector<Place> vacant; // one for each table that has room
	for (int t = 0; t < int(tables.size()); t++) {
		const Seat *seats = tables[t].seats;
		if (seats[0].is_free() || seats[1].is_free())
			vacant.push_back({ t, seats[0].is_free() ? 0 : 1 });
	}
	if (vacant.empty())
		return;
	const Place place = one_of(vacant);

	Customer *guest = memnew(Customer);
	guest->setup("breakfast", 1, chance(kVipChance));
	guest->want_only(1);
	World::add_loose(guest);
	guest->set_position({ 332 + random_between(-0.5f, 0.5f), 0, kRoadZ });
	guest->grow();
	const Vector3 seat = seat_pos(place.table, place.seat);
	guest->walk_by({ { seat.x, 0, kEntranceZ }, beside_seat(place), seat });
	seat_at(place).guest = guest;
}

void DinerTables::_tend(const Place &place, float dt) {
	Seat &seat = seat_at(place);
	if (seat.is_free())
		return;
	Customer *guest = seat.guest.get();
	if (!guest)
		return seat.clear();

	if (!seat.seated && guest->arrived()) {
		seat.seated = true;
		guest->sit_down(seat_pos(place.table, place.seat), -towards(place.seat, 1), 0);
		guest->show_bubble(true);
	} else if (seat.seated && seat.served) {
		move_fork(guest);
		seat.eat_s -= dt;
		if (seat.eat_s <= 0)
			_pay(place);
	}
}

void DinerTables::Seat::clear() {
	if (plate)
		plate->queue_free();
	*this = Seat();
}

// --- Serving

std::vector<DinerTables::Place> DinerTables::waiting_places() const {
	std::vector<Place> places;
	for (int t = 0; t < int(tables.size()); t++)
		for (int s : { 0, 1 })
			if (tables[t].seats[s].is_hungry() && !tables[t].seats[s].claimed)
				places.push_back({ t, s });
	const auto waited = [this](const Place &place) { return tables[place.table].seats[place.seat].guest->mind->wait; };
	std::stable_sort(places.begin(), places.end(), [&](const Place &a, const Place &b) { return waited(a) > waited(b); });
	return places;
}

Array DinerTables::waiting() const {
	Array pairs;
	for (const Place &place : waiting_places())
		pairs.append(Array::make(place.table, place.seat));
	return pairs;
}

// One plate per step. It may go to a guest that the waiter is on his way to.
void DinerTables::_let_player_serve() {
	StackCarrier *carried = world->player->stack;
	if (!carried->has_kind(WORD("breakfast")))
		return;
	const Vector3 at = world->player->get_global_position();
	for (int t = 0; t < int(tables.size()); t++)
		for (int s : { 0, 1 })
			if (ground_distance(at, tables[t].pos) <= kPlayerReach && tables[t].seats[s].is_hungry())
				return serve(t, s, Object::cast_to<Item>(carried->take(WORD("breakfast"))));
}

void DinerTables::serve(int i, int s, Item *plate) {
	ERR_FAIL_NULL(plate);
	ERR_FAIL_INDEX(i, int(tables.size()));
	ERR_FAIL_INDEX(s, 2);
	Seat &seat = tables[i].seats[s];
	ERR_FAIL_COND_MSG(!seat.is_hungry(), "Nobody waits for a plate at that seat.");
	seat.plate = plate;
	seat.served = true;
	seat.claimed = false;
	seat.eat_s = kMeal_s;
	plate->fly_to(tables[i].pos + towards(s, 0.28f) + Vector3(0, kTableTop, 0), 0.35f);

	Customer *guest = seat.guest.get();
	guest->show_bubble(false);
	guest->pop_text(guest->mood_mult() >= 1.0f ? ":D" : ":)");
	Sfx::instance->play_at("item_give", tables[i].pos, get_instance_id());
}

// --- Paying

void DinerTables::_pay(const Place &place) {
	Table &table = tables[place.table];
	Customer *guest = seat_at(place).guest.get();
	seat_at(place).clear();

	const float mood = guest->mood_mult();
	const int64_t price = std::llround(mood * World::price_factor * double(FarmData::prices().get("breakfast", 0)) * (guest->mind->vip ? 3 : 1));
	const int64_t tip = std::llround(tip_rate(mood) * price), total = price + tip;
	tips->add_money(total, guest->get_global_position() + Vector3(0, 0.5f, 0), std::max<int64_t>(1, total / CashTile::kMaxBills));
	guest->pop_text(tip > 0 ? vformat("+$%d\nTIP $%d", total, tip) : vformat("+$%d", total));
	if (tip > 0) {
		table.tip->set_position(table.pos + towards(place.seat, 0.31f) + Vector3(0, kTableTop, 0.12f));
		table.tip->show();
		table.tip_s = kTipLies_s;
	}

	SellCounter::report_sale(*world, "diner", "breakfast", 1, mood);
	Sfx::instance->play_at("sale", table.pos, get_instance_id());

	guest->get_up();
	guest->mind->leaving = true;
	const Vector3 aside = beside_seat(place);
	guest->walk_by({ aside, { aside.x, 0, kEntranceZ }, { aside.x + 1, 0, kRoadZ } });
}

} // namespace godot
