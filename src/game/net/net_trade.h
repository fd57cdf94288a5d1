#pragma once

// What `Net` knows of trades, gifts and plots. A kind is a good, or "a:" and a product for the animals that make it.

#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>

#include <cstdint>
#include <deque>
#include <map>
#include <vector>

namespace godot {

// The terms of a trade, as the one who offers it sees them
struct Deal {
	String id, side, kind; // side: "buy" or "sell"
	int n = 0;
	int64_t price = 0; // of all together

	static constexpr int kMostStored = 1'000'000; // of a kind, that a record may claim
	static Deal from_record(const Dictionary &record); // a count or a price out of all bounds is brought within them
	Dictionary record() const;
	bool buys() const { return side == "buy"; }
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
	int n = 0;
	String tok; // the receiver's
};

// What a restart may forget. All that it mustn't is in the profile, or in the farm's escrow.
struct Trades {
	std::vector<TradeOffer> mine;
	std::vector<IncomingOffer> received;
	int counter = 0; // for the ids of offers and gifts
	std::deque<String> announced; // ids, the oldest first
	std::map<String, double> gift_sent_at; // by id, on the session's clock

	Dictionary plot_sent; // my last summary
	int plot_rev = 0;
	bool plot_whole_next = false;
	float plot_in_s = 0;
};

} // namespace godot
