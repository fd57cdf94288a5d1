#include "game/economy/farm_album.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/economy/achievements.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/sound/sfx.h"
#include "game/stations/producer.h"
#include "game/stations/truck_depot.h"
#include "game/world/wardrobe.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr double kScanEvery_s = 3;

const Dictionary &rare_names() {
	static const Dictionary &names = lasting(dictionary_of({
			{ "r_gold", "GOLDEN EGG" }, { "r_lightning", "LIGHTNING GOLD" }, { "r_vip", "VIP TRUCK" }, { "r_stars", "3-STAR FACTORY" },
			{ "r_fox", "FOX CHASED" }, { "r_night", "NIGHT MARKET" }, { "r_royal", "ROYAL CHEST" } }));
	return names;
}

const Dictionary &event_stickers() {
	static const Dictionary &stickers = lasting(dictionary_of({ { "gold", "r_gold" }, { "lightning", "r_lightning" }, { "fox", "r_fox" }, { "night", "r_night" } }));
	return stickers;
}

Array all_animals() {
	Array stickers;
	for (const Producer::Kind &kind : Producer::kinds())
		if (kind.animal) // plants have no sticker of their own
			stickers.append("a_" + String(kind.good));
	const Array pets = Wardrobe::pets().keys();
	for (int i = 0; i < pets.size(); i++)
		stickers.append("p_" + String(pets[i]));
	return stickers;
}

// The press makes two juices that have stickers, but is listed as a maker of plain juice, which players never see.
bool is_on_a_page(const String &sticker) {
	return std::ranges::any_of(FarmAlbum::pages(), [&](const FarmAlbum::Page &page) { return page.stickers.has(sticker); });
}

} // namespace

const std::vector<FarmAlbum::Page> &FarmAlbum::pages() {
	static const std::vector<Page> &all = lasting(std::vector<Page>{
			{ "FARM GOODS", Good::of_sort(Good::FARM) },
			{ "FACTORY GOODS", Good::of_sort(Good::FACTORY) },
			{ "DISHES", Good::of_sort(Good::DISH) },
			{ "ANIMALS", all_animals() },
			{ "RARE FINDS", rare_names().keys() },
	});
	return all;
}

int FarmAlbum::total() {
	int stickers = 0;
	for (const Page &page : pages())
		stickers += int(page.stickers.size());
	return stickers;
}

String FarmAlbum::sticker_name(const String &id) {
	if (id == "a_honey")
		return "BEES";
	if (id.begins_with("a_"))
		return Good::title("a:" + id.substr(2));
	if (rare_names().has(id))
		return read_text(rare_names(), id);
	if (id.begins_with("p_"))
		return read_text(read_dictionary(Wardrobe::pets(), id.substr(2)), "name", id.to_upper());
	return Good::name_of(id);
}

void FarmAlbum::_process(double delta) {
	if (!plays_at_home(world) || (scan_in_s -= delta) > 0)
		return;
	scan_in_s = kScanEvery_s;
	scan();
	fresh = false;
}

void FarmAlbum::scan() {
	for (const Entry &entry : Entry::all()) {
		if (world->level_of(entry.id()) < 1)
			continue;
		for (const String &good : { entry.product(), entry.crop() })
			if (FarmData::prices().has(good))
				add_sticker(good);
	}
	for (const Producer *producer : world->producers)
		if (Producer::kind_row(producer->kind).animal)
			add_sticker("a_" + producer->kind);
	for (int i = 0; i < world->pets.size(); i++) // including those that rest at home
		add_sticker("p_" + String(world->pets[i]));
	for (const TruckDepot *dock : world->docks)
		if (dock->stars >= 3)
			add_sticker("r_stars");
	if (world->gifts->given >= FarmGifts::kTiers)
		add_sticker("r_royal");
}

void FarmAlbum::on_event(const String &type, const String &kind) {
	const String id = type == WORD("sell") ? kind : read_text(event_stickers(), type);
	if (!id.is_empty())
		add_sticker(id);
}

void FarmAlbum::add_sticker(const String &id) {
	if (found.has(id) || !world || world->visiting || !is_on_a_page(id))
		return;
	found[id] = true;
	if (!fresh)
		world->hud->toast(vformat("NEW ALBUM STICKER: %s", sticker_name(id)), Hud::GOOD);
	for (int page = 0; page < int(pages().size()); page++) {
		const Array &stickers = pages()[page].stickers;
		if (!stickers.has(id) || is_page_done(page) || page_found(page) < stickers.size())
			continue;
		pages_done[String::num_int64(page)] = true;
		if (!fresh)
			page_done(page);
	}
	world->hud->refresh_goals();
}

void FarmAlbum::page_done(int page) {
	const String &title = pages()[page].title;
	const int64_t reward = pay_by_farm_size(world, 200, 40, 15);
	world->achievements->add_banked(1);
	world->gifts->grant("album", 0, true);
	world->hud->toast(vformat("ALBUM PAGE DONE: %s +$%d + 1 STAR", title, reward), Hud::GOOD);
	Sfx::instance->play("jingle_big");
	UtilityFunctions::print("KESTOVA album page ", title, " +", reward);
	world->save_soon();
}

int FarmAlbum::found_count() const {
	int count = 0;
	for (int page = 0; page < int(pages().size()); page++)
		count += page_found(page);
	return count;
}

int FarmAlbum::page_found(int page) const {
	const Array &stickers = pages()[page].stickers;
	int count = 0;
	for (int i = 0; i < stickers.size(); i++)
		count += found.has(stickers[i]);
	return count;
}

void FarmAlbum::load_from(const Dictionary &saved) {
	found = read_dictionary(saved, "f").duplicate();
	pages_done = read_dictionary(saved, "p").duplicate();
	fresh = !saved.has("f");
}

Dictionary FarmAlbum::to_save() const {
	return dictionary_of({ { "f", found }, { "p", pages_done } });
}

} // namespace godot
