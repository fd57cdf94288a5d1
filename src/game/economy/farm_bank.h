#pragma once

#include "support/unix_now.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <optional>
#include <vector>

namespace godot {

class World;

struct LoanOffer {
	String region, title;
	int64_t amount;
	float rate; // per day

	bool operator==(const LoanOffer &) const = default;
};

// Times are Unix seconds, except for the two that count seconds of play.
struct Loan {
	String region;
	int64_t principal = 0;
	float rate = 0;
	int64_t total = 0, installment = 0;
	double start = 0;
	int paid_n = 0, missed_n = 0; // days
	double missed_at = -1; // since when a payment is late; -1: none is
	int64_t fees = 0, fees_paid = 0; // late fees: still owed, and already paid along with single days
	bool frozen = false;
	double grace = 0; // seconds of play left before a missed day freezes the region
	double take_play = 0; // seconds of play counted towards foreclosure
	double ran_until = 0; // when the bank last looked: the game may not have run since
};

// Lends money against a region, to be paid back in three days of real time. A missed day freezes the region; three days
// after the last one the bank takes it. An action that returns false has changed nothing. Signal: changed.
class FarmBank : public Node {
	GDCLASS(FarmBank, Node)

public:
	static constexpr int kDays = 3, kLateDays = 3;
	inline static double day_len = kRealDay_s; // real seconds
	static void reset_statics();

	static double now();
	static double grace_window();
	static double last_chance_window();

	// Offers
	int64_t region_value(const String &region) const; // what has been spent on it
	int64_t farm_value() const;
	std::vector<LoanOffer> offers() const;
	static float rate_for(int64_t amount, int64_t of_farm_value);
	static int64_t total_for(int64_t amount, float rate);
	bool take(const String &region);

	// The loan; all 0 without one
	bool has_loan() const { return loan.has_value(); }
	bool in_grace() const { return loan && loan->grace > 0; }
	String region_title() const;
	String call_to_pay() const; // empty unless the region is frozen
	String warning() const; // on coming back to a debt, or when the region is about to be lost; else empty
	int loan_day() const; // 1 is the day on which it was taken
	double next_due_in() const;
	double deadline_in() const; // until the last chance
	double last_chance_left() const; // seconds of play until the bank takes the region, once that countdown runs
	int64_t overdue() const;
	int64_t remaining() const;
	int64_t late_day_amount() const;

	bool pay_late_day();
	bool pay_overdue();
	bool pay_off();
	void set_frozen(bool on);

	void _process(double delta) override;
	Dictionary to_save() const;
	void load_from(const Dictionary &d);

	World *world = nullptr;
	double clock = 0; // seconds of play
	std::optional<Loan> loan;

protected:
	static void _bind_methods();

private:
	bool _charge(int64_t amount);
	void _back_in_order();
	void _unfreeze();
	void _after_payment();
	void _end_loan();
	void _commit();

	void _tick(double played_s);
	int _days_due() const;
	void _collect_day();
	void _miss_day();
	void _freeze();
	void _warn();
	void _update_fees();
	void _count_last_chance(double played_s);
	void _foreclose();
	void _catch_up(double away, bool owes);

	double _tick_t = 0;
	bool welcome_shown = false, last_chance_shown = false;
	String taken_title; // the region that the farm lost just before this load, until the player has been told
};

} // namespace godot
