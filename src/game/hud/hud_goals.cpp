#include "game/economy/achievements.h"
#include "game/economy/meta_ui.h"
#include "game/friends/coop_ui.h"
#include "game/hud/hud.h"
#include "game/hud/star_badge.h"
#include "game/hud/ui.h"
#include "game/world/world.h"

#include <algorithm>

namespace godot {

namespace {

struct GoalsTab {
	const char *name;
	void (*fill)(Hud *);
};
constexpr GoalsTab kGoalsTabs[] = {
	{ "DAILY", MetaUI::fill_daily },
	{ "AREA", MetaUI::fill_area },
	{ "ALBUM", MetaUI::fill_album },
	{ "CO-OP", CoopUI::_goals },
};

void add_track(Hud *hud, const Achievements &achievements, const Achievements::Track &track) {
	const int tier = achievements.tier_of(track.id), goal = track.goal(tier);
	const bool done = tier >= Achievements::kStarsATrack;
	const String detail = done ? String("DONE!") : vformat("%s / %s", Hud::money(std::min(achievements.count_of(track.id), goal)), Hud::money(goal));
	HBoxContainer *stars = UI::add(hud->_list_row(Achievements::track_label(track, tier), detail, done ? Hud::col_forest : Hud::col_bark), UI::row(6));
	for (int t = 0; t < Achievements::kStarsATrack; t++)
		stars->add_child(StarBadge::make(t < tier, 46));
}

void fill_stars(Hud *hud) {
	const Achievements &achievements = *hud->world->achievements.ptr();
	HBoxContainer *header = UI::add(hud->panel_body, UI::row(14, BoxContainer::ALIGNMENT_CENTER));
	header->add_child(Hud::_icon_frame(Hud::trophy_icon(), 132));
	header->add_child(StarBadge::make(true, 72));
	header->add_child(UI::label(vformat("%d / %d", achievements.total_stars(), Achievements::max_stars() + achievements.banked), 44, Hud::col_rust));
	hud->_body_text("EVERY STAR PAYS CASH. 3RD STAR: A FREE BOOST.\n18 STARS: FARM KING OUTFIT   36 STARS: GOLDEN FARMER", Hud::col_bark, 23);
	for (const Achievements::Track &track : Achievements::tracks())
		add_track(hud, achievements, track);
}

} // namespace

void Hud::_fill_goals() {
	if (!world)
		return;
	for (const GoalsTab &tab : kGoalsTabs)
		if (goals_tab == tab.name)
			return tab.fill(this);
	fill_stars(this);
}

} // namespace godot
