#pragma once

#include "support/unix_now.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>

namespace godot {

class HTTPRequest;
class World;

// Fetches the gifts and messages that the web service holds for this device, and the leaderboard. Only the home farm
// has one. The service keeps sending an item until it is acknowledged, so the profile remembers those that were taken.
class FarmInbox : public Node {
	GDCLASS(FarmInbox, Node)

public:
	static constexpr char kTakenMark[] = "ib:"; // in the profile's `net_done`, before the id of an item that was taken
	static constexpr int64_t kTakenMarkLasts_s = 180 * kRealDay_s; // the player may stay away for a long time

	static String service(); // its address, or "" when this game has none
	static void reset_statics() { board_shown = false; }

	void _ready() override;
	void _process(double dt) override;

	void poll();
	void _on_items(int result, int response_code, const PackedStringArray &headers, const PackedByteArray &body);
	bool apply_item(const Dictionary &item, String &what); // false: it can't be given now, and nothing has changed
	void offline_check();

	void request_top(); // when the player opens the leaderboard
	void _on_top(int result, int response_code, const PackedStringArray &headers, const PackedByteArray &body);

	World *world = nullptr;
	Dictionary top; // the last leaderboard: { today, rich, rank_today, rank_rich }; empty after a failure
	bool top_loading = false;
	double poll_timer = 8;

protected:
	static void _bind_methods() {}

private:
	bool can_ask() const;
	bool take(const Dictionary &item);
	void announce(const Dictionary &item, const String &what);
	void acknowledge(const Array &ids);
	void fetch_top();

	String url; // of the service
	int fails = 0; // polls in a row
	double top_timer = 3; // until the leaderboard is first fetched without being asked for; below 0 once any reply has come
	bool board_due = false; // the leaderboard opens as soon as no card shows
	inline static bool board_shown = false; // since the start, also by the player: it opens by itself once, not with every farm
	HTTPRequest *poll_request = nullptr, *ack_request = nullptr, *top_request = nullptr;
};

} // namespace godot
