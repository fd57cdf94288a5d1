#include "game/models/icons.h"

#include "cores/core_util.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/recent_store.h"

#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/environment.hpp>
#include <godot_cpp/classes/geometry_instance3d.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/light3d.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/texture_rect.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/classes/world_environment.hpp>

#include <algorithm>
#include <vector>

namespace godot {

namespace {

constexpr float kAway = 40; // metres from the model to the camera
constexpr float kMargin = 1.1f;
// Goods have plain materials, which no shader of ours can dim: at 1.05 and 0.75 milk, flour and eggs are flat white spots.
constexpr float kSun = 0.78f, kEvenLight = 0.42f;
constexpr int kLarge = 256; // pixels a side: larger icons are drawn only twice as large as they will be, others four times
constexpr int kFramesToWait = 3; // a new mesh, texture or text may be a few frames late
constexpr int64_t kMostUnshown = 64 * 160 * 160; // pixels: the icons of the fullest panel
constexpr int kOwnReferences = 2; // to a texture that waits for its picture: the cache's and the request's
constexpr size_t kMostUnseen = 64; // requests that wait where nothing is drawn and no picture ever comes

RecentStore<Texture2D> &cache() {
	static RecentStore<Texture2D> &kept = lasting(RecentStore<Texture2D>(kMostUnshown));
	return kept;
}

WeakNode<Icons> current;

// The corners of all that the model shows, in world space.
void collect_corners(const Node *node, std::vector<Vector3> &corners) {
	const VisualInstance3D *shown = Object::cast_to<VisualInstance3D>(node);
	if (shown && shown->is_visible() && !Object::cast_to<Light3D>(node) && shown->get_aabb().size != Vector3()) {
		const Transform3D place = shown->get_global_transform();
		const AABB box = shown->get_aabb();
		for (int i = 0; i < 8; i++)
			corners.push_back(place.xform(box.get_endpoint(i)));
	}
	for (int i = 0; i < node->get_child_count(); i++) {
		const Node *child = node->get_child(i);
		const Node3D *spatial = Object::cast_to<Node3D>(child);
		if (!spatial || spatial->is_visible())
			collect_corners(child, corners);
	}
}

// Labels vanish at a distance, and the camera stands beyond it.
void show_from_afar(Node *node) {
	if (GeometryInstance3D *shown = Object::cast_to<GeometryInstance3D>(node))
		shown->set_visibility_range_end(0);
	for (int i = 0; i < node->get_child_count(); i++)
		show_from_afar(node->get_child(i));
}

// Clear pixels take the colour of the nearest others: the screen mixes neighbours, and smaller copies mix whole blocks.
// Image::fix_alpha_edges does much the same, but halts the game for 30 ms over a large icon.
void spread_colors(uint8_t *pixels, int width, int height) {
	const int count = width * height;
	std::vector<int> steps(count); // to the pixel that the colour comes from
	for (int i = 0; i < count; i++)
		steps[i] = pixels[4 * i + 3] > 0 ? 0 : count;
	const auto take = [&](int to, int from) {
		if (steps[from] + 1 >= steps[to])
			return;
		steps[to] = steps[from] + 1;
		std::copy_n(pixels + 4 * from, 3, pixels + 4 * to);
	};
	for (int i = width; i < count; i++) {
		take(i, i - 1);
		take(i, i - width);
	}
	for (int i = count - width - 1; i >= 0; i--) {
		take(i, i + 1);
		take(i, i + width);
	}
}

// From a picture that was drawn `times` as large and without smoothing, so that each pixel is wholly covered or clear.
// When a renderer smooths edges itself, their colours come darkened by alpha, and each renderer does that in its own way.
Ref<Image> shrunk(const Ref<Image> &picture, int times) {
	const int width = picture->get_width() / times, height = picture->get_height() / times, line = 4 * picture->get_width();
	const PackedByteArray large = picture->get_data();
	PackedByteArray small;
	small.resize(int64_t(width) * height * 4);
	uint8_t *to = small.ptrw();
	for (int i = 0; i < width * height; i++, to += 4) {
		const uint8_t *corner = large.ptr() + (i / width * line + i % width * 4) * times;
		int sums[4] = {};
		for (int y = 0; y < times; y++)
			for (const uint8_t *pixel = corner + y * line, *end = pixel + 4 * times; pixel < end; pixel += 4)
				if (pixel[3] > 0)
					for (int part = 0; part < 4; part++)
						sums[part] += pixel[part];
		for (int part = 0; part < 3; part++)
			to[part] = uint8_t(MIN(sums[part] * 255 / MAX(sums[3], 1), 255)); // what was blended over nothing is darkened, too
		to[3] = uint8_t(sums[3] / (times * times));
	}
	spread_colors(small.ptrw(), width, height);
	const Ref<Image> icon = Image::create_from_data(width, height, false, Image::FORMAT_RGBA8, small);
	icon->generate_mipmaps();
	return icon;
}

bool is_in_sight(const Control *picture) {
	const Rect2 place = picture->get_global_rect();
	for (const Node *above = picture->get_parent(); above; above = above->get_parent())
		if (const auto *list = Object::cast_to<ScrollContainer>(above); list && !list->get_global_rect().intersects(place))
			return false;
	return picture->is_visible_in_tree();
}

} // namespace

void Icons::reset_statics() {
	cache().clear();
}

Ref<Texture2D> Icons::get(const String &key, const Callable &build, const Vector2i &size, const Vector3 &view) {
	const Ref<Texture2D> kept = cache().get(key);
	if (kept.is_valid())
		return kept;
	const Ref<Image> clear = Image::create_empty(size.x, size.y, false, Image::FORMAT_RGBA8);
	clear->fill(Color(0, 0, 0, 0));
	const Ref<ImageTexture> texture = ImageTexture::create_from_image(clear);
	cache().add(key, texture, int64_t(size.x) * size.y);
	std::deque<IconRequest> &queue = instance()->queue;
	if (queue.size() < kMostUnseen || DisplayServer::get_singleton()->get_name() != "headless")
		queue.push_back({ build, texture, size, view });
	return texture;
}

Icons *Icons::instance() {
	if (Icons *there = current.get())
		return there;
	Icons *icons = memnew(Icons);
	current.set(icons);
	SceneTree *tree = Object::cast_to<SceneTree>(Engine::get_singleton()->get_main_loop());
	tree->get_root()->call_deferred("add_child", icons);
	return icons;
}

void Icons::_ready() {
	viewport = memnew(SubViewport);
	viewport->set_use_own_world_3d(true);
	viewport->set_transparent_background(true);
	viewport->set_update_mode(SubViewport::UPDATE_DISABLED);
	add_child(viewport);

	Ref<Environment> light;
	light.instantiate();
	light->set_background(Environment::BG_CLEAR_COLOR);
	light->set_ambient_source(Environment::AMBIENT_SOURCE_COLOR);
	light->set_ambient_light_color(Color::html("fff8ee"));
	light->set_ambient_light_energy(kEvenLight);
	WorldEnvironment *around = memnew(WorldEnvironment);
	around->set_environment(light);
	viewport->add_child(around);

	DirectionalLight3D *sun = memnew(DirectionalLight3D);
	sun->set_param(Light3D::PARAM_ENERGY, kSun);
	viewport->add_child(sun);
	sun->look_at_from_position(Vector3(), Vector3(0.5f, -1, 0.7f));

	camera = memnew(Camera3D);
	camera->set_projection(Camera3D::PROJECTION_ORTHOGONAL);
	camera->set_near(0.1f);
	camera->set_far(200);
	viewport->add_child(camera);
}

void Icons::_process(double) {
	if (busy || queue.empty())
		return;
	const auto next = _most_wanted();
	const IconRequest request = *next;
	queue.erase(next);
	_render(request);
}

// Since the request, a list may have been scrolled, or its card closed.
std::deque<Icons::IconRequest>::iterator Icons::_most_wanted() {
	const Array pictures = get_tree()->get_nodes_in_group(INTERNED("pictures"));
	for (int i = 0; i < pictures.size(); i++) {
		const TextureRect *picture = Object::cast_to<TextureRect>(pictures[i]);
		const auto request = std::ranges::find(queue, Ref<ImageTexture>(picture->get_texture()), &IconRequest::texture);
		if (request != queue.end() && is_in_sight(picture))
			return request;
	}
	const auto held = std::ranges::find_if(queue, [](const IconRequest &request) { return request.texture->get_reference_count() > kOwnReferences; });
	return held == queue.end() ? queue.begin() : held;
}

void Icons::_render(const IconRequest &request) {
	Node3D *model = Object::cast_to<Node3D>(request.build.call());
	ERR_FAIL_NULL_MSG(model, "The builder of an icon gave no model.");
	busy = true;
	viewport->set_size(request.size * (MAX(request.size.x, request.size.y) > kLarge ? 2 : 4));
	viewport->add_child(model);
	show_from_afar(model);
	_frame(model, request.view);
	viewport->set_update_mode(SubViewport::UPDATE_ONCE);
	_await_frame(request.texture, model->get_instance_id(), kFramesToWait);
}

void Icons::_await_frame(const Ref<ImageTexture> &texture, uint64_t model_id, int frames_left) {
	RenderingServer::get_singleton()->connect("frame_post_draw", fn(this, [=, this] { _capture(texture, model_id, frames_left); }), CONNECT_ONE_SHOT);
}

void Icons::_capture(const Ref<ImageTexture> &texture, uint64_t model_id, int frames_left) {
	if (frames_left > 0)
		return _await_frame(texture, model_id, frames_left - 1);
	const Ref<Image> picture = viewport->get_texture()->get_image();
	if (picture.is_valid() && !picture->is_empty())
		texture->set_image(shrunk(picture, picture->get_width() / texture->get_width()));
	if (Node *model = live<Node>(model_id))
		model->queue_free();
	busy = false;
	if (queue.empty())
		viewport->set_size(Vector2i(2, 2)); // the minimum; its buffers are large
}

void Icons::_frame(Node3D *model, const Vector3 &view) {
	std::vector<Vector3> corners;
	collect_corners(model, corners);
	if (corners.empty())
		return;
	AABB box(corners[0], Vector3());
	for (const Vector3 &corner : corners)
		box.expand_to(corner);
	const Vector3 middle = box.get_center();
	if (view != Vector3())
		camera->look_at_from_position(middle + view.normalized() * kAway, middle);

	const Transform3D into = camera->get_global_transform().affine_inverse();
	Rect2 seen(Vector2(into.xform(corners[0]).x, into.xform(corners[0]).y), Vector2());
	for (const Vector3 &corner : corners) {
		const Vector3 p = into.xform(corner);
		seen.expand_to(Vector2(p.x, p.y));
	}
	const Vector2 shift = seen.get_center();
	camera->set_position(into.affine_inverse().xform(Vector3(shift.x, shift.y, 0)));
	const Vector2 pixels = viewport->get_size();
	camera->set_size(MAX(seen.size.y, seen.size.x * pixels.y / pixels.x) * kMargin);
}

} // namespace godot
