#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>

#include <optional>
#include <span>
#include <vector>

namespace godot {

class Entry;
class Conveyor;
class MeshInstance3D;
class OmniLight3D;
class Producer;
class ServiceWorker;
class World;
struct Region;

// What breaks on a farm and who mends it: breakdowns, sick animals, the shops of the trades, and the lamps and heaters
// that a power cut puts out. It runs on the slow tick, and pauses on a friend's farm.
//
// A station is a direct child of the world. It may have the methods `svc_trades`, `set_broken`, `svc_anchor`, `svc_spot` and
// `svc_damage_pos`, which are called by name; one without them is treated by its class, and stopped through its process mode.
class FarmServices : public Node {
	GDCLASS(FarmServices, Node)

public:
	struct Medicine { // what sick animals need
		String name, cause, product;
		int64_t price = 0;
		float left = 0; // real seconds to buy it in; they run once it is shown
		bool shown = false, bought = false;
	};
	struct Breakdown {
		WeakNode<Node3D> station; // a freed one is dropped by the next tick
		String trade;
		WeakNode<ServiceWorker> worker; // on the way or at work
		float left = 0; // until it ends by itself; runs while there is no worker
		WeakNode<Node3D> alert, damage;
		float alert_y = 0; // the height about which the marker bobs
		std::optional<Medicine> med;

		bool waits_for_medicine() const { return med && !med->bought; }
	};
	struct LightSpot {
		WeakNode<Node3D> node;
		Vector3 position; // in its frame
		float range = 0; // of the real light
		float glow_radius = 0; // on the ground
	};

	// --- Breakdowns (farm_services.cpp) ---
	void _ready() override;
	void _process(double delta) override;
	void _exit_tree() override;
	Dictionary to_save() const;
	void load_from(const Dictionary &d); // breakdowns aren't saved

	// An empty `trade`: any that may break now. The station nearest to `pos` breaks; with nowhere(), any station.
	bool breakdown(const String &trade, const Vector3 &pos);
	bool trade_open(const String &trade) const;
	std::vector<Node3D *> break_candidates(const String &trade) const;
	const Breakdown *breakdown_of(const Node *station) const; // null while it works
	bool stands_still(const Breakdown &record) const; // on land that the bank has frozen: nobody comes, and nothing gets worse
	void job_done(Node3D *station);
	static Vector3 anchor_of(Node3D *station); // where its marker floats
	static Vector3 work_spot(Node3D *station);

	// --- Sick animals (farm_services_medicine.cpp) ---
	bool animal_sick(Producer *producer, const String &cause); // "hunger" or "work"; returns whether they fell ill
	bool needs_med(const Node3D *station) const;
	bool any_needs_med() const;
	void med_notice(Node3D *station); // shows its offer, once
	bool med_alert_due(); // shows all offers that weren't shown yet; returns whether there was one
	void buy_medicine(Node3D *station);
	void refresh_vet_card();

	// --- The shops (farm_services_shops.cpp) ---
	void build_service(const Entry &entry);
	static Rect2 solid_for(const Vector3 &shop); // its walls, and what its roof hides behind them
	bool has_pharmacy() const { return has_shop("pharmacy"); }
	bool has_shop(const String &trade) const;
	int shop_level(const String &shop_id) const;
	float repair_time(const ServiceWorker *worker) const;

	// --- Lamps and heaters (farm_services_lamps.cpp) ---
	static Node3D *wall_lamp_model();
	static Node3D *road_post_model();
	static Node3D *heater_model();
	Ref<StandardMaterial3D> halo_mesh(); // shared by all halos
	void light_up(); // as the sky asks now, without waiting for the next scan

	World *world = nullptr;
	float t_next = kFirstBreakdown_s; // real seconds to the next try
	float sick_cooldown = 0; // no animals fall ill by hunger or work until it has run out
	Dictionary xp; // shop id: repairs done
	std::vector<Breakdown> broken; // oldest first
	WeakList<ServiceWorker> workers;
	std::vector<LightSpot> plot_lights; // the map's plots add and remove their own

protected:
	static void _bind_methods() {}

private:
	static constexpr float kFirstBreakdown_s = 240;

	// Breakdowns
	Breakdown *_record_of(const Node *station);
	void _tend_all(float dt, float real_dt);
	void _tick_clock(float real_dt);
	void _tend(Breakdown &record, float dt, float real_dt);
	void _break(Node3D *station, const String &trade, const String &cause);
	void _announce(const Breakdown &record) const;
	bool _send_worker(Breakdown &record);
	ServiceWorker *_pick_worker(const String &trade, const Vector3 &at) const;
	Breakdown _close(Node3D *station);

	// Sick animals
	static bool _can_fall_sick(const Producer *producer);
	Medicine _make_offer(const Producer *producer, const String &cause) const;
	void _medicine_missed(Producer *house);
	float _card_s = 0; // until the vet's card is written again

	// The shops
	struct Shop {
		String trade;
		Node3D *glow; // its night lights, if it has any
	};
	void _hire(const String &trade, const String &shop_id, const Vector3 &shop_at);
	void _update_glow();
	std::vector<Shop> _shops;

	// Lamps and heaters
	struct LampKind;
	struct Lamp {
		LightSpot spot;
		MeshInstance3D *bulb, *halo;
	};
	struct Lit { // a station, a belt or a region's road, with its lamps and heater
		WeakNode<Node3D> owner;
		std::vector<Lamp> lamps = {};
		Node3D *heater = nullptr;
		MeshInstance3D *grill = nullptr;
	};
	bool _has_power(const Node *owner) const;
	void _lamp_scan();
	void _add_wall_lamp(Lit &lit, const Vector3 &at);
	void _add_belt_lamps(Lit &lit, Conveyor *belt);
	void _add_road_posts(const Region &region);
	void _add_bulb(Lit &lit, Node3D *lamp, const LampKind &kind);
	void _add_heater(Lit &lit);
	void _set_bulbs(const Node3D *owner, bool on);
	void _update_heaters();
	void _place_lights();
	void _light_shaders(std::span<const Vector3> glows, float strength);
	std::vector<Lit> _lit;
	std::vector<String> _lit_regions;
	std::vector<float> _road_posts; // their x
	OmniLight3D *_light = nullptr; // the one real light, at the lamp nearest to the farmer
	Ref<StandardMaterial3D> _halo;
	bool _shaders_lit = false;
	float _scan_s = 0, _light_s = 0; // until the next scan, and the next placing of the light
};

} // namespace godot
