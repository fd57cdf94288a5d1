#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

enum class HotspotState : int32_t {
	IDLE,
	STARTING,
	HOSTING,
	SCANNING,
	JOINING,
	JOINED,
};

// The Wi-Fi network that one phone makes and the others join by its code. The project makes the one node.
// Signal: `changed`.
NOT_BUILT class Hotspot : public Node {
	GDCLASS(Hotspot, Node)

public:
	inline static Hotspot *instance = nullptr;

	Hotspot() { instance = instance ? instance : this; }
	~Hotspot() { instance = instance == this ? nullptr : instance; }

	NOT_BUILT bool can_host() const { return false; }
	NOT_BUILT bool can_join() const { return false; }
	bool active() const { return state != HotspotState::IDLE; }
	NOT_BUILT void start() {}
	NOT_BUILT void scan() {}
	NOT_BUILT void stop() {}

	HotspotState state = HotspotState::IDLE;
	String ssid, password, gateway;
	String error_text;
	Ref<Texture2D> qr; // the join code, while hosting

protected:
	static void _bind_methods() { ADD_SIGNAL(MethodInfo("changed")); }
};

} // namespace godot
