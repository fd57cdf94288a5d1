#include "game/economy/meta_ui.h"

#include "game/data/regions.h"
#include "game/economy/farm_album.h"
#include "game/economy/farm_daily.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/region_goals.h"
#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/models/models.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/counted.h"
#include "support/records.h"

#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/grid_container.hpp>

#include <algorithm>

namespace godot {

namespace {

struct RarePicture {
	const char *sticker, *key;
	Node3D *(*model)();
};
// clang-format off
constexpr RarePicture kRarePictures[] = {
	{ "r_lightning", "gold_bar",   [] { return Models::money("gold"); } },
	{ "r_vip",       "vip_truck",  [] { return Models::truck("ffc107"_c); } },
	{ "r_fox",       "fox",        Models::fox },
	{ "r_night",     "night_star", []() -> Node3D * { return Models::star("90caf9"_c); } },
};
// clang-format on

template <class T>
T *add_centred(Hud *hud, T *control) {
	CenterContainer *middle = UI::add(hud->panel_body, memnew(CenterContainer));
	middle->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	return UI::add(middle, control);
}

void goal_row(Hud *hud, const String &title, bool done, const String &so_far, const Color &color, const Ref<Texture2D> &icon = Ref<Texture2D>()) {
	hud->_list_row(title, done ? String("DONE!") : so_far, done ? Hud::col_forest : color, {}, icon);
}

// Arabic letters need more room to be read.
Label *caption(const String &text, int size, const Color &color, float width) {
	return UI::wrapped(UI::label(text, Lang::arabic() ? 20 : size, color), width);
}

PanelContainer *ladder_cell(const FarmDaily &daily, int step) {
	const bool past = step < daily.i, next = step == daily.i;
	const Color paper = past ? "c8e6c9"_c : next ? "ffe0b2"_c : Hud::col_board_paper;
	PanelContainer *cell = UI::card(UI::padded(UI::style_box(paper, 18, next ? Hud::col_orange : "e3c99d"_c, next ? 5 : 3), 18, 18, 6, 8));
	cell->set_custom_minimum_size(Vector2(136, 0));

	VBoxContainer *lines = UI::add(cell, UI::column(2));
	lines->add_child(UI::label(vformat("DAY %d", step + 1), 22, next ? Hud::col_rust : Hud::col_bark));
	UI::add(lines, UI::picture(MetaUI::reward_icon(step), Vector2(0, 76)))->set_modulate(Color(1, 1, 1, past ? 0.45f : 1));
	const String text = past ? String("DONE!") : !next ? FarmDaily::reward_text(step) : String(daily.can_claim() ? "TODAY!" : "TOMORROW");
	const int size = text.contains(" ") ? 16 : UI::fitting_size(text, 100, 16, 12); // one word is never broken
	lines->add_child(caption(text, size, past || next ? Hud::col_forest : Hud::col_bark, 100));
	return cell;
}

void add_claim_button(Hud *hud) {
	UI::on_press(add_centred(hud, UI::button("CLAIM!", Hud::col_green, 34, Vector2(320, 86))), [hud] {
		if (const String got = hud->world->daily->claim(); !got.is_empty())
			hud->toast(vformat("DAILY REWARD! %s", got), Hud::GOOD);
		hud->refresh_panel();
	});
}

void add_tasks(Hud *hud, const FarmDaily &daily) {
	hud->panel_body->add_child(UI::label("TODAY'S TASKS", 32, Hud::col_rust));
	for (int i = 0; i < daily.tasks.size(); i++) {
		const Dictionary task = daily.tasks[i];
		const auto figure = [&](const char *key) { return Hud::money(read_int64(task, key)); };
		goal_row(hud, FarmDaily::task_text(task), read_flag(task, "done"), vformat("%s / %s   +$%s", figure("have"), figure("goal"), figure("reward")), Hud::col_bark);
	}
	goal_row(hud, "ALL 3 TASKS: DAILY CHEST", daily.chest, vformat("%d / %d", daily.done_count(), daily.tasks.size()), Hud::col_bark, Hud::plain_gift_icon(2));
	hud->_body_text("NEW TASKS EVERY DAY AT MIDNIGHT", Hud::col_bark, 23);
}

Label *checklist_line(const RegionGoals::Item &item) {
	const String so_far = item.met() ? String("DONE!") : vformat("%d/%d", item.have, item.need);
	Label *line = UI::label(vformat("%s   %s", item.text, so_far), 22, item.met() ? Hud::col_forest : "5d4037"_c);
	line->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	line->set_custom_minimum_size(Vector2(560, 0));
	return line;
}

HBoxContainer *page_buttons(Hud *hud, const FarmAlbum &album) {
	HBoxContainer *row = UI::row(8, BoxContainer::ALIGNMENT_CENTER);
	for (int page = 0; page < int(FarmAlbum::pages().size()); page++) {
		const Color color = page == MetaUI::album_page ? Hud::col_orange : album.is_page_done(page) ? Hud::col_green : Hud::col_brown;
		UI::on_press(UI::add(row, UI::button(String::num_int64(page + 1), color, 26, Vector2(96, 64))), [hud, page] {
			MetaUI::album_page = page;
			Sfx::instance->play("ui_tap");
			hud->refresh_panel();
		});
	}
	return row;
}

VBoxContainer *sticker_cell(const String &id, bool found) {
	VBoxContainer *cell = UI::column(2);
	PanelContainer *frame = UI::add(cell, Hud::_icon_frame(MetaUI::_sticker(id), 112));
	frame->set_h_size_flags(Control::SIZE_SHRINK_CENTER);
	if (!found)
		Object::cast_to<CanvasItem>(frame->get_child(0))->set_self_modulate(Color(0.1f, 0.08f, 0.06f, 0.55f));
	cell->add_child(found ? caption(FarmAlbum::sticker_name(id), 17, Hud::col_slate, 130) : caption("???", 17, Hud::col_taupe, 130));
	return cell;
}

} // namespace

void MetaUI::fill_daily(Hud *hud) {
	const FarmDaily &daily = *hud->world->daily;
	if (!daily.active()) {
		hud->_body_text("DAILY REWARDS START ONCE YOUR FARM GROWS A BIT", Hud::col_bark, 23);
		return;
	}
	hud->_body_text("COME BACK EVERY DAY: 7 DAYS OF REWARDS\nA MISSED DAY ONLY PAUSES THE CALENDAR", Hud::col_bark, 23);
	GridContainer *ladder = add_centred(hud, UI::grid(4, 8));
	for (int step = 0; step < int(FarmDaily::rewards().size()); step++)
		ladder->add_child(ladder_cell(daily, step));
	hud->_body_text(counted("STREAK: %d DAY(S) IN A ROW", daily.streak), Hud::col_forest, 23);
	if (daily.can_claim())
		add_claim_button(hud);
	add_tasks(hud, daily);
}

void MetaUI::fill_area(Hud *hud) {
	const RegionGoals &goals = *hud->world->region_goals;
	std::vector<RegionGoals::Checklist> lists = goals.state;
	std::erase_if(lists, [&goals](const auto &list) { return goals.progress(list.region).count == 0; }); // land for the player's own buildings
	if (lists.empty()) {
		hud->_body_text("BUY NEW LAND: EVERY NEW AREA GETS ITS OWN CHECKLIST", Hud::col_bark, 23);
		return;
	}
	hud->_body_text("FINISH AN AREA'S CHECKLIST:\nGIFT BOX + CASH + 1 STAR", Hud::col_bark, 23);
	std::ranges::stable_sort(lists, [](const auto &a, const auto &b) { return a.done != b.done ? b.done : a.at > b.at; });
	for (const RegionGoals::Checklist &list : lists) {
		const auto [met, count] = goals.progress(list.region);
		goal_row(hud, Region::title_of(list.region), list.done, vformat("%d / %d", met, count), Hud::col_rust, Hud::region_icon(list.region));
		if (!list.done)
			for (const RegionGoals::Item &item : goals.items(list.region))
				hud->panel_body->add_child(checklist_line(item));
	}
}

void MetaUI::fill_album(Hud *hud) {
	const FarmAlbum &album = *hud->world->album;
	album_page = std::clamp(album_page, 0, int(FarmAlbum::pages().size()) - 1);
	const auto &[title, stickers] = FarmAlbum::pages()[album_page];
	const bool done = album.is_page_done(album_page);

	hud->panel_body->add_child(UI::label(vformat("STICKERS %d / %d", album.found_count(), FarmAlbum::total()), 34, Hud::col_rust));
	hud->panel_body->add_child(page_buttons(hud, album));
	hud->panel_body->add_child(UI::label(vformat("%s  %d/%d", title, album.page_found(album_page), stickers.size()), 30, Hud::col_bark));
	hud->_body_text(done ? "PAGE DONE! +1 STAR" : "FULL PAGE: GIFT BOX + CASH + 1 STAR", done ? Hud::col_forest : Hud::col_bark, 20);
	GridContainer *grid = add_centred(hud, UI::grid(4, 10));
	for (int i = 0; i < stickers.size(); i++)
		grid->add_child(sticker_cell(stickers[i], album.found.has(stickers[i])));
}

Ref<Texture2D> MetaUI::reward_icon(int step) {
	const FarmDaily::Reward &reward = FarmDaily::rewards()[step];
	if (reward.box)
		return Hud::plain_gift_icon(reward.stars > 0 ? 3 : 2);
	if (reward.boosts > 0)
		return Hud::_boost_icon("turbo");
	return reward.gold > 0 ? Hud::golden_egg_icon() : Hud::_boost_icon("cash");
}

Ref<Texture2D> MetaUI::_sticker(const String &id) {
	if (id.begins_with("a_"))
		return Hud::animal_icon("a:" + id.substr(2));
	if (id.begins_with("p_"))
		return Hud::pet_icon(id.substr(2));
	if (id == "r_gold")
		return Hud::golden_egg_icon();
	if (id == "r_stars")
		return Hud::trophy_icon();
	if (id == "r_royal")
		return Hud::plain_gift_icon(FarmGifts::kTiers);
	for (const RarePicture &rare : kRarePictures)
		if (id == rare.sticker)
			return Hud::model_icon(rare.key, Models::fn_node(rare.model));
	return Hud::item_icon(id);
}

} // namespace godot
