#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

enum class HotspotState : int32_t {
	IDLE,
	STARTING,
	HOSTING,
	SCANNING,
	JOINING, // also after the joined network was lost
	JOINED,
};

// The Wi-Fi network that one phone makes and the others join by its code. The project creates the only instance. A plug-in
// that only phones have does the work; results show in `state` and `error_text`. Signal: `changed`.
class Hotspot : public Node {
	GDCLASS(Hotspot, Node)

public:
	inline static Hotspot *instance = nullptr;

	Hotspot() { instance = instance ? instance : this; }
	~Hotspot() { instance = instance == this ? nullptr : instance; }
	void _ready() override;

	bool can_host() const;
	bool can_join() const;
	bool active() const { return state != HotspotState::IDLE; }

	void start();
	void scan();
	void join_code(const String &text);
	void leave(); // a joined network; the state stays
	void stop(); // whatever is open

	// The join code holds the password: neither is ever logged.
	String code() const;
	static Dictionary parse_code(const String &text); // its fields by their letters; empty when it isn't one
	static String escape(const String &text);
	static Ref<Texture2D> qr_texture(const String &rows); // one pixel per module
	static const Dictionary &fail_text(); // reason -> what the player reads

	HotspotState state = HotspotState::IDLE;
	String ssid, password, security = "WPA";
	String address; // this phone's own, while hosting
	String gateway; // of the joined network
	String error_text;
	Ref<Texture2D> qr; // the join code, while hosting

protected:
	static void _bind_methods();

private:
	bool is_own_network() const { return state == HotspotState::STARTING || state == HotspotState::HOSTING; }
	Object *plug_in() const { return ObjectDB::get_instance(plug_in_id); }
	void _enter_state(HotspotState next);
	void _fail(const String &reason);
	void _run_test();

	void _on_started(const String &p_ssid, const String &p_password, const String &p_security, const String &p_address);
	void _on_failed(const String &reason);
	void _on_stopped();
	void _on_scanned(const String &text);
	void _on_scan_cancelled();
	void _on_joined(const String &p_gateway);
	void _on_lost();

	uint64_t plug_in_id = 0;
	String test_mode, test_code;
};

} // namespace godot
