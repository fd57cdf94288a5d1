#include "core/runtime.h"
#include "gui/canvas.h"
#include "gui/canvas_draw.h"
#include "gui/layout.h"
#include "gui/tooltip.h"
#include "gui/window_input.h"
#include "render/renderer.h"
#include "scene/frame.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/color_rect.hpp>
#include <godot_cpp/classes/cpu_particles2d.hpp>
#include <godot_cpp/classes/file_dialog.hpp>
#include <godot_cpp/classes/font_file.hpp>
#include <godot_cpp/classes/grid_container.hpp>
#include <godot_cpp/classes/h_box_container.hpp>
#include <godot_cpp/classes/h_flow_container.hpp>
#include <godot_cpp/classes/h_scroll_bar.hpp>
#include <godot_cpp/classes/h_slider.hpp>
#include <godot_cpp/classes/input.hpp>
#include <godot_cpp/classes/input_event_key.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_mouse_motion.hpp>
#include <godot_cpp/classes/input_event_screen_drag.hpp>
#include <godot_cpp/classes/input_event_screen_touch.hpp>
#include <godot_cpp/classes/input_map.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/margin_container.hpp>
#include <godot_cpp/classes/mesh_instance2d.hpp>
#include <godot_cpp/classes/panel.hpp>
#include <godot_cpp/classes/panel_container.hpp>
#include <godot_cpp/classes/rich_text_label.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/style_box_empty.hpp>
#include <godot_cpp/classes/style_box_flat.hpp>
#include <godot_cpp/classes/texture_rect.hpp>
#include <godot_cpp/classes/theme.hpp>
#include <godot_cpp/classes/v_box_container.hpp>
#include <godot_cpp/classes/v_scroll_bar.hpp>

namespace godot {

void register_font_loaders();

void register_gui_classes() {
	GDREGISTER_CLASS(InputEvent)
	GDREGISTER_CLASS(InputEventWithModifiers)
	GDREGISTER_CLASS(InputEventKey)
	GDREGISTER_CLASS(InputEventMouse)
	GDREGISTER_CLASS(InputEventMouseButton)
	GDREGISTER_CLASS(InputEventMouseMotion)
	GDREGISTER_CLASS(InputEventScreenTouch)
	GDREGISTER_CLASS(InputEventScreenDrag)
	GDREGISTER_CLASS(Input)
	GDREGISTER_CLASS(InputMap)

	GDREGISTER_CLASS(TextServer)
	GDREGISTER_CLASS(Font)
	GDREGISTER_CLASS(FontFile)
	GDREGISTER_CLASS(StyleBox)
	GDREGISTER_CLASS(StyleBoxEmpty)
	GDREGISTER_CLASS(StyleBoxFlat)
	GDREGISTER_CLASS(Theme)

	GDREGISTER_ABSTRACT_CLASS(CanvasItem)
	GDREGISTER_CLASS(CanvasLayer)
	GDREGISTER_CLASS(Node2D)
	GDREGISTER_CLASS(CPUParticles2D)
	GDREGISTER_CLASS(MeshInstance2D)
	GDREGISTER_CLASS(Control)
	GDREGISTER_CLASS(ColorRect)
	GDREGISTER_CLASS(TextureRect)
	GDREGISTER_CLASS(Panel)
	GDREGISTER_CLASS(Label)
	GDREGISTER_CLASS(RichTextLabel)
	GDREGISTER_CLASS(BaseButton)
	GDREGISTER_CLASS(Button)
	GDREGISTER_CLASS(LineEdit)
	GDREGISTER_CLASS(Range)
	GDREGISTER_CLASS(Slider)
	GDREGISTER_CLASS(HSlider)
	GDREGISTER_CLASS(ScrollBar)
	GDREGISTER_CLASS(HScrollBar)
	GDREGISTER_CLASS(VScrollBar)

	GDREGISTER_CLASS(Container)
	GDREGISTER_CLASS(BoxContainer)
	GDREGISTER_CLASS(HBoxContainer)
	GDREGISTER_CLASS(VBoxContainer)
	GDREGISTER_CLASS(GridContainer)
	GDREGISTER_CLASS(FlowContainer)
	GDREGISTER_CLASS(HFlowContainer)
	GDREGISTER_CLASS(CenterContainer)
	GDREGISTER_CLASS(MarginContainer)
	GDREGISTER_CLASS(PanelContainer)
	GDREGISTER_CLASS(ScrollContainer)
	GDREGISTER_CLASS(FileDialog)

	register_font_loaders();
	frame_hooks().input.push_back(read_window_events);
	frame_hooks().input.push_back(update_tooltip);
	frame_hooks().layout.push_back([](SceneTree *) { layout::settle(); });
	frame_hooks().draw.insert(frame_hooks().draw.begin(), [](SceneTree *) { canvas::redraw(); }); // before the picture is made
	render::draw_canvas = draw_canvases;
	render::canvas_moves = canvases_move;
}

} // namespace godot
