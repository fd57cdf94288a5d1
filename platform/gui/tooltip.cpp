#include "gui/tooltip.h"

#include "gui/names.h"
#include "gui/viewport_gui.h"

#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/style_box_flat.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/window.hpp>

namespace godot {

namespace {

constexpr uint64_t kRest_msec = 500;
constexpr int kLayer = 1001;
constexpr Vector2 kFromPointer(14, 24);

ObjectID shown; // the layer with the label
ObjectID owner; // whose text it is

const Control *speaker(const ViewportGui &gui) {
	if (gui.is_finger || gui.pressed_buttons || Time::get_singleton()->get_ticks_msec() < gui.mouse_still_since + kRest_msec)
		return nullptr;
	for (ObjectID id : gui.hovered) {
		auto *control = static_cast<const Control *>(ObjectDB::get_instance(id));
		if (control && !control->get_tooltip_text().is_empty())
			return control;
	}
	return nullptr;
}

void show(Window *root, const Control &control) {
	auto *layer = memnew(CanvasLayer);
	layer->set_layer(kLayer);
	root->add_child(layer, false, Node::INTERNAL_MODE_BACK);
	shown = ObjectID(layer->get_instance_id());

	Ref<StyleBoxFlat> paper;
	paper.instantiate();
	paper->set_bg_color(Color(0, 0, 0, 0.75f));
	paper->set_corner_radius_all(8);
	paper->set_content_margin_all(8);
	auto *label = memnew(Label(control.atr(control.get_tooltip_text())));
	label->set_auto_translate_mode(Node::AUTO_TRANSLATE_MODE_DISABLED);
	label->add_theme_stylebox_override(SNAME("normal"), paper);
	label->add_theme_font_override(SNAME("font"), control.get_theme_default_font());
	label->add_theme_font_size_override(SNAME("font_size"), control.get_theme_font_size(SNAME("font_size"), SNAME("TooltipLabel")));
	layer->add_child(label);
	Vector2 room = root->get_visible_rect().size - label->get_size();
	label->set_position((root->get_mouse_position() + kFromPointer).clamp(Vector2(), room.maxf(0)));
}

} // namespace

void update_tooltip(SceneTree *tree) {
	const Control *control = speaker(tree->get_root()->_gui());
	ObjectID now(control ? control->get_instance_id() : 0);
	if (now == owner)
		return;
	owner = now;
	if (Object *layer = ObjectDB::get_instance(shown))
		static_cast<Node *>(layer)->queue_free();
	shown = ObjectID();
	if (control)
		show(tree->get_root(), *control);
}

} // namespace godot
