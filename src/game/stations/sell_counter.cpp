#include "game/stations/sell_counter.h"

#include "game/models/models.h"
#include "game/sound/sfx.h"
#include "game/stations/cash_tile.h"
#include "game/stations/customer.h"
#include "game/stations/item.h"
#include "game/stations/pile.h"
#include "game/world/world.h"

#include <godot_cpp/classes/engine.hpp>

#include <algorithm>

namespace godot {

namespace {

const Pile::Layout kStock = { 4, 2, { 0.62f, 0.48f }, 8 };
const Pile::Layout kLiveStock = { 2, 2, { 0.9f, 0.5f }, 4, true };

constexpr float kLossesKept_s = 20;
constexpr size_t kLossesToWarn = 3;

// Building a person takes time: all stalls together make only a few in a frame.
struct NewCustomers {
	static constexpr int kAFrame = 2;
	uint64_t frame = 0;
	int made = 0;

	bool count_one_more() {
		const uint64_t now = Engine::get_singleton()->get_process_frames();
		made = now == frame ? made + 1 : 1;
		frame = now;
		return made <= kAFrame;
	}
} new_customers;

} // namespace

void SellCounter::_bind_methods() {
	ClassDB::bind_method(D_METHOD("unit_price"), &SellCounter::unit_price);
	ClassDB::bind_method(D_METHOD("set_level", "l"), &SellCounter::set_level);
	ClassDB::bind_method(D_METHOD("give", "front"), &SellCounter::give);
	ClassDB::bind_method(D_METHOD("serve", "front"), &SellCounter::serve);
	ClassDB::bind_method(D_METHOD("_pay", "k", "n", "vip", "m", "quiet"), &SellCounter::_pay, DEFVAL(false));
	ClassDB::bind_method(D_METHOD("_lost"), &SellCounter::_lost);
	ClassDB::bind_method(D_METHOD("show_ghosts"), &SellCounter::show_ghosts);
	ClassDB::bind_method(D_METHOD("settle_cash"), &SellCounter::settle_cash);
}

Dictionary &SellCounter::price_mults() {
	static Dictionary &mults = lasting<Dictionary>();
	return mults;
}

void SellCounter::reset_statics() {
	price_mults().clear();
	new_customers = {};
}

// --- The stall

void SellCounter::_ready() {
	slow_join();
	if (products.is_empty())
		products = Array::make(product);
	add_child(Models::bake_children(Models::counter(color), "counter_" + color.to_html(true), true, true));
	stock = Pile::make(Item::is_live(product) ? kLiveStock : kStock, Item::height_of(product), { 0.35f, 1.02f, -0.05f }, this);
	stock->sign_h = 2.5f;
	price_label = Models::label("", 48, "c5f542"_c, { 0, 2.2f, 0.3f }, this, true, 12);
	set_level(level);
}

void SellCounter::_exit_tree() {
	while (!pool.is_empty())
		if (Customer *parked = live_in<Customer>(pool.pop_back()))
			memdelete(parked);
}

void SellCounter::set_level(int p_level) {
	level = p_level;
	if (price_label)
		price_label->set_text("$" + itos(unit_price()));
}

// 35 % more per level, to the nearest whole number
int64_t SellCounter::unit_price() const {
	return ((100 + 35 * int64_t(level - 1)) * base_price + 50) / 100;
}

// --- Customers

void SellCounter::show_ghosts() {
	ERR_FAIL_NULL(World::items_root);
	while (ghost_count() > 0) {
		const Dictionary ghost = peek_ghost();
		Customer *customer = customer_for(ghost[KEY("kind")], ghost[KEY("n")], ghost[KEY("vip")]);
		if (!customer)
			return;
		pop_ghost();
		customer->mind->wait = ghost[KEY("wait")];
		World::add_loose(customer);
		const Vector3 spot = slot(queue.size());
		queue.append(customer);
		if (bool(ghost[KEY("walk")])) {
			customer->set_global_position({ spot.x, spot.y, spawn_z });
			customer->walk_by({ spot });
			customer->grow();
		} else {
			customer->set_global_position(spot);
		}
	}
}

// One of the parked customers, or a new one while there are fewer than two to choose from: or the same people would come in
// the same order for ever. Null when none fits and no more can be made in this frame.
Customer *SellCounter::customer_for(const String &kind, int n, bool vip) {
	Array fitting;
	for (int i = 0; i < pool.size(); i++)
		if (const Customer *parked = live_in<Customer>(pool[i]); parked && parked->mind->kind == kind)
			fitting.append(pool[i]);
	if (fitting.size() < 2 && new_customers.count_one_more()) {
		Customer *customer = memnew(Customer);
		customer->setup(kind, n, vip);
		customer->pool = pool;
		return customer;
	}
	if (fitting.is_empty())
		return nullptr;
	const Variant chosen = fitting.pick_random();
	pool.erase(chosen);
	Customer *parked = live_in<Customer>(chosen);
	parked->reuse(n, vip);
	return parked;
}

void SellCounter::give(Customer *front) {
	ERR_FAIL_NULL(front);
	ItemCore *good = stock->take(front->mind->kind);
	if (!good)
		return;
	front->receive(good);
	Sfx::instance->play_at(WORD("item_give"), get_global_position(), get_instance_id());
}

void SellCounter::serve(Customer *front) {
	ERR_FAIL_NULL(front);
	CustomerBrain *mind = front->mind.ptr();
	front->pop_text("+$" + itos(_pay(mind->kind, mind->got, mind->vip, front->mood_mult())));
	Sfx::instance->play_at(WORD("sale"), get_global_position(), get_instance_id());
	send_off_front(front, mind);
}

// --- Money

int64_t SellCounter::_pay(const String &kind, int n, bool vip, float mood, bool quiet) {
	const float unit = unit_price() * World::price_factor;
	const float price = float(price_mults().get(kind, 1.0)) * ((vip ? 3 : 1) * unit * mood);
	const int64_t each = std::max<int64_t>(1, std::floor(price + 0.5));
	const int64_t total = each * n;
	if (quiet) {
		cash_tile->add_quiet(total, each);
		settle_pending = true;
	} else {
		cash_tile->add_money(total, get_global_position() + Vector3(-0.9f, 1.3f, 0), each);
	}
	if (world)
		report_sale(*world, WORD("stall"), kind, n, mood);
	if (mood < 0.5f)
		_lost();
	return total;
}

void SellCounter::report_sale(World &farm, const String &place, const String &kind, int n, float mood) {
	farm.note_mood(mood, place);
	farm.mission_event(WORD("sell"), kind, n);
	World::count_flow("sold:" + kind, n);
	if (mood >= 1)
		farm.mission_event(WORD("happy"), String(), 1);
}

void SellCounter::settle_cash() {
	cash_tile->settle();
	settle_pending = cash_tile->settle_unit != 0;
}

void SellCounter::_lost() {
	losses.push_back(clock);
	std::erase_if(losses, [this](float when) { return clock - when > kLossesKept_s; });
	if (losses.size() < kLossesToWarn)
		return;
	losses.clear();
	Sfx::instance->play("stall_losing");
}

} // namespace godot
