// The trucks between the plots. A truck's place depends on the session's clock alone, so all see it in the same place.

#include "game/map/shared_map.h"

#include "game/models/parts.h"
#include "game/net/net.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/records.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kSpeed = 16; // metres a second, on average
constexpr float kShortestDrive_s = 12;
constexpr float kBesideMiddle = 3.8f; // of the road: they keep to its right, clear of the traffic island

const String &test_truck_id() {
	return WORD("fake");
}

float middle_road() {
	return SharedMap::gate().x + SharedMap::kRoadWidth / 2;
}

Vector3 stop_on(int slot) {
	return SharedMap::slot_origin(slot) + on_ground(SharedMap::truck_stop());
}

float length_of(const PackedVector3Array &route) {
	float length = 0;
	for (int i = 1; i < route.size(); i++)
		length += route[i - 1].distance_to(route[i]);
	return length;
}

} // namespace

// Out to the middle road, along it, and into the other plot
PackedVector3Array SharedMap::ship_path(int from_slot, int to_slot) {
	const Vector3 start = stop_on(from_slot), end = stop_on(to_slot);
	const float lane = middle_road() - kBesideMiddle * SIGN(end.z - start.z);
	PackedVector3Array route;
	for (const Vector3 &point : { start, Vector3(lane, 0, start.z), Vector3(lane, 0, end.z), end })
		route.push_back(point);
	return route;
}

// The same there and back, whichever side of the road makes the shorter way
float SharedMap::ship_duration(int from_slot, int to_slot) {
	const Vector3 start = stop_on(from_slot), end = stop_on(to_slot);
	const float length = std::abs(start.x - middle_road()) + std::abs(start.z - end.z) + std::abs(end.x - middle_road());
	return std::clamp(length / kSpeed, kShortestDrive_s, kLongestTrip_s);
}

Node3D *SharedMap::truck_model() {
	Node3D *truck = Models::truck("ef6c00"_c);
	for (const Vector3 &at : { Vector3(-0.35f, 1.2f, 0.9f), Vector3(0.35f, 1.2f, 1.2f), Vector3(-0.35f, 1.7f, 0.9f) })
		parts::box({ 0.6f, 0.5f, 0.6f }, "c9a063"_c, at, truck);
	return truck;
}

float SharedMap::Truck::progress() const {
	return float(std::clamp((Net::now_s() - t0) / dur, 0.0, 1.0));
}

// Those that left while the player was visiting, or before the farm was loaded again.
void SharedMap::_add_trucks_under_way() {
	const Array ships = Net::instance->ships.values();
	for (int i = 0; i < ships.size(); i++)
		_on_ship(ships[i]);
	if (test_members >= 1 && trucks.empty() && std::exchange(test_truck, false))
		_on_ship(dictionary_of({ { "id", test_truck_id() }, { "from", 1 }, { "to", my_slot() }, { "t0", Net::now_s() }, { "dur", ship_duration(1, my_slot()) } }));
}

void SharedMap::_on_ship(const Dictionary &ship) {
	const String id = read_text(ship, "id");
	if (!on || std::ranges::find(trucks, id, &Truck::id) != trucks.end())
		return;
	const PackedVector3Array route = ship_path(read_int(ship, "from", 0, 0, kSlots - 1), read_int(ship, "to", 0, 0, kSlots - 1));
	Node3D *node = parts::placed(Models::baked_mesh("map_trade_truck", Models::fn_node(truck_model), true, false), route[0], root);
	node->add_to_group("never_culled"); // it is half way across the view before the culling looks at it again
	trucks.push_back({ id, node, route, length_of(route), read_number(ship, "t0"), read_number(ship, "dur", 1, 1) });
	_move_truck(trucks.back());
}

void SharedMap::_on_ship_end(const String &id) {
	const auto truck = std::ranges::find(trucks, id, &Truck::id);
	if (truck == trucks.end())
		return;
	if (truck->node)
		truck->node->queue_free();
	trucks.erase(truck);
}

void SharedMap::_move_trucks() {
	bool test_is_over = false; // no session ends a test truck's trip
	for (const Truck &truck : trucks) {
		_move_truck(truck);
		test_is_over |= truck.id == test_truck_id() && truck.progress() >= 1;
	}
	if (test_is_over)
		_on_ship_end(test_truck_id());
}

void SharedMap::_move_truck(const Truck &truck) {
	Node3D *node = truck.node.get();
	if (!node)
		return;
	const float time = truck.progress();
	float driven = truck.length * time * time * (3 - 2 * time); // it starts and stops gently
	const PackedVector3Array &route = truck.route;
	int leg = 0;
	for (; leg + 2 < route.size() && driven > route[leg].distance_to(route[leg + 1]); leg++)
		driven -= route[leg].distance_to(route[leg + 1]);
	node->set_position(route[leg].move_toward(route[leg + 1], driven));
	Models::set_yaw(node, turned(node->get_rotation().y, yaw_along(route[leg + 1] - route[leg]), 0.25f));
}

} // namespace godot
