// The side panels that sell: boosts, outfits, pets and decorations.

#include "game/economy/achievements.h"
#include "game/economy/boosts.h"
#include "game/friends/farm_coop.h"
#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/world/decor.h"
#include "game/world/wardrobe.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <cmath>

namespace godot {

namespace {

constexpr const char *kCoopOnly = "CO-OP ONLY: SEE GOALS > CO-OP";

const Color kBrown = "6d4c41"_c, kGreen = "43a047"_c, kDarkGreen = "2e7d32"_c, kBlue = "1e88e5"_c;

} // namespace

RowAction Hud::_priced(int64_t price, const Callable &on_press) {
	return { "$" + money(price), kGreen, on_press };
}

RowAction Hud::_greyed(const String &text) {
	return { text, "9e9e9e"_c, Callable(), true };
}

bool Hud::_accepted(const String &refusal) {
	if (!refusal.is_empty())
		toast(refusal, WARNING);
	return refusal.is_empty();
}

bool Hud::_afforded(bool paid) {
	if (!paid)
		toast("NOT ENOUGH MONEY");
	return paid;
}

// --- Boosts

void Hud::_fill_boosts() {
	if (!world)
		return;
	_body_text("BUY BOOSTS NOW, FIRE THEM WHEN YOU NEED THEM", kBrown, 23);
	Boosts *boosts = world->boosts;
	for (const Boost &boost : Boosts::table()) {
		const String kind = boost.kind;
		const int owned = boosts->owned(kind);
		const Callable buy = fn(this, [=, this] { _afforded(boosts->buy(kind)); });
		const Callable fire = fn(this, [=, this] {
			if (boosts->fire(kind))
				close_panel();
		});
		const String detail = vformat("%s, %d MIN\nYOU HAVE %d%s", boost.text, boost.secs / 60, owned, boosts->is_active(kind) ? "   RUNNING NOW" : "");
		_list_row(boost.name, detail, kBrown, { _priced(boosts->price(kind), buy), owned > 0 ? RowAction{ "USE", "f4511e"_c, fire } : _greyed("USE") }, _boost_icon(kind));
	}
}

// --- Style

void Hud::_fill_style() {
	if (!world)
		return;
	if (style_tab == "PETS") {
		_body_text("ALL YOUR PETS HELP AT ONCE", kBrown, 23);
		const Array kinds = Wardrobe::pets().keys();
		for (int i = 0; i < kinds.size(); i++)
			_pet_rows(kinds[i]);
		return;
	}
	_body_text(vformat("OUTFITS GIVE A SMALL BONUS WHILE YOU WEAR THEM\nYOUR STARS: %d (FROM GOALS)", world->achievements->total_stars()), kBrown, 23);
	const Array ids = Wardrobe::outfits().keys();
	for (int i = 0; i < ids.size(); i++)
		_outfit_row(ids[i]);
}

void Hud::_outfit_row(const String &id) {
	const Dictionary outfit = read_dictionary(Wardrobe::outfits(), id);
	const Callable buy = fn(this, [this, id] { _accepted(world->buy_outfit(id)); });
	const int stars = read_int(outfit, "stars");
	String detail = Wardrobe::bonus_text(id);
	RowAction action = _priced(read_int64(outfit, "price"), buy);
	if (world->outfits.has(id)) {
		action = id == world->outfit ? _greyed("WEARING") : RowAction{ "WEAR", kBlue, fn(this, [this, id] { world->wear_outfit(id); }) };
	} else if (outfit.has("coop")) {
		action = _greyed("LOCKED");
		detail += vformat("\n%s", kCoopOnly);
	} else if (stars > 0) {
		action = world->achievements->total_stars() < stars ? _greyed(vformat("%d STARS", stars)) : RowAction{ "GET FREE", kGreen, buy };
		detail += vformat("\nNEEDS %d STARS", stars);
	}
	_list_row(outfit["name"], detail, kBrown, { action }, outfit_icon(id));
}

void Hud::_pet_rows(const String &kind) {
	const Dictionary pet = read_dictionary(Wardrobe::pets(), kind);
	if (!world->pets.has(kind)) {
		const Callable buy = fn(this, [this, kind] {
			if (_accepted(world->buy_pet(kind)))
				refresh_panel();
		});
		_list_row(pet["name"], pet["text"], kBrown, { _priced(pet["price"], buy) }, pet_icon(kind));
		return;
	}
	const Callable toggle = fn(this, [this, kind] { _accepted(world->toggle_pet(kind)); });
	if (world->pet_active(kind))
		_list_row(pet["name"], pet["text"], kBrown, { { "HOME", col_brown, toggle } }, pet_icon(kind));
	else
		_list_row(pet["name"], "RESTING AT HOME", kBrown, { { "CALL", kBlue, toggle } }, pet_icon(kind));
	if (kind == "horse") {
		_horse_row();
		_cart_row();
	}
}

void Hud::_horse_row() {
	const int horse = world->horse_lv, cart = world->cart_lv;
	String load = cart < 1 ? String("BUY A CART TO CARRY MORE") : vformat("CART CARRIES %d", Wardrobe::cart_capacity(horse, cart));
	if (horse + 1 >= Wardrobe::horse_prices().size()) {
		_list_row("HORSE STRENGTH MAX", load, kDarkGreen, {}, pet_icon("horse"));
		return;
	}
	if (cart >= 1)
		load += vformat("  NEXT: %d", Wardrobe::cart_capacity(horse + 1, cart));
	const RowAction train = _priced(Wardrobe::horse_prices()[horse + 1], fn(this, [this] { _accepted(world->upgrade_horse()); }));
	_list_row(vformat("HORSE STRENGTH LV%d", horse), load, kBrown, { train }, pet_icon("horse"));
}

void Hud::_cart_row() {
	const Array &carts = Wardrobe::carts();
	const int horse = world->horse_lv, next = world->cart_lv + 1;
	if (next >= carts.size()) {
		_list_row(read_text(carts.back(), "name"), "BIGGEST CART", kDarkGreen, {}, cart_icon(world->cart_lv));
		return;
	}
	const Dictionary cart = carts[next];
	const RowAction buy = _priced(cart["price"], fn(this, [this] { _accepted(world->buy_cart()); }));
	if (horse < next)
		_list_row(cart["name"], vformat("NEEDS HORSE LV%d", next), col_crimson, { _greyed(buy.text) }, cart_icon(next));
	else
		_list_row(cart["name"], vformat("CARRIES %d (SIZE %d x HORSE LV%d)", Wardrobe::cart_capacity(horse, next), cart["size"], horse), kBrown, { buy }, cart_icon(next));
}

// --- Decorations

void Hud::_fill_decor() {
	if (!world)
		return;
	const int charm = world->charm();
	_body_text(vformat("CHARM %d/%d:  +%d%% CUSTOMER PATIENCE,  +%d%% PRICES", charm, Decor::kMostCharm, charm, int(std::lround(charm * 0.4))), "00695c"_c, 24);
	_body_text("BUILT ON THE CUSTOMERS' LAWN NEAR YOU", kBrown, 23);
	const Array ids = Decor::catalog().keys();
	for (int i = 0; i < ids.size(); i++)
		_decor_row(ids[i]);
}

void Hud::_decor_row(const String &id) {
	const Dictionary decoration = read_dictionary(Decor::catalog(), id);
	const int owned = world->decor_count(id);
	const Callable buy = fn(this, [this, id] {
		if (_accepted(world->buy_decor(id)))
			close_panel(); // so that it is seen to arrive
	});
	String detail = vformat("+%d CHARM", read_int(decoration, "charm"));
	RowAction action = _priced(Decor::price_for(id, owned), buy);
	if (decoration.has("coop")) {
		const bool unlocked = Net::instance->coop && Net::instance->coop->is_unlocked(decoration["coop"]);
		action = owned > 0 ? _greyed("BUILT") : unlocked ? RowAction{ "FREE", kGreen, buy } : _greyed("LOCKED");
		detail += vformat("\n%s", unlocked ? "CO-OP REWARD" : kCoopOnly);
	} else if (owned > 0) {
		detail += vformat("   YOU HAVE %d", owned);
	}
	_list_row(decoration["name"], detail, kBrown, { action }, decor_icon(id));
}

} // namespace godot
