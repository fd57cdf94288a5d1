#include "game/screens/loading.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/hud/ui.h"
#include "game/models/models.h"
#include "game/profile/save.h"
#include "game/screens/menu.h"
#include "game/screens/title_scene.h"
#include "game/stations/producer.h"
#include "game/stations/yard.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/tween.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <iterator>
#include <utility>

namespace godot {

namespace {

constexpr uint64_t kWarmUpBudget_us = 12000; // per frame
constexpr float kWarmUpShare = 0.4f, kBuiltShare = 0.98f; // of the bar

constexpr const char *kTips[] = {
	"TIP: UPGRADE FACTORIES FOR SPEED AND BIGGER INPUT",
	"TIP: HELPERS LEVEL UP AS THEY WORK",
	"TIP: HAPPY CUSTOMERS PAY MORE",
	"TIP: FILL TRUCK ORDERS FAST FOR STARS",
	"TIP: GOLDEN EGGS ARE WORTH A LOT",
	"TIP: RAIN MAKES CROPS GROW FASTER",
	"TIP: HIRE SERVICE WORKERS EARLY TO FIX BREAKDOWNS",
	"TIP: SERVICE WORKERS FIX FASTER AS THEY LEVEL UP",
	"TIP: A GIFT BOX EVERY 20 MINUTES OF PLAY",
	"TIP: SELL GOLDEN EGGS WHEN YOU HAVE 30",
	"TIP: TAP A TRUCK ON THE MAP TO GO THERE",
};

struct Scenery {
	const char *key;
	Node3D *(*build)();
};
constexpr Scenery kScenery[] = {
	{ "tree", [] { return Models::tree(1); } },
	{ "tree_pine", Models::pine_tree },
	{ "tree_birch", Models::birch_tree },
	{ "hay", Models::hay_bale },
	{ "supply_van", [] { return Models::truck("43a047"_c); } },
};

// Only the mesh that stays in the cache is wanted.
void bake_in_place(Node3D *model, const String &key) {
	memdelete(Models::bake_children(model, key, true, false));
}

} // namespace

void Loading::_bind_methods() {
	ADD_SIGNAL(MethodInfo("build_world"));
}

void Loading::_ready() {
	set_layer(120);
	set_process_mode(PROCESS_MODE_ALWAYS);
	lay_out();
	plan_warm_up();
}

void Loading::lay_out() {
	root = Menu::title_root(this);
	root->set_mouse_filter(Control::MOUSE_FILTER_STOP);

	Control *logo = Menu::logo(0.85f);
	Menu::logo_band(root, 460)->add_child(logo);
	Menu::keep_pivot_centred(logo);
	Menu::sway(logo);

	VBoxContainer *card = UI::add(Menu::bottom_card(root), UI::column(18));
	HBoxContainer *row = UI::add(card, memnew(HBoxContainer));
	label = UI::add(row, UI::label("LOADING 0%", 36, UI::white, 8));
	label->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	label->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	star = UI::add(row, UI::picture(UI::icon("star"), Vector2(52, 52)));
	star->set_pivot_offset(Vector2(26, 26));
	fill = Object::cast_to<Control>(UI::add(card, Menu::progress_bar(0, 34, true))->get_child(0));
	card->add_child(UI::wrapped(UI::label(kTips[UtilityFunctions::randi() % std::size(kTips)], 26, Menu::kPaleGreen), 560));
}

// --- the warm-up ---

void Loading::plan_bake(const String &key, const Callable &build) {
	plan.push_back([key, build] { memdelete(Models::baked_mesh(key, build, true, false)); });
}

void Loading::plan_warm_up() {
	const Array goods = FarmData::prices().keys();
	for (int i = 0; i < goods.size(); i++) {
		const String good = goods[i];
		plan_bake("item_" + good, Models::builder([good] { return Models::item(good); }));
	}
	for (const Scenery &thing : kScenery)
		plan_bake(thing.key, Models::fn_node(thing.build));
	plan.push_back([] { bake_in_place(Models::truck("ffc107"_c), "truck_gold"); });

	const Dictionary levels = read_dictionary(Save::instance->farm, "levels");
	const Array catalog = FarmData::catalog();
	Dictionary planned;
	for (int i = 0; i < catalog.size(); i++) {
		const Entry entry = catalog[i];
		if (read_int(levels, entry.id()) >= 1 || entry.id() == "coop_a")
			plan_entry(entry, planned);
	}
	total = int(plan.size()) + 4;
}

void Loading::plan_entry(const Entry &entry, Dictionary &planned) {
	const String kind = entry.kind(), product = entry.product(), crop = entry.crop();
	const auto is_new = [&planned](const String &key) { return !planned.has(key) && bool(planned[key] = true); };

	if (kind == "producer" && is_new("p_" + product)) {
		plan_bake("house_" + product, Producer::house_builder(product));
		if (product == "fish")
			for (int i = 0; i < Models::fish_colors().size(); i++)
				plan.push_back([i] { memdelete(Yard::fish(i)); });
		else if (Producer::per_level(product) > 0)
			plan_bake("animal_" + product, Producer::animal_builder(product));
	} else if ((kind == "machine" || kind == "factory" || kind == "restaurant") && is_new("m_" + product)) {
		// the first bake of a key is kept: it must be the building that the farm would make
		plan.push_back([entry, product] { bake_in_place(Models::building(entry.roof(), entry.title(), product), "machine_" + product); });
	} else if (kind == "field" && is_new("f_" + crop)) {
		plan.push_back([crop] { Models::crop_look(crop); });
	}
}

// --- the frames ---

void Loading::_process(double delta) {
	switch (phase) {
		case Phase::WARM_UP:
			warm_up();
			break;
		case Phase::ABOUT_TO_BUILD:
			if (--wait_frames > 0)
				break;
			emit_signal("build_world");
			build_base = target();
			phase = Phase::BUILD;
			break;
		case Phase::BUILD:
			build();
			break;
		case Phase::SETTLE:
			settle();
			break;
		case Phase::FADE:
			break;
	}
	show_progress(float(delta));
}

void Loading::warm_up() {
	const Time *time = Time::get_singleton();
	const uint64_t began = time->get_ticks_usec();
	while (done < int(plan.size())) {
		plan[done++]();
		if (time->get_ticks_usec() - began >= kWarmUpBudget_us)
			break;
	}
	if (done < int(plan.size()) || shown <= 0.55f * target())
		return;
	phase = Phase::ABOUT_TO_BUILD;
	wait_frames = 2;
}

void Loading::build() {
	if (World::building_world && !World::building_world->build_step())
		return;
	done += 2;
	phase = Phase::SETTLE;
	wait_frames = 8;
}

void Loading::settle() {
	if (--wait_frames > 0)
		return;
	done = total;
	if (shown < 0.99f)
		return;
	phase = Phase::FADE;
	const Ref<Tween> fade = create_tween();
	fade->tween_property(root, "modulate:a", 0.0, 0.35);
	fade->tween_callback(fn(this, [this] {
		TitleScene::release();
		queue_free();
	}));
}

float Loading::target() const {
	if (phase == Phase::BUILD && World::building_world)
		return build_base + World::building_world->build_progress() * (kBuiltShare - build_base);
	const float steps = CLAMP(float(done) / total, 0.0f, 1.0f);
	return phase < Phase::BUILD ? steps * kWarmUpShare : steps;
}

void Loading::show_progress(float dt) {
	const float speed = phase < Phase::BUILD ? 0.9f : phase == Phase::BUILD ? 3.0f : 1.6f;
	shown = Math::move_toward(shown, target(), dt * speed);
	fill->set_anchor(SIDE_RIGHT, MAX(0.04f, shown), true);
	star->set_rotation(star_angle += 0.06f);
	if (const int now = int(Math::round(shown * 100)); std::exchange(percent, now) != now)
		label->set_text(vformat("LOADING %d%%", now));
}

} // namespace godot
