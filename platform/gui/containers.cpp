#include "gui/drawing.h"
#include "gui/layout.h"
#include "gui/names.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/grid_container.hpp>
#include <godot_cpp/classes/h_box_container.hpp>
#include <godot_cpp/classes/h_flow_container.hpp>
#include <godot_cpp/classes/margin_container.hpp>
#include <godot_cpp/classes/panel_container.hpp>
#include <godot_cpp/classes/style_box.hpp>
#include <godot_cpp/classes/v_box_container.hpp>

namespace godot {

ENGINE_CLASS_IMPL(Container)
ENGINE_CLASS_IMPL(BoxContainer)
ENGINE_CLASS_IMPL(HBoxContainer)
ENGINE_CLASS_IMPL(VBoxContainer)
ENGINE_CLASS_IMPL(GridContainer)
ENGINE_CLASS_IMPL(FlowContainer)
ENGINE_CLASS_IMPL(HFlowContainer)
ENGINE_CLASS_IMPL(CenterContainer)
ENGINE_CLASS_IMPL(MarginContainer)
ENGINE_CLASS_IMPL(PanelContainer)

namespace {

// Something that takes a part of a length: a child, a column.
struct Share {
	float least = 0;
	bool expands = false;
	float ratio = 1;
	float size = 0;
};

// Gives every share its size. Those that expand divide what the others leave, by their ratios alone; one that needs
// more than its part gets its minimum, and the others divide the rest again.
void divide(std::vector<Share> &shares, float room) {
	float ratios = 0;
	for (Share &share : shares) {
		share.size = share.least;
		if (share.expands)
			ratios += share.ratio;
		else
			room -= share.least;
	}
	for (bool is_fair = false; !is_fair && ratios > 0;) {
		is_fair = true;
		for (Share &share : shares) {
			if (!share.expands || room * share.ratio / ratios >= share.least)
				continue;
			share.expands = false;
			room -= share.least;
			ratios -= share.ratio;
			is_fair = false;
			break;
		}
	}
	if (ratios <= 0)
		return;
	float exact = 0, given = 0; // whole units, and no drift from rounding
	for (Share &share : shares) {
		if (!share.expands)
			continue;
		exact += room * share.ratio / ratios;
		share.size = std::max(share.least, std::floor(exact + 0.01f) - given);
		given += share.size;
	}
}

} // namespace

// Container

Container::Container() {
	set_mouse_filter(MOUSE_FILTER_PASS);
}

void Container::_bind_methods() {
	ClassDB::bind_method(D_METHOD("queue_sort"), &Container::queue_sort);
	ClassDB::bind_method(D_METHOD("fit_child_in_rect", "child", "rect"), &Container::fit_child_in_rect);
	ADD_SIGNAL(MethodInfo("pre_sort_children"));
	ADD_SIGNAL(MethodInfo("sort_children"));
}

void Container::_notification(int what) {
	switch (what) {
		case NOTIFICATION_ENTER_TREE:
		case NOTIFICATION_RESIZED:
		case NOTIFICATION_THEME_CHANGED:
		case NOTIFICATION_LAYOUT_DIRECTION_CHANGED:
			queue_sort();
			break;
		default:
			break;
	}
}

Control *Container::_placed(Node *node) {
	if (!node->_is_canvas_item() || !static_cast<CanvasItem *>(node)->_is_control())
		return nullptr;
	auto *control = static_cast<Control *>(node);
	return control->is_visible() && !control->is_set_as_top_level() ? control : nullptr;
}

void Container::_children_changed() {
	Control::_children_changed();
	update_minimum_size();
	queue_sort();
}

void Container::queue_sort() {
	if (sort_due || !is_inside_tree())
		return;
	sort_due = true;
	layout::sort(this);
}

void Container::_sort_now(bool has_turn) {
	sort_due = false;
	if (!has_turn || !is_inside_tree())
		return;
	notification(NOTIFICATION_PRE_SORT_CHILDREN);
	emit_signal(SNAME("pre_sort_children"));
	_sort();
	notification(NOTIFICATION_SORT_CHILDREN);
	emit_signal(SNAME("sort_children"));
}

void Container::fit_child_in_rect(Control *child, const Rect2 &rect) {
	ERR_FAIL_NULL(child);
	ERR_FAIL_COND(child->get_parent() != this);
	Vector2 least = child->get_combined_minimum_size();
	Rect2 place = rect;
	const Control::SizeFlags flags[] = { child->get_h_size_flags(), child->get_v_size_flags() };
	for (int axis = 0; axis < 2; axis++) {
		if (flags[axis] & SIZE_FILL)
			continue;
		float left_over = rect.size[axis] - least[axis];
		bool at_end = flags[axis] & SIZE_SHRINK_END;
		if (axis == 0 && is_layout_rtl() && !(flags[axis] & SIZE_SHRINK_CENTER))
			at_end = !at_end;
		place.size[axis] = least[axis];
		if (flags[axis] & SIZE_SHRINK_CENTER)
			place.position[axis] += std::floor(left_over / 2);
		else if (at_end)
			place.position[axis] += left_over;
	}
	child->_set_rect(place);
}

// Boxes

void BoxContainer::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_alignment", "alignment"), &BoxContainer::set_alignment);
	ClassDB::bind_method(D_METHOD("get_alignment"), &BoxContainer::get_alignment);
	ClassDB::bind_method(D_METHOD("set_vertical", "vertical"), &BoxContainer::set_vertical);
	ClassDB::bind_method(D_METHOD("is_vertical"), &BoxContainer::is_vertical);
	ADD_PROPERTY(PropertyInfo(Variant::INT, "alignment"), "set_alignment", "get_alignment");
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "vertical"), "set_vertical", "is_vertical");
}

void BoxContainer::set_alignment(AlignmentMode to) {
	alignment = to;
	queue_sort();
}

void BoxContainer::set_vertical(bool to) {
	vertical = to;
	update_minimum_size();
	queue_sort();
}

Vector2 BoxContainer::_get_minimum_size() const {
	int along = vertical ? 1 : 0;
	auto separation = float(get_theme_constant(SNAME("separation")));
	Vector2 least;
	bool first = true;
	_each_child([&](Control *child) {
		Vector2 size = child->get_combined_minimum_size();
		least[1 - along] = std::max(least[1 - along], size[1 - along]);
		least[along] += size[along] + (first ? 0 : separation);
		first = false;
	});
	return least;
}

void BoxContainer::_sort() {
	int along = vertical ? 1 : 0;
	std::vector<Control *> children;
	std::vector<Share> shares;
	_each_child([&](Control *child) {
		bool expands = (vertical ? child->get_v_size_flags() : child->get_h_size_flags()) & SIZE_EXPAND;
		children.push_back(child);
		shares.push_back({ child->get_combined_minimum_size()[along], expands, child->get_stretch_ratio(), 0 });
	});
	if (children.empty())
		return;
	auto separation = float(get_theme_constant(SNAME("separation")));
	Vector2 size = get_size();
	float gaps = separation * float(children.size() - 1);
	divide(shares, size[along] - gaps);

	float left_over = size[along] - gaps;
	for (const Share &share : shares)
		left_over -= share.size;
	float at = alignment == ALIGNMENT_CENTER ? std::floor(left_over / 2) : alignment == ALIGNMENT_END ? left_over : 0;
	for (size_t i = 0; i < children.size(); i++) {
		Rect2 place(Vector2(), size);
		place.position[along] = at;
		place.size[along] = shares[i].size;
		if (!vertical)
			place.position.x = _mirrored(at, shares[i].size);
		at += shares[i].size + separation;
		fit_child_in_rect(children[i], place);
	}
}

// Grid

void GridContainer::_bind_methods() {
	BIND_VALUE(GridContainer, INT, columns, set_columns, get_columns);
}

void GridContainer::set_columns(int32_t to) {
	ERR_FAIL_COND(to < 1);
	columns = to;
	update_minimum_size();
	queue_sort();
}

void GridContainer::_measure(std::vector<Track> &across, std::vector<Track> &down) const {
	size_t i = 0;
	_each_child([&](Control *child) {
		size_t column = i % size_t(columns), row = i / size_t(columns);
		i++;
		across.resize(std::max(across.size(), column + 1));
		down.resize(row + 1);
		Vector2 size = child->get_combined_minimum_size();
		across[column].size = std::max(across[column].size, size.x);
		across[column].expands |= bool(child->get_h_size_flags() & SIZE_EXPAND);
		down[row].size = std::max(down[row].size, size.y);
		down[row].expands |= bool(child->get_v_size_flags() & SIZE_EXPAND);
	});
}

Vector2 GridContainer::_get_minimum_size() const {
	std::vector<Track> across, down;
	_measure(across, down);
	Vector2 least;
	for (const Track &track : across)
		least.x += track.size;
	for (const Track &track : down)
		least.y += track.size;
	if (!across.empty()) {
		least.x += float(get_theme_constant(SNAME("h_separation"))) * float(across.size() - 1);
		least.y += float(get_theme_constant(SNAME("v_separation"))) * float(down.size() - 1);
	}
	return least;
}

void GridContainer::_sort() {
	std::vector<Track> across, down;
	_measure(across, down);
	if (across.empty())
		return;
	const float gaps[] = { float(get_theme_constant(SNAME("h_separation"))), float(get_theme_constant(SNAME("v_separation"))) };
	Vector2 size = get_size();
	std::vector<Share> shares[2];
	for (int axis = 0; axis < 2; axis++) {
		for (const Track &track : axis == 0 ? across : down)
			shares[axis].push_back({ track.size, track.expands, 1, 0 });
		divide(shares[axis], size[axis] - gaps[axis] * float(shares[axis].size() - 1));
	}
	size_t column = 0, row = 0;
	Vector2 at;
	std::vector<std::pair<Control *, Rect2>> places; // a handler of "resized" may add one more than there are rows for
	_each_child([&](Control *child) {
		Vector2 room(shares[0][column].size, shares[1][row].size);
		places.emplace_back(child, Rect2(Vector2(_mirrored(at.x, room.x), at.y), room));
		at.x += room.x + gaps[0];
		if (++column < across.size())
			return;
		column = 0;
		at = Vector2(0, at.y + room.y + gaps[1]);
		row++;
	});
	for (auto &[child, place] : places)
		fit_child_in_rect(child, place);
}

// Flow

void FlowContainer::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_alignment", "alignment"), &FlowContainer::set_alignment);
	ClassDB::bind_method(D_METHOD("get_alignment"), &FlowContainer::get_alignment);
	ClassDB::bind_method(D_METHOD("set_vertical", "vertical"), &FlowContainer::set_vertical);
	ClassDB::bind_method(D_METHOD("is_vertical"), &FlowContainer::is_vertical);
	ADD_PROPERTY(PropertyInfo(Variant::INT, "alignment"), "set_alignment", "get_alignment");
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "vertical"), "set_vertical", "is_vertical");
}

void FlowContainer::set_alignment(AlignmentMode to) {
	alignment = to;
	queue_sort();
}

void FlowContainer::set_vertical(bool to) {
	vertical = to;
	update_minimum_size();
	queue_sort();
}

// The number of lines, and with it the minimum size across them, is known only after a sort.
Vector2 FlowContainer::_get_minimum_size() const {
	int along = vertical ? 1 : 0;
	Vector2 least;
	_each_child([&](Control *child) {
		Vector2 size = child->get_combined_minimum_size();
		least[along] = std::max(least[along], size[along]);
		least[1 - along] = std::max(least[1 - along], size[1 - along]);
	});
	least[1 - along] = std::max(least[1 - along], across);
	return least;
}

void FlowContainer::_sort() {
	int along = vertical ? 1 : 0;
	const float gaps[] = { float(get_theme_constant(SNAME("h_separation"))), float(get_theme_constant(SNAME("v_separation"))) };
	float room = get_size()[along];

	struct FlowLine {
		std::vector<Control *> children;
		std::vector<Share> shares;
		float filled = 0, thickness = 0;
	};
	std::vector<FlowLine> lines;
	_each_child([&](Control *child) {
		Vector2 least = child->get_combined_minimum_size();
		if (lines.empty() || lines.back().filled + gaps[along] + least[along] > room)
			lines.emplace_back();
		FlowLine &line = lines.back();
		bool expands = (vertical ? child->get_v_size_flags() : child->get_h_size_flags()) & SIZE_EXPAND;
		line.filled += least[along] + (line.children.empty() ? 0 : gaps[along]);
		line.thickness = std::max(line.thickness, least[1 - along]);
		line.children.push_back(child);
		line.shares.push_back({ least[along], expands, child->get_stretch_ratio(), 0 });
	});

	float down = 0;
	for (FlowLine &line : lines) {
		float spaces = gaps[along] * float(line.children.size() - 1);
		divide(line.shares, room - spaces);
		float left_over = room - spaces;
		for (const Share &share : line.shares)
			left_over -= share.size;
		float at = alignment == ALIGNMENT_CENTER ? std::floor(left_over / 2) : alignment == ALIGNMENT_END ? left_over : 0;
		for (size_t i = 0; i < line.children.size(); i++) {
			Rect2 place;
			place.position[along] = at;
			place.position[1 - along] = down;
			place.size[along] = line.shares[i].size;
			place.size[1 - along] = line.thickness;
			at += line.shares[i].size + gaps[along];
			place.position.x = _mirrored(place.position.x, place.size.x);
			fit_child_in_rect(line.children[i], place);
		}
		down += line.thickness + gaps[1 - along];
	}
	float took = lines.empty() ? 0 : down - gaps[1 - along];
	if (took != across) {
		across = took;
		update_minimum_size();
	}
}

// Centre

void CenterContainer::_bind_methods() {
	BIND_VALUE(CenterContainer, BOOL, use_top_left, set_use_top_left, is_using_top_left);
}

void CenterContainer::set_use_top_left(bool enable) {
	use_top_left = enable;
	update_minimum_size();
	queue_sort();
}

Vector2 CenterContainer::_get_minimum_size() const {
	Vector2 least;
	if (!use_top_left)
		_each_child([&](Control *child) { least = least.max(child->get_combined_minimum_size()); });
	return least;
}

void CenterContainer::_sort() {
	Vector2 size = use_top_left ? Vector2() : get_size();
	_each_child([&](Control *child) {
		Vector2 least = child->get_combined_minimum_size();
		child->_set_rect(Rect2(((size - least) / 2).floor(), least));
	});
}

// Margins

int32_t MarginContainer::get_margin_size(Side side) const {
	ERR_FAIL_INDEX_V(int(side), 4, 0);
	const StringName names[] = { SNAME("margin_left"), SNAME("margin_top"), SNAME("margin_right"), SNAME("margin_bottom") };
	return get_theme_constant(names[side]);
}

Vector2 MarginContainer::_get_minimum_size() const {
	Vector2 least;
	_each_child([&](Control *child) { least = least.max(child->get_combined_minimum_size()); });
	return least + Vector2(float(get_margin_size(SIDE_LEFT) + get_margin_size(SIDE_RIGHT)), float(get_margin_size(SIDE_TOP) + get_margin_size(SIDE_BOTTOM)));
}

void MarginContainer::_sort() {
	auto left = float(get_margin_size(SIDE_LEFT)), top = float(get_margin_size(SIDE_TOP));
	auto right = float(get_margin_size(SIDE_RIGHT)), bottom = float(get_margin_size(SIDE_BOTTOM));
	Rect2 inside(Vector2(left, top), get_size() - Vector2(left + right, top + bottom));
	_each_child([&](Control *child) { fit_child_in_rect(child, inside); });
}

// Panel

PanelContainer::PanelContainer() {
	set_mouse_filter(MOUSE_FILTER_STOP);
}

void PanelContainer::_notification(int what) {
	if (what == NOTIFICATION_DRAW)
		draw_style_box(get_theme_stylebox(SNAME("panel")), Rect2(Vector2(), get_size()));
}

Vector2 PanelContainer::_get_minimum_size() const {
	Vector2 least;
	_each_child([&](Control *child) { least = least.max(child->get_combined_minimum_size()); });
	return least + get_theme_stylebox(SNAME("panel"))->get_minimum_size();
}

void PanelContainer::_sort() {
	Ref<StyleBox> panel = get_theme_stylebox(SNAME("panel"));
	Rect2 inside(panel->get_offset(), get_size() - panel->get_minimum_size());
	_each_child([&](Control *child) { fit_child_in_rect(child, inside); });
}

} // namespace godot
