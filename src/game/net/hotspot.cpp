#include "game/net/hotspot.h"

#include "game/net/net.h"
#include "game/profile/save.h"
#include "support/lasting.h"
#include "support/records.h"
#include "support/switches.h"
#include "support/timer.h"

#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <utility>

namespace godot {

namespace {

constexpr char kPlugIn[] = "VodoZaz";
constexpr double kTestAfter_s = 4;

constexpr struct {
	const char *reason, *text;
} kFailures[] = {
	{ "PERMISSION",   "ALLOW NEARBY DEVICES TO MAKE A NETWORK" },
	{ "LOCATION_OFF", "TURN ON LOCATION TO MAKE A NETWORK" },
	{ "HOTSPOT_ON",   "TURN OFF THE PHONE HOTSPOT FIRST" },
	{ "BUSY",         "ANOTHER APP IS USING THE PHONE HOTSPOT" },
	{ "NO_CHANNEL",   "THE PHONE CAN'T MAKE A NETWORK NOW" },
	{ "DISALLOWED",   "THIS PHONE DOESN'T ALLOW MAKING A NETWORK" },
	{ "UNSUPPORTED",  "THIS PHONE IS TOO OLD FOR THIS" },
	{ "NOT_FOUND",    "COULDN'T JOIN THE NETWORK. SCAN AGAIN NEAR YOUR FRIEND" },
	{ "NOT_A_CODE",   "THAT ISN'T A KESTOVA CODE" },
	{ "FAILED",       "SOMETHING WENT WRONG. TRY AGAIN" },
};

// "T:WPA;S:name;" and so on. A backslash escapes the next character.
Dictionary fields_of(const String &text) {
	Dictionary fields;
	String key, value;
	bool in_value = false;
	for (int64_t i = 0; i < text.length(); i++) {
		const char32_t letter = text[i];
		if (letter == '\\' && i + 1 < text.length()) {
			value += text[++i];
		} else if (in_value && letter == ';') {
			fields[key.to_upper()] = value;
			key = value = String();
			in_value = false;
		} else if (in_value) {
			value += letter;
		} else if (letter == ':') {
			in_value = true;
		} else if (letter != ';') {
			key += letter;
		}
	}
	if (in_value && !key.is_empty())
		fields[key.to_upper()] = value;
	return fields;
}

} // namespace

void Hotspot::_ready() {
	if (Engine::get_singleton()->has_singleton(kPlugIn)) {
		Object *phone = Engine::get_singleton()->get_singleton(kPlugIn);
		plug_in_id = phone->get_instance_id();
		const std::pair<const char *, Callable> handlers[] = {
			{ "hotspot_started", callable_mp(this, &Hotspot::_on_started) },
			{ "hotspot_failed",  callable_mp(this, &Hotspot::_on_failed) },
			{ "hotspot_stopped", callable_mp(this, &Hotspot::_on_stopped) },
			{ "code_scanned",    callable_mp(this, &Hotspot::_on_scanned) },
			{ "scan_cancelled",  callable_mp(this, &Hotspot::_on_scan_cancelled) },
			{ "network_joined",  callable_mp(this, &Hotspot::_on_joined) },
			{ "network_failed",  callable_mp(this, &Hotspot::_on_failed) },
			{ "network_lost",    callable_mp(this, &Hotspot::_on_lost) },
		};
		for (const auto &[signal, handler] : handlers)
			if (phone->has_signal(signal))
				phone->connect(signal, handler);
	}
	const Switches switches = Save::switches();
	test_mode = switches.last("--hotspottest=").value_or(String());
	test_code = switches.last("--hotspotcode=").value_or(String());
	if (!test_mode.is_empty())
		call_deferred("_run_test");
}

void Hotspot::_run_test() {
	after(this, kTestAfter_s, [this] {
		if (test_mode == "host")
			start();
		else if (test_mode == "join")
			join_code(test_code);
	});
}

// --- What the player asks for

bool Hotspot::can_host() const {
	return plug_in() && bool(plug_in()->call("canHost"));
}

bool Hotspot::can_join() const {
	return plug_in() && bool(plug_in()->call("canJoin"));
}

void Hotspot::start() {
	if (!plug_in() || is_own_network())
		return;
	leave();
	error_text = String();
	state = HotspotState::STARTING;
	plug_in()->call("startHotspot");
	emit_signal("changed");
}

void Hotspot::scan() {
	if (!plug_in())
		return;
	error_text = String();
	state = HotspotState::SCANNING;
	plug_in()->call("scanCode");
	emit_signal("changed");
}

void Hotspot::join_code(const String &text) {
	const Dictionary fields = parse_code(text);
	if (fields.is_empty())
		return _fail("NOT_A_CODE");
	if (!can_join())
		return _fail("UNSUPPORTED");
	ssid = fields["S"];
	password = fields.get("P", "");
	security = fields.get("T", "WPA");
	error_text = String();
	state = HotspotState::JOINING;
	plug_in()->call("joinNetwork", ssid, password, security);
	emit_signal("changed");
}

void Hotspot::leave() {
	if (!plug_in() || (state != HotspotState::JOINING && state != HotspotState::JOINED))
		return;
	plug_in()->call("leaveNetwork");
	gateway = String();
}

void Hotspot::stop() {
	if (!plug_in() || !active())
		return;
	if (is_own_network())
		plug_in()->call("stopHotspot");
	leave();
	qr.unref();
	_enter_state(HotspotState::IDLE);
}

// --- What the phone answers

void Hotspot::_on_started(const String &p_ssid, const String &p_password, const String &p_security, const String &p_address) {
	ssid = p_ssid;
	password = p_password;
	security = p_security;
	address = p_address;
	qr = qr_texture(plug_in()->call("qrRows", code()));
	UtilityFunctions::print("HOTSPOT started ", ssid, " ", address);
	_enter_state(HotspotState::HOSTING);
}

void Hotspot::_on_failed(const String &reason) {
	if (is_own_network())
		plug_in()->call("stopHotspot");
	_fail(reason);
}

void Hotspot::_on_stopped() {
	if (!is_own_network())
		return;
	qr.unref();
	error_text = "YOUR NETWORK STOPPED";
	UtilityFunctions::print("HOTSPOT stopped");
	_enter_state(HotspotState::IDLE);
}

void Hotspot::_on_scanned(const String &text) {
	UtilityFunctions::print("HOTSPOT scanned");
	state = HotspotState::IDLE;
	join_code(text);
}

void Hotspot::_on_scan_cancelled() {
	if (state == HotspotState::SCANNING)
		_enter_state(HotspotState::IDLE);
}

void Hotspot::_on_joined(const String &p_gateway) {
	gateway = p_gateway;
	state = HotspotState::JOINED;
	UtilityFunctions::print("HOTSPOT joined gateway=", gateway);
	if (Net *net = Net::instance; net && net->state == NetState::OFF) { // the finder's socket belongs to the previous network
		net->set_finding(false);
		net->set_finding(true);
	}
	emit_signal("changed");
}

void Hotspot::_on_lost() {
	if (state != HotspotState::JOINED)
		return;
	UtilityFunctions::print("HOTSPOT lost");
	error_text = "LOST YOUR FRIEND'S NETWORK";
	_enter_state(HotspotState::JOINING);
}

void Hotspot::_fail(const String &reason) {
	error_text = fail_text().get(reason, fail_text()["FAILED"]);
	UtilityFunctions::print("HOTSPOT failed ", reason);
	const bool stands = state == HotspotState::HOSTING || state == HotspotState::JOINED; // until the phone says otherwise
	_enter_state(stands ? state : HotspotState::IDLE);
}

void Hotspot::_enter_state(HotspotState next) {
	state = next;
	emit_signal("changed");
}

const Dictionary &Hotspot::fail_text() {
	static const Dictionary &texts = lasting([] {
		Dictionary all;
		for (const auto &failure : kFailures)
			all[failure.reason] = failure.text;
		return all;
	}());
	return texts;
}

// --- The join code

String Hotspot::code() const {
	return vformat("WIFI:T:%s;S:%s;P:%s;;", security, escape(ssid), escape(password));
}

String Hotspot::escape(const String &text) {
	String escaped = text;
	for (const char *special : { "\\", ";", ",", ":", "\"" }) // the backslash first
		escaped = escaped.replace(special, String("\\") + String(special));
	return escaped;
}

Dictionary Hotspot::parse_code(const String &text) {
	const String start = "WIFI:", bare = text.strip_edges();
	if (!bare.to_upper().begins_with(start))
		return Dictionary();
	Dictionary fields = fields_of(bare.substr(start.length()));
	if (read_text(fields, "S").is_empty())
		return Dictionary();
	if (read_text(fields, "T").to_lower() == "nopass")
		fields["P"] = "";
	return fields;
}

Ref<Texture2D> Hotspot::qr_texture(const String &rows) {
	const PackedStringArray lines = rows.split("\n", false);
	if (lines.is_empty())
		return Ref<Texture2D>();
	const int width = int(lines[0].length()), height = int(lines.size());
	const Ref<Image> image = Image::create_empty(width, height, false, Image::FORMAT_L8);
	image->fill(Color(1, 1, 1));
	for (int y = 0; y < height; y++)
		for (int x = 0; x < width && x < lines[y].length(); x++)
			if (lines[y][x] == '1')
				image->set_pixel(x, y, Color(0, 0, 0));
	return ImageTexture::create_from_image(image);
}

void Hotspot::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_run_test"), &Hotspot::_run_test);
	ADD_SIGNAL(MethodInfo("changed"));
}

} // namespace godot
