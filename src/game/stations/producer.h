#pragma once

#include "cores/farm_animals.h"
#include "game/world/zone.h"

#include <godot_cpp/core/class_db.hpp>

#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace godot {

class FarmHand;
class Label3D;
class World;
class Yard;

// An animal house, pond, apiary, orchard or coffee farm: makes its good on a tray in front, from feed if it needs any.
// Set id, kind, level, world and the position before it enters the tree.
class Producer : public ProducerCore {
	GDCLASS(Producer, ProducerCore)

public:
	// --- What the kinds differ in (producer_kinds.cpp) ---
	struct Kind {
		const char *good, *title;
		bool big; // the size of house, yard and animals
		int per_level; // animals; 0 where plants bear the good
		float base_interval; // seconds that one animal or plant takes for one good
		const char *feed; // "" for none
		int feed_yield; // goods per piece of feed
		bool has_hand, hand_collects; // a farm hand works here; the goods reach the tray only through him
		float house_scale; // of the width
		float season_factors[4]; // factors on its speed, spring to winter
		Node3D *(*house)();
		Node3D *(*animal)(); // null for plants
		struct Sounds {
			const char *call = nullptr; // its animals' call, heard now and then
			const char *laid = "worker_pick"; // when a good lands on the tray
		} sounds = {};
		struct Sickness {
			int medicine_price = 0; // 0: they never fall ill
			const char *against_hunger = "", *against_work = "", *by_work = ""; // two medicines and an illness
		} sickness = {};
	};
	static std::span<const Kind> kinds();
	static const Kind &kind_row(const String &kind); // an unknown kind gets the coop's
	static int per_level(const String &kind) { return kind_row(kind).per_level; }
	static bool is_big(const String &kind) { return kind_row(kind).big; }
	static bool is_livestock(const String &kind) { return *kind_row(kind).feed; } // fed animals, not fish or bees: they drink, freeze and draw wolves
	bool is_livestock() const { return is_livestock(kind); }
	static bool is_feed(const String &good); // of any animal
	static float house_scale(const String &kind) { return kind_row(kind).house_scale; }
	static Array solids_for(const String &kind, const Vector3 &at); // Rect2 of the ground that nobody walks through
	static Callable house_builder(const String &kind);
	static Callable animal_builder(const String &kind);
	static MeshInstance3D *pond_water(); // lies in the fish's house, and moves
	static constexpr float fish_spot_x = 0.924f; // the pond's jetty
	static constexpr float kTrayZ = 2.6f, kWaterLevel = 0.2f;

	int animal_count() const;
	int visible_animals() const;
	float interval() const; // seconds per good
	String feed_kind() const; // "" for none
	Array solids() const;

	// --- The station ---
	Producer();
	~Producer();
	void _ready() override;
	void set_level(int p_level);
	void lose_level();

	// Called by the core
	bool _eat();
	bool _bought_feed();
	bool _feed_late() const;
	void _buy_feed();
	bool services_ready() const;
	bool sicken_hunger();
	float overwork();
	void made();
	void animate(float dt) override;
	void regrow_tick(float dt) override;

	// For the farm hand
	void deliver_catch(const Vector3 &from); // a point in the world; the others are in the station's frame
	void splash(const Vector3 &at, float big = 1);
	Dictionary hold_animal(const Vector3 &near, float sec); // { n: the animal's node }; empty when none is free
	void shear(const Dictionary &d);

	String id; // of its catalogue entry
	String kind = "egg"; // the good that it makes
	int level = 1;
	World *world = nullptr;
	Ref<Zone> zone; // over the tray
	Ref<Zone> feed_zone; // round the trough; null without one
	std::vector<Node3D *> animals; // those that are shown
	FarmHand *hand = nullptr; // null where the animals themselves are the good
	Label3D *level_label = nullptr;

protected:
	static void _bind_methods();

private:
	void _add_tray();
	void _add_labels();
	void _add_trough();
	void _add_hand();
	void _add_animal();
	void _remove_animal();
	void _lay();
	void _sound(const String &name, const Vector3 &at) const;

	std::unique_ptr<Yard> _yard; // what the animals do
	std::optional<bool> _buys_its_feed; // none: not asked yet
	Ref<Mesh> _ripple; // of every splash
};

} // namespace godot
