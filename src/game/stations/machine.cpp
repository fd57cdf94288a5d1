#include "game/stations/machine.h"

#include "game/data/goods.h"
#include "game/models/buildings.h"
#include "game/models/fittings.h"
#include "game/models/particles.h"
#include "game/models/signs.h"
#include "game/people/butcher.h"
#include "game/people/grill_cook.h"
#include "game/people/poultry_butcher.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "game/stations/pile.h"
#include "game/world/farm_now.h"
#include "support/motion.h"
#include "support/random.h"

#include <godot_cpp/classes/property_tweener.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kInputX = -2.05f, kOutputX = 2.05f; // of the piles, and of the zones in front of them
constexpr float kPileY = 0.72f, kZoneZ = 2.3f;
const Vector3 kInside(0, 1.4f, 0); // where goods go in and come out
constexpr float kSeen = 8; // metres outside the view
const Vector2 kZoneSize(2.0f, 1.6f);

const Pile::Layout kGoodsPile = { 2, 2, { 0.42f, 0.55f }, 8 };

template <class Crew>
MachineCrew *hire() {
	return memnew(Crew);
}

// clang-format off
constexpr Machine::Kind kPlain = { "", false, "oven_hum_loop" };
constexpr Machine::Kind kKinds[] = {
	// product           drinks sound                crew
	{ "flour",           false, "mill_loop" },
	{ "oil",             false, "press_loop" },
	{ "bread",           true,  "oven_hum_loop" },
	{ "mayo",            true,  "oven_hum_loop" },
	{ "cookies",         true,  "oven_hum_loop" },
	{ "donut",           true,  "oven_hum_loop" },
	{ "cake",            true,  "oven_hum_loop" },
	{ "icecream",        true,  "oven_hum_loop" },
	{ "cheese",          true,  "oven_hum_loop" },
	{ "meat",            true,  "",                  hire<Butcher> },
	{ "drumstick",       true,  "",                  hire<PoultryButcher> },
	{ "grilled_fish",    true,  "grill_sizzle_loop", hire<GrillCook> },
	{ "grilled_chicken", true,  "grill_sizzle_loop", hire<GrillCook> },
	{ "steak",           true,  "grill_sizzle_loop", hire<GrillCook> },
	{ "burger",          true,  "grill_sizzle_loop", hire<GrillCook> },
	{ "juice",           true,  "press_loop" },
	{ "blanket",         false, "loom_loop" },
	{ "breakfast",       true,  "oven_hum_loop" },
};
// clang-format on

// Animals wait side by side.
const Pile::Layout &input_layout(const Dictionary &recipe) {
	const Array kinds = recipe.keys();
	for (int i = 0; i < kinds.size(); i++)
		if (const Item::Live *animal = Item::live(kinds[i]))
			return animal->pen;
	return kGoodsPile;
}

// Up to two names on one line, more on lines of their own.
String need_text(const Array &kinds, bool either) {
	String text = kinds.size() > 2 ? "NEED\n" : "NEED ";
	for (int i = 0; i < kinds.size(); i++) {
		if (i > 0)
			text += i == 2 ? "\n+ " : (either && kinds.size() == 2 ? " OR " : " + ");
		text += Good::name_of(kinds[i]);
	}
	return text;
}

} // namespace

void Machine::_bind_methods() {
	ClassDB::bind_static_method("Machine", D_METHOD("speed_steps", "l"), &Machine::speed_steps);
	ClassDB::bind_static_method("Machine", D_METHOD("cap_steps", "l"), &Machine::cap_steps);
	ClassDB::bind_static_method("Machine", D_METHOD("next_perk", "l"), &Machine::next_perk);
	ClassDB::bind_method(D_METHOD("input_cap"), &Machine::input_cap);
	ClassDB::bind_method(D_METHOD("set_level", "l"), &Machine::set_level);
	ClassDB::bind_method(D_METHOD("missing"), &Machine::missing);
	ClassDB::bind_method(D_METHOD("has_input"), &Machine::has_input);
	ClassDB::bind_method(D_METHOD("deliver_meat", "from"), &Machine::deliver_meat);
	ClassDB::bind_method(D_METHOD("show_need"), &Machine::show_need);
	ClassDB::bind_method(D_METHOD("make"), &Machine::make);
}

const Machine::Kind &Machine::kind_of(const String &product) {
	for (const Kind &kind : kKinds)
		if (product == kind.product)
			return kind;
	return kPlain;
}

// --- Building

void Machine::_ready() {
	_build_house();
	_build_piles();
	_build_zones();
	_hire_crew();

	need_label = Models::label("", 36, "ff5252"_c, { 0, 3.6f, 0 }, this, true, 12);
	const Vector3 level_at = product == "meat" ? Vector3(0, 3, 0.3f) : Vector3(0, 2.9f, 1.2f); // the butcher's name is further up the roof than others
	level_label = add_level_sign(40, 10, level_at, this);

	set_level(level);
	slow_join();
}

void Machine::_build_house() {
	model = Models::bake_children(Models::building(roof, title, product), "machine_" + product, true, false);
	add_child(model);
	if (Node3D *sails = Buildings::anim(product)) {
		model->add_child(sails);
		sails->create_tween()->set_loops()->tween_property(sails, "rotation:z", -Math_TAU, 6.0)->as_relative();
	}
	smoke = Particles{
		.amount = 14, .lifetime_s = 1.6f, .spread = 12, .speed = { 0.8f, 1.2f }, .scale = { 1.0f, 2.2f }, .gravity = { 0.3f, 0.4f, 0 },
		.mesh = Particles::ball(0.15f, 6), .material = Models::material(Color(0.95f, 0.95f, 0.95f, 0.75f), 1, true)
	}.emitter({ 0.95f, 2.9f, -0.4f }, this);
}

void Machine::_build_piles() {
	input = Pile::make(input_layout(recipe), 0.32f, { kInputX, kPileY, 0 }, this);
	output = Pile::make(kGoodsPile, Item::height_of(product), { kOutputX, kPileY, 0 }, this);
}

// The house with what its roof hides behind it, its front, and what a windmill hides
std::vector<Rect2> Machine::solids_for(const String &product, const Vector3 &at) {
	std::vector<Rect2> solids = { Rect2(at.x - 2.6f, at.z - 1.75f, 5.2f, 2.95f), Rect2(at.x - 1.15f, at.z + 1.2f, 2.3f, 0.72f) };
	if (product == "flour")
		solids.emplace_back(at.x - 1, at.z - 3.1f, 0.8f, 1.9f);
	return solids;
}

void Machine::_build_zones() {
	const Vector3 at = get_global_position();
	in_zone = Zone::over(input, "give", id, at + Vector3(kInputX, 0, kZoneZ), kZoneSize);
	in_zone->station = alias;

	const Array products = flavors.is_empty() ? Array::make(product) : flavors.keys();
	for (int i = 0; i < products.size(); i++) {
		const Ref<Zone> zone = Zone::over(output, "take", id + "_out", at + Vector3(kOutputX, 0, kZoneZ), kZoneSize);
		zone->makes = products[i];
		if (i == 0)
			out_zone = zone;
		else
			flavor_zones.push_back(zone);
	}
}

void Machine::_hire_crew() {
	const Kind &kind = kind_of(product);
	if (!kind.crew)
		return;
	MachineCrew *hired = kind.crew();
	hired->machine = this;
	add_child(hired);
	crew = hired;
}

// --- Levels

int Machine::_cap_per_kind() const {
	return std::max(10 + cap_steps(level), 2 * input_cap() / std::max(2, int(recipe.size())));
}

void Machine::set_level(int p_level) {
	level = p_level;
	if (!level_label)
		return; // `_ready` applies it
	level_label->set_text("LV" + String::num_int64(level));

	_apply_room();
	const int cols = input_cap() <= 20 ? 2 : 3;
	if (input->flat || input->cols == cols)
		return;
	input->cols = cols;
	input->spacing.x = cols == 2 ? 0.42f : 0.36f;
	input->_reflow();
}

void Machine::make_room(const Array &kinds, int more) {
	for (int i = 0; i < kinds.size(); i++)
		_more_room[kinds[i]] = more;
	_apply_room();
}

void Machine::_apply_room() {
	const Array kinds = recipe.keys();
	for (int i = 0; i < kinds.size(); i++)
		in_zone->accepts[kinds[i]] = _cap_per_kind() + int(_more_room.get(kinds[i], 0));
}

// --- What it lacks

Array Machine::missing() const {
	Array short_of;
	if (!flavor(false).is_empty())
		return short_of;
	const Array kinds = recipe.keys();
	for (int i = 0; i < kinds.size(); i++)
		if (input->count_kind(kinds[i]) < int(recipe[kinds[i]]))
			short_of.append(kinds[i]);
	return short_of;
}

// An idle butcher calls this every frame, so it looks at the goods: a list of the recipe's kinds would have to be made.
bool Machine::has_input() const {
	for (int i = 0; i < input->count(); i++)
		if (recipe.has(good_at(input->items, i)->kind))
			return true;
	return false;
}

void Machine::show_need() {
	const Array short_of = can_process() ? missing() : Array(); // a machine that stands still asks for nothing
	need_label->set_visible(!short_of.is_empty());
	if (short_of.is_empty())
		return;
	write_sign(need_label, need_text(short_of, !flavors.is_empty()));
}

// --- Making

void Machine::make() {
	const String made = flavors.is_empty() ? product : flavor();
	_use_up(flavors.is_empty() ? recipe : Dictionary(flavors.get(made, Dictionary())));

	const Vector3 at = get_global_position();
	if (crew)
		meat_pending += yield;
	else
		for (int i = 0; i < yield; i++)
			output->add(Item::spawn(made, at + kInside + Vector3(0, 0.2f * i, 0)), 0.35f + 0.08f * i);

	if (Quorvel::in_view(at, kSeen))
		rescale(model, { 1.06f, 0.94f, 1.06f }, { 1, 1, 1 }, 0.25, Tween::TRANS_BACK);
}

void Machine::_use_up(const Dictionary &goods) {
	const Vector3 inside = get_global_position() + kInside;
	const Array kinds = goods.keys();
	for (int i = 0; i < kinds.size(); i++) {
		const String kind = kinds[i];
		const int count = goods[kind];
		for (int n = 0; n < count; n++)
			if (Item *good = Object::cast_to<Item>(input->take(kind)))
				good->vanish_at(inside, 0.25f);
		FarmNow::count_flow("used:" + kind, count);
	}
}

void Machine::deliver_meat(const Vector3 &from) {
	const int count = meat_pending;
	meat_pending = 0;
	pend_wait = 0;
	const auto aside = [] { return random_between(-0.12f, 0.12f); };
	for (int i = 0; i < count; i++) {
		const int in_heap = std::min(i, 12); // hundreds may have been waiting
		output->add(Item::spawn(product, from + Vector3{ aside(), 0.06f * in_heap, aside() }), 0.3f + 0.03f * in_heap);
	}
	if (count > 0)
		Sfx::instance->play_at("worker_pick", get_global_position(), get_instance_id());
}

} // namespace godot
