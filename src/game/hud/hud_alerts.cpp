// The PROBLEMS button, and the panel with the advisor's alerts.

#include "game/data/goods.h"
#include "game/economy/trader_market.h"
#include "game/hud/hud_own.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/management/farm_advisor.h"
#include "game/management/farm_services.h"
#include "game/sound/sfx.h"
#include "game/world/unlock_tile.h"
#include "game/world/world.h"

#include <godot_cpp/classes/property_tweener.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr int kManyProblems = 4;

struct AlertsPage : Hud::Page {
	std::vector<Alert> shown;
};

struct Rank {
	const char *kind;
	int rank; // the lower, the more urgent
};
constexpr Rank kAlertRanks[] = { { "bank", 0 }, { "v", 0 }, { "b", 1 }, { "h", 2 }, { "s", 3 }, { "m", 4 }, { "mood", 5 }, { "tip", 7 } };
constexpr int kFirstUnhurried = 3, kUsualRank = 5, kFirstHarmless = 6;

const Color kMarketYellow = "f9a825"_c, kBankPurple = "5e35b1"_c;

int alert_rank(const Alert &alert) {
	if (alert.title.contains("FULL"))
		return kFirstHarmless;
	const String kind = alert.kind();
	const auto row = std::ranges::find_if(kAlertRanks, [&](const Rank &rank) { return kind == rank.kind; });
	return row != std::end(kAlertRanks) ? row->rank : kUsualRank;
}

Control *severity_stripe(int rank) {
	Panel *stripe = UI::plate(UI::style_box(rank < kFirstUnhurried ? Hud::col_red : rank < kFirstHarmless ? "ffa000"_c : "90a4ae"_c, 3));
	stripe->set_custom_minimum_size(Vector2(6, 0));
	return stripe;
}

// A plank that sinks when it is pressed
Ref<StyleBoxFlat> wood_style(bool pressed) {
	const Ref<StyleBoxFlat> wood = UI::style_box(dim(Hud::col_wood, pressed ? 0.92f : 1), 16, Hud::col_wood_dark, 4);
	wood->set_shadow_color(Hud::col_wood_deep);
	wood->set_shadow_size(1);
	wood->set_shadow_offset(Vector2(0, pressed ? 2 : 6));
	return wood;
}

Label *translated_lines(const String &text, int font_size, const Color &color) {
	Label *label = UI::wrapped(UI::raw_label(text, font_size, color), 170);
	label->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	label->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	return label;
}

String cause_text(const Alert &alert) {
	PackedStringArray goods;
	for (const String &good : alert.why)
		goods.append(Lang::t(Good::name_of(good)));
	return Lang::t("CAUSE: ") + String(" > ").join(goods);
}

Button *fix_button(const String &text, const Color &color, std::function<void()> action) {
	Button *button = UI::on_press(UI::button(text, color, 24, Vector2(120, 60)), std::move(action));
	button->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	return button;
}

String price_text(int64_t price) {
	return "$" + Hud::short_money(price);
}

void alert_row(Hud *hud, const Alert &alert) {
	const int rank = alert_rank(alert);
	HBoxContainer *row = hud->_list_row(Lang::t(alert.title), String(), Hud::col_forest, {}, alert.icon.is_empty() ? Ref<Texture2D>() : Hud::item_icon(alert.icon));
	Control *lines = Object::cast_to<Control>(row->get_child(row->get_child_count() - 1));
	Label *title = Object::cast_to<Label>(lines->get_child(0));
	UI::recolor(title, rank < kFirstUnhurried ? Hud::col_crimson : Hud::col_slate);
	Object::cast_to<Control>(lines->get_child(1))->hide(); // the detail line, which is empty
	if (alert.why.size() >= 2)
		lines->add_child(translated_lines(cause_text(alert), 19, Hud::col_brown));
	lines->add_theme_constant_override("separation", 6);
	for (const AlertFix &fix : alert.fixes)
		UI::add(lines, UI::card(UI::padded(UI::style_box("e8f5e9"_c, 16), 12, 8, 4, 4)))->add_child(hud->_fix_row(fix));
	row->move_child(UI::add(row, severity_stripe(rank)), 0);
}

Button *go_button(Hud *hud, const AlertFix &fix) {
	Button *button = fix_button("GO", Hud::col_blue, [hud, fix] {
		hud->close_panel();
		if (fix.text.begins_with("HIRE")) { // and there is no tile for that
			hud->market_tab = "MORE";
			hud->_show_market();
		} else {
			hud->world->teleport(fix.at, Lang::t(fix.text));
			hud->world->offer_move(fix.what);
		}
	});
	button->set_text_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	UI::add(button, UI::glyph("arrow", 24, UI::white), Control::PRESET_TOP_LEFT, Rect2(84, 16, 24, 24));
	return button;
}

// Null for what is only advice
Button *button_for(Hud *hud, const AlertFix &fix) {
	World *world = hud->world;
	switch (fix.action) {
		case AlertFix::BUY:
			return fix_button(price_text(TraderMarket::rush_price(fix.what)), kMarketYellow, [=] {
				if (world->market->barred(fix.what, TraderMarket::pack_size(fix.what)) != Barred::NO)
					return hud->toast("NO PLACE FOR IT ON YOUR FARM", Hud::REFUSAL);
				if (!hud->own->afforded(world->market->rush_buy(fix.what, fix.place)))
					return;
				world->advisor->note_delivery(fix);
				hud->refresh_panel();
			});
		case AlertFix::MEDICINE:
			return fix_button(Lang::t("BUY"), Hud::col_green, [=] {
				hud->close_panel();
				world->services->med_alert_due();
			});
		case AlertFix::HIRE:
			return fix_button(price_text(fix.price), kMarketYellow, [=] {
				if (hud->own->afforded(world->market->hire(fix.what, fix.price)))
					hud->close_panel();
			});
		case AlertFix::EXTRA:
			return fix_button(price_text(world->market->extra_price(fix.what)), kMarketYellow, [=] {
				if (hud->own->accepted(world->market->buy_extra(fix.what)))
					hud->close_panel();
			});
		case AlertFix::PAY:
			return fix_button(Lang::t("PAY"), kBankPurple, [=] {
				hud->close_panel();
				hud->_show_bank();
			});
		case AlertFix::MOVE:
			return go_button(hud, fix);
		case AlertFix::GO:
			break;
	}
	if (!fix.at.is_finite())
		return nullptr;
	const String id = world->hire_tile_at(fix.at);
	if (id.is_empty())
		return go_button(hud, fix);
	const int64_t price = world->tile_of(id)->remaining();
	return fix_button(price_text(price), Hud::col_green, [=] {
		const UnlockTile *tile = world->tile_of(id);
		const bool is_hired = !tile || tile->remaining() > price; // the farmer, who stands there, has just paid for it: don't buy the next one
		if (is_hired || hud->own->accepted(world->buy_tile(id)))
			hud->close_panel();
	});
}

} // namespace

// --- The button

void Hud::add_alerts_button() {
	auto &problems = own->problems;
	alert_button = own->add_over_field(memnew(Button), root);
	UI::place(alert_button, Control::PRESET_TOP_RIGHT, Rect2(-200, side_top + 86, 184, 76));
	alert_button->set_focus_mode(Control::FOCUS_NONE);
	UI::set_faces(alert_button, wood_style(false), wood_style(true));
	UI::on_press(alert_button, [this] {
		Sfx::instance->play("ui_tap");
		show_alerts();
	});

	problems.counted = UI::add(alert_button, UI::row(10), Control::PRESET_FULL_RECT, Rect2(14, 0, -24, 0));
	Control *holder = UI::add(problems.counted, UI::holder(Vector2(40, 40))); // a container would straighten the tilted badge
	holder->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	problems.badge = UI::add(holder, UI::card(UI::style_box(col_amber, 10)));
	problems.badge->set_custom_minimum_size(Vector2(40, 40));
	problems.badge->set_pivot_offset(Vector2(20, 20));
	problems.badge->set_rotation(Math::deg_to_rad(-6.0f));
	problems.number = UI::add(problems.badge, UI::label("0", 24));
	problems.title = UI::add(problems.counted, UI::label("PROBLEMS", 19, col_board_paper, 6));
	problems.title->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	own->size_alerts_title();

	problems.ok = UI::add(alert_button, UI::row(6, BoxContainer::ALIGNMENT_CENTER), Control::PRESET_FULL_RECT);
	UI::add(problems.ok, UI::glyph("check", 30, "c5f5a0"_c))->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	problems.ok->add_child(UI::label("OK", 26, col_board_paper, 6));
	set_alert_count(0);
}

void Hud::Own::size_alerts_title() {
	if (problems.title)
		problems.title->add_theme_font_size_override("font_size", Lang::arabic() ? 26 : 19);
}

void Hud::set_alert_count(int n) {
	if (const auto *card = open_page<AlertsPage>(); card && card->shown != world->advisor->alerts)
		request_refresh();
	auto &problems = own->problems;
	if (!alert_button || n == alert_count)
		return;
	const int before = std::exchange(alert_count, n);
	const bool many = n >= kManyProblems;
	problems.number->set_text(String::num_int64(n));
	problems.title->set_text(n == 1 ? "PROBLEM" : "PROBLEMS");
	UI::recolor(problems.number, many ? UI::white : col_espresso);
	problems.badge->add_theme_stylebox_override("panel", UI::padded(UI::style_box(many ? col_red : col_amber, 10, col_board_paper, 3), 4, 4, 0, 0));
	problems.counted->set_visible(n > 0);
	problems.ok->set_visible(n == 0);
	alert_button->set_offset(SIDE_LEFT, n == 0 ? -166 : -200);
	if ((n == 0) != (before == 0))
		_layout_side();
	if (before >= 0 && n > before)
		own->wobble_alerts_button();
}

void Hud::Own::wobble_alerts_button() {
	if (problems.wobble.is_valid())
		problems.wobble->kill();
	UI::pop(hud->alert_button, 1.12f);
	problems.wobble = hud->alert_button->create_tween();
	for (const float degrees : { 6.0f, -6.0f, 3.0f, 0.0f })
		problems.wobble->tween_property(hud->alert_button, "rotation", Math::deg_to_rad(degrees), 0.0875)->set_trans(Tween::TRANS_SINE);
}

// --- The panel

void Hud::show_alerts() {
	if (world && world->services && world->services->med_alert_due())
		return; // the vet's card has come up instead
	_open_panel("FARM ALERTS", col_red, Callable(this, "_fill_alerts"), Array(), String(), Callable(), std::make_unique<AlertsPage>());
}

void Hud::_fill_alerts() {
	std::vector<Alert> alerts = world && world->advisor ? world->advisor->alerts : std::vector<Alert>();
	if (auto *card = open_page<AlertsPage>()) {
		if (!card->shown.empty() && card->shown != alerts)
			UI::hold_taps(panel_body); // a row may have more or fewer fixes now, which moves those below
		card->shown = alerts;
	}
	if (alerts.empty()) {
		UI::add(panel_body, UI::icon_tile(col_green, Ref<Texture2D>(), "check", 96))->set_h_size_flags(Control::SIZE_SHRINK_CENTER);
		_body_text("ALL GOOD! NO PROBLEMS ON THE FARM RIGHT NOW.", col_forest, 28);
		return;
	}
	std::ranges::stable_sort(alerts, {}, alert_rank);
	for (const Alert &alert : alerts)
		alert_row(this, alert);
}

HBoxContainer *Hud::_fix_row(const AlertFix &fix) {
	HBoxContainer *row = UI::row(8);
	row->add_child(translated_lines(Lang::t(fix.text), 21, col_forest));
	if (Button *button = button_for(this, fix))
		row->add_child(button);
	return row;
}

} // namespace godot
