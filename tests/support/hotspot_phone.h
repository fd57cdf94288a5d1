#pragma once

// A phone's plug-in for making and joining networks, and a game that has it.

#include "support/play.h"

#include <godot_cpp/classes/engine.hpp>

namespace godot {

// Notes what it is asked, and answers nothing by itself.
class HotspotPhone : public Object {
	GDCLASS(HotspotPhone, Object)

public:
	std::string asked;
	bool is_new = true;
	String code_rows = "10.\n\n0011\n1\n";

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("canHost"), &HotspotPhone::can);
		ClassDB::bind_method(D_METHOD("canJoin"), &HotspotPhone::can);
		ClassDB::bind_method(D_METHOD("startHotspot"), &HotspotPhone::open);
		ClassDB::bind_method(D_METHOD("stopHotspot"), &HotspotPhone::shut);
		ClassDB::bind_method(D_METHOD("scanCode"), &HotspotPhone::scan);
		ClassDB::bind_method(D_METHOD("joinNetwork", "name", "password", "security"), &HotspotPhone::join);
		ClassDB::bind_method(D_METHOD("leaveNetwork"), &HotspotPhone::leave);
		ClassDB::bind_method(D_METHOD("qrRows", "code"), &HotspotPhone::rows);
		ClassDB::bind_method(D_METHOD("notifyClear"), &HotspotPhone::can);
		for (const char *signal : { "hotspot_started", "hotspot_failed", "hotspot_stopped", "code_scanned", "scan_cancelled", "network_joined", "network_failed", "network_lost" })
			ADD_SIGNAL(MethodInfo(signal));
	}

private:
	bool can() { return is_new; }
	void open() { asked += "open "; }
	void shut() { asked += "shut "; }
	void scan() { asked += "scan "; }
	void join(const String &name, const String &password, const String &security) { asked += text(vformat("join(%s,%s,%s) ", name, password, security)); }
	void leave() { asked += "leave "; }
	String rows(const String &code) {
		asked += "qr(" + text(code) + ") ";
		return code_rows;
	}
};

template <class Game>
struct OnAPhone : Game {
	HotspotPhone *phone = nullptr;

	void SetUp() override {
		Game::SetUp();
		if (!ClassDB::_find("HotspotPhone"))
			GDREGISTER_CLASS(HotspotPhone)
		phone = memnew(HotspotPhone);
		Engine::get_singleton()->register_singleton("VodoZaz", phone);
	}
	void TearDown() override {
		Game::TearDown();
		Engine::get_singleton()->unregister_singleton("VodoZaz");
		memdelete(phone);
	}
};

} // namespace godot
