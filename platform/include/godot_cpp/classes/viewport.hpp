#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/variant/rect2.hpp>
#include <godot_cpp/variant/rid.hpp>
#include <godot_cpp/variant/vector2i.hpp>

#include <memory>
#include <vector>

namespace godot {

class Camera3D;
class Control;
class InputEvent;
class ViewportTexture;

struct ViewportGui; // gui/viewport_gui.h
struct DropGui {
	void operator()(ViewportGui *gui) const;
};

namespace render {
struct Target;
struct World3D;
struct Drop { // deletes what only the renderer knows whole
	void operator()(Target *target) const;
	void operator()(World3D *world) const;
};
} // namespace render

// A picture of a part of the tree: the root window, or an off-screen one. Signal `size_changed`.
class Viewport : public Node {
	ENGINE_CLASS(Viewport, Node)

protected:
	static void _bind_methods();

public:
	enum MSAA {
		MSAA_DISABLED,
		MSAA_2X,
		MSAA_4X,
		MSAA_8X,
	};

	enum DefaultCanvasItemTextureFilter {
		DEFAULT_CANVAS_ITEM_TEXTURE_FILTER_NEAREST,
		DEFAULT_CANVAS_ITEM_TEXTURE_FILTER_LINEAR,
		DEFAULT_CANVAS_ITEM_TEXTURE_FILTER_LINEAR_WITH_MIPMAPS,
		DEFAULT_CANVAS_ITEM_TEXTURE_FILTER_NEAREST_WITH_MIPMAPS,
	};

	Viewport();
	~Viewport();

	Ref<ViewportTexture> get_texture() const;
	Rect2 get_visible_rect() const; // canvas units
	RID get_viewport_rid() const;
	Camera3D *get_camera_3d() const { return camera; } // the current one; may be null

	void set_use_own_world_3d(bool p_enable); // else it shows the world of the viewport above
	bool is_using_own_world_3d() const { return uses_own_world; }
	void set_transparent_background(bool p_enable) { transparent = p_enable; }
	bool has_transparent_background() const { return transparent; }
	void set_msaa_3d(Viewport::MSAA p_msaa) { msaa_3d = p_msaa; }
	Viewport::MSAA get_msaa_3d() const { return msaa_3d; }
	void set_scaling_3d_scale(float p_scale) { scale_3d = p_scale; } // below 1: the 3D world in fewer pixels
	float get_scaling_3d_scale() const { return scale_3d; }

	void set_default_canvas_item_texture_filter(Viewport::DefaultCanvasItemTextureFilter p_filter) { canvas_filter = p_filter; }
	Viewport::DefaultCanvasItemTextureFilter get_default_canvas_item_texture_filter() const { return canvas_filter; }

	void push_input(const Ref<InputEvent> &event, bool in_local_coords = false); // from pixels, or in canvas units
	Control *gui_get_focus_owner() const;
	void gui_release_focus();
	Control *gui_get_hovered_control() const; // null over the bare world
	Vector2 get_mouse_position() const;
	void set_input_as_handled() { input_handled = true; }
	bool is_input_handled() const { return input_handled; }

	void _start_input() { input_handled = false; } // before each event
	ViewportGui &_gui() const; // made on first use

	// ---- drawing, for the runtime (render/viewport.cpp) ----

	static void _bind_drawing(); // called by _bind_methods
	virtual Vector2i _get_pixels() const { return Vector2i(); } // size of the picture
	virtual Vector2 _get_canvas_size() const { return Vector2(_get_pixels()); } // in canvas units
	virtual float _get_canvas_scale() const { return 1; } // pixels a canvas unit
	virtual bool _is_due() const { return true; } // whether this frame draws it
	virtual void _drawn() {}
	render::World3D *_get_world_3d() const; // its own or that of the viewport above; null outside the tree
	void _add_camera(Camera3D *p_camera, bool p_current);
	void _remove_camera(Camera3D *p_camera);
	void _set_camera(Camera3D *p_camera) { camera = p_camera; }
	Camera3D *_next_camera(const Camera3D *p_but) const;
	void _attach() override;
	void _detach() override;

	mutable std::unique_ptr<render::Target, render::Drop> _target; // its buffers, once it was drawn
	mutable uint64_t _looked_at = 0; // the frame in which something last showed its texture
	bool _owed = false; // it was due while nothing was drawn
	bool _measures_time = false;
	double _cpu_ms = 0, _gpu_ms = 0; // of the last picture

private:
	mutable std::unique_ptr<ViewportGui, DropGui> gui;
	mutable std::unique_ptr<render::World3D, render::Drop> own_world; // made on first use
	std::vector<Camera3D *> cameras; // in the order in which they came
	Camera3D *camera = nullptr;
	mutable uint64_t texture_id = 0; // the texture lives as long as somebody holds it
	MSAA msaa_3d = MSAA_DISABLED;
	DefaultCanvasItemTextureFilter canvas_filter = DEFAULT_CANVAS_ITEM_TEXTURE_FILTER_LINEAR;
	float scale_3d = 1;
	bool uses_own_world = false; // the root always has one
	bool transparent = false;
	bool input_handled = false;
};

} // namespace godot
