// The bank's card, and its side button, which counts down to the next payment.

#include "game/economy/farm_bank.h"
#include "game/hud/hud_own.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/world/world.h"
#include "support/clock_text.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <algorithm>
#include <memory>

namespace godot {

namespace {

constexpr float kTick_s = 0.5f;
constexpr float kButtonRoom = 148; // for the countdown

const Color kPurple = "5e35b1"_c;

String clock_text(double seconds) {
	const int64_t s = as_int64(seconds);
	return s < 3600 ? minutes_and_seconds(s) : vformat("%d:%02d:%02d", s / 3600, s / 60 % 60, s % 60);
}

String due_text(double seconds) {
	const int minutes = std::max(1, int(std::ceil(seconds / 60)));
	return minutes <= 60 ? vformat("PAY IN %d MIN", minutes) : vformat("PAY IN %d H", minutes / 60);
}

String button_text(const FarmBank *bank) {
	if (!bank->has_loan())
		return "BANK";
	return bank->overdue() > 0 ? String("OVERDUE!") : due_text(bank->next_due_in());
}

String deadline_text(const FarmBank *bank) {
	if (!bank->has_loan()) // the farm is about to load without the region
		return String();
	if (!bank->loan->frozen)
		return vformat("PAY IN %s OR %s FREEZES", clock_text(bank->loan->grace), bank->region_title());
	const double left = bank->deadline_in();
	return vformat("PAY IN %s OR THE BANK TAKES IT", clock_text(left > 0 ? left : bank->last_chance_left()));
}

struct BankPage : Hud::Page {
	WeakNode<Label> next_line, deadline_line; // gone when the list is built again without them

	void write_countdowns(const FarmBank *bank) const {
		if (Label *line = next_line.get())
			line->set_text("NEXT PAYMENT IN " + clock_text(bank->next_due_in()));
		if (Label *line = deadline_line.get())
			line->set_text(deadline_text(bank));
	}
};

Label *add_line(Node *list, const String &text, int size, const Color &color) {
	return UI::add(list, UI::wrapped(UI::label(text, size, color), 570));
}

void fill_loan_offers(Hud *hud) {
	const char *terms = "BORROW MONEY ON A PART OF YOUR FARM.\nPAY IT BACK IN %d DAYS, A BIT EVERY DAY.\nMISS A PAYMENT: THAT PART STOPS WORKING.\n%d DAYS LATE: THE BANK TAKES IT!";
	add_line(hud->panel_body, vformat(terms, FarmBank::kDays, FarmBank::kLateDays), 22, Hud::col_bark);
	const std::vector<LoanOffer> offers = hud->bank->offers();
	if (offers.empty())
		add_line(hud->panel_body, hud->world->no_free_land(false), 28, Hud::col_crimson);

	for (const LoanOffer &offer : offers) {
		HBoxContainer *row = UI::add(hud->panel_body, UI::row(10));
		const String cost = vformat("%.1f%%/DAY  PAY BACK $%s", offer.rate * 100, Hud::money(FarmBank::total_for(offer.amount, offer.rate)));
		row->add_child(row_lines(UI::label(offer.title, 26, Hud::col_slate), UI::label(cost, 19, Hud::col_bark), 350));
		const Callable take = fn(hud, [hud, offer] {
			const std::vector<LoanOffer> open = hud->bank->offers();
			if (hud->own->still_as_shown(std::ranges::find(open, offer) != open.end()) && hud->bank->take(offer.region))
				hud->close_panel();
		});
		row->add_child(row_button({ "GET $" + Hud::money(offer.amount), kPurple, take }, 24, Vector2(200, 76)));
	}
}

void fill_loan(Hud *hud) {
	const Loan &loan = *hud->bank->loan;
	BankPage &card = *hud->open_page<BankPage>();
	VBoxContainer *list = hud->panel_body;
	const auto payment = [&](const String &text, int64_t (FarmBank::*due)() const, const Color &color, bool (FarmBank::*pay)()) {
		const int64_t amount = (hud->bank->*due)();
		UI::on_press(UI::add(list, UI::button(text + Hud::money(amount), color, 28, Vector2(520, 84))), [=] {
			if (hud->own->still_as_shown((hud->bank->*due)() == amount))
				hud->own->afforded((hud->bank->*pay)());
		});
	};

	add_line(list, vformat("LOAN DAY %d OF %d  (ONE PAYMENT EVERY 24 HOURS)", std::min(hud->bank->loan_day(), FarmBank::kDays), FarmBank::kDays), 22, Hud::col_bark);
	add_line(list, vformat("LOAN $%s ON %s", Hud::money(loan.principal), hud->bank->region_title()), 32, kPurple);
	add_line(list, vformat("INTEREST %.1f%% A DAY", loan.rate * 100), 24, Hud::col_slate);
	add_line(list, vformat("PAID %d / %d DAYS  ($%s A DAY)", loan.paid_n, FarmBank::kDays, Hud::money(loan.installment)), 24, Hud::col_slate);
	if (loan.paid_n + loan.missed_n < FarmBank::kDays)
		card.next_line = add_line(list, String(), 26, Hud::col_forest);
	if (const int64_t overdue = hud->bank->overdue(); overdue > 0) {
		const String frozen = loan.frozen ? vformat("\n%s IS FROZEN!", hud->bank->region_title()) : String();
		add_line(list, vformat("OVERDUE $%s (LATE FEES $%s)", Hud::money(overdue), Hud::money(loan.fees)) + frozen, 26, Hud::col_crimson);
		card.deadline_line = add_line(list, String(), 24, Hud::col_crimson);
		if (loan.missed_n > 1)
			payment("PAY ONE DAY $", &FarmBank::late_day_amount, "fb8c00"_c, &FarmBank::pay_late_day);
		if (overdue < hud->bank->remaining())
			payment("PAY OVERDUE $", &FarmBank::overdue, Hud::col_red, &FarmBank::pay_overdue);
	}
	payment("PAY ALL $", &FarmBank::remaining, Hud::col_green, &FarmBank::pay_off);
	card.write_countdowns(hud->bank);
}

} // namespace

void Hud::show_bank(FarmBank *p_bank) {
	bank = p_bank;
	bank_button = _side_button("BANK", kPurple, fn(this, [this] { _show_bank(); }));
	_layout_side();
	bank->connect("changed", fn(this, [this] {
		if (open_page<BankPage>())
			request_refresh();
	}));
}

void Hud::_show_bank() {
	if (!bank)
		return;
	VBoxContainer *box = _modal_card();
	page = std::make_unique<BankPage>();
	box->add_child(UI::label("FARM BANK", 54, kPurple));
	const Ref<Texture2D> house = bank_picture();
	box->add_child(UI::picture(house, house->get_size()));
	panel_body = scrolling_list(box, Vector2(590, 520), 10);
	panel_fill = fn(this, [this] { _fill_bank(); });
	_fill_bank();
	own->close_button(box);
}

void Hud::_fill_bank() {
	if (bank->has_loan())
		fill_loan(this);
	else
		fill_loan_offers(this);
}

void Hud::_bank_tick(float delta) {
	if (!bank || (own->bank_timer += delta) < kTick_s)
		return;
	own->bank_timer = 0;
	const bool overdue = bank->overdue() > 0;
	menu_badge->set_visible(overdue);
	if (const auto *card = open_page<BankPage>())
		card->write_countdowns(bank);

	const String text = button_text(bank);
	if (text == bank_button->get_text())
		return;
	const Color color = overdue ? col_red : kPurple;
	bank_button->set_text(text);
	bank_button->set_button_icon(bank->has_loan() ? Ref<Texture2D>() : UI::icon("bank")); // there is no room for it beside a countdown
	bank_button->add_theme_stylebox_override("normal", UI::style_box(color, 30, dim(color, 0.65f), 6, 8));
	own->size_bank_text();
}

void Hud::Own::size_bank_text() {
	if (Button *button = hud->bank_button)
		button->add_theme_font_size_override("font_size", UI::fitting_size(Lang::t(button->get_text()), kButtonRoom, 24, 16));
}

} // namespace godot
