#pragma once

// What `Net` keeps of the others' whereabouts, news and photos. Times are `Net::now_s`.

#include "game/net/position_record.h"
#include "support/maths.h"

#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>

#include <map>
#include <optional>
#include <vector>

namespace godot {

struct FeedLine {
	String text;
	int level = 1; // or 2, for great news
	int64_t at = 0; // when it came: Unix time
};

struct MemberFeed {
	std::vector<FeedLine> lines; // newest first
	int unseen = 0;
};

// What has been heard from one member, besides his status
struct Heard {
	struct Latency { // as the host told it
		int round_trip_ms = -1, silence_ms = 0;
		double at = 0;
	};

	MemberFeed feed;
	std::vector<PositionSample> samples; // oldest first
	bool moved = false; // on the host: the newest hasn't been passed on yet
	std::optional<float> round_trip_ms; // smoothed; only between the host and a client
	std::optional<Latency> latency; // only on a client
};

// What I last told the others about myself
struct Told {
	Vector3 position = nowhere();
	float position_s = 0; // until the next look at it
	int keep_alive = 0; // after this many more looks it is sent even if it is the same
	int still = 0; // looks in a row at which it was the same
	String status; // as JSON
	float status_s = 0, resend_s = 0;
	int progress = 0; // of the home farm, when it last ran
};

struct PhotoRequest {
	double asked_at = 0;
	int asked = 0; // whom I asked; 0 once he has answered in full
	std::map<int, PackedByteArray> chunks;
};

} // namespace godot
