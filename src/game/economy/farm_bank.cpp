#include "game/economy/farm_bank.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/economy/farm_tips.h"
#include "game/economy/region_goals.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"
#include "game/world/launch.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/records.h"
#include "support/unix_now.h"

#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace godot {

namespace {

constexpr double kTick_s = 0.5;
constexpr int64_t kSmallestLoan = 500;
constexpr int kMostFeeDays = 3;
constexpr int64_t kMostOwed = FarmData::kMostMoney / 10; // the most that a save may claim

// A foreclosure rebuilds the farm, and its toast would go with the old HUD.
String &region_just_taken() {
	static String &title = lasting<String>();
	return title;
}

// Rounded down, and small enough for an int whatever the clock says
int bank_days_in(double seconds) {
	return as_int(std::floor(seconds / FarmBank::day_len), 0, -1'000'000, 1'000'000);
}

int minutes_in(double seconds) {
	return std::max(1, int(std::ceil(seconds / 60)));
}

double shortest_absence() { // a shorter one brings no grace
	return std::min(1800.0, FarmBank::day_len / 4);
}

Dictionary record_of(const Loan &loan) {
	return dictionary_of({
		{ "region", loan.region },
		{ "principal", loan.principal },
		{ "rate", loan.rate },
		{ "total", loan.total },
		{ "installment", loan.installment },
		{ "start", loan.start },
		{ "paid_n", loan.paid_n },
		{ "missed_n", loan.missed_n },
		{ "missed_at", loan.missed_at },
		{ "fees", loan.fees },
		{ "fees_paid", loan.fees_paid },
		{ "frozen", loan.frozen },
		{ "real", true },
		{ "grace", loan.grace },
		{ "take_play", loan.take_play },
		{ "ran_until", loan.ran_until },
	});
}

// None when the record names no region or nothing is left to pay: such a loan could never end.
std::optional<Loan> loan_of(const Dictionary &record) {
	const auto amount = [&](const char *key) { return read_int64(record, key, 0, 0, kMostOwed); };
	Loan loan;
	loan.region = read_text(record, "region");
	loan.principal = amount("principal");
	loan.rate = float(read_number(record, "rate", 0, 0, 1));
	loan.total = amount("total");
	loan.installment = amount("installment");
	loan.paid_n = read_int(record, "paid_n", 0, 0, FarmBank::kDays);
	loan.grace = read_number(record, "grace", 0, 0, kRealDay_s);
	loan.take_play = read_number(record, "take_play", 0, 0);
	loan.ran_until = read_number(record, "ran_until", read_number(Save::instance->farm, "saved_at", FarmBank::now()), 0, 1e12);
	if (Region::named(loan.region) < 0 || loan.installment < 1 || loan.paid_n == FarmBank::kDays)
		return std::nullopt;

	if (!read_flag(record, "real")) { // from a version whose bank counted days of play: its times mean nothing here
		loan.start = FarmBank::now() - FarmBank::day_len * loan.paid_n;
		return loan;
	}
	loan.start = read_number(record, "start", 0, 0, 1e12);
	loan.missed_n = read_int(record, "missed_n", 0, 0, FarmBank::kDays - loan.paid_n);
	loan.missed_at = read_number(record, "missed_at", -1, -1, 1e12);
	loan.fees = amount("fees");
	loan.fees_paid = amount("fees_paid");
	loan.frozen = read_flag(record, "frozen");
	return loan;
}

} // namespace

void FarmBank::_bind_methods() {
	ADD_SIGNAL(MethodInfo("changed"));
	ClassDB::bind_method(D_METHOD("warning"), &FarmBank::warning);
}

void FarmBank::reset_statics() {
	day_len = kRealDay_s;
	region_just_taken() = String();
}

double FarmBank::now() {
	return Time::get_singleton()->get_unix_time_from_system();
}

double FarmBank::grace_window() {
	return std::min(600.0, day_len / 4);
}

double FarmBank::last_chance_window() {
	return std::min(1800.0, day_len / 2);
}

// --- Offers

int64_t FarmBank::region_value(const String &region) const {
	int64_t spent = 0;
	for (const Entry &entry : Entry::all()) {
		if (!FarmData::entry_in_region(entry, region))
			continue;
		const Array costs = entry.costs();
		for (int level = std::min(world->level_of(entry.id()), int(costs.size())); level > 0; level--)
			spent += int64_t(costs[level - 1]);
	}
	return spent;
}

int64_t FarmBank::farm_value() const {
	int64_t value = 0;
	const Array open = world->open_regions.keys();
	for (int i = 0; i < open.size(); i++)
		value += region_value(open[i]);
	return std::max<int64_t>(1, value);
}

std::vector<LoanOffer> FarmBank::offers() const {
	const int64_t whole = farm_value();
	std::vector<LoanOffer> list;
	for (const Region &region : Region::all()) {
		const String id = region.id;
		if (!RegionGoals::is_bought_land(id) || !world->open_regions.has(id))
			continue;
		const int64_t amount = region_value(id) * 6 / 1000 * 100; // 60 %, in whole hundreds
		if (amount >= kSmallestLoan)
			list.push_back({ id, region.title, amount, rate_for(amount, whole) });
	}
	return list;
}

float FarmBank::rate_for(int64_t amount, int64_t of_farm_value) {
	const double share = std::clamp(double(amount) / double(of_farm_value), 0.0, 1.0);
	return float(Math::snapped(0.04 + 0.08 * share, 0.001));
}

int64_t FarmBank::total_for(int64_t amount, float rate) {
	// In thousandths, the unit of the rates: a float's error would show in a large loan.
	return amount + (amount * kDays * std::llround(double(rate) * 1000) + 500) / 1000;
}

bool FarmBank::take(const String &region) {
	const std::vector<LoanOffer> open = offers();
	const auto offer = std::ranges::find(open, region, &LoanOffer::region);
	if (loan || offer == open.end())
		return false;
	const int64_t total = total_for(offer->amount, offer->rate);
	loan = Loan{ .region = region, .principal = offer->amount, .rate = offer->rate, .total = total, .installment = (total + kDays - 1) / kDays, .start = now(), .ran_until = now() };
	last_chance_shown = false;
	world->gain(loan->principal, above_farmer(world, 3));
	Sfx::instance->play("money_in");
	world->hud->toast(vformat("LOAN $%d! PAY $%d A DAY", loan->principal, loan->installment));
	_commit();
	return true;
}

// --- What is owed

String FarmBank::region_title() const {
	return loan ? Region::title_of(loan->region) : String();
}

String FarmBank::call_to_pay() const {
	return loan && loan->frozen ? vformat("PAY THE BANK: %s IS FROZEN", region_title()) : String();
}

String FarmBank::warning() const {
	if (!loan || loan->missed_n == 0)
		return String();
	if (in_grace() && loan->frozen)
		return vformat("WELCOME BACK! THE BANK WANTS $%d\n%s STAYS FROZEN UNTIL YOU PAY", overdue(), region_title());
	if (in_grace())
		return vformat("WELCOME BACK! THE BANK WANTS $%d\nPAY WITHIN %d MIN OR %s FREEZES", overdue(), minutes_in(loan->grace), region_title());
	if (deadline_in() <= 0)
		return vformat("LAST CHANCE! THE BANK WANTS $%d\nPAY WITHIN %d MIN OR IT TAKES %s", overdue(), minutes_in(last_chance_left()), region_title());
	return String();
}

int FarmBank::loan_day() const {
	return loan ? std::max(0, bank_days_in(now() - loan->start)) + 1 : 0;
}

double FarmBank::next_due_in() const {
	return loan ? std::max(0.0, loan->start + day_len * (loan->paid_n + loan->missed_n + 1) - now()) : 0;
}

double FarmBank::deadline_in() const {
	return loan ? std::max(0.0, loan->start + day_len * (kDays + kLateDays) - now()) : 0;
}

double FarmBank::last_chance_left() const {
	return loan ? std::max(0.0, last_chance_window() - loan->take_play) : 0;
}

int64_t FarmBank::overdue() const {
	return loan ? loan->missed_n * loan->installment + loan->fees : 0;
}

int64_t FarmBank::remaining() const {
	return loan ? (kDays - loan->paid_n) * loan->installment + loan->fees : 0;
}

int64_t FarmBank::late_day_amount() const {
	return loan && loan->missed_n > 0 ? loan->installment + (loan->fees + loan->missed_n - 1) / loan->missed_n : 0;
}

// --- Paying

bool FarmBank::_charge(int64_t amount) {
	if (amount < 1 || world->money < amount)
		return false;
	world->pay(amount, above_farmer(world, 3));
	return true;
}

bool FarmBank::pay_late_day() {
	const int64_t amount = late_day_amount();
	if (!_charge(amount))
		return false;
	const int64_t fee = amount - loan->installment;
	loan->paid_n++;
	loan->missed_n--;
	loan->fees -= fee;
	loan->fees_paid += fee;
	if (loan->missed_n > 0)
		world->hud->toast(vformat("PAID ONE DAY! %d MORE LATE", loan->missed_n), Hud::WARNING);
	else
		_back_in_order();
	_after_payment();
	return true;
}

bool FarmBank::pay_overdue() {
	if (!_charge(overdue()))
		return false;
	loan->paid_n += std::exchange(loan->missed_n, 0);
	_back_in_order();
	_after_payment();
	return true;
}

bool FarmBank::pay_off() {
	if (!_charge(remaining()))
		return false;
	_end_loan();
	_commit();
	return true;
}

void FarmBank::set_frozen(bool on) {
	if (!loan)
		return;
	loan->frozen = on;
	world->mark_mortgaged(loan->region, on);
}

void FarmBank::_back_in_order() {
	_unfreeze();
	world->hud->toast("BANK PAID! FARM WORKS AGAIN", Hud::GOOD);
}

void FarmBank::_unfreeze() {
	loan->take_play = 0;
	loan->fees = loan->fees_paid = 0;
	loan->missed_at = -1;
	set_frozen(false);
}

void FarmBank::_after_payment() {
	Sfx::instance->play("money_out");
	if (loan->paid_n >= kDays)
		_end_loan();
	_commit();
}

void FarmBank::_end_loan() {
	set_frozen(false);
	loan.reset();
	world->hud->toast("LOAN PAID OFF!", Hud::GOOD);
	world->mission_event("loan", "", 1);
	Sfx::instance->play("jingle_star");
}

void FarmBank::_commit() {
	world->save_now();
	emit_signal("changed");
}

// --- The days

void FarmBank::_process(double delta) {
	if (world->visiting) // a friend's debts are his own
		return;
	if (!taken_title.is_empty())
		world->hud->toast(vformat("THE BANK TOOK %s!", std::exchange(taken_title, String())), Hud::BAD);
	clock += delta;
	if (!loan)
		return;
	loan->grace = std::max(0.0, loan->grace - delta);
	if ((_tick_t += delta) < kTick_s)
		return;
	// The pause card, a phone that was put away and a laptop that slept stop the game without closing it. That happens often, so
	// it brings grace only for a day that fell due meanwhile.
	if (const double away = now() - loan->ran_until; away >= shortest_absence())
		_catch_up(away, _days_due() > loan->paid_n + loan->missed_n);
	_tick(std::exchange(_tick_t, 0));
	if (loan)
		loan->ran_until = now();
}

// The order matters: what can be paid is paid before anything is held against the farm.
void FarmBank::_tick(double played_s) {
	while (pay_late_day()) {
	}
	while (loan && loan->paid_n + loan->missed_n < _days_due())
		_collect_day();
	if (!loan)
		return;
	if (loan->missed_n == 0) {
		if (loan->frozen) {
			_unfreeze();
			emit_signal("changed");
		}
		return;
	}

	if (in_grace()) {
		if (!std::exchange(welcome_shown, true))
			_warn();
	} else if (!loan->frozen) {
		_freeze();
		_commit();
	}
	_update_fees();
	if (deadline_in() <= 0 && !in_grace())
		_count_last_chance(played_s);
	if (loan->take_play >= last_chance_window())
		_foreclose();
}

int FarmBank::_days_due() const {
	return std::min(kDays, bank_days_in(now() - loan->start));
}

void FarmBank::_collect_day() {
	if (loan->missed_n > 0 || !_charge(loan->installment)) {
		_miss_day();
		return;
	}
	loan->paid_n++;
	world->hud->toast(vformat("BANK TOOK TODAY'S $%d", loan->installment));
	_after_payment();
}

void FarmBank::_miss_day() {
	loan->missed_n++;
	if (loan->missed_at < 0)
		loan->missed_at = std::max(loan->start + day_len * (loan->paid_n + loan->missed_n), loan->ran_until);
	Sfx::instance->play("alert_loss");
	if (!in_grace())
		_freeze();
	_commit();
}

void FarmBank::_freeze() {
	world->hud->toast(vformat("MISSED BANK PAYMENT! %s FROZEN", region_title()), Hud::BAD);
	set_frozen(true);
}

void FarmBank::_warn() {
	world->tips->alert(Callable(this, "warning"));
}

// A tenth of an installment for each day of lateness that has begun, however many payments were missed
void FarmBank::_update_fees() {
	const int days = std::clamp(bank_days_in(now() - loan->missed_at) + 1, 0, kMostFeeDays);
	const int64_t fees = std::max<int64_t>(0, (loan->installment + 5) / 10 * days - loan->fees_paid);
	if (std::exchange(loan->fees, fees) != fees)
		emit_signal("changed");
}

void FarmBank::_count_last_chance(double played_s) {
	if (!std::exchange(last_chance_shown, true)) {
		_warn();
		if (!world->hud->panel_closed()) // the time runs on behind a card
			world->hud->toast(warning(), Hud::BAD);
	}
	loan->take_play += played_s;
}

void FarmBank::_foreclose() {
	const String region = loan->region;
	region_just_taken() = region_title();
	loan.reset(); // the land isn't unfrozen: the farm is about to load without it
	Sfx::instance->play("alert_loss");
	world->foreclose(region);
}

// --- Saving and loading

Dictionary FarmBank::to_save() const {
	return dictionary_of({ { "clock", clock }, { "loan", loan ? record_of(*loan) : Dictionary() } });
}

// The days that fell due meanwhile are left to the first tick.
void FarmBank::load_from(const Dictionary &d) {
	clock = read_number(d, "clock", 0, 0);
	loan = loan_of(read_dictionary(d, "loan"));
	taken_title = std::exchange(region_just_taken(), String());
	if (!loan)
		return;
	if (!world->visiting)
		_catch_up(launch.away_s >= 0 ? launch.away_s : now() - loan->ran_until, loan->missed_n > 0 || _days_due() > loan->paid_n);
	if (loan->frozen)
		world->mark_mortgaged(loan->region, true);
}

void FarmBank::_catch_up(double away, bool owes) {
	loan->ran_until = now();
	if (away <= 0)
		return;
	if (loan->missed_at >= 0) // time in which the game didn't run doesn't count as late
		loan->missed_at += away;
	if (!owes || away < shortest_absence())
		return;
	loan->grace = std::max(loan->grace, grace_window());
	welcome_shown = last_chance_shown = false;
	UtilityFunctions::print("KESTOVA bank back after ", as_int64(away), "s: grace ", int(grace_window()), "s");
}

} // namespace godot
