#pragma once

#include <godot_cpp/classes/http_request.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

// Finds errors and crashes in the engine's log, keeps them in one file a day, and sends those to the game's web service.
// It also reports to the service every 20 s that this device is playing, and how far its farms have come.
// Without the project setting "kestova/web/service" nothing is sent.
class Reports : public Node {
	GDCLASS(Reports, Node)

public:
	static Reports *instance;

	String device_id; // random, kept for good: the service counts devices by it
	bool inbox_due = false; // the service has something new; the inbox clears it
	Dictionary guests; // device id: the last ping of a player who reaches the service only through this host

	Reports();
	~Reports();
	void _ready() override;
	void _process(double dt) override;
	void _notification(int what);

	// The web service's address followed by `path`, "" when there is no service.
	static String service_url(const String &path);

	void log_tick(); // reads what the engine has logged since the last time
	void send_reports(); // sends the oldest day
	void _report_done(int result, int response_code, const PackedStringArray &headers, const PackedByteArray &body);

	// The presence ping (reports_ping.cpp)
	void send_ping();
	void _ping_done(int result, int response_code, const PackedStringArray &headers, const PackedByteArray &body);
	Dictionary device_record() const; // who asks: device, name, version, os, model, locale
	Dictionary ping_body() const;
	static Dictionary game_summary();
	void saw_guest(const Dictionary &record); // as a peer sent it

protected:
	static void _bind_methods();

private:
	void read_launch_words();
	String read_device_id() const;
	void scan_log();
	int64_t scan_file(const String &path, int64_t offset);
	void queue_entries(const Array &entries);
	void tick_ping(double dt);
	void forget_gone_guests();
	Dictionary error_report(const String &day_name, const Dictionary &day) const;

	static String log_path();
	static Dictionary load_state();
	static void save_state(const Dictionary &state);
	static String day_file(const String &date);
	static Dictionary read_json(const String &path);
	static bool write_json(const String &path, const Dictionary &data);

	String report_url;
	int64_t live_offset = 0; // bytes of this run's log that are scanned
	float scan_timer = 30;
	float send_timer = 20;
	HTTPRequest *report_request = nullptr;
	String sending_name; // the file on its way

	String ping_url;
	double ping_timer = 3;
	uint64_t ping_sent_ms = 0;
	int64_t rtt_ms = 0; // of the last ping; 0 when it failed
	HTTPRequest *ping_request = nullptr;
};

} // namespace godot
