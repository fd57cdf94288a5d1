#pragma once

#include "cores/farm_belts.h"
#include "game/world/zone.h"
#include "support/color.h"

namespace godot {

class CashTile;
class Label3D;
class World;

// A dock where one trader's truck after another waits for its order. A truck pays more the sooner it is loaded.
// Its builder sets its position and the first five fields before it enters the tree.
class TruckDepot : public TruckCore {
	GDCLASS(TruckDepot, TruckCore)

public:
	void _ready() override;
	int64_t reward() const; // for the whole order, now
	int64_t _delivered_value() const;

	// A truck's visit, in this order
	void arrive();
	void _set_body(Node3D *t);
	void _new_order();
	void _parked();
	void _update_board();
	void hurry();
	void on_full();
	void on_late();
	void _leave();
	void _gone();

	World *world = nullptr;
	Array kinds; // its one good; empty: it orders what the stalls nearby sell
	int level = 1;
	Color color = "1e88e5"_c;
	String id = "truck";

	Ref<Zone> zone;
	CashTile *cash_tile = nullptr;
	int deliveries = 0; // orders filled: new ones grow with it
	int fast_orders = 0; // counted by the world, which gives stars for them
	int stars = 0; // 0 to 3
	bool vip = false; // the truck that is here
	bool vip_next = false;

	Node3D *body = nullptr; // one of the two trucks
	Label3D *order_board = nullptr, *pay_board = nullptr, *vip_label = nullptr;

protected:
	static void _bind_methods();

private:
	Node3D *add_truck(const Color &paint, const String &key);
	Array goods_on_sale() const;
	void order_mixed();
	void order_own_good();
	bool is_loaded_by_staff() const;
	void praise_speed();
	void toast(const String &text, int kind) const;

	Node3D *plain_body = nullptr, *gold_body = nullptr;
	Node3D *boards = nullptr; // holds them, at the loading place, towards which they shrink
};

} // namespace godot
