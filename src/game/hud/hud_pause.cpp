// The pause card with the settings. Every change is applied and saved at once.

#include "game/friends/team_ui.h"
#include "game/hud/hud_own.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/profile/reminders.h"
#include "game/profile/save.h"
#include "game/sky/auto_quality.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/lasting.h"

#include <godot_cpp/classes/grid_container.hpp>
#include <godot_cpp/classes/h_slider.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/style_box_empty.hpp>

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

namespace godot {

namespace {

// The farm stands still as long as this exists.
struct PausePage : Hud::Page {
	SceneTree *tree;

	explicit PausePage(SceneTree *p_tree) : tree(p_tree) { tree->set_pause(true); }
	~PausePage() override { tree->set_pause(false); }
};

struct Setting {
	const char *label;
	const char *icon;
	bool Save::*on;
	void (*apply)(bool on);
};
constexpr Setting kSwitches[] = {
	{ "SOUND", "sound", &Save::sound_on, [](bool) { Sfx::instance->apply_volumes(); } },
	{ "MUSIC", "music", &Save::music_on, [](bool on) { Sfx::instance->set_music(on); } },
	{ "NOTIFICATIONS", "vibrate", &Save::notify_on, [](bool on) { on ? notify_ask() : notify_clear(); } },
	{ "VIBRATION", "vibrate", &Save::vibrate_on, [](bool) { Sfx::instance->buzz(60); } },
};

struct Volume {
	const char *label;
	const char *group;
};
constexpr Volume kVolumes[] = {
	{ "MUSIC", "music" },
	{ "AMBIENCE", "ambience" },
	{ "EFFECTS", "effects" },
	{ "VOICE", "voice" },
};

const Color kInk = "6d5f52"_c, kWell = "f6ead0"_c, kTrack = "e6d8bd"_c;

struct SwitchTile {
	Button *button;
	TextureRect *icon;
	Panel *slash;
	Label *name;
	PanelContainer *pill;
	Label *state;

	void show(bool on) const {
		const Color fill = on ? Hud::col_green : "ddd3c2"_c, edge = on ? Hud::col_forest : "bcae97"_c;
		UI::set_faces(button, UI::lipped(UI::style_box(fill, 28, edge, 3), 3, 10), UI::lipped(UI::style_box(dim(fill, 0.92f), 28, edge, 3), 8, 5));
		icon->set_modulate(on ? UI::white : Color(0.55f, 0.52f, 0.48f, 0.8f));
		slash->set_visible(!on);
		UI::recolor(name, on ? UI::white : kInk);
		pill->add_theme_stylebox_override("panel", UI::padded(UI::style_box(on ? "1b5e20"_c : "a89a86"_c, 14), 14, 14, 1, 1));
		state->set_text(on ? "ON" : "OFF");
	}
};

Button *pause_toggle(const Setting &setting) {
	SwitchTile tile{};
	tile.button = memnew(Button);
	tile.button->set_custom_minimum_size(Vector2(269, 176));
	VBoxContainer *box = UI::add(tile.button, UI::column(2, BoxContainer::ALIGNMENT_CENTER), Control::PRESET_FULL_RECT, Rect2(0, 6, 0, -18));

	Control *sign = UI::add(box, UI::holder(Vector2(60, 60)));
	sign->set_h_size_flags(Control::SIZE_SHRINK_CENTER);
	tile.icon = UI::add(sign, UI::picture(UI::icon(setting.icon)), Control::PRESET_FULL_RECT);
	tile.slash = UI::add(sign, UI::plate(UI::style_box(Hud::col_red, 4, kWell, 2), Rect2(-10, 25.5f, 80, 9)));
	tile.slash->set_pivot_offset(Vector2(40, 4.5f));
	tile.slash->set_rotation(Math_PI / 4);

	tile.name = UI::add(box, UI::label(setting.label, 26));
	tile.pill = UI::add(box, UI::card(UI::style_box(UI::clear, 14)));
	tile.pill->set_h_size_flags(Control::SIZE_SHRINK_CENTER);
	tile.state = UI::add(tile.pill, UI::label("ON", 20));
	tile.show(Save::instance->*setting.on);

	return UI::on_press(tile.button, [tile, &setting] {
		bool &on = Save::instance->*setting.on;
		on = !on;
		setting.apply(on);
		Save::instance->write_file();
		Sfx::instance->play(on ? "ui_toggle_on" : "ui_toggle_off");
		tile.show(on);
		UI::pop(tile.button, 1.06f);
	});
}

Ref<Texture2D> grabber_icon() {
	const int size = 48;
	const Ref<Image> disc = Image::create_empty(size, size, false, Image::FORMAT_RGBA8);
	for (int y = 0; y < size; y++)
		for (int x = 0; x < size; x++) {
			const float from_centre = Vector2(x + 0.5f, y + 0.5f).distance_to(Vector2(size, size) / 2);
			disc->set_pixel(x, y, Color(from_centre > 19 ? Hud::col_forest : UI::white, std::clamp(size / 2 - from_centre, 0.0f, 1.0f)));
		}
	return ImageTexture::create_from_image(disc);
}

Label *setting_name(const String &text, int font_size) {
	Label *name = UI::label(text, font_size, kInk);
	name->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	return name;
}

HBoxContainer *volume_row(const Volume &volume) {
	const String group = volume.group;
	HBoxContainer *row = UI::row(12);
	UI::add(row, setting_name(volume.label, 26))->set_custom_minimum_size(Vector2(190, 0));
	HSlider *slider = UI::add(row, Hud::_slider(0, 1, 0.05, Sfx::instance->volume(group)));
	slider->connect("value_changed", fn(slider, [=] { Sfx::instance->set_volume(group, slider->get_value()); }));
	slider->connect("drag_ended", fn(slider, [=] {
		Save::instance->write_file();
		if (group == "effects")
			Sfx::instance->play("coin_pick");
	}));
	return row;
}

Button *choice_button(const String &text, float width) {
	auto *button = memnew(Button);
	button->set_text(text);
	button->set_custom_minimum_size(Vector2(width, 76));
	button->add_theme_font_size_override("font_size", 26);
	return button;
}

void choice_look(Button *button, bool chosen) {
	const Ref<StyleBoxFlat> face = UI::padded(UI::style_box(chosen ? Hud::col_bark : UI::clear, 26), 4, 4, 8, 8);
	UI::set_faces(button, face, face);
	UI::set_font_color(button, chosen ? UI::white : "8d7b6a"_c);
}

// The choices share one track. `chosen` returns the index of the current one.
HBoxContainer *choice_row(const String &name, const std::vector<Button *> &choices, int (*chosen)(), const std::function<void(int place)> &choose) {
	HBoxContainer *row = UI::row(12);
	UI::add(row, setting_name(name, 28))->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	HBoxContainer *track = UI::add(UI::add(row, UI::card(UI::padded(UI::style_box(kTrack, 30), 5, 5, 5, 5))), UI::row(4));

	const auto mark = [=] {
		for (int i = 0; i < int(choices.size()); i++)
			choice_look(choices[i], i == chosen());
	};
	mark();
	for (int i = 0; i < int(choices.size()); i++)
		UI::on_press(UI::add(track, choices[i]), [=] {
			if (i == chosen())
				return;
			Sfx::instance->play("ui_toggle_on");
			choose(i);
			mark();
		});
	return row;
}

HBoxContainer *pause_lang_row(Hud *hud) {
	const std::vector<Button *> choices = { choice_button("ENGLISH", 150), choice_button(String::utf8("العربية"), 150) };
	for (Button *button : choices)
		button->set_auto_translate_mode(Node::AUTO_TRANSLATE_MODE_DISABLED);
	return choice_row(
			"LANGUAGE", choices, [] { return int(Lang::arabic()); }, [hud](int place) {
				Save::instance->set_lang(place ? "ar" : "en");
				hud->apply_lang(); // at once: some buttons change places with their words
			});
}

HBoxContainer *picture_row() {
	std::vector<Button *> choices;
	for (const char *level : { "BEST", "GOOD", "FAIR", "LOW" })
		choices.push_back(choice_button(level, 92));
	return choice_row(
			"PICTURE", choices, AutoQuality::level, AutoQuality::set_level);
}

PanelContainer *settings_box(Hud *hud) {
	PanelContainer *well = UI::card(UI::padded(UI::style_box(kWell, 32, "ead6ad"_c, 3), 16, 16, 12, 16));
	well->set_custom_minimum_size(Vector2(580, 0));
	VBoxContainer *box = UI::add(well, UI::column(14));
	box->add_child(UI::label("SETTINGS", 26, Hud::col_taupe));
	GridContainer *tiles = UI::add(box, UI::grid(2, 10));
	for (const Setting &setting : kSwitches)
		tiles->add_child(pause_toggle(setting));
	for (const Volume &volume : kVolumes)
		box->add_child(volume_row(volume));
	box->add_child(picture_row());
	box->add_child(pause_lang_row(hud));
	return well;
}

void pause_buttons(Hud *hud, VBoxContainer *box) {
	const Vector2 size(282, 88);
	const auto plain = [&](const String &text) { return Hud::_outline_button(text, UI::white, "d7c3a0"_c, "5d4037"_c, size); };

	HBoxContainer *upper = UI::add(box, UI::row(16));
	upper->set_visible(!hud->visiting); // a friend's farm has no lessons, and is never saved
	UI::on_press(UI::add(upper, plain("HOW TO PLAY")), [hud] {
		hud->close_panel();
		if (hud->world)
			hud->world->start_tutorial();
	});
	Button *save = UI::add(upper, plain("SAVE GAME"));
	UI::on_press(save, [hud, save] {
		hud->emit_signal("save_pressed");
		if (Save::instance->unsaved) {
			save->set_text("NOT SAVED!");
			Hud::_raised_style(save, "ffebee"_c, "ef9a9a"_c, Hud::col_crimson);
		} else {
			save->set_text("SAVED!");
			Hud::_raised_style(save, "e8f5e9"_c, "66bb6a"_c, Hud::col_forest);
		}
		UI::pop(save, 1.08f);
	});

	HBoxContainer *lower = UI::add(box, UI::row(16));
	UI::on_press(UI::add(lower, plain("MY PROFILE")), [hud] {
		hud->close_panel();
		if (hud->team_ui)
			hud->team_ui->show_profile(Callable());
	});
	UI::on_press(UI::add(lower, Hud::_outline_button("SAVE & MENU", "e3f2fd"_c, "90caf9"_c, "1565c0"_c, size)), [hud] {
		hud->own->end_pause();
		hud->emit_signal("home_pressed");
	});
}

} // namespace

void Hud::open_pause() {
	if (panel_closed())
		_show_pause();
}

void Hud::_show_pause() {
	VBoxContainer *box = _modal_card();
	page = std::make_unique<PausePage>(get_tree());

	box->add_theme_constant_override("separation", 22);
	box->add_child(UI::label("PAUSED", 64, col_amber, 14));
	UI::on_press(UI::add(box, UI::button("RESUME", col_green, 46, Vector2(580, 112))), [this] { close_panel(); });
	box->add_child(settings_box(this));
	pause_buttons(this, box);
}

void Hud::Own::end_pause() {
	if (hud->open_page<PausePage>())
		hud->page.reset();
}

HSlider *Hud::_slider(double min, double max, double step, double value) {
	static const Ref<Texture2D> &grabber = lasting(grabber_icon());
	auto *slider = memnew(HSlider);
	slider->set_focus_mode(Control::FOCUS_NONE); // or the arrows that walk the farmer would move it too
	slider->set_min(min);
	slider->set_max(max);
	slider->set_step(step);
	slider->set_value(value);
	slider->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	slider->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	slider->set_custom_minimum_size(Vector2(0, 56));
	slider->add_theme_stylebox_override("slider", UI::padded(UI::style_box(kTrack, 12), 18, 18, 12, 12));
	slider->add_theme_stylebox_override("focus", Ref<StyleBox>(memnew(StyleBoxEmpty)));
	for (const char *state : { "", "_highlight" }) {
		slider->add_theme_stylebox_override(String("grabber_area") + state, UI::style_box(col_green, 12));
		slider->add_theme_icon_override(String("grabber") + state, grabber);
	}
	return slider;
}

Button *Hud::_outline_button(const String &text, const Color &fill, const Color &edge, const Color &font, const Vector2 &size) {
	Button *button = UI::button(text, fill, 30, size);
	button->add_theme_constant_override("outline_size", 0);
	_raised_style(button, fill, edge, font);
	return button;
}

void Hud::_raised_style(Button *button, const Color &fill, const Color &edge, const Color &font) {
	UI::set_faces(button, UI::lipped(UI::style_box(fill, 28, edge, 3), 3, 9), UI::lipped(UI::style_box(dim(fill, 0.94f), 28, edge, 3), 7, 5));
	UI::set_font_color(button, font);
}

} // namespace godot
