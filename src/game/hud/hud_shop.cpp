// The side panels that sell: boosts, outfits, pets and decorations.

#include "game/economy/achievements.h"
#include "game/economy/boosts.h"
#include "game/friends/farm_coop.h"
#include "game/hud/hud_own.h"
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

void outfit_row(Hud *hud, const String &id) {
	World *world = hud->world;
	const Dictionary outfit = read_dictionary(Wardrobe::outfits(), id);
	const Callable buy = fn(hud, [=] { hud->own->accepted(world->buy_outfit(id)); });
	const int stars = read_int(outfit, "stars");
	String detail = Wardrobe::bonus_text(id);
	RowAction action = priced(read_int64(outfit, "price"), buy);
	if (world->outfits.has(id)) {
		action = id == world->outfit ? greyed("WEARING") : RowAction{ "WEAR", Hud::col_blue, fn(hud, [=] { world->wear_outfit(id); }) };
	} else if (outfit.has("coop")) {
		action = greyed("LOCKED");
		detail += vformat("\n%s", kCoopOnly);
	} else if (stars > 0) {
		action = world->achievements->total_stars() < stars ? greyed(vformat("%d STARS", stars)) : RowAction{ "GET FREE", Hud::col_green, buy };
		detail += vformat("\nNEEDS %d STARS", stars);
	}
	hud->_list_row(outfit["name"], detail, Hud::col_bark, { action }, Hud::outfit_icon(id));
}

void horse_row(Hud *hud) {
	World *world = hud->world;
	const int horse = world->horse_lv, cart = world->cart_lv;
	String load = cart < 1 ? String("BUY A CART TO CARRY MORE") : vformat("CART CARRIES %d", Wardrobe::cart_capacity(horse, cart));
	if (horse + 1 >= Wardrobe::horse_prices().size()) {
		hud->_list_row("HORSE STRENGTH MAX", load, Hud::col_forest, {}, Hud::pet_icon("horse"));
		return;
	}
	if (cart >= 1)
		load += vformat("  NEXT: %d", Wardrobe::cart_capacity(horse + 1, cart));
	const RowAction train = priced(Wardrobe::horse_prices()[horse + 1], fn(hud, [=] { hud->own->accepted(world->upgrade_horse()); }));
	hud->_list_row(vformat("HORSE STRENGTH LV%d", horse), load, Hud::col_bark, { train }, Hud::pet_icon("horse"));
}

void cart_row(Hud *hud) {
	World *world = hud->world;
	const Array &carts = Wardrobe::carts();
	const int horse = world->horse_lv, next = world->cart_lv + 1;
	if (next >= carts.size()) {
		hud->_list_row(read_text(carts.back(), "name"), "BIGGEST CART", Hud::col_forest, {}, Hud::cart_icon(world->cart_lv));
		return;
	}
	const Dictionary cart = carts[next];
	const RowAction buy = priced(cart["price"], fn(hud, [=] { hud->own->accepted(world->buy_cart()); }));
	if (horse < next)
		hud->_list_row(cart["name"], vformat("NEEDS HORSE LV%d", next), Hud::col_crimson, { greyed(buy.text) }, Hud::cart_icon(next));
	else
		hud->_list_row(cart["name"], vformat("CARRIES %d (SIZE %d x HORSE LV%d)", Wardrobe::cart_capacity(horse, next), cart["size"], horse), Hud::col_bark, { buy }, Hud::cart_icon(next));
}

void pet_rows(Hud *hud, const String &kind) {
	World *world = hud->world;
	const Dictionary pet = read_dictionary(Wardrobe::pets(), kind);
	if (!world->pets.has(kind)) {
		const Callable buy = fn(hud, [=] {
			if (hud->own->accepted(world->buy_pet(kind)))
				hud->refresh_panel();
		});
		hud->_list_row(pet["name"], pet["text"], Hud::col_bark, { priced(pet["price"], buy) }, Hud::pet_icon(kind));
		return;
	}
	const Callable toggle = fn(hud, [=] { hud->own->accepted(world->toggle_pet(kind)); });
	if (world->pet_active(kind))
		hud->_list_row(pet["name"], pet["text"], Hud::col_bark, { { "HOME", Hud::col_brown, toggle } }, Hud::pet_icon(kind));
	else
		hud->_list_row(pet["name"], "RESTING AT HOME", Hud::col_bark, { { "CALL", Hud::col_blue, toggle } }, Hud::pet_icon(kind));
	if (kind == "horse") {
		horse_row(hud);
		cart_row(hud);
	}
}

void decor_row(Hud *hud, const String &id) {
	const Dictionary decoration = read_dictionary(Decor::catalog(), id);
	const int owned = hud->world->decor_count(id);
	const Callable buy = fn(hud, [hud, id] {
		if (hud->own->accepted(hud->world->buy_decor(id)))
			hud->close_panel(); // so that the player sees it arrive
	});
	const bool stands = owned > 0 && decoration.has("coop"); // there is only one of each reward
	String detail = Decor::gain(id, stands ? 0 : hud->world->charm());
	RowAction action = priced(Decor::price_for(id, owned), buy);
	if (decoration.has("coop")) {
		const bool unlocked = Net::instance->coop && Net::instance->coop->is_unlocked(decoration["coop"]);
		action = stands ? greyed("BUILT") : unlocked ? RowAction{ "FREE", Hud::col_green, buy } : greyed("LOCKED");
		detail += vformat("\n%s", unlocked ? "CO-OP REWARD" : kCoopOnly);
	} else if (owned > 0) {
		detail += vformat("   YOU HAVE %d", owned);
	}
	hud->_list_row(decoration["name"], detail, Hud::col_bark, { action }, Hud::decor_icon(id));
}

} // namespace

RowAction priced(int64_t price, const Callable &on_press) {
	return { "$" + Hud::money(price), Hud::col_green, on_press };
}

RowAction greyed(const String &text) {
	return { text, "9e9e9e"_c, Callable(), true };
}

bool Hud::Own::accepted(const String &refusal) {
	if (!refusal.is_empty())
		hud->toast(refusal, REFUSAL);
	return refusal.is_empty();
}

bool Hud::Own::afforded(bool paid) {
	if (!paid)
		hud->toast("NOT ENOUGH MONEY", REFUSAL);
	return paid;
}

bool Hud::Own::still_as_shown(bool is_so) {
	if (!is_so)
		hud->refresh_panel();
	return is_so;
}

// --- Boosts

void Hud::_fill_boosts() {
	if (!world)
		return;
	_body_text("BUY BOOSTS NOW, FIRE THEM WHEN YOU NEED THEM", col_bark, 23);
	Boosts *boosts = world->boosts;
	for (const Boost &boost : Boosts::table()) {
		const String kind = boost.kind;
		const int owned = boosts->owned(kind);
		const int64_t price = boosts->price(kind);
		const Callable buy = fn(this, [=, this] {
			if (own->still_as_shown(boosts->price(kind) == price))
				own->afforded(boosts->buy(kind));
		});
		const Callable fire = fn(this, [=, this] {
			if (boosts->fire(kind))
				close_panel();
		});
		const String detail = vformat("%s, %d MIN\nYOU HAVE %d%s", boost.text, boost.secs / 60, owned, boosts->is_active(kind) ? "   RUNNING NOW" : "");
		_list_row(boost.name, detail, col_bark, { priced(price, buy), owned > 0 ? RowAction{ "USE", "f4511e"_c, fire } : greyed("USE") }, _boost_icon(kind));
	}
}

// --- Style

void Hud::_fill_style() {
	if (!world)
		return;
	if (style_tab == "PETS") {
		_body_text("ALL YOUR PETS HELP AT ONCE", col_bark, 23);
		const Array kinds = Wardrobe::pets().keys();
		for (int i = 0; i < kinds.size(); i++)
			pet_rows(this, kinds[i]);
		return;
	}
	_body_text(vformat("OUTFITS GIVE A SMALL BONUS WHILE YOU WEAR THEM\nYOUR STARS: %d (FROM GOALS)", world->achievements->total_stars()), col_bark, 23);
	const Array ids = Wardrobe::outfits().keys();
	for (int i = 0; i < ids.size(); i++)
		outfit_row(this, ids[i]);
}

// --- Decorations

void Hud::_fill_decor() {
	if (!world)
		return;
	const int charm = world->charm();
	_body_text(vformat("CHARM %d/%d:  +%d%% CUSTOMER PATIENCE,  +%d%% PRICES", charm, Decor::kMostCharm, charm, int(std::lround(charm * 0.4))), "00695c"_c, 24);
	_body_text("BUILT ON THE CUSTOMERS' LAWN NEAR YOU", col_bark, 23);
	const Array ids = Decor::catalog().keys();
	for (int i = 0; i < ids.size(); i++)
		decor_row(this, ids[i]);
}

} // namespace godot
