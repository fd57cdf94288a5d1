// The first request of a key decides its picture for the whole run: each key is made in one place only, here.

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/region_goals.h"
#include "game/hud/hud.h"
#include "game/hud/ui.h"
#include "game/models/icon_models.h"
#include "game/models/icons.h"
#include "game/models/models.h"
#include "game/models/pet_models.h"
#include "game/net/net.h"
#include "game/people/hauler.h"
#include "game/people/pet.h"
#include "game/stations/item.h"
#include "game/stations/producer.h"
#include "game/world/decor.h"
#include "game/world/wardrobe.h"
#include "support/records.h"

namespace godot {

namespace {

// The usual pictures, or the large ones of a reward
struct Format {
	const char *prefix;
	Vector2i size;
};
const Format kBig = { "big_", Vector2i(512, 512) };

Format usual() { // not a constant: it could be copied before the header's is initialised
	return { "", Icons::default_size };
}

Ref<Texture2D> take_picture(const Format &format, const String &key, const Callable &build, const Vector3 &view = Icons::default_view) {
	return Icons::get(format.prefix + key, build, format.size, view);
}

Ref<Texture2D> good(const Format &format, const String &product) {
	return take_picture(format, "item_" + product, Models::builder([product] { return Models::item(product); }));
}

// The animal that gives a good, or the good itself if plants bear it
Ref<Texture2D> animal(const Format &format, const String &product) {
	if (Producer::per_level(product) == 0)
		return good(format, product);
	return take_picture(format, "animal_" + product, Producer::animal_builder(product), Hud::icon_framing);
}

Ref<Texture2D> helper(const Format &format, const String &target) {
	return take_picture(format, "helper_" + Hauler::role_of(target), Models::builder([target] { return Models::person(Hauler::look_for(target)); }));
}

Node3D *any_helper() {
	return Models::person(dictionary_of({ { "shirt", "4fc3f7"_c }, { "pants", "455a64"_c }, { "style", "cap" }, { "cap", "1e88e5"_c }, { "shoes", "37474f"_c }, { "hd", true } }));
}

// A boost shows a model of its own, or else a good.
struct BoostPicture {
	const char *kind;
	Node3D *(*model)();
	const char *good = nullptr;
};
constexpr BoostPicture kBoostPictures[] = {
	{ "turbo", IconModels::turbo_shoes },
	{ "cash", IconModels::cash_bag },
	{ "animals", IconModels::happy_hen },
	{ "crowd", [] { return Models::person(Hauler::look_for("stall")); } },
	{ "magnet", IconModels::bank },
	{ "tips", [] { return Models::truck("ffb300"_c); } },
	{ "calm", nullptr, "coffee" },
	{ "crops", nullptr, "wheat" },
	{ "machines", nullptr, "flour" },
};

Ref<Texture2D> goods_reward(const String &product) {
	if (product.is_empty())
		return {};
	if (Net::is_animal(product))
		return animal(kBig, Good::product_of(product));
	return Item::is_live(product) ? animal(kBig, product) : good(kBig, product);
}

Ref<Texture2D> entry_reward(const Entry &entry) {
	const String kind = entry.kind(), product = entry.product(), target = entry.dst();
	if (kind == "hauler" || kind == "crew")
		return target.is_empty() ? Hud::helper_icon(String()) : helper(kBig, target);
	if (kind == "land")
		return Hud::region_icon(entry.target());
	return kind == "producer" && !product.is_empty() ? animal(kBig, product) : goods_reward(product);
}

} // namespace

PanelContainer *Hud::_icon_frame(const Ref<Texture2D> &icon, int size) {
	PanelContainer *frame = UI::card(UI::padded(UI::style_box("fff6e0"_c, 20, "e3c99d"_c, 3), 4, 4, 4, 4));
	frame->set_custom_minimum_size(Vector2(size, size));
	frame->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	frame->add_child(UI::picture(icon));
	return frame;
}

Ref<Texture2D> Hud::model_icon(const String &key, const Callable &build) {
	return take_picture(usual(), key, build);
}

Ref<Texture2D> Hud::item_icon(const String &product) {
	return good(usual(), product);
}

Ref<Texture2D> Hud::animal_icon(const String &trade_key) {
	return Net::is_animal(trade_key) ? animal(usual(), Good::product_of(trade_key)) : item_icon(trade_key);
}

Ref<Texture2D> Hud::pet_icon(const String &kind) {
	const auto pet = [kind] { return kind == "dog" ? PetModels::dog() : kind == "horse" ? PetModels::horse() : Pet::model(kind); };
	return take_picture(usual(), "pet_" + kind, Models::builder(pet), icon_framing);
}

Ref<Texture2D> Hud::outfit_icon(const String &id) {
	return model_icon("outfit_" + id, Models::builder([id] { return Models::person(Wardrobe::look(id)); }));
}

Ref<Texture2D> Hud::decor_icon(const String &id) {
	const auto decoration = [id] { return Decor::build(id, Models::material("fff3c4"_c, 0.5f, true)); };
	return take_picture(usual(), "decor_" + id, Models::builder(decoration), Vector3(0.75f, 0.62f, 1));
}

Ref<Texture2D> Hud::helper_icon(const String &target) {
	return target.is_empty() ? model_icon("helper", Models::fn_node(any_helper)) : helper(usual(), target);
}

Ref<Texture2D> Hud::kind_icon(const String &kind) {
	const Array row = read_array(FarmData::kinds(), kind);
	if (row.size() < 3)
		return {};
	return String(row[FarmData::ENTRY_KIND]) == "producer" ? animal(usual(), row[FarmData::PRODUCT]) : item_icon(row[FarmData::PRODUCT]);
}

Ref<Texture2D> Hud::region_icon(const String &region) {
	for (const Entry &entry : Entry::all()) {
		if (entry.region() == region && entry.kind() == "producer" && !entry.extra())
			return animal(usual(), entry.product());
	}
	const String product = RegionGoals::product_of(region);
	return product.is_empty() ? trophy_icon() : item_icon(product);
}

Ref<Texture2D> Hud::gift_icon(const Dictionary &box) {
	const int tier = FarmGifts::tier_of(box);
	const String theme = read_text(box, "theme", "gold_egg");
	return take_picture({ "gift_", Vector2i(220, 220) }, vformat("%d_%s", tier, theme), Models::builder([=] { return IconModels::gift(tier, theme); }));
}

Ref<Texture2D> Hud::plain_gift_icon(int tier) {
	return gift_icon(dictionary_of({ { "n", tier } }));
}

Ref<Texture2D> Hud::big_gift_icon(int tier) {
	return Icons::get(vformat("gift_big_%d_gold_egg", tier), Models::builder([tier] { return IconModels::gift(tier, "gold_egg"); }), kBig.size, Icons::default_view);
}

Ref<Texture2D> Hud::golden_egg_icon() {
	return take_picture({ "", Vector2i(96, 96) }, "golden_egg", Models::fn_node(Models::golden_egg));
}

Ref<Texture2D> Hud::trophy_icon() {
	return model_icon("trophy", Models::fn_node(IconModels::trophy));
}

Ref<Texture2D> Hud::_boost_icon(const String &kind) {
	if (kind == "staff")
		return helper_icon("truck");
	for (const BoostPicture &entry : kBoostPictures)
		if (kind == entry.kind)
			return entry.good ? item_icon(entry.good) : model_icon("boost_" + kind, Models::fn_node(entry.model));
	return model_icon("boost_bag", Models::fn_node(IconModels::backpack_icon));
}

Ref<Texture2D> Hud::tool_icon(const String &tool) {
	return tool == "stack" ? model_icon("tool_stack", Models::fn_node(IconModels::goods_stack)) : _boost_icon("turbo");
}

Ref<Texture2D> Hud::cart_icon(int level) {
	return take_picture(usual(), vformat("cart_%d", level), Models::builder([level] { return PetModels::cart(level); }), Vector3(-1, 0.7f, -0.6f));
}

Ref<Texture2D> Hud::bank_picture() {
	return take_picture({ "", Vector2i(420, 260) }, "bank", Models::fn_node(IconModels::bank), Vector3(-0.55f, 0.38f, -1));
}

Ref<Texture2D> Hud::reward_icon(const String &type, const String &kind) {
	if (type == "gold")
		return take_picture(kBig, "egg", Models::fn_node(Models::golden_egg));
	if (type == "money")
		return take_picture(kBig, "cash", Models::fn_node(IconModels::cash_bag));
	if (type == "helper" || type == "build")
		return entry_reward(FarmData::entry_by_id(kind));
	return type == "goods" ? goods_reward(kind) : Ref<Texture2D>();
}

} // namespace godot
