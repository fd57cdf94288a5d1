#include "game/data/goods.h"
#include "game/economy/farm_gifts.h"
#include "game/hud/hud_own.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/clock_text.h"
#include "support/counted.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/grid_container.hpp>
#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/property_tweener.hpp>

#include <algorithm>
#include <memory>
#include <utility>

namespace godot {

namespace {

const Color kCountdown = "ffd54f"_c;

constexpr const char *kHowToEarn[] = {
	"KEEP PLAYING: A BOX EVERY 20 MINUTES",
	"+1 BOX FOR EVERY 10% OF YOUR FARM",
	"+1 BOX FOR EVERY 1% HAPPY FROM 95%",
	"BOXES GROW WITH YOUR FARM!",
	"ONLY 1 BOX PER 10 MINUTES",
};

struct GiftRulesPage : Hud::Page {
	Label *countdown = nullptr;
};

String next_box_in(int secs) {
	return "NEXT BOX IN " + minutes_and_seconds(secs);
}

String button_text(int count, int secs) {
	if (count == 0)
		return minutes_and_seconds(secs);
	if (count == 1)
		return "OPEN!";
	return count <= 999 ? vformat(String::utf8("×%d"), count) : String("999+");
}

Ref<Tween> beckon(Button *button) {
	button->set_pivot_offset(Vector2(92, 38));
	const Ref<Tween> pulse = button->create_tween()->set_loops()->set_trans(Tween::TRANS_SINE);
	pulse->tween_property(button, "scale", Vector2(1.1f, 1.1f), 0.35);
	pulse->tween_property(button, "scale", Vector2(1, 1), 0.35);
	pulse->tween_interval(0.8);
	return pulse;
}

// If the card is closed meanwhile, `then` never runs and the box goes on waiting.
void rattle(Control *box, const Callable &then) {
	box->set_pivot_offset(Vector2(150, 150));
	const Ref<Tween> tween = box->create_tween();
	for (int shake = 0; shake < 3; shake++) {
		tween->tween_callback(fn(box, [] { Sfx::instance->play("gift_rattle"); }));
		tween->tween_property(box, "rotation", 0.12, 0.07);
		tween->tween_property(box, "rotation", -0.12, 0.07);
	}
	tween->tween_property(box, "rotation", 0.0, 0.05);
	tween->tween_property(box, "scale", Vector2(1.3f, 1.3f), 0.12);
	tween->tween_property(box, "modulate:a", 0.0, 0.12);
	tween->tween_callback(then);
}

// Prizes fade in one after the other.
void add_prize(GridContainer *grid, const Ref<Texture2D> &icon, const String &text) {
	const double delay = 0.12 * grid->get_child_count();
	HBoxContainer *row = UI::add(grid, UI::row(8));
	row->set_custom_minimum_size(Vector2(270, 0));
	if (icon.is_valid())
		row->add_child(Hud::_icon_frame(icon, 90));
	float width = 172; // or that of its longest word, which would be broken otherwise
	for (const String &word : text.split(" "))
		width = std::max(width, UI::text_width(word, 28) + 4);
	Label *label = UI::add(row, UI::wrapped(UI::raw_label(UI::bidi(text), 28, Hud::col_slate), width));
	label->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	label->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	row->set_modulate(Color(1, 1, 1, 0));
	row->create_tween()->tween_property(row, "modulate:a", 1.0, 0.2)->set_delay(delay);
}

void show_gift_rules(Hud *hud) {
	VBoxContainer *card = hud->_modal_card();
	card->add_child(UI::label("GIFT BOXES", 50, Hud::col_rust));
	card->add_child(Hud::_icon_frame(Hud::plain_gift_icon(1), 260));
	const auto add_line = [card](const String &text) { return UI::add(card, UI::wrapped(UI::label(text, 28, "5d4037"_c), 560)); };
	auto page = std::make_unique<GiftRulesPage>();
	page->countdown = add_line(next_box_in(hud->world->gifts->seconds_to_next()));
	hud->page = std::move(page);
	for (const char *rule : kHowToEarn)
		add_line(rule);
	hud->own->close_button(card);
}

void show_gift(Hud *hud, const Dictionary &box) {
	VBoxContainer *card = hud->_modal_card();
	card->add_child(UI::label(FarmGifts::box_name(box), 50, Hud::col_rust));
	card->add_child(UI::label(FarmGifts::reason_text(box), 28, Hud::col_forest));
	CenterContainer *stage = UI::add(card, memnew(CenterContainer));
	stage->set_custom_minimum_size(Vector2(560, 330));
	PanelContainer *frame = UI::add(stage, Hud::_icon_frame(Hud::gift_icon(box), 300));

	Button *open = UI::add(card, UI::button("OPEN!", Hud::col_green, 40, Vector2(340, 100)));
	UI::on_press(open, [hud, open, frame] {
		open->set_disabled(true);
		rattle(frame, fn(hud, [hud] { hud->_gift_opened(hud->world->gifts->open()); }));
	});
}

} // namespace

// ---- The button

void Hud::_build_gift_button() {
	auto &gift = own->gift;
	gift_button = memnew(Button);
	gift_button->set_focus_mode(Control::FOCUS_NONE);
	gift_button->set_custom_minimum_size(Vector2(184, 76));
	const Ref<StyleBox> face = UI::style_box(col_shade, 30, "ffca28"_c, 2, 6);
	UI::set_faces(gift_button, face, face);
	UI::place(gift_button, Control::PRESET_TOP_RIGHT, Rect2(-200, side_top, 184, 76));
	UI::on_press(own->add_over_field(gift_button, root), [this] {
		Sfx::instance->play("ui_tap");
		_show_gifts();
	});

	HBoxContainer *row = UI::add(gift_button, UI::row(4), Control::PRESET_FULL_RECT);
	gift.icon = UI::add(row, UI::picture(plain_gift_icon(1), Vector2(70, 70)));
	gift.icon->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	gift.label = UI::add(row, UI::label("20:00", 30, kCountdown));
	gift.label->set_h_size_flags(Control::SIZE_EXPAND_FILL);
}

void Hud::update_gift_button(int count, int secs, const Dictionary &box) {
	auto &gift = own->gift;
	if (!gift_button || (count == gift.count && secs == gift.secs))
		return;
	gift.secs = secs;
	if (const auto *card = open_page<GiftRulesPage>())
		card->countdown->set_text(next_box_in(secs));
	gift.icon->set_texture(count > 0 ? gift_icon(box) : plain_gift_icon(1));
	gift.label->set_text(button_text(count, secs));
	UI::recolor(gift.label, count > 0 ? "76ff03"_c : kCountdown);
	if (count == gift.count)
		return;
	gift.count = count;
	if (gift.pulse.is_valid())
		gift.pulse->kill();
	gift_button->set_scale(Vector2(1, 1));
	gift.pulse = count > 0 ? beckon(gift_button) : Ref<Tween>();
}

// ---- The cards

void Hud::_show_gifts() {
	if (!world)
		return;
	if (world->gifts->waiting.is_empty())
		show_gift_rules(this);
	else
		show_gift(this, world->gifts->waiting[0]);
}

void Hud::_gift_opened(const Dictionary &result) {
	if (result.is_empty()) {
		close_panel();
		return;
	}
	VBoxContainer *card = _modal_card();
	UI::hold_taps(card);
	card->add_child(UI::label("YOU GOT:", 50, col_rust));
	GridContainer *grid = UI::add(card, UI::grid(2, 10));
	grid->add_theme_constant_override("h_separation", 20);

	add_prize(grid, golden_egg_icon(), Lang::t(counted("+%d GOLDEN EGG(S)", read_int(result, "gold"))));
	const Dictionary items = read_dictionary(result, "items");
	const Array goods = items.keys();
	for (int i = 0; i < goods.size(); i++) {
		const String good = goods[i];
		add_prize(grid, item_icon(good), Lang::t("+" + Good::counted(read_int(items, good), good)));
	}
	if (const int64_t cash = read_int64(result, "cash"); cash > 0)
		add_prize(grid, Ref<Texture2D>(), "+$" + money(cash));
	if (!items.is_empty())
		card->add_child(UI::label("GOODS WENT TO YOUR COUNTERS", 22, col_bark));

	const bool more = !world->gifts->waiting.is_empty();
	Button *button = UI::add(card, UI::button(more ? "NEXT BOX" : "GREAT!", more ? col_green : col_blue, 34, Vector2(320, 90)));
	UI::on_press(more ? button : UI::way_out(button), [this, more] { more ? _show_gifts() : close_panel(); });
}

} // namespace godot
