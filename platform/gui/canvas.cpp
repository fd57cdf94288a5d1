#include "gui/canvas.h"

#include "gui/drawing.h"
#include "gui/names.h"
#include "gui/viewport_gui.h"

#include <godot_cpp/classes/canvas_item.hpp>
#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/variant/callable_custom.hpp>

#include <algorithm>
#include <unordered_set>

namespace godot::canvas {

uint64_t redrawn_items = 0;

namespace {

uint64_t changes = 1;
std::vector<ObjectID> due;

// Notifies the items when a resource changes. It has no owner, and is valid for as long as the resource lives.
class ResourceWatch : public CallableCustom {
	uint64_t id;

public:
	explicit ResourceWatch(uint64_t id) : id(id) {}
	ObjectID get_object() const override { return ObjectID(); }
	uint32_t hash() const override { return uint32_t(id); }
	String get_as_text() const override { return "resource watch"; }
	CompareEqualFunc get_compare_equal_func() const override {
		return [](const CallableCustom *a, const CallableCustom *b) { return a == b; };
	}
	CompareLessFunc get_compare_less_func() const override {
		return [](const CallableCustom *a, const CallableCustom *b) { return a < b; };
	}
	void call(const Variant **, int, Variant &, GDExtensionCallError &error) const override {
		error.error = GDEXTENSION_CALL_OK;
		if (auto *resource = Object::cast_to<Resource>(ObjectDB::get_instance(id)))
			resource_changed(resource);
	}
};

void sort_by_tree(std::vector<CanvasItem *> &items) {
	auto before = [](CanvasItem *a, CanvasItem *b) { return b->is_greater_than(a); };
	if (!std::is_sorted(items.begin(), items.end(), before))
		std::sort(items.begin(), items.end(), before);
}

template <class F>
void each_below(CanvasItem *item, const F &use) {
	use(item);
	for (size_t i = 0; i < item->_get_children().size(); i++) { // handlers may change the list
		if (item->_get_children()[i]->_is_canvas_item())
			each_below(static_cast<CanvasItem *>(item->_get_children()[i]), use);
	}
}

} // namespace

void changed() {
	changes++;
}

uint64_t version() {
	return changes;
}

void wants_redraw(const CanvasItem *item) {
	due.push_back(ObjectID(item->get_instance_id()));
}

void redraw() {
	constexpr int kRounds = 8; // an item may ask again while others draw; one that always does waits for the next frame
	for (int round = 0; round < kRounds && !due.empty(); round++) {
		std::vector<ObjectID> now = std::move(due);
		due.clear();
		for (ObjectID id : now) {
			if (auto *item = static_cast<CanvasItem *>(ObjectDB::get_instance(id)))
				item->_draw_now();
		}
	}
}

void watch(const Ref<Resource> &resource) {
	static auto &watched = *new std::unordered_set<uint64_t>;
	if (resource.is_null() || !watched.insert(resource->get_instance_id()).second)
		return;
	constexpr size_t kMany = 4096;
	static size_t prune_at = kMany;
	if (watched.size() > prune_at) {
		std::erase_if(watched, [](uint64_t id) { return !ObjectDB::get_instance(id); });
		prune_at = watched.size() + kMany;
	}
	resource->connect(SNAME("changed"), Callable(memnew(ResourceWatch(resource->get_instance_id()))));
}

void resource_changed(const Resource *resource) {
	auto tell = [resource](const std::vector<CanvasItem *> &items) {
		for (CanvasItem *item : items)
			each_below(item, [resource](CanvasItem *one) { one->_resource_changed(resource); });
	};
	for (const ViewportGui *gui : ViewportGui::all()) {
		tell(gui->items);
		for (const CanvasLayer *layer : gui->layers)
			tell(layer->_items);
	}
}

std::vector<Canvas> canvases_of(const Viewport *viewport) {
	ViewportGui &gui = viewport->_gui();
	std::vector<Canvas> canvases;
	if (!gui.items.empty()) {
		sort_by_tree(gui.items);
		canvases.push_back({ nullptr, &gui.items });
	}
	for (CanvasLayer *layer : gui.layers) {
		if (!layer->is_visible())
			continue;
		sort_by_tree(layer->_items);
		canvases.push_back({ layer, &layer->_items });
	}
	std::sort(canvases.begin(), canvases.end(), [](const Canvas &a, const Canvas &b) {
		int place_a = a.layer ? a.layer->get_layer() : 0, place_b = b.layer ? b.layer->get_layer() : 0;
		if (place_a != place_b)
			return place_a < place_b;
		return a.layer && b.layer ? b.layer->is_greater_than(a.layer) : !a.layer && b.layer;
	});
	return canvases;
}

} // namespace godot::canvas
