#pragma once

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/callable.hpp>
#include <godot_cpp/variant/dictionary.hpp>

#include <deque>

namespace godot {

// Small pictures of models, rendered one after the other: first those that the player waits for. About a panel's worth of
// them is kept while nobody shows them.
class Icons : public Node {
	GDCLASS(Icons, Node)

public:
	inline static const Vector2i default_size = Vector2i(160, 160);
	inline static const Vector3 default_view = Vector3(-0.75f, 0.62f, -1.0f); // from where the camera looks

	// Returns a clear texture, which becomes the picture a few frames later. Only the first request decides size and view.
	static Ref<Texture2D> get(const String &key, const Callable &build, const Vector2i &size, const Vector3 &view);
	static Icons *instance();
	static void reset_statics();

	void _ready() override;
	void _process(double delta) override;

protected:
	static void _bind_methods() {}

private:
	struct IconRequest {
		Callable build;
		Ref<ImageTexture> texture;
		Vector2i size;
		Vector3 view;
	};

	std::deque<IconRequest>::iterator _most_wanted();
	void _render(const IconRequest &request);
	void _capture(const Ref<ImageTexture> &texture, uint64_t model_id, int frames_left);
	void _await_frame(const Ref<ImageTexture> &texture, uint64_t model_id, int frames_left);
	void _frame(Node3D *model, const Vector3 &view);

	SubViewport *viewport = nullptr;
	Camera3D *camera = nullptr;
	std::deque<IconRequest> queue;
	bool busy = false; // from the start of a render to its capture
};

} // namespace godot
