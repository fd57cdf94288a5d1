#pragma once

// What `Net` knows of trades, gifts and plots. A kind is a good, or "a:" and a product for the animals that make it.

#include "support/unix_now.h"

#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>

#include <cstdint>
#include <deque>
#include <map>
#include <vector>

namespace godot {

constexpr int kLongestTradeId = 64;
constexpr float kShortestTrip_s = 1, kLongestTrip_s = 40;
constexpr float kNoTruck = -1, kWholeTrip = 0; // as durations: there is no truck; as long as the road takes
constexpr char kGiftMark[] = "r:"; // before the id of a gift that was received
constexpr int64_t kGiftMarkLasts_s = 4 * kRealDay_s; // longer than its giver keeps trying

inline bool is_valid_id(const String &id) {
	return !id.is_empty() && id.length() <= kLongestTradeId;
}

// The ids of the profile's records whose "at" is longer ago than that
std::vector<String> older_than(const Dictionary &records, int64_t seconds);

// What comes to my farm: goods or animals, or else money
struct Cargo {
	String kind;
	int n = 0;
	int64_t money = 0;
	Dictionary houses = {}; // those that its animals had left: count by id
	String farm_id = {}; // of my farm that gets it. Empty, or gone since: the one that is played

	void bring_home() const; // the caller saves
};

// Brings home what I had put into a gift or an accepted deal that came to nothing. `record` is from the profile.
void bring_back(Cargo stake, const Dictionary &record);

// A gift or deal can wait for days, while the houses that its animals left sell their places again. If it comes to
// nothing, the price of each place bought meanwhile comes back instead of an animal. Otherwise players could turn cheap
// levels into expensive ones.
void note_bought_place(const String &house, int64_t price);

// The terms of a trade, as seen by the player who offers it
struct Deal {
	String id, side, kind; // side: "buy" or "sell"
	int n = 0;
	int64_t price = 0; // of all together
	Dictionary houses = {}; // those that my animals left for it: count by id. Never sent to the other side or taken from it

	static constexpr int kMostStored = 1'000'000; // of a kind, that a record may claim
	static Deal from_record(const Dictionary &record); // a count or price out of bounds is brought within them
	Dictionary record() const;
	static Deal from_stored(const Dictionary &record); // the same with the houses, as my own farm or profile keeps it
	Dictionary stored() const;
	bool buys() const { return side == "buy"; }
};

// The reply to an offer or a gift
struct TradeAnswer {
	String id, why; // why: the reason for a refusal
	float truck_s = kNoTruck; // the trip of the truck that brings it

	static TradeAnswer from_record(const Dictionary &record);
};

// An offer of mine. What I put up has left the farm and is in its escrow.
struct TradeOffer : Deal {
	int peer = 0;
	String tok; // the receiver's: peer ids change
	String farm_id; // of my farm that holds the escrow
	float t = 0; // seconds until it lapses
};

struct IncomingOffer : Deal {
	int from = 0;
};

// A gift of mine that hasn't been answered yet
struct GiftRecord {
	String id, kind; // or "$" for money
	int64_t n = 0;
	String tok; // the receiver's
};

// What a restart may forget. Everything else is in the profile, or in the farm's escrow.
struct Trades {
	std::vector<TradeOffer> mine;
	std::vector<IncomingOffer> received;
	int counter = 0; // for the ids of offers and gifts
	std::deque<String> announced; // ids, the oldest first
	std::map<String, double> gift_sent_at; // by id, on the session's clock
	double next_arrival = 0; // no truck comes before that
};

// My plot, as the others know it
struct SentPlot {
	Dictionary summary; // the last one
	int rev = 0;
	bool whole_next = false; // not only what changes
	float next_in_s = 0;
};

} // namespace godot
