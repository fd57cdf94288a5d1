#include "game/stations/truck_depot.h"

#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/economy/farm_tips.h"
#include "game/hud/hud.h"
#include "game/models/models.h"
#include "game/sound/sfx.h"
#include "game/stations/cash_tile.h"
#include "game/stations/pile.h"
#include "game/stations/sell_counter.h"
#include "game/world/world.h"
#include "support/motion.h"
#include "support/random.h"
#include "support/records.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/property_tweener.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr float kParkedZ = 1.9f, kAwayZ = 26, kLoadingZ = -1.25f;
constexpr float kStallsNearby = 30; // metres along the farm
constexpr float kNothingToAsk_s = 10; // until it tries again
const Vector3 kCab(0, 1.5f, 0.9f); // from where the trader throws the money

// The pay is at least `share` of the whole until `until` times the good time.
struct PayStep {
	float share, until;
	const char *color;
};
// clang-format off
constexpr PayStep kPaySteps[] = {
	{ 1,     1,    "c5f542" },
	{ 0.75f, 1.6f, "ffca28" },
	{ 0,     4,    "ff5252" },
};
// clang-format on

String names_of(const Dictionary &order) {
	const Array goods = order.keys();
	PackedStringArray names;
	for (int i = 0; i < goods.size(); i++)
		names.append(Good::name_of(goods[i]));
	return String(" + ").join(names);
}

int64_t price_of(const Variant &kind) {
	return FarmData::prices().get(kind, 0);
}

Label3D *hidden_board(const String &text, int font_size, const Color &color, const Vector3 &position, int outline, Node3D *parent) {
	Label3D *board = Models::label(text, font_size, color, position, parent, true, outline);
	board->hide();
	return board;
}

// On a visit none: the truck and its money are the friend's.
Hud *hud_of(const World *world) {
	return world && !world->visiting ? world->hud : nullptr;
}

} // namespace

void TruckDepot::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_new_order"), &TruckDepot::_new_order);
	ClassDB::bind_method(D_METHOD("reward"), &TruckDepot::reward);
	ClassDB::bind_method(D_METHOD("_delivered_value"), &TruckDepot::_delivered_value);
	ClassDB::bind_method(D_METHOD("arrive"), &TruckDepot::arrive);
	ClassDB::bind_method(D_METHOD("_parked"), &TruckDepot::_parked);
	ClassDB::bind_method(D_METHOD("hurry"), &TruckDepot::hurry);
	ClassDB::bind_method(D_METHOD("on_full"), &TruckDepot::on_full);
	ClassDB::bind_method(D_METHOD("on_late"), &TruckDepot::on_late);
	ClassDB::bind_method(D_METHOD("_update_board"), &TruckDepot::_update_board);
	ClassDB::bind_method(D_METHOD("_leave"), &TruckDepot::_leave);
	ClassDB::bind_method(D_METHOD("_gone"), &TruckDepot::_gone);
	ClassDB::bind_method(D_METHOD("_set_body", "t"), &TruckDepot::_set_body);
}

// --- The dock

void TruckDepot::_ready() {
	body = plain_body = add_truck(color, "truck_" + color.to_html(true));
	gold_body = add_truck("ffc107"_c, "truck_gold");

	bed = Pile::make({ 3, 4, { 0.52f, 0.55f }, 12 }, 0.34f, { 0, 0.84f, 0.85f }, body);
	bed->no_sign = true;

	cash_tile = memnew(CashTile);
	cash_tile->set_position({ 2.6f, 0, kLoadingZ });
	add_child(cash_tile);

	zone = Zone::over(bed, "give", id, get_global_position() + Vector3(0, 0, kLoadingZ), { 3.0f, 1.8f });
	zone->active = false;

	boards = memnew(Node3D);
	boards->set_position({ 0, 0, kLoadingZ });
	add_child(boards);
	constexpr float kOverBed = kParkedZ - kLoadingZ, kOverCab = kOverBed + 1.6f;
	order_board = hidden_board("", 44, Color(1, 1, 1), { 0, 3.6f, kOverBed }, 12, boards);
	order_board->set_vertical_alignment(VERTICAL_ALIGNMENT_TOP); // more lines grow away from the pay
	pay_board = hidden_board("", 40, "c5f542"_c, { 0, 4.55f, kOverBed }, 12, boards);
	vip_label = hidden_board("VIP", 64, "ffd54f"_c, { 0, 1.6f, kOverCab }, 14, boards); // clear of an order of three lines, and of the farmer who loads
	core_join(bed);
}

Node3D *TruckDepot::add_truck(const Color &paint, const String &key) {
	Node3D *truck = Models::bake_children(Models::truck(paint), key, true, false);
	Models::set_yaw_deg(truck, 180);
	truck->set_position({ 0, 0, kAwayZ });
	truck->hide();
	add_child(truck);
	return truck;
}

void TruckDepot::toast(const String &text, int kind) const {
	if (Hud *hud = hud_of(world))
		hud->toast(text, kind);
}

// --- A truck comes

void TruckDepot::arrive() {
	vip = std::exchange(vip_next, false);
	_set_body(vip ? gold_body : plain_body);
	_new_order();
	if (order.is_empty()) {
		_t = kNothingToAsk_s;
		return;
	}
	state = ARRIVE;
	body->set_position({ 0, 0, kAwayZ });
	body->show();
	const Ref<Tween> drive = create_tween();
	drive->tween_property(body, "position:z", kParkedZ, 2.2)->set_trans(Tween::TRANS_QUAD)->set_ease(Tween::EASE_OUT);
	drive->tween_callback(Callable(this, "_parked"));
}

void TruckDepot::_set_body(Node3D *t) {
	ERR_FAIL_NULL(t);
	if (t == body)
		return;
	body->hide();
	bed->reparent(t, false);
	body = t;
}

void TruckDepot::_new_order() {
	order.clear();
	if (kinds.is_empty())
		order_mixed();
	else
		order_own_good();

	const Array counts = order.values();
	int goods = 0;
	for (int i = 0; i < counts.size(); i++)
		goods += int(counts[i]);
	_good_time = (25 + 2.5f * goods) * (vip ? 0.8f : 1) * (World::night ? 1.4f : 1);
	_elapsed = 0;
	order_changed();
}

// At the stalls nearby, or else at any. What nobody can make isn't asked for.
Array TruckDepot::goods_on_sale() const {
	Array nearby, anywhere;
	if (!world)
		return anywhere;
	for (const SellCounter *stall : world->counters) {
		const bool is_near = std::abs(stall->get_global_position().x - get_global_position().x) <= kStallsNearby;
		Array &goods = is_near ? nearby : anywhere;
		for (int i = 0; i < stall->products.size(); i++)
			if (const String good = stall->products[i]; !goods.has(good) && world->can_make(good))
				goods.append(good);
	}
	return nearby.is_empty() ? anywhere : nearby;
}

void TruckDepot::order_mixed() {
	Array goods = goods_on_sale();
	goods.shuffle();
	const int lines = std::min(int(goods.size()), random_whole(1, 3));
	for (int i = 0; i < lines; i++)
		order[goods[i]] = random_whole(0, 4) + 2 * std::min(deliveries, 9) + 6;
}

void TruckDepot::order_own_good() {
	const String own = kinds[0];
	if (world && !world->can_make(own))
		return;
	const int count = random_whole(0, 2) + std::min(deliveries, 8) + 3 * level + 5;
	order[own] = vip ? count * 14 / 10 : count;
	const String second = vip && world ? world->mixed_product(own) : String();
	if (!second.is_empty()) {
		const String asked = is_loaded_by_staff() ? own : second;
		order[asked] = read_int(order, asked) + 2 * level + 6;
	}
}

// The factory's crew and its belt, which reaches the dock with its second level, bring nothing but its own good.
bool TruckDepot::is_loaded_by_staff() const {
	const String factory = id.trim_prefix("dock_");
	return world->level_of(factory + String("_crew")) > 0 || world->level_of(factory + String("_belt")) > 1;
}

// --- It waits

void TruckDepot::_parked() {
	state = WAIT;
	_hurried = false;
	zone->accepts = order.duplicate();
	zone->active = true;
	order_board->show();
	pay_board->show();
	vip_label->set_visible(vip);
	_update_board();
	Sfx::instance->play_at("toot", get_global_position());
	if (vip)
		toast("VIP TRUCK! " + names_of(order), Hud::INFO);
	if (world && world->tips)
		world->tips->show(vip ? "vip" : "truck");
}

int64_t TruckDepot::reward() const {
	const Array goods = order.keys();
	int64_t base = 0;
	for (int i = 0; i < goods.size(); i++)
		base += int64_t(order[goods[i]]) * price_of(goods[i]);
	return int64_t(double(World::tips_factor) * (1 + 0.15 * stars) * speed_mult() * base * (kinds.is_empty() ? 2.5 : 1.8) * (vip ? 2.2 : 1));
}

int64_t TruckDepot::_delivered_value() const {
	int64_t value = 0;
	for (int i = 0; i < bed->count(); i++)
		value += price_of(good_at(bed->items, i)->kind);
	return value;
}

void TruckDepot::_update_board() {
	const Array goods = order.keys();
	PackedStringArray lines;
	for (int i = 0; i < goods.size(); i++) {
		const String kind = goods[i];
		const int wanted = order[kind];
		lines.append(vformat("%s %d/%d", Good::name_of(kind), std::min(bed->count_kind(kind), wanted), wanted));
	}
	const String loaded = String("\n").join(lines);
	if (order_board->get_text() != loaded)
		order_board->set_text(loaded);

	const PayStep &step = *std::ranges::find_if(kPaySteps, [this](const PayStep &row) { return speed_mult() >= row.share; });
	const int left_s = std::max(0, int(std::ceil(step.until * _good_time - _elapsed)));
	const String pay = vformat("$%d   %d:%02d", reward(), left_s / 60, left_s % 60);
	if (pay_board->get_text() != pay) {
		pay_board->set_text(pay);
		pay_board->set_modulate(Color::html(step.color));
	}

	const float size = world ? std::min(world->zoom, 1.0f) : 1; // from near they would reach beyond an upright picture
	boards->set_scale({ size, size, size });
}

void TruckDepot::hurry() {
	Sfx::instance->play("truck_hurry");
}

// --- It pays

void TruckDepot::on_full() {
	const int64_t pay = reward();
	const float share = speed_mult();
	cash_tile->add_money(pay, get_global_position() + kCab, std::max<int64_t>(10, pay / 40));
	const bool seen = World::in_view(get_global_position(), 2); // a grown farm's staff fill a dozen a minute
	if (Hud *hud = hud_of(world); hud && seen)
		hud->fly_money(pay, get_global_position() + Vector3(0, 2.0f, kParkedZ));
	if (share >= 1)
		praise_speed();
	else if (share < 0.75f && seen)
		toast("SLOW...", Hud::WARNING);
	if (seen) {
		if (vip)
			Sfx::instance->buzz(200);
		Sfx::instance->play(vip ? "jingle_star" : "jingle_small");
	}

	deliveries++;
	if (world) {
		world->note_mood(share, "truck");
		world->order_done(this, share, pay);
	}
	const Array goods = order.keys();
	for (int i = 0; i < goods.size(); i++)
		World::count_flow("ship:" + String(goods[i]), order[goods[i]]);
	_leave();
}

void TruckDepot::praise_speed() {
	Label3D *praise = Models::label(vip ? "VIP FAST!" : "FAST!", 56, "c5f542"_c, { 0, 3.0f, kParkedZ }, this, true, 8);
	free_after(float_away(praise, 4.2f, 0.9, 0.5, 0.4), praise);
}

void TruckDepot::on_late() {
	const int64_t pay = _delivered_value() * 4 / 10;
	cash_tile->add_money(pay, get_global_position() + kCab, std::max<int64_t>(5, pay / 20));
	toast(vip ? "VIP TRADER LEFT..." : "TRADER LEFT ANGRY!", Hud::BAD);
	Sfx::instance->play("alert_soft");
	if (world)
		world->note_mood(0, "angrytruck");
	_leave();
}

// --- It goes

void TruckDepot::_leave() {
	state = LEAVE;
	zone->active = false;
	zone->accepts.clear();
	for (Label3D *board : { order_board, pay_board, vip_label })
		board->hide();
	const Ref<Tween> drive = create_tween();
	drive->tween_interval(0.4);
	drive->tween_property(body, "position:z", kAwayZ, 2.0)->set_trans(Tween::TRANS_QUAD)->set_ease(Tween::EASE_IN);
	drive->tween_callback(Callable(this, "_gone"));
}

void TruckDepot::_gone() {
	for (int i = 0; i < bed->count(); i++)
		good_at(bed->items, i)->queue_free();
	bed->items.clear();
	bed->recount();
	body->hide();
	state = AWAY;
	_t = World::night ? 16 : 8;
}

} // namespace godot
