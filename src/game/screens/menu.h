#pragma once

#include "support/color.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>

#include <functional>

namespace godot {

class Button;
class CenterContainer;
class Control;
class Panel;
class PanelContainer;
class VBoxContainer;

// The title screen. Signal `play_pressed`: the active farm of `Save` is the one to load.
class Menu : public CanvasLayer {
	GDCLASS(Menu, CanvasLayer)

public:
	void _ready() override;
	void _process(double delta) override;
	void _show_farms();
	bool go_back(); // from what lies over the title; false when nothing does
	static String money_short(int64_t n);
	static void reset_statics() { name_skipped = false; }

	// What the loading screen shows too (menu_parts.cpp)
	inline static const Color kPaleGreen = "c5e1a5"_c;
	static constexpr float kCardMargin = 44; // below the card
	static Control *title_root(CanvasLayer *screen); // fills it, with the little farm and the shades
	static void shades(Control *parent);
	static CenterContainer *logo_band(Control *parent, float bottom);
	static VBoxContainer *logo(float scale);
	static void sway(Control *control);
	static void keep_pivot_centred(Control *control);
	static PanelContainer *bottom_card(Control *parent);
	static Panel *progress_bar(float fraction, float height, bool stripes); // its first child is the fill

protected:
	static void _bind_methods();

private:
	void _fill_card();
	void _fill_name();
	Button *_play_button(const String &text);
	VBoxContainer *_open_overlay();
	void _close_overlay();
	Control *_farm_row(int i);
	void _ask_to_delete(const String &farm_id);
	std::function<void()> _unless_let_in(std::function<void()> action);
	void _show_update(const Dictionary &info);
	void _tell_of_files();
	void _show_files(const String &title, const String &story, const String &files, const std::function<void()> &on_ok);

	inline static bool name_skipped = false; // for this run
	Control *root = nullptr;
	PanelContainer *card = nullptr;
	VBoxContainer *card_box = nullptr;
	WeakNode<Control> overlay; // the list of farms, or the news of an update
	float card_lift = 0; // above the phone's keyboard
};

} // namespace godot
