#pragma once

#include "cores/core_util.h"

#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>

#include <map>
#include <unordered_map>
#include <vector>

namespace godot {

class ItemCore;

// Goods drawn as instances of one MultiMesh: instance i shows `items[i]`.
struct BatchBucket {
	Ref<MultiMesh> multimesh;
	MultiMeshInstance3D *node = nullptr; // hidden while the bucket is empty
	std::vector<ItemCore *> items;
};

// Anything that keeps goods in a list. A good that is freed while it is held removes itself from that list.
class GoodsHolder {
public:
	virtual void forget(ItemCore *it) = 0;

protected:
	~GoodsHolder() = default;
};

// One good in the world. Holders steer it through its target and heading; it flies, follows or walks there,
// then sleeps: no frame step, no draw call of its own.
class ItemCore : public Node3D {
	GDCLASS(ItemCore, Node3D)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	void _process(double delta) override;

	// Takes the good out of its rest bucket. Anything that sets it moving where it may be seen calls this first.
	void wake();
	void place(const Vector3 &pos);
	// A hop in an arc; animals walk instead.
	void fly_to(const Vector3 &pos, float dur = 0.3f);
	bool is_flying() const { return _fly_t < 1; }
	bool is_batched() const { return _rest_bucket != nullptr; }
	void core_gait(float speed, float rate, float swing);
	void core_legs(const Array &legs);
	void rig_shown(bool on) { _rig_shown = on; }

	template <class T>
	void held_by(T *holder) {
		_holder = holder;
		_holder_node.set(holder);
	}
	void let_go() { _holder_node = {}; }

	void _join_move_batch();
	void _leave_rest_batch();
	void _leave_move_batch();

	void set_kind(const String &v) { kind = v; }
	String get_kind() const { return kind; }
	void set_value(int64_t v) { value = v; }
	int64_t get_value() const { return value; }
	void set_height(float v) { height = v; }
	float get_height() const { return height; }
	void set_target(const Vector3 &v); // wakes it only if it has to move; if its holder has jumped, it is put there at once
	Vector3 get_target() const { return target; }
	void set_target_yaw(float v); // the same for its heading
	float get_target_yaw() const { return target_yaw; }
	void set_follow_speed(float v) { follow_speed = v; }
	float get_follow_speed() const { return follow_speed; }
	void set_animal(bool v) { animal = v; }
	bool get_animal() const { return animal; }
	void set_mesh_node(MeshInstance3D *v) { mesh_node = v; }
	MeshInstance3D *get_mesh_node() const { return mesh_node; }

	String kind;
	int64_t value = 0; // for the game classes
	float height = 0.3f; // what it adds to a stack
	Vector3 target; // in the world
	float target_yaw = 0;
	float follow_speed = 22; // easing rate, per second
	bool animal = false;
	bool _hide_on_land = false;
	MeshInstance3D *mesh_node = nullptr; // hidden while a bucket draws the good

private:
	friend class ItemBatchCore;

	bool _follow_asleep(); // false: it has to wake up to follow
	bool _is_unseen(const Vector3 &at) const; // not in view there, nor at its target
	bool _keeps_rest_batch_at(const Vector3 &pos) const;
	void _walk(float dt);
	void _swing_legs(bool moving, float dt);
	void _settle(float yaw);
	void _turn(float yaw);
	Vector3 _where() const;
	void _move_to(const Vector3 &at);

	GoodsHolder *_holder = nullptr; // only while its node lives
	WeakNode<Node> _holder_node;

	float _gait_speed = 2; // metres a second
	float _gait_rate = 18; // radians of the leg cycle a second
	float _gait_swing = 0.7f; // radians
	float _gait_phase = 0;
	bool _rig_shown = false;
	std::vector<Node3D *> _legs;

	// Where it is drawn at rest and in motion. The buckets die with the batch node that owns them.
	BatchBucket *_rest_bucket = nullptr;
	int32_t _rest_slot = -1;
	uint64_t _rest_owner = 0;
	BatchBucket *_move_bucket = nullptr;
	int32_t _move_slot = -1;
	uint64_t _move_owner = 0;

	Vector3 _fly_from;
	float _fly_t = 1; // 0 to 1; 1 = not flying
	float _fly_dur = 0.3f;
};

// The good at index `i` of a holder's list.
inline ItemCore *good_at(const Array &goods, int64_t i) {
	return Object::cast_to<ItemCore>(goods[i]);
}

// Draws the farm's goods in bulk. Resting ones are written once, in a bucket for each mesh and 12 m of the farm;
// moving ones every frame, in a bucket for each mesh.
class ItemBatchCore : public Node3D {
	GDCLASS(ItemBatchCore, Node3D)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	~ItemBatchCore();

	static void configure(float zmin, float zmax);
	// Writes the places of the moving goods. Call it once a frame, after they have moved.
	void push();
	static void add_self(ItemCore *it);
	// Goods drawn, buckets in use.
	Vector2i stats() const;

	void set_mat(const Ref<Material> &m) { mat = m; }
	Ref<Material> get_mat() const { return mat; }

	inline static ItemBatchCore *_current = nullptr; // the one that goods join
	inline static float _zmin = 0, _zmax = 0; // depth of the farm

	Ref<Material> mat; // of the buckets made from now on

private:
	friend class ItemCore;

	void _open(BatchBucket &bucket, const Ref<Mesh> &mesh, const AABB &box);
	static void _grow(BatchBucket &bucket);
	static int32_t _append(BatchBucket &bucket, ItemCore *it);
	static int32_t _remove(BatchBucket &bucket, int32_t slot);
	static void _rest_at(BatchBucket &bucket, int32_t slot, const Transform3D &at);

	// by mesh, and by cell of the farm
	std::unordered_map<uint64_t, std::map<int32_t, BatchBucket>, IdHash> _rest_buckets;
	std::unordered_map<uint64_t, BatchBucket, IdHash> _move_buckets;
};

// The tower of bills that a person carries.
class MoneyCore : public Node3D, public GoodsHolder {
	GDCLASS(MoneyCore, Node3D)

protected:
	static void _bind_methods();

public:
	void _process(double delta) override;
	// Where bill `i` stands, in the node's frame.
	Vector3 bill_place(int i) const;
	void add(ItemCore *bill); // on top
	void forget(ItemCore *bill) override { items.erase(bill); }

	void set_items(const Array &v) { items = v; }
	Array get_items() const { return items; }
	void set_base(const Vector3 &v) { base = v; }
	Vector3 get_base() const { return base; }
	void set_tier_h(float v) { tier_h = v; }
	float get_tier_h() const { return tier_h; }

	Array items; // from the bottom up
	Vector3 base = Vector3(0, 0.98f, 0.4f);
	float tier_h = 0.1f;
	int across = 2, deep = 1; // bills side by side, and one behind the other
	int tier = 0; // for the game class: which kind of piece is shown

private:
	int _layer_of(int i) const { return i / (across * deep); }

	Trail _trail;
};

// A heap of goods on a grid of slots; last in, first out. It counts by kind and never refuses a good.
class PileCore : public Node3D, public GoodsHolder {
	GDCLASS(PileCore, Node3D)

protected:
	static void _bind_methods();

public:
	int32_t count() const { return items.size(); }
	bool is_full() const { return count() >= max_items; }
	int32_t count_kind(const String &k) const;
	Dictionary counts() const; // kind: how many it holds
	// Call it after changing `items` from outside.
	void recount();
	Vector3 slot_global(int32_t i) const;
	void add(ItemCore *it, float dur = 0.3f);
	// The newest good of kind `k`, or of any; null when there's none.
	ItemCore *take(const String &k = String());
	// Frees the newest `n` of kind `k`.
	void drop(const String &k, int32_t n);
	void forget(ItemCore *it) override;
	void _reflow();
	virtual void _count_sign() {} // called after every change

	void set_items(const Array &v) { items = v; }
	Array get_items() const { return items; }
	void set_cols(int32_t v) { cols = v; }
	int32_t get_cols() const { return cols; }
	void set_rows(int32_t v) { rows = v; }
	int32_t get_rows() const { return rows; }
	void set_spacing(const Vector2 &v) { spacing = v; }
	Vector2 get_spacing() const { return spacing; }
	void set_layer_h(float v) { layer_h = v; }
	float get_layer_h() const { return layer_h; }
	void set_max_items(int32_t v) { max_items = v; }
	int32_t get_max_items() const { return max_items; }
	void set_flat(bool v) { flat = v; }
	bool get_flat() const { return flat; }

	Array items; // oldest first
	int32_t cols = 3, rows = 3; // along local x and z
	Vector2 spacing = Vector2(0.68f, 0.58f);
	float layer_h = 0.34f;
	int32_t max_items = 999;
	bool flat = false; // nothing stacks
	int32_t max_shown = 0; // goods beyond this number vanish on landing; 0 = all are shown
	float sign_h = 0.75f; // for the game class: its count sign above the top layer
	bool no_sign = false;

private:
	struct KindCount {
		String kind;
		int32_t n;
	};
	Vector3 _slot(int32_t i) const; // in the pile's frame
	void _lay_from(int32_t first);
	int32_t &_count_of(const String &k);

	std::vector<KindCount> _counts; // a pile holds a handful of kinds
};

// Where goods change hands at a station: out of its pile (mode "take") or into it ("give").
// Haulers claim goods or room before they set off, so that two don't walk for the same.
class ZoneCore : public RefCounted {
	GDCLASS(ZoneCore, RefCounted)

protected:
	static void _bind_methods();

public:
	bool has_point(const Vector3 &p) const;
	// How many more goods of a kind it takes; below 0 when it holds too many.
	int32_t room(const String &kind) const;
	bool has_room_for_any(const Array &kinds) const;
	// Whether its animals live on what helpers bring them.
	bool awaits_feed() const;
	// The active zones around a point.
	static Array at(const Array &zones, const Vector3 &p);

	// Claims. An owner is known by its address alone and holds one claim per zone; claims lapse after three minutes.
	int32_t claimed(const String &kind, const void *except);
	void claim(const void *owner, const String &kind, int32_t n);
	void claim_at_least(const void *owner, const String &kind, int32_t n);
	void use_claim(const void *owner); // has taken or brought one of its goods
	void unclaim(const void *owner);

	void set_pos(const Vector3 &v) { pos = v; }
	Vector3 get_pos() const { return pos; }
	void set_size(const Vector2 &v) { size = v; }
	Vector2 get_size() const { return size; }
	void set_mode(const String &v) { mode = v; }
	String get_mode() const { return mode; }
	void set_pile(PileCore *v) { pile = v; }
	PileCore *get_pile() const { return pile; }
	void set_accepts(const Dictionary &v) { accepts = v; }
	Dictionary get_accepts() const { return accepts; }
	void set_makes(const String &v) { makes = v; }
	String get_makes() const { return makes; }
	void set_group(const String &v) { group = v; }
	String get_group() const { return group; }
	void set_active(bool v) { active = v; }
	bool get_active() const { return active; }

	Vector3 pos;
	Vector2 size = Vector2(2.4f, 1.8f); // along x and z
	String mode = "take";
	PileCore *pile = nullptr;
	Dictionary accepts; // kind: how many of it the pile may hold
	// Zones are looked up by these
	String makes; // kind that the station makes
	String group; // station and role
	String station;
	bool buys = false; // the station buys what it takes in, so no helper has to bring any
	bool active = true;

private:
	struct Claim {
		const void *owner;
		String kind;
		int32_t n;
		uint64_t until_ms;
	};
	std::vector<Claim> _claims;
};

// A tile on which a station's takings lie.
class CashCore : public Node3D {
	GDCLASS(CashCore, Node3D)

protected:
	static void _bind_methods();

public:
	// The tiles with bills that lie within `reach` on the ground.
	static Array near(const Array &tiles, const Vector3 &p, float reach);

	void set_bills(const Array &v) { bills = v; }
	Array get_bills() const { return bills; }

	Array bills;
};

// What a person carries: a swaying tower, more on a helper animal or its cart, and animals led in rows.
class StackCore : public Node3D, public GoodsHolder {
	GDCLASS(StackCore, Node3D)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	void _process(double delta) override;

	int32_t count() const { return items.size(); }
	int32_t total_cap() const;
	bool is_full() const { return count() >= total_cap(); }
	int32_t space() const { return total_cap() - count(); }
	int32_t count_kind(const String &k) const;
	bool has_kind(const String &k) const;
	void set_side(float x);
	int32_t cols() const;
	int32_t goods_count() const; // without animals
	bool has_goods() const;
	Vector3 top_global() const;
	float top_height() const;
	void add(ItemCore *it);
	// The newest of kind `k`, or of any; null when there's none.
	ItemCore *take(const String &k = String());
	void forget(ItemCore *it) override;
	void park(bool on); // with its carrier, whom nobody sees
	virtual void changed() {} // goods came or went
	virtual void cart_changed(int32_t n) {} // after laying out n animals

	Node3D *helper_node() const { return helper.get(); }
	Vector3 load_slot_global(int32_t i) const;
	Vector3 row_slot_global(int32_t a, bool small) const;
	bool no_calf() const;

	void set_items(const Array &v) { items = v; }
	Array get_items() const { return items; }
	void set_capacity(int32_t v) { capacity = v; }
	int32_t get_capacity() const { return capacity; }
	void set_helper(Node3D *v) {
		helper.set(v);
		_laid_n = -1;
	}
	Node3D *get_helper() const { return helper.get(); }
	void set_cart(Node3D *v) {
		cart.set(v);
		_laid_n = -1;
	}
	Node3D *get_cart() const { return cart.get(); }
	void set_cart_cap(int32_t v) { cart_cap = v; }
	int32_t get_cart_cap() const { return cart_cap; }
	void set_cart_grid(const Vector2i &v) { cart_grid = v; }
	Vector2i get_cart_grid() const { return cart_grid; }
	void set_max_cols(int32_t v) { max_cols = v; }
	int32_t get_max_cols() const { return max_cols; }
	void set_base(const Vector3 &v) { base = v; }
	Vector3 get_base() const { return base; }
	Vector3 get_sway() const { return _trail.sway; }

	Array items; // goods and animals, oldest first
	int32_t capacity = 20; // goods on the person
	WeakNode<Node3D> helper; // carries as much again; use its setter, which lays the goods out again
	WeakNode<Node3D> cart; // pulled by the helper, and loaded instead of its back
	int32_t cart_cap = 0;
	Vector2i cart_grid = Vector2i(2, 2);
	int32_t max_cols = 3;
	int32_t max_shown = 0; // goods beyond this number vanish on landing; 0 = all are shown
	bool no_sign = false; // for the game class
	int32_t max_animals = 6; // shown
	Vector3 base = Vector3(0, 0.95f, -0.55f); // foot of the tower's middle column

private:
	struct Load;
	Load _load() const; // only with a live helper
	int32_t _load_shown() const;
	float _height(int32_t first, int32_t step, int32_t end) const;
	Vector3 _tower_place(int32_t col, int32_t columns, float h) const;
	void _put_away();
	bool _shows(ItemCore *it, bool within_limit) const;
	int32_t _lay_goods(const Transform3D &at, bool overflow);
	void _lay_animals(const Transform3D &at);

	Trail _trail;
	Transform3D _laid_xf; // of the node when its goods were last laid out, and their number
	int32_t _laid_n = -1; // -1: lay them out again
	int32_t _led = 0; // animals when they were last laid out
	bool _away = false; // nobody sees the carrier, nor what he carries
	bool _parked = false;
	std::vector<float> _cell_h; // of the load, while it is laid out
};

} // namespace godot
