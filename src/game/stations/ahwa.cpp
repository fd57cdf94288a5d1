#include "game/stations/ahwa.h"

#include "cores/farm_shop.h"
#include "game/management/farm_water.h"
#include "game/models/coffee_models.h"
#include "game/models/home_models.h"
#include "game/models/particles.h"
#include "game/models/parts.h"
#include "game/people/player.h"
#include "game/people/qahwagi.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "game/stations/pile.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/joints.h"

#include <algorithm>

namespace godot {

namespace {

// Relative to the site, in the order in which they are bought
const Vector2 kTableSlots[] = {
	{ -1.4f, 1.2f }, { 1.4f, 1.2f }, { -1.4f, 2.9f }, { 1.4f, 2.9f },
	{ -4.2f, 1.2f }, { 4.2f, 1.2f }, { -1.4f, -0.5f }, { 1.4f, -0.5f },
	{ -4.2f, 2.9f }, { 4.2f, 2.9f }, { -4.2f, -0.5f }, { 4.2f, -0.5f },
};
const Vector3 kKiosk(0, 0, -2.55f);
const Vector3 kStock(0, 0, 4.55f);

constexpr int kCupsPerGood = 4;
constexpr float kSelfService_s = 8; // a guest waits this long if there is no waiter at all
constexpr float kWaterPerDrink = 0.1f;
constexpr float kSeen = 8; // metres outside the view

// Relative to the site: the middle of a seat's table, moved towards the seat.
Vector3 at_table(int seat, float aside) {
	return on_ground(kTableSlots[seat / 2]) + Vector3(seat % 2 ? aside : -aside, 0, 0);
}

Node3D *add_baked(const String &key, const Callable &build, bool cast_shadows, const Vector3 &position, Node3D *parent) {
	return parts::placed(Models::baked_mesh(key, build, cast_shadows, false), position, parent);
}

Node3D *add_vessel(const String &key, void (*draw)(Node3D *, const Vector3 &), int seat, Node3D *parent) {
	const Callable build = Models::builder([draw] {
		Node3D *root = memnew(Node3D);
		draw(root, Vector3());
		return root;
	});
	Node3D *vessel = add_baked(key, build, false, at_table(seat, 0.13f) + Vector3(0, 0.675f, 0.06f), parent);
	vessel->hide();
	return vessel;
}

} // namespace

void Ahwa::_bind_methods() {
	ClassDB::bind_method(D_METHOD("stock_cap"), &Ahwa::stock_cap);
	ClassDB::bind_method(D_METHOD("table_count"), &Ahwa::table_count);
	ClassDB::bind_method(D_METHOD("set_level", "l"), &Ahwa::set_level);
	ClassDB::bind_method(D_METHOD("seat_pos", "i"), &Ahwa::seat_pos);
	ClassDB::bind_method(D_METHOD("claim_seat", "w"), &Ahwa::claim_seat);
	ClassDB::bind_method(D_METHOD("sit", "w", "i"), &Ahwa::sit);
	ClassDB::bind_method(D_METHOD("leave_seat", "i"), &Ahwa::leave_seat);
	ClassDB::bind_method(D_METHOD("seat_done", "i"), &Ahwa::seat_done);
	ClassDB::bind_method(D_METHOD("bonus_for", "i"), &Ahwa::bonus_for);
	ClassDB::bind_method(D_METHOD("drink_time", "kind"), &Ahwa::drink_time);
	ClassDB::bind_method(D_METHOD("waiting"), &Ahwa::waiting);
	ClassDB::bind_method(D_METHOD("has_coffee"), &Ahwa::has_coffee);
	ClassDB::bind_method(D_METHOD("brew"), &Ahwa::brew);
	ClassDB::bind_method(D_METHOD("serve", "i", "kind"), &Ahwa::serve);
	ClassDB::bind_method(D_METHOD("guests"), &Ahwa::guests);
	ClassDB::bind_method(D_METHOD("svc_trades"), &Ahwa::svc_trades);
	ClassDB::bind_method(D_METHOD("set_broken", "trade", "on"), &Ahwa::set_broken);
	ClassDB::bind_method(D_METHOD("svc_anchor"), &Ahwa::svc_anchor);
	ClassDB::bind_method(D_METHOD("svc_spot"), &Ahwa::svc_spot);
	ClassDB::bind_method(D_METHOD("svc_damage_pos", "trade"), &Ahwa::svc_damage_pos);
}

// --- Building

void Ahwa::_ready() {
	set_position(site());
	_build_kiosk();
	_build_stock();
	set_level(level);
}

void Ahwa::_build_kiosk() {
	add_baked("ahwa_floor", Models::builder([] { return CoffeeModels::floor(12.0f, 5.3f); }), true, { 0, 0, 1 }, this);
	add_baked("ahwa_kiosk", Models::fn_node(CoffeeModels::kiosk), true, kKiosk, this);
	world->player->blockers.push_back(Rect2(site().x - 2.4f, site().z - 3.7f, 4.8f, 2.1f)); // with what its roof hides

	Label3D *sign = Models::label(U"قهوة", 96, "1b5e20"_c, { 0, 3.0f, -1.58f }, this, false, 6);
	sign->set_pixel_size(0.0045f);
	sign->set_visibility_range_end(0); // as far as its board
	sign->set_rotation(Vector3()); // upright
}

void Ahwa::_build_stock() {
	add_baked("ahwa_stock", Models::fn_node(CoffeeModels::stock_stand), true, kStock, this);
	Pile *stock = Pile::make({ 3, 2, { 0.44f, 0.4f }, 6 }, Item::height_of("coffee"), kStock + Vector3(0, 0.14f, 0), this);
	stock_zone = Zone::over(stock, "give", "ahwa", site() + kStock, { 2.4f, 1.6f });
	world->zones.append(stock_zone);
	world->_zone_plate(stock_zone->pos, { 2.2f, 1.4f }, "COFFEE", { 1.25f, 0, 0 }); // beside the plate: its stand hides the middle, MORE SEATS what lies in front
}

int Ahwa::tables(int level) {
	return std::min(int(std::size(kTableSlots)), level + level / 2 + 2);
}

void Ahwa::set_level(int p_level) {
	level = p_level;
	if (stock_zone.is_null())
		return; // `_ready` applies it
	stock_zone->accepts["coffee"] = stock_cap();
	while (int(seats.size()) < 2 * table_count())
		_add_table(seats.size() / 2);
}

void Ahwa::_add_table(int t) {
	const Vector3 slot = on_ground(kTableSlots[t]);
	const bool hookah = t % 2 == 0, backgammon = t % 3 == 1;
	add_baked(vformat("ahwa_table_%d%d", int(hookah), int(backgammon)), Models::builder([=] { return CoffeeModels::table(hookah, backgammon); }), true, slot, this);
	world->player->blockers.push_back(rect_around(site() + slot, { 0.6f, 0.6f }));

	for (int i : { 2 * t, 2 * t + 1 }) {
		Seat &seat = seats.emplace_back();
		seat.cup = add_vessel("ahwa_cup", CoffeeModels::add_coffee_cup, i, this);
		seat.glass = add_vessel("ahwa_glass", CoffeeModels::add_glass, i, this);
	}
	if (!hookah)
		return;
	const Particles steam = {
		.amount = 10, .lifetime_s = 2.2f, .spread = 18, .speed = { 0.25f, 0.45f }, .scale = { 0.6f, 1.6f }, .gravity = { 0.12f, 0.15f, 0 },
		.mesh = Particles::ball(0.07f, 6), .material = Models::material(Color(0.93f, 0.95f, 0.97f, 0.55f), 1, true)
	};
	_steam.push_back({ t, steam.emitter(slot + CoffeeModels::smoke_spot(), this) });
}

// --- A break

int Ahwa::claim_seat(Walker *w) {
	for (int i = 0; i < int(seats.size()); i++) {
		if (!seats[i].is_free())
			continue;
		seats[i].guest = w;
		seats[i].wait_s = 0;
		return i;
	}
	return -1;
}

Vector3 Ahwa::seat_pos(int i) const {
	ERR_FAIL_COND_V(!_has_seat(i), site());
	return site() + at_table(i, 0.58f);
}

void Ahwa::sit(Walker *w, int i) {
	ERR_FAIL_COND(!w || !_has_seat(i));
	seats[i].seated = true;
	w->sit_down(seat_pos(i), site() + at_table(i, 0) - seat_pos(i), 0.6f);
}

bool Ahwa::seat_done(int i) const {
	return _has_seat(i) && seats[i].served != Drink::NONE && seats[i].drink_s <= 0;
}

float Ahwa::bonus_for(int i) const {
	const float by_drink[] = { 0.04f, 0.3f + 0.02f * level, 0.15f, 0.08f }; // in the order of Drink
	const float bonus = by_drink[int(_has_seat(i) ? seats[i].served : Drink::NONE)];
	return bonus * (broken.has("plumber") ? 0.5f : 1) * (broken.has("appliance") ? 0.8f : 1);
}

void Ahwa::leave_seat(int i) {
	if (!_has_seat(i))
		return;
	Seat &seat = seats[i];
	if (Walker *guest = seat.guest.get())
		guest->get_up();
	seat.guest = {};
	seat.seated = seat.claimed = false;
	seat.served = Drink::NONE;
	seat.cup->hide();
	seat.glass->hide();
}

int Ahwa::guests() const {
	return int(std::count_if(seats.begin(), seats.end(), [](const Seat &seat) { return seat.seated; }));
}

// --- Drinks

Array Ahwa::waiting() const {
	std::vector<int> thirsty;
	for (int i = 0; i < int(seats.size()); i++)
		if (seats[i].is_thirsty() && !seats[i].claimed)
			thirsty.push_back(i);
	std::stable_sort(thirsty.begin(), thirsty.end(), [this](int a, int b) { return seats[a].wait_s > seats[b].wait_s; });
	Array list;
	for (int i : thirsty)
		list.append(i);
	return list;
}

bool Ahwa::has_coffee() const {
	return cups >= 1 || stock_zone->pile->count_kind("coffee") > 0;
}

String Ahwa::brew() {
	if (!has_coffee())
		return "tea"; // needs no stock
	if (cups < 1) {
		stock_zone->pile->take("coffee")->queue_free();
		cups = kCupsPerGood;
	}
	cups--;
	return "coffee";
}

float Ahwa::drink_time(const String &kind) const {
	return std::max(3.0f, 8.0f - 0.6f * level) * (kind == "coffee" ? 1.0f : 1.4f);
}

void Ahwa::serve(int i, const String &kind) {
	if (!_has_seat(i) || !seats[i].seated)
		return;
	Seat &seat = seats[i];
	seat.served = kind == "coffee" ? Drink::COFFEE : (kind == "tea" ? Drink::TEA : Drink::SELF);
	seat.claimed = false;
	seat.drink_s = drink_time(kind);
	(seat.served == Drink::COFFEE ? seat.cup : seat.glass)->show();
	if (!world->visiting) // a friend's tanks stay full
		FarmWater::use_water(this, kWaterPerDrink);
	Sfx::instance->play_at("item_give", seat_pos(i), get_instance_id());
}

// --- The frame

void Ahwa::_process(double delta) {
	float dt = delta;
	const bool near_view = Quorvel::in_view(site(), kSeen);
	if (!_far.due(near_view, 0.25f, dt))
		return;
	for (int i = 0; i < int(seats.size()); i++)
		_tend(i, dt);
	if ((_steam_s -= dt) > 0)
		return;
	_steam_s = 0.5f;
	for (const Steam &steam : _steam)
		emit_while(steam.emitter, near_view && (seats[2 * steam.table].seated || seats[2 * steam.table + 1].seated));
}

void Ahwa::_tend(int i, float dt) {
	Seat &seat = seats[i];
	Walker *guest = seat.guest.get();
	if (!guest && !seat.is_free())
		return leave_seat(i);

	if (seat.is_thirsty()) {
		seat.wait_s += dt;
		if (seat.wait_s >= kSelfService_s && !waiters.first())
			serve(i, "self");
	} else if (seat.seated) {
		seat.drink_s -= dt;
		if (!guest || !Quorvel::in_view(guest->get_position(), 6))
			return;
		const float sip = std::max(0.0f, wave((i + clock_s()) * 1.6));
		guest->pitch_limb(Walker::ARM_R, 0.6f + 1.1f * sip);
	}
}

// --- Breakdowns

Array Ahwa::svc_trades() const {
	return HomeModels::service_trades();
}

void Ahwa::set_broken(const String &trade, bool on) {
	if (on)
		broken[trade] = true;
	else
		broken.erase(trade);
}

Vector3 Ahwa::svc_anchor() const {
	return site() + kKiosk + Vector3(0, 4.3f, 0);
}

Vector3 Ahwa::svc_spot() const {
	return site() + Vector3(2.8f, 0, -1.15f);
}

Vector3 Ahwa::svc_damage_pos(const String &trade) const {
	return trade == "plumber" ? Vector3(1.5f, 0, -1.25f) : Vector3(0.9f, 0.85f, -1.3f);
}

} // namespace godot
