// The dialog is a card of ordinary controls on a layer over everything else in the window it was opened from.

#include <godot_cpp/classes/file_dialog.hpp>

#include "gui/names.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/classes/color_rect.hpp>
#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/h_box_container.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/panel_container.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/style_box_flat.hpp>
#include <godot_cpp/classes/v_box_container.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

ENGINE_CLASS_IMPL(FileDialog)

namespace {

constexpr int kLayer = 1000;
constexpr Color kShade(0, 0, 0, 0.6f);

Button *add_button(Node *parent, const String &text, const Callable &pressed) {
	auto *button = memnew(Button(text));
	button->set_auto_translate(false);
	button->set_focus_mode(Control::FOCUS_NONE);
	button->set_mouse_filter(Control::MOUSE_FILTER_PASS); // a drag on it scrolls the list
	button->set_clip_text(true);
	button->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	button->set_custom_minimum_size(Vector2(0, 52));
	button->connect(SNAME("pressed"), pressed);
	parent->add_child(button);
	return button;
}

} // namespace

FileDialog::FileDialog() = default;
FileDialog::~FileDialog() = default;

void FileDialog::_bind_methods() {
	ClassDB::bind_method(D_METHOD("popup_centered", "minsize"), &FileDialog::popup_centered, DEFVAL(Vector2i()));
	ClassDB::bind_method(D_METHOD("hide"), &FileDialog::hide);
	ADD_SIGNAL(MethodInfo("file_selected", PropertyInfo(Variant::STRING, "path")));
	ADD_SIGNAL(MethodInfo("dir_selected", PropertyInfo(Variant::STRING, "dir")));
	ADD_SIGNAL(MethodInfo("canceled"));
}

void FileDialog::set_filters(const PackedStringArray &to) {
	filters = to;
}

void FileDialog::set_current_dir(const String &dir) {
	current_dir = dir;
	_fill();
}

void FileDialog::popup_centered(const Vector2i &minsize) {
	ERR_FAIL_COND_MSG(!is_inside_tree(), "A dialog has to be inside the tree to be shown.");
	hide();
	if (current_dir.is_empty() || !DirAccess::dir_exists_absolute(current_dir))
		current_dir = access == ACCESS_RESOURCES ? String("res://") : access == ACCESS_USERDATA ? String("user://") : OS::get_singleton()->get_system_dir(OS::SYSTEM_DIR_PICTURES);
	auto *layer = memnew(CanvasLayer);
	layer->set_layer(kLayer);
	shown = ObjectID(layer->get_instance_id());
	get_parent()->get_viewport()->add_child(layer);
	_fill();
}

void FileDialog::hide() {
	if (auto *layer = static_cast<CanvasLayer *>(ObjectDB::get_instance(shown)))
		layer->queue_free();
	shown = ObjectID();
}

void FileDialog::_detach() {
	hide();
	Window::_detach();
}

void FileDialog::_cancel() {
	hide();
	emit_signal(SNAME("canceled")); // a handler may free the dialog
}

// "*.png, *.jpg ; PICTURES": the part before the first semicolon counts.
static bool passes(const PackedStringArray &filters, const String &name) {
	for (const String &filter : filters) {
		for (const String &pattern : filter.get_slice(";", 0).split(",")) {
			if (name.matchn(pattern.strip_edges()))
				return true;
		}
	}
	return filters.is_empty();
}

void FileDialog::_enter(const String &name, bool is_folder) {
	String path = name == ".." ? current_dir.get_base_dir() : current_dir.path_join(name);
	if (is_folder) {
		set_current_dir(path);
		return;
	}
	hide();
	emit_signal(SNAME("file_selected"), path); // a handler may free the dialog
}

void FileDialog::_fill() {
	auto *layer = static_cast<CanvasLayer *>(ObjectDB::get_instance(shown));
	if (!layer)
		return;
	for (int32_t i = layer->get_child_count(); i-- > 0;)
		layer->get_child(i)->queue_free();

	auto *shade = memnew(ColorRect);
	shade->set_color(kShade);
	shade->set_anchors_preset(Control::PRESET_FULL_RECT);
	shade->set_theme(theme);
	layer->add_child(shade);
	auto *card = memnew(PanelContainer);
	Ref<StyleBoxFlat> paper;
	paper.instantiate();
	paper->set_bg_color(Color(0.2f, 0.22f, 0.25f));
	paper->set_corner_radius_all(16);
	paper->set_content_margin_all(16);
	card->add_theme_stylebox_override(SNAME("panel"), paper);
	shade->add_child(card);
	card->set_anchors_and_offsets_preset(Control::PRESET_FULL_RECT, Control::PRESET_MODE_MINSIZE, 32);

	auto *column = memnew(VBoxContainer);
	card->add_child(column);
	for (const String &text : { title, current_dir }) {
		auto *line = memnew(Label(text));
		line->set_auto_translate(false);
		line->set_text_overrun_behavior(TextServer::OVERRUN_TRIM_ELLIPSIS);
		column->add_child(line);
	}

	auto *scroll = memnew(ScrollContainer);
	scroll->set_v_size_flags(Control::SIZE_EXPAND_FILL);
	scroll->set_horizontal_scroll_mode(ScrollContainer::SCROLL_MODE_DISABLED);
	column->add_child(scroll);
	auto *list = memnew(VBoxContainer);
	list->set_h_size_flags(Control::SIZE_EXPAND_FILL);
	scroll->add_child(list);

	Ref<DirAccess> folder = DirAccess::open(current_dir);
	PackedStringArray folders, files;
	if (current_dir.get_base_dir() != current_dir && !current_dir.get_base_dir().is_empty())
		folders.append("..");
	if (folder.is_valid()) {
		folders.append_array(folder->get_directories());
		files = folder->get_files();
	}
	for (const String &name : folders) {
		if (!name.begins_with(".") || name == "..")
			add_button(list, name + "/", callable_mp(this, &FileDialog::_enter).bind(name, true));
	}
	for (const String &name : files) {
		if (!name.begins_with(".") && passes(filters, name))
			add_button(list, name, callable_mp(this, &FileDialog::_enter).bind(name, false));
	}
	add_button(column, "CANCEL", callable_mp(this, &FileDialog::_cancel))->set_auto_translate(true);
}

} // namespace godot
