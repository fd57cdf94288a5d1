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
constexpr float kNoTruck = -1, kWholeTrip = 0; // as a duration: none runs; as long as the road takes
constexpr char kGiftMark[] = "r:"; // before the id of a gift that was taken in
constexpr int64_t kGiftMarkLasts_s = 4 * kRealDay_s; // longer than its giver tries

inline bool is_valid_id(const String &id) {
	return !id.is_empty() && id.length() <= kLongestTradeId;
}

// The ids of those of the profile's records whose "at" lies further back
std::vector<String> older_than(const Dictionary &records, int64_t seconds);

// What comes to my farm: goods or animals, or else money
struct Cargo {
	String kind;
	int n = 0;
	int64_t money = 0;
	Dictionary houses = {}; // which its animals had left: count by id
	String farm_id = {}; // of my farm that gets it. Empty, or gone since: the one that is played

	void bring_home() const; // the caller saves
};

// Brings home what I had put into a gift or an accepted deal that came to nothing. `record` is the profile's.
void bring_back(Cargo stake, const Dictionary &record);

// Those can wait for days, so the houses that animals have left for them sell on. Should the animals come back, the
// price of a place that was bought anew comes in place of its animal: they mustn't make cheap levels dear ones.
void note_bought_place(const String &house, int64_t price);

// The terms of a trade, as the one who offers it sees them
struct Deal {
	String id, side, kind; // side: "buy" or "sell"
	int n = 0;
	int64_t price = 0; // of all together
	Dictionary houses = {}; // which my animals have left for it: count by id. The other side neither hears nor tells of them

	static constexpr int kMostStored = 1'000'000; // of a kind, that a record may claim
	static Deal from_record(const Dictionary &record); // a count or a price out of all bounds is brought within them
	Dictionary record() const;
	static Deal from_stored(const Dictionary &record); // the same with the houses, as my own farm or profile keeps it
	Dictionary stored() const;
	bool buys() const { return side == "buy"; }
};

// What answers an offer or a gift
struct TradeAnswer {
	String id, why; // why: of a refusal
	float truck_s = kNoTruck; // the trip of the truck that brings it

	static TradeAnswer from_record(const Dictionary &record);
};

// One of mine. What I put up has left the farm and lies in its escrow.
struct TradeOffer : Deal {
	int peer = 0;
	String tok; // the receiver's: peer ids change
	String farm_id; // of my farm that holds the escrow
	float t = 0; // seconds until it lapses
};

struct IncomingOffer : Deal {
	int from = 0;
};

// One of mine that hasn't been answered yet
struct GiftRecord {
	String id, kind; // or "$" for money
	int64_t n = 0;
	String tok; // the receiver's
};

// What a restart may forget. All that it mustn't is in the profile, or in the farm's escrow.
struct Trades {
	std::vector<TradeOffer> mine;
	std::vector<IncomingOffer> received;
	int counter = 0; // for the ids of offers and gifts
	std::deque<String> announced; // ids, the oldest first
	std::map<String, double> gift_sent_at; // by id, on the session's clock
	double next_arrival = 0; // no truck comes sooner

	Dictionary plot_sent; // my last summary
	int plot_rev = 0;
	bool plot_whole_next = false;
	float plot_in_s = 0;
};

} // namespace godot
