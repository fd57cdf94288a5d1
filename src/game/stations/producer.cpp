#include "game/stations/producer.h"

#include "cores/quorvel.h"
#include "game/data/farm_data.h"
#include "game/management/farm_services.h"
#include "game/models/addon_models.h"
#include "game/models/fittings.h"
#include "game/models/parts.h"
#include "game/people/farm_hand.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "game/stations/pile.h"
#include "game/stations/yard.h"
#include "game/world/world.h"
#include "support/motion.h"
#include "support/random.h"
#include "support/records.h"

#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/torus_mesh.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kTroughX = -1.95f;
constexpr int kTroughHolds = 40;
constexpr int kLowFeed = 7, kFeedBought = 12; // with this little left, this much is bought
constexpr float kPadX = -2.3f, kPadZ = 2.8f, kPadWidth = 2.2f, kPadDepth = 2.4f; // where feed is handed over

const Pile::Layout kGoodsTray = { 4, 3, { 0.6f, 0.5f }, 12 };
const Pile::Layout kTrough = { 2, 4, { 0.42f, 0.38f }, 8 };

Node3D *feed_pad(const String &feed) {
	Node3D *pad = memnew(Node3D);
	Models::box({ 2.36f, 0.04f, 2.56f }, "fafafa"_c, { kPadX, 0.02f, kPadZ }, pad, false);
	Models::box({ kPadWidth, 0.05f, kPadDepth }, feed == "corn" ? "ffe082"_c : "c5e1a5"_c, { kPadX, 0.03f, kPadZ }, pad, false);
	return pad;
}

} // namespace

void Producer::_bind_methods() {
	ClassDB::bind_method(D_METHOD("animal_count"), &Producer::animal_count);
	ClassDB::bind_method(D_METHOD("visible_animals"), &Producer::visible_animals);
	ClassDB::bind_method(D_METHOD("interval"), &Producer::interval);
	ClassDB::bind_method(D_METHOD("solids"), &Producer::solids);
	ClassDB::bind_method(D_METHOD("feed_kind"), &Producer::feed_kind);
	ClassDB::bind_method(D_METHOD("_eat"), &Producer::_eat);
	ClassDB::bind_method(D_METHOD("_bought_feed"), &Producer::_bought_feed);
	ClassDB::bind_method(D_METHOD("_feed_late"), &Producer::_feed_late);
	ClassDB::bind_method(D_METHOD("_buy_feed"), &Producer::_buy_feed);
	ClassDB::bind_method(D_METHOD("services_ready"), &Producer::services_ready);
	ClassDB::bind_method(D_METHOD("sicken_hunger"), &Producer::sicken_hunger);
	ClassDB::bind_method(D_METHOD("overwork"), &Producer::overwork);
	ClassDB::bind_method(D_METHOD("lose_level"), &Producer::lose_level);
	ClassDB::bind_method(D_METHOD("set_level", "l"), &Producer::set_level);
	ClassDB::bind_method(D_METHOD("animate", "dt"), &Producer::animate);
	ClassDB::bind_method(D_METHOD("regrow_tick", "dt"), &Producer::regrow_tick);
	ClassDB::bind_method(D_METHOD("made"), &Producer::made);
	ClassDB::bind_method(D_METHOD("deliver_catch", "from"), &Producer::deliver_catch);
	ClassDB::bind_method(D_METHOD("splash", "at", "big"), &Producer::splash, DEFVAL(1.0));
	ClassDB::bind_method(D_METHOD("hold_animal", "near", "sec"), &Producer::hold_animal);
	ClassDB::bind_method(D_METHOD("shear", "d"), &Producer::shear);
}

Producer::Producer() = default;
Producer::~Producer() = default;

// --- Building

void Producer::_ready() {
	const Kind &row = kind_row(kind);
	add_child(Models::baked_mesh("house_" + kind, house_builder(kind), true, false));
	_add_tray();
	_add_labels();
	if (kind == "fish")
		add_child(pond_water());
	_yard = Yard::of(*this);
	if (row.feed_yield > 0)
		_add_trough();
	if (row.has_hand)
		_add_hand();
	set_level(level);
	regrows = kind == "wool";
	core_join(tray, full, row.hand_collects, random_between(90, 150));
}

void Producer::_add_tray() {
	Models::box({ 2.3f, 0.12f, 1.5f }, "8d6e63"_c, { 0, 0.06f, kTrayZ }, this, true);

	const Item::Live *live = Item::live(kind);
	tray = Pile::make(live ? live->tray : kGoodsTray, Item::height_of(kind), { 0, 0.13f, kTrayZ }, this);
	zone = Zone::over(tray, "take", id, get_global_position() + Vector3(0, 0, kTrayZ), { 2.8f, 2 });
	zone->makes = kind;
}

void Producer::_add_labels() {
	level_label = add_level_sign(46, 12, { 0, is_big(kind) ? 3.5f : 2.9f, -2 }, this);

	Label3D *warning = Models::label("!", 40, Color(1, 1, 1), { 0, 1.8f, kTrayZ }, this, true, 34);
	warning->set_outline_modulate("e53935"_c);
	warning->hide();
	full = warning;
}

MeshInstance3D *Producer::pond_water() {
	Ref<CylinderMesh> disc;
	disc.instantiate();
	disc->set_top_radius(2.1f);
	disc->set_bottom_radius(2.1f);
	disc->set_height(0.02f);
	disc->set_radial_segments(40);
	disc->set_rings(1);

	MeshInstance3D *water = memnew(MeshInstance3D);
	water->set_mesh(disc);
	water->set_material_override(Models::shader_material("res://shaders/water.gdshader"));
	water->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	water->set_position(Models::pond_center() + Vector3(0, kWaterLevel, 0));
	water->set_scale({ 1.05f * house_scale("fish"), 1, 0.78f }); // narrowed with its banks
	return water;
}

void Producer::_add_trough() {
	const String feed = feed_kind();
	add_child(Models::baked_mesh("feedpad_" + feed, Models::builder([feed] { return feed_pad(feed); }), false, false));
	Models::label("FEED", 40, "6d4c41"_c, { kPadX, 0.08f, 3.7f }, this, false, 12);

	MeshInstance3D *manger = Models::baked_mesh("trough_" + feed, Models::builder([feed] { return AddonModels::feed_trough(feed); }), true, false);
	parts::placed(manger, { kTroughX, 0, kTrayZ }, this, 1, parts::kRightAngle);

	trough = Pile::make(kTrough, Models::item_heights().get(feed, 0.36f), { kTroughX, feed == "corn" ? 0.1f : 0.23f, kTrayZ }, this);
	trough->max_items = kTroughHolds;
	feed_zone = Zone::over(trough, "give", id + "_feed", get_global_position() + Vector3(kPadX, 0, kPadZ), { kPadWidth, kPadDepth });
	feed_zone->accepts[feed] = kTroughHolds;
	feed_zone->buys = _bought_feed();

	hungry_label = Models::label("HUNGRY!", 46, "ffab40"_c, { kTroughX, 2.2f, kTrayZ }, this, true, 14);
	hungry_label->hide();
}

void Producer::_add_hand() {
	hand = memnew(FarmHand);
	hand->producer = this;
	hand->product = kind;
	hand->set_position({ 1.4f, 0, 1.6f }); // before he enters the tree: the fisher goes elsewhere then
	add_child(hand);
}

// --- Levels

void Producer::set_level(int p_level) {
	level = std::max(p_level, 0);
	if (!tray)
		return; // `_ready` will see to the rest
	level_label->set_text(vformat("%s LV%d", kind_row(kind).title, level));
	const size_t shown = visible_animals();
	while (animals.size() < shown)
		_add_animal();
	while (animals.size() > shown)
		_remove_animal();
	tray->max_items = std::max(level, 5) + 19;
}

void Producer::lose_level() {
	if (level >= 2)
		set_level(level - 1);
}

void Producer::_add_animal() {
	Node3D *animal = _yard->add_animal();
	add_child(animal);
	animals.push_back(animal);
	rescale(animal, animal->get_scale() * 0.1f, animal->get_scale(), 0.4, Tween::TRANS_BACK);
}

void Producer::_remove_animal() {
	_yard->forget_last();
	animals.back()->queue_free();
	animals.pop_back();
}

// --- Feed and health

bool Producer::_eat() {
	if (!trough)
		return true;
	if (_fed >= 1) {
		_fed--;
		return true;
	}
	if (trough->count() == 0)
		return false; // called in every step while they starve
	ItemCore *feed = trough->take(feed_kind());
	if (!feed)
		return false;
	feed->queue_free();
	_fed = kind_row(kind).feed_yield - 1;
	return true;
}

// In the first two regions feed is grown and carried.
bool Producer::_bought_feed() {
	if (!_buys_its_feed) {
		const String region = read_text(world ? read_dictionary(world->entries_by_id, id) : Dictionary(), "region", "eggs");
		_buys_its_feed = region != "eggs" && region != "dairy";
	}
	return *_buys_its_feed;
}

bool Producer::_feed_late() const {
	return world && world->level_of(feed_kind() + "_feeder") >= 1;
}

void Producer::_buy_feed() {
	if (!world || !trough || trough->count() > kLowFeed)
		return;
	const String feed = feed_kind();
	if (!world->spend_quiet(kFeedBought * read_int64(FarmData::prices(), feed, 2)))
		return;
	World::count_flow("bought:" + feed, kFeedBought);
	for (int i = 0; i < kFeedBought; i++)
		trough->add(Item::spawn(feed, trough->slot_global(trough->count()) + Vector3(0, 1.5f, 0)), 0.25f);
	_sound(WORD("grain_pour"), trough->get_global_position());
}

bool Producer::services_ready() const {
	return world && world->services;
}

bool Producer::sicken_hunger() {
	return services_ready() && world->services->animal_sick(this, "hunger");
}

float Producer::overwork() {
	if (chance(std::min(0.12, 0.006 * level)) && services_ready())
		world->services->animal_sick(this, "work");
	return random_between(300, 480);
}

// --- Goods

void Producer::made() {
	if (carried)
		catch_pending++;
	else
		_lay();
}

void Producer::_lay() {
	ERR_FAIL_COND(animals.empty());
	Node3D *animal = one_of(animals);
	const Vector3 at = animal->get_global_position();
	tray->add(Item::spawn(kind, at + Vector3(0, 0.5f, 0)), 0.45f);
	_sound(kind_row(kind).sounds.laid, at);
	if (!Quorvel::in_view(at, 9))
		return;

	// Back to the ground, not to where it was: at high levels one hop begins in the middle of another.
	const Ref<Tween> hop = animal->create_tween();
	hop->tween_property(animal, "position:y", 0.25, 0.1);
	hop->tween_property(animal, "position:y", 0.0, 0.12);
}

void Producer::deliver_catch(const Vector3 &from) {
	const int n = catch_pending;
	catch_pending = 0;
	_catch_wait = 0;
	for (int i = 0; i < n; i++) {
		const int layer = std::min(i, 9); // a whole tray may have been waiting
		const Vector3 in_heap = { random_between(-0.15f, 0.15f), 0.1f * layer, random_between(-0.15f, 0.15f) };
		tray->add(Item::spawn(kind, from + in_heap), 0.35f + 0.05f * layer);
	}
	if (n > 0)
		_sound(WORD("worker_pick"), get_global_position());
}

// --- Animals

void Producer::animate(float dt) {
	if (_yard)
		_yard->animate(dt);
}

void Producer::regrow_tick(float dt) {
	if (_yard)
		_yard->regrow(dt);
}

Dictionary Producer::hold_animal(const Vector3 &near, float sec) {
	Node3D *animal = _yard ? _yard->hold(near, sec) : nullptr;
	return animal ? dictionary_of({ { "n", animal } }) : Dictionary();
}

void Producer::shear(const Dictionary &d) {
	if (_yard)
		_yard->shear(live_in<Node3D>(d.get("n", Variant())));
}

void Producer::splash(const Vector3 &at, float big) {
	_sound(WORD("fish_splash"), to_global({ at.x, kWaterLevel, at.z }));
	if (!Quorvel::in_view(get_global_position(), 9))
		return; // the fisher goes on when nobody looks

	if (_ripple.is_null()) {
		Ref<TorusMesh> torus;
		torus.instantiate();
		torus->set_inner_radius(0.08f);
		torus->set_outer_radius(0.12f);
		torus->set_rings(16);
		torus->set_ring_segments(4);
		_ripple = torus;
	}
	Ref<StandardMaterial3D> foam; // its own, as it fades
	foam.instantiate();
	foam->set_shading_mode(BaseMaterial3D::SHADING_MODE_UNSHADED);
	foam->set_transparency(BaseMaterial3D::TRANSPARENCY_ALPHA);
	foam->set_albedo(Color(1, 1, 1, 0.75f));

	MeshInstance3D *ring = memnew(MeshInstance3D);
	ring->set_mesh(_ripple);
	ring->set_material_override(foam);
	ring->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	ring->set_position({ at.x, 0.215f, at.z });
	add_child(ring);

	const Ref<Tween> spread = rescale(ring, { 1, 0.15f, 1 }, { 4 * big, 0.15f, 4 * big }, 0.9);
	spread->parallel()->tween_property(foam.ptr(), "albedo_color:a", 0.0, 0.9);
	free_after(spread, ring);
}

void Producer::_sound(const String &name, const Vector3 &at) const {
	Sfx::instance->play_at(name, at, get_instance_id());
}

} // namespace godot
