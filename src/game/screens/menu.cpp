#include "game/screens/menu.h"

#include "game/data/farm_data.h"
#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "game/profile/updater.h"
#include "support/fn_callable.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/color_rect.hpp>
#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/tween.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <utility>

namespace godot {

namespace {

const Color kGold = "ffd54f"_c, kPeach = "ffcc80"_c;
constexpr double kTimeToRead_s = 1.5; // before a farm can be deleted: a quick second tap is no answer
constexpr int kMostNotes = 6, kLongestNote = 160, kLongestVersion = 24; // of an update's manifest

FarmData::Progress progress_of(const Dictionary &farm) {
	return FarmData::progress(read_dictionary(farm, "levels"));
}

String progress_text(const Dictionary &farm) {
	return Save::has_progress(farm) ? vformat(U"%d%%  •  $%s", progress_of(farm).percent(), Menu::money_short(read_int64(farm, "money"))) : String("NEW");
}

Dictionary farm_in_slot(int i) {
	const Save *save = Save::instance;
	return i == save->active ? save->farm : read_dictionary(save->farms[i], "farm");
}

Button *wide(Button *button) {
	button->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	return button;
}

Button *plain(Button *button) {
	button->set_button_icon(Ref<Texture2D>());
	return button;
}

Label *to_the_left(Label *label) {
	label->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	return label;
}

// By its offsets: they are right before any container has laid out its children, and a card still fits its contents.
void move_down(Control *control, float distance) {
	for (const Side side : { SIDE_TOP, SIDE_BOTTOM })
		control->set_offset(side, control->get_offset(side) + distance);
}

// Slides it from `distance` below to where it is now.
Ref<Tween> slide_in(Control *control, float distance, double seconds, Tween::TransitionType curve, double wait_s = 0) {
	const Ref<Tween> slide = control->create_tween()->set_parallel();
	slide->tween_property(control, "offset_top", control->get_offset(SIDE_TOP), seconds)->set_trans(curve)->set_ease(Tween::EASE_OUT)->set_delay(wait_s);
	slide->tween_property(control, "offset_bottom", control->get_offset(SIDE_BOTTOM), seconds)->set_trans(curve)->set_ease(Tween::EASE_OUT)->set_delay(wait_s);
	move_down(control, distance);
	return slide;
}

void slide_in_overlay(Control *box) {
	slide_in(Object::cast_to<Control>(box->get_parent()), 400, 0.3, Tween::TRANS_CUBIC);
}

PackedStringArray notes_of(const Dictionary &info) {
	const Dictionary notes = read_dictionary(info, "notes");
	const Array arabic = Lang::arabic() ? read_array(notes, "ar") : Array();
	const Array given = arabic.is_empty() ? read_array(notes, "en") : arabic;
	PackedStringArray lines;
	for (int i = 0; i < given.size() && lines.size() < kMostNotes; i++)
		if (const String line = as_text(given[i], "", kLongestNote).replace("\n", " ").strip_edges(); !line.is_empty())
			lines.append(line);
	return lines;
}

} // namespace

void Menu::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_show_farms"), &Menu::_show_farms);
	ADD_SIGNAL(MethodInfo("play_pressed"));
}

void Menu::_ready() {
	root = title_root(this);
	Control *band = logo_band(root, 520), *sign = UI::add(band, logo(1));
	card = bottom_card(root);
	card_box = UI::add(card, UI::column(22));
	_fill_card();
	if (Save::switches().has("--showfarms"))
		call_deferred("_show_farms");
	_tell_of_files();

	Updater *updater = memnew(Updater);
	updater->connect("found", callable_mp(this, &Menu::_show_update));
	add_child(updater);

	keep_pivot_centred(sign);
	slide_in(band, -520, 0.75, Tween::TRANS_BACK)->connect("finished", fn(sign, [sign] { sway(sign); }));
	slide_in(card, 700, 0.6, Tween::TRANS_CUBIC, 0.2);
}

// The phone's keyboard pushes the card up.
void Menu::_process(double delta) {
	const float lift = MAX(0.0f, Hud::kb_height(this) - kCardMargin);
	if (lift != card_lift)
		move_down(card, std::exchange(card_lift, lift) - lift);
}

// --- the card ---

void Menu::_fill_card() {
	for (int i = card_box->get_child_count() - 1; i >= 0; i--) {
		Control *old = Object::cast_to<Control>(card_box->get_child(i));
		old->hide();
		old->queue_free();
	}
	const Save *save = Save::instance;
	if (save->name.strip_edges().is_empty() && !name_skipped)
		return _fill_name();

	const bool started = save->started();
	card_box->add_child(UI::label(started ? "WELCOME BACK, FARMER!" : "WELCOME, FARMER!", 26, kPaleGreen));
	if (started) {
		const String name = save->active < save->farms.size() ? read_text(save->farms[save->active], "name") : String("FARM 1");
		card_box->add_child(UI::label(name + String(U"  •  ") + vformat("%d%%", progress_of(save->farm).percent()), 34, UI::white, 8));
		card_box->add_child(progress_bar(progress_of(save->farm).fraction(), 28, false));
	}
	if (save->unsaved)
		card_box->add_child(UI::wrapped(UI::label(Save::kUnsavedText, 24, kPeach), 0));
	card_box->add_child(_play_button(started ? "CONTINUE" : "PLAY"));

	HBoxContainer *row = UI::add(card_box, UI::row(18));
	Button *farms = UI::add(row, wide(UI::button("MY FARMS", Hud::col_orange, 30, Vector2(0, 96))));
	UI::set_icon(farms, "home", 30);
	UI::on_press(farms, [this] { _show_farms(); });
	row->add_child(UI::on_press(wide(UI::lang_button(30, Vector2(0, 96))), [this] { UI::mirror_in_arabic(root); }));
	card_box->add_child(UI::raw_label("v" + String(ProjectSettings::get_singleton()->get_setting("application/config/version", "1.0")), 22, Color(1, 1, 1, 0.45f)));
}

Button *Menu::_play_button(const String &text) {
	Button *play = UI::on_press(plain(UI::button(text, Hud::col_green, 60, Vector2(0, 150))), [this] { emit_signal("play_pressed"); });
	keep_pivot_centred(play);
	play->connect("ready", fn(play, [play] {
		const Ref<Tween> breath = play->create_tween()->set_loops();
		breath->tween_interval(1.2);
		for (const float scale : { 1.035f, 1.0f })
			breath->tween_property(play, "scale", Vector2(scale, scale), 0.55)->set_trans(Tween::TRANS_SINE);
	}));
	return play;
}

void Menu::_fill_name() {
	card_box->add_child(UI::label("WHAT'S YOUR NAME?", 26, kPaleGreen));
	LineEdit *field = UI::add(card_box, Hud::_line_edit(String(), "NAME", false, Callable()));
	field->set_max_length(kLongestPeerName);
	field->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_CENTER);
	field->set_custom_minimum_size(Vector2(0, 96));
	field->add_theme_font_size_override("font_size", 38);
	field->add_theme_stylebox_override("focus", UI::style_box(UI::white, 18, Hud::col_green, 4));

	const auto save_name = [this, field] {
		const String name = field->get_text().strip_edges().left(kLongestPeerName);
		if (name.is_empty()) {
			field->call_deferred("edit"); // deferred, since Enter ends the typing after this handler
			return;
		}
		Save::instance->name = name;
		Save::instance->write_file();
		field->release_focus();
		_fill_card();
	};
	field->connect("text_submitted", fn(field, save_name));
	card_box->add_child(UI::on_press(UI::button("SAVE", Hud::col_green, 44, Vector2(0, 112)), save_name));
	card_box->add_child(UI::on_press(UI::button("LATER", "607d8b"_c, 26, Vector2(0, 72)), [this, field] {
		name_skipped = true;
		field->release_focus();
		_fill_card();
	}));
}

// --- over the card ---

VBoxContainer *Menu::_open_overlay() {
	_close_overlay();
	Control *layer = UI::add(root, memnew(Control));
	layer->set_anchors_and_offsets_preset(Control::PRESET_FULL_RECT);
	overlay = layer;
	ColorRect *dark = UI::add(layer, memnew(ColorRect)); // takes the taps that would reach the card
	dark->set_color(Color(0, 0, 0, 0.55f));
	dark->set_anchors_and_offsets_preset(Control::PRESET_FULL_RECT);

	PanelContainer *sheet = bottom_card(layer);
	sheet->set_offset(SIDE_TOP, -60);
	sheet->set_offset(SIDE_BOTTOM, -60);
	Ref<StyleBoxFlat>(sheet->get_theme_stylebox("panel"))->set_bg_color(Color(0.06f, 0.09f, 0.07f, 0.97f));
	return UI::add(sheet, UI::column(16));
}

void Menu::_close_overlay() {
	if (overlay)
		UI::dismiss(overlay.get());
	overlay = {};
}

bool Menu::go_back() {
	return overlay && UI::leave(overlay.get());
}

void Menu::_show_farms() {
	if (Save::instance->catch_up())
		_fill_card();
	if (Save::instance->read_instead)
		return _tell_of_files();
	const bool in_session = Net::instance->in_session(); // catching up may have ended it
	if (Save::instance->farms.is_empty()) // a new player's first farm gets its slot with the first save
		Save::instance->write_file();
	VBoxContainer *box = _open_overlay();
	box->add_child(UI::label("MY FARMS", 46, kGold, 10));
	if (in_session)
		box->add_child(UI::wrapped(UI::label("YOU PLAY THIS FARM WITH FRIENDS. LEAVE THE GAME TO SWITCH FARMS.", 24, kPeach), 0));
	for (int i = 0; i < Save::instance->farms.size(); i++)
		box->add_child(_farm_row(i));

	HBoxContainer *row = UI::add(box, UI::row(16));
	Button *add = UI::add(row, wide(UI::button("NEW FARM", Hud::col_green, 30, Vector2(0, 96))));
	add->set_disabled(in_session || Save::instance->farms.size() >= Save::kMostFarms);
	UI::on_press(add, _unless_let_in([this] {
		if (Save::instance->new_farm())
			emit_signal("play_pressed");
	}));
	row->add_child(UI::on_press(wide(UI::button("CLOSE", Hud::col_steel, 30, Vector2(0, 96))), [this] { _close_overlay(); }));
	slide_in_overlay(box);
}

// A friend may have let the player in since the list was drawn: then it is drawn again, and says that he keeps his farm.
std::function<void()> Menu::_unless_let_in(std::function<void()> action) {
	return [this, action] { Net::instance->in_session() ? _show_farms() : action(); };
}

Control *Menu::_farm_row(int i) {
	const bool active = i == Save::instance->active, in_session = Net::instance->in_session();
	const Dictionary farm = farm_in_slot(i);
	const Ref<StyleBoxFlat> style = UI::style_box(Color(1, 1, 1, 0.08f), 22, active ? kGold : Color(1, 1, 1, 0.12f), active ? 3 : 2);
	PanelContainer *frame = UI::card(UI::padded(style, 20, 12, 10, 10));
	HBoxContainer *row = UI::add(frame, UI::row(12));

	VBoxContainer *about = UI::add(row, UI::column(6));
	about->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	about->add_child(to_the_left(UI::label(read_text(Save::instance->farms[i], "name"), 32, UI::white, 8)));
	about->add_child(to_the_left(UI::label(progress_text(farm), 24, kPaleGreen)));
	about->add_child(progress_bar(progress_of(farm).fraction(), 14, false));

	Button *play = UI::add(row, plain(UI::button(active ? "PLAYING" : "PLAY", Hud::col_green, 26, Vector2(150, 84))));
	play->set_disabled(in_session && !active);
	const std::function<void()> start = [this, i] {
		Save::instance->switch_farm(i);
		emit_signal("play_pressed");
	};
	UI::on_press(play, active ? start : _unless_let_in(start));

	Button *remove = UI::add(row, plain(UI::button("DELETE", Hud::col_steel, 20, Vector2(110, 84))));
	remove->set_disabled(in_session);
	UI::on_press(remove, _unless_let_in([this, id = Save::instance->farm_id(i)] { _ask_to_delete(id); }));
	return frame;
}

void Menu::_ask_to_delete(const String &farm_id) {
	const int i = Save::instance->farm_index(farm_id);
	if (i < 0)
		return;
	const Dictionary farm = farm_in_slot(i);
	VBoxContainer *box = _open_overlay();
	box->add_child(UI::label(vformat("DELETE %s?", read_text(Save::instance->farms[i], "name")), 46, kGold, 10));
	box->add_child(UI::label(progress_text(farm), 34, UI::white, 8));
	box->add_child(progress_bar(progress_of(farm).fraction(), 28, false));
	box->add_child(UI::label("YOU LOSE THE WHOLE FARM.\nYOU CAN'T GET IT BACK.", 26, kPeach));

	HBoxContainer *answers = UI::add(box, UI::row(16));
	Button *remove = UI::add(answers, wide(plain(UI::button("DELETE", Hud::col_red, 30, Vector2(0, 96)))));
	remove->set_disabled(true);
	after(remove, kTimeToRead_s, [remove] { remove->set_disabled(false); });
	UI::on_press(remove, _unless_let_in([this, farm_id] {
		Save::instance->delete_farm(Save::instance->farm_index(farm_id));
		_fill_card();
		_show_farms();
	}));
	answers->add_child(UI::on_press(wide(UI::way_out(UI::button("KEEP THE FARM", Hud::col_green, 30, Vector2(0, 96)))), [this] { _show_farms(); }));
	slide_in_overlay(box);
}

void Menu::_show_update(const Dictionary &info) {
	VBoxContainer *box = _open_overlay();
	UI::hold_taps(box);
	box->add_child(UI::label(vformat("NEW VERSION %s", read_text(info, "version", "", kLongestVersion)), 46, kGold, 10));
	box->add_child(UI::label(vformat("YOU HAVE %s", Updater::my_version()), 26, kPaleGreen));
	const PackedStringArray notes = notes_of(info);
	if (!notes.is_empty())
		box->add_child(UI::label("WHAT'S NEW", 26, kPaleGreen));
	for (int i = 0; i < notes.size(); i++)
		UI::add(box, UI::wrapped(UI::raw_label(String(U"•  ") + notes[i], 26), 0))->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);

	box->add_child(UI::on_press(UI::button("DOWNLOAD", Hud::col_green, 40, Vector2(0, 120)), [address = Updater::download_url(info)] {
		if (address.is_empty())
			return;
		UtilityFunctions::print("UPDATE download ", address);
		OS::get_singleton()->shell_open(address);
	}));
	if (Updater::is_newer(read_text(info, "min", "0"), Updater::my_version())) {
		box->add_child(UI::label("THIS VERSION IS TOO OLD, PLEASE UPDATE", 26, kPaleGreen)); // and no way back to the title
		return;
	}
	box->add_child(UI::on_press(UI::way_out(UI::button("KEEP PLAYING THIS VERSION", Hud::col_steel, 28, Vector2(0, 96))), [this] {
		_close_overlay();
		_tell_of_files(); // there may be news that waited behind that card
	}));
	slide_in_overlay(box);
}

// A farm that is missing here is in a file, and the player should know in which.
void Menu::_tell_of_files() {
	Save *save = Save::instance;
	if (const char *instead = save->read_instead)
		_show_files("YOUR SAVE CAN'T BE READ!", instead, save->unread, [save] { save->read_instead = nullptr; });
	else if (const String files = save->set_aside(); !files.is_empty())
		_show_files("YOUR FARM WAS OPEN TWICE!", "ONE OF THE TWO IS HERE. THE OTHER ONE IS SAFE, TOO. IT IS IN THIS FILE:", files, [save, files] { save->forget_set_aside(files); });
}

void Menu::_show_files(const String &title, const String &story, const String &files, const std::function<void()> &on_ok) {
	VBoxContainer *box = _open_overlay();
	UI::hold_taps(box);
	box->add_child(UI::label(title, 38, kGold, 10));
	box->add_child(UI::wrapped(UI::label(story, 28, kPaleGreen), 0));
	box->add_child(UI::raw_label(files, 36, UI::white, 8));
	box->add_child(UI::wrapped(UI::label("ASK A GROWN-UP TO OPEN IT FOR YOU.", 28, kPaleGreen), 0));
	box->add_child(UI::on_press(UI::way_out(UI::button("OK", Hud::col_green, 40, Vector2(0, 112))), [this, on_ok] {
		on_ok();
		_close_overlay();
		_tell_of_files();
	}));
	slide_in_overlay(box);
}

String Menu::money_short(int64_t n) {
	if (n >= 1000000000)
		return vformat("%.1fB", n / 1e9);
	if (n >= 1000000)
		return vformat("%.1fM", n / 1e6);
	return n >= 1000 ? vformat("%.1fK", n / 1e3) : String::num_int64(n);
}

} // namespace godot
