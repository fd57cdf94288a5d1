#pragma once

#include "game/data/entry.h"
#include "game/people/van_trip.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/dictionary.hpp>

#include <memory>
#include <span>
#include <vector>

namespace godot {

class World;
class Zone;

// Why something isn't for sale, whatever the money
enum class Barred { NO, SOLD, LOCKED, MAX };

// One of the current deals
struct MarketOffer {
	enum Type { GOODS, BOOST, HELPER, TOOL };

	Type type;
	String kind; // a good, a boost, the id of a helper's post, or a tool
	String title; // of that kind
	int qty;
	int64_t price; // for all of them
	float mult; // factor on the usual price
	bool sold = false;

	bool operator==(const MarketOffer &) const = default;
};

// One more helper for a post that already has one
struct HelperOffer {
	String id, title;
	int64_t price;
	int hired; // here at the market, so far
	Entry entry;
};

struct MarketTool {
	const char *kind, *title;
	int base_price;
	double growth; // factor on the price, with every level
	int cap;
};

// The farm's trader: sells packs of goods, boosts, buildings, helpers and tools, and buys goods for quick cash.
// A purchase that returns false has changed nothing. The market isn't saved. Signal: changed.
class TraderMarket : public Node {
	GDCLASS(TraderMarket, Node)

public:
	// The van unloads past a pile's own capacity, up to this many, and a saved farm gets them all back.
	static constexpr int kMostInAPile = 1000;

	// ---- Tables and deals (trader_market.cpp)

	static const Array &farm_goods(); // everything that the farm makes and sells
	static const Array &trade_goods(); // and what else the market trades in
	static const Dictionary &good_names(); // good: its name in the plural
	static String good_name(const String &good);
	static std::span<const MarketTool> tools();
	static String region_title(const String &region);

	void _ready() override { make_offers(); }
	void _process(double delta) override;
	int refresh_in() const; // seconds
	void make_offers();
	static String offer_text(const MarketOffer &offer);
	static String deal_text(const MarketOffer &offer);
	Barred barred(const MarketOffer &offer) const;
	bool buy(int i);

	World *world = nullptr;
	std::vector<MarketOffer> offers;

	// ---- Buying and selling goods (trader_market_goods.cpp)

	std::vector<Zone *> zones_for(const String &good) const; // where it can be taken from
	Array buyable_goods() const;
	static String gate_text(const String &good, const World &world); // what unlocks it
	float qty_mult() const;
	static int pack_size(const String &good);
	Barred barred(const String &good, int n) const;
	static int64_t rush_price(const String &good);
	bool rush_buy(const String &good, const String &place = String()); // for a station that lacks it, or "@feed"

	int64_t sell_price(const String &good) const; // of one
	int held_count(const String &good) const;
	Array held_goods() const;
	int64_t sell(const String &good, int n); // or as many as there are; returns the money
	void sell_gold_eggs();

	// ---- Buildings, helpers and tools (trader_market_hires.cpp)

	Array extra_kinds() const;
	int64_t extra_price(const String &kind) const;
	String buy_extra(const String &kind); // returns why not, or nothing

	std::vector<HelperOffer> helper_offers() const;
	int unopened_posts() const;
	static String helper_role_text(const Dictionary &job);
	bool hire(const String &id, int64_t price);

	int tool_level(const String &tool) const;
	bool tool_maxed(const String &tool) const;
	int64_t tool_price(const String &tool) const;
	bool buy_tool(const String &tool);

protected:
	static void _bind_methods();

private:
	bool pay(int64_t amount);
	void _offer_goods();
	void _offer_boost();
	void _offer_hire();
	void _hand_over(const MarketOffer &offer);

	Zone *_emptiest_zone(const String &good) const;
	Zone *_place_in_need(const String &good, const String &place) const;
	void _send(const String &good, int n, const String &place = String());
	void _deliver(const String &good, int n, Zone *zone);
	void _drive_vans(float dt);
	int64_t _asked_for_one(const String &good) const;
	void _cash_in(int64_t amount);

	static const MarketTool *_tool(const String &kind);
	void _add_tool(const String &tool);

	double _refresh_t = 0;
	std::vector<std::unique_ptr<VanTrip>> _vans; // on the road
};

} // namespace godot
