#include "support/gui_fixture.h"

#include "support/fn_callable.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/grid_container.hpp>
#include <godot_cpp/classes/h_box_container.hpp>
#include <godot_cpp/classes/h_flow_container.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/margin_container.hpp>
#include <godot_cpp/classes/panel_container.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/style_box_flat.hpp>
#include <godot_cpp/classes/texture_rect.hpp>
#include <godot_cpp/classes/v_box_container.hpp>
#include <godot_cpp/classes/v_scroll_bar.hpp>

namespace godot {

using C = Control;

struct Layout : GuiTest {};

TEST_F(Layout, AnchorsAndOffsets) {
	const struct {
		const char *what;
		void (*before)(C *c); // outside the tree, where the parent counts as nothing
		void (*after)(C *c);
		Rect2 expected;
	} cases[] = {
		{ "an offset from an anchor point",
				[](C *c) { c->set_anchors_preset(C::PRESET_CENTER_BOTTOM); c->set_position({ 236, -226 }); }, nullptr,
				Rect2(596, 1334, 100, 40) },
		{ "the same call means the parent's coordinates once inside",
				[](C *c) { c->set_anchors_preset(C::PRESET_CENTER_BOTTOM); }, [](C *c) { c->set_position({ 236, 226 }); },
				Rect2(236, 226, 100, 40) },
		{ "growing upwards from the bottom edge",
				[](C *c) { c->set_anchors_preset(C::PRESET_BOTTOM_WIDE); c->set_offset(SIDE_BOTTOM, -20); c->set_offset(SIDE_TOP, -20); c->set_v_grow_direction(C::GROW_DIRECTION_BEGIN); }, nullptr,
				Rect2(0, 1500, 720, 40) },
		{ "growing to both sides",
				[](C *c) { c->set_anchors_preset(C::PRESET_CENTER); c->set_h_grow_direction(C::GROW_DIRECTION_BOTH); c->set_v_grow_direction(C::GROW_DIRECTION_BOTH); }, nullptr,
				Rect2(310, 760, 100, 40) },
		{ "a top offset and no height",
				[](C *c) { c->set_anchors_preset(C::PRESET_TOP_WIDE); c->set_offset(SIDE_TOP, 30); }, nullptr,
				Rect2(0, 30, 720, 40) },
		{ "anchors alone move nothing inside the tree",
				nullptr, [](C *c) { c->set_position({ 10, 20 }); c->set_anchors_preset(C::PRESET_FULL_RECT); },
				Rect2(10, 20, 100, 40) },
		{ "anchors and offsets together do",
				nullptr, [](C *c) { c->set_anchors_and_offsets_preset(C::PRESET_FULL_RECT, C::PRESET_MODE_MINSIZE, 8); },
				Rect2(8, 8, 704, 1544) },
		{ "at the right edge with its minimum size",
				nullptr, [](C *c) { c->set_anchors_and_offsets_preset(C::PRESET_CENTER_RIGHT); },
				Rect2(620, 760, 100, 40) },
		{ "a bar that fills up by its right anchor",
				[](C *c) { c->set_anchors_preset(C::PRESET_FULL_RECT); c->set_anchor(SIDE_BOTTOM, 0); }, [](C *c) { c->set_anchor(SIDE_RIGHT, 0.5f, true); },
				Rect2(0, 0, 360, 40) },
		{ "the same by name, as a tween does it",
				[](C *c) { c->set_anchors_preset(C::PRESET_TOP_WIDE); }, [](C *c) { c->set("anchor_right", 0.25); },
				Rect2(0, 0, 180, 40) },
	};
	for (const auto &one : cases) {
		SCOPED_TRACE(one.what);
		C *control = block(100, 40);
		if (one.before)
			one.before(control);
		hud->add_child(control);
		if (one.after)
			one.after(control);
		EXPECT_EQ(control->get_rect(), one.expected);
	}
	// they keep to their edges when the window changes
	root->set_size(Vector2i(1000, 1250));
	EXPECT_EQ(static_cast<C *>(hud->get_child(0))->get_position(), Vector2(736, 1024));
	EXPECT_EQ(static_cast<C *>(hud->get_child(2))->get_rect(), Rect2(0, 1190, 1000, 40));
}

TEST_F(Layout, ContainersPlaceTheirChildren) {
	constexpr auto kExpand = C::SIZE_EXPAND_FILL;
	const struct {
		const char *what;
		C *(*build)();
		std::vector<Rect2> expected;
	} cases[] = {
		{ "expanding children are equally wide, whatever their minimum",
				[] { C *row = memnew(HBoxContainer); for (float w : { 10.0f, 50.0f, 30.0f }) row->add_child(block(w, 20, w == 30 ? C::SIZE_FILL : kExpand)); return row; },
				{ Rect2(0, 0, 131, 100), Rect2(135, 0, 131, 100), Rect2(270, 0, 30, 100) } },
		{ "unless one needs more",
				[] { C *row = memnew(HBoxContainer); for (float w : { 10.0f, 200.0f, 10.0f }) row->add_child(block(w, 20, kExpand)); return row; },
				{ Rect2(0, 0, 46, 100), Rect2(50, 0, 200, 100), Rect2(254, 0, 46, 100) } },
		{ "at the end of a column, overlapping",
				[]() -> C * { auto *column = memnew(VBoxContainer); column->set_alignment(BoxContainer::ALIGNMENT_END); column->add_theme_constant_override("separation", -9);
					column->add_child(block(40, 30, C::SIZE_SHRINK_END)); column->add_child(block(40, 30, C::SIZE_SHRINK_CENTER)); return column; },
				{ Rect2(260, 49, 40, 30), Rect2(130, 70, 40, 30) } },
		{ "a grid: the widest of a column, the highest of a row",
				[]() -> C * { auto *grid = memnew(GridContainer); grid->set_columns(2); grid->add_child(block(50, 10)); grid->add_child(block(20, 30, kExpand)); grid->add_child(block(80, 10)); return grid; },
				{ Rect2(0, 0, 80, 30), Rect2(84, 0, 216, 30), Rect2(0, 34, 80, 10) } },
		{ "a flow breaks into lines, each in the middle",
				[]() -> C * { auto *flow = memnew(HFlowContainer); flow->set_alignment(FlowContainer::ALIGNMENT_CENTER); for (int i = 0; i < 3; i++) flow->add_child(block(120, 20)); return flow; },
				{ Rect2(28, 0, 120, 20), Rect2(152, 0, 120, 20), Rect2(90, 24, 120, 20) } },
		{ "the middle",
				[]() -> C * { C *centre = memnew(CenterContainer); centre->add_child(block(41, 20)); return centre; },
				{ Rect2(129, 40, 41, 20) } },
		{ "margins",
				[]() -> C * { C *margins = memnew(MarginContainer); margins->add_theme_constant_override("margin_left", 10); margins->add_theme_constant_override("margin_top", 5); margins->add_child(block(4, 4)); return margins; },
				{ Rect2(10, 5, 290, 95) } },
		{ "a panel: its content margins, or else its borders",
				[]() -> C * { C *panel = memnew(PanelContainer); Ref<StyleBoxFlat> style; style.instantiate();
					style->set_border_width_all(6); style->set_border_width(SIDE_BOTTOM, 12); style->set_content_margin(SIDE_LEFT, 18);
					panel->add_theme_stylebox_override("panel", style); panel->add_child(block(4, 4)); panel->add_child(block(4, 4)); return panel; },
				{ Rect2(18, 6, 276, 82), Rect2(18, 6, 276, 82) } },
	};
	for (const auto &one : cases) {
		SCOPED_TRACE(one.what);
		C *container = put(one.build(), Rect2(0, 0, 300, 100));
		frame();
		ASSERT_EQ(container->get_size(), Vector2(300, 100));
		for (size_t i = 0; i < one.expected.size(); i++)
			EXPECT_EQ(static_cast<C *>(container->get_child(int32_t(i)))->get_rect(), one.expected[i]) << "child " << i;
	}
}

TEST_F(Layout, HiddenAndDyingChildren) {
	auto *row = put(memnew(HBoxContainer), Rect2(0, 0, 10, 10));
	for (int i = 0; i < 3; i++)
		row->add_child(block(50, 20));
	EXPECT_EQ(row->get_combined_minimum_size(), Vector2(158, 20));
	static_cast<C *>(row->get_child(0))->hide();
	EXPECT_EQ(row->get_combined_minimum_size(), Vector2(104, 20));
	row->get_child(1)->queue_free();
	EXPECT_EQ(row->get_combined_minimum_size(), Vector2(104, 20)); // until the end of the frame
	frame();
	EXPECT_EQ(row->get_combined_minimum_size(), Vector2(50, 20));
	EXPECT_EQ(static_cast<C *>(row->get_child(1))->get_position(), Vector2());
}

// Sorting a child sets its place, size, scale and rotation, so a pop-in needs a plain control in between.
TEST_F(Layout, SortingStraightensChildren) {
	auto *row = put(memnew(HBoxContainer), Rect2(0, 0, 100, 50));
	C *child = block(50, 20);
	row->add_child(child);
	child->set_scale(Vector2(0.5f, 0.5f));
	child->set_rotation(1);
	child->set_pivot_offset(Vector2(25, 10));
	frame();
	EXPECT_EQ(child->get_scale(), Vector2(1, 1));
	EXPECT_EQ(child->get_rotation(), 0);
	EXPECT_EQ(child->get_pivot_offset(), Vector2(25, 10));
}

TEST_F(Layout, SizesAreRightInTheCallThatAdds) {
	auto *toast = memnew(Label("A long note that has to be broken into several lines to fit on its card"));
	toast->set_autowrap_mode(TextServer::AUTOWRAP_WORD_SMART);
	toast->set_custom_minimum_size(Vector2(300, 0));
	auto *card = memnew(PanelContainer);
	card->add_child(toast);
	hud->add_child(card);
	int32_t lines = toast->get_line_count();
	EXPECT_GT(lines, 3);
	EXPECT_EQ(toast->get_size().y, lines * toast->get_line_height() + (lines - 1) * 3);
	EXPECT_EQ(card->get_size(), Vector2(300, toast->get_size().y));

	auto *label = memnew(Label("ONE"));
	hud->add_child(label);
	float narrow = label->get_size().x;
	label->set_text("ONE TWO THREE");
	EXPECT_GT(label->get_combined_minimum_size().x, narrow);
	EXPECT_EQ(label->get_size().x, narrow); // grows with the frame's layout
	frame();
	EXPECT_EQ(label->get_size().x, label->get_combined_minimum_size().x);
	label->set_text("");
	EXPECT_EQ(label->get_combined_minimum_size(), Vector2(0, label->get_line_height()));
}

// A label wraps at the width that its box gives it, which decides the heights of everything around it.
TEST_F(Layout, NestedContainersSettleInOneFrame) {
	auto *outer = put(memnew(VBoxContainer), Rect2(0, 0, 320, 10));
	C *above = outer;
	for (int depth = 0; depth < 8; depth++) {
		auto *box = memnew(VBoxContainer);
		above->add_child(box);
		above = box;
	}
	auto *label = memnew(Label("Carrots and corn and wheat and eggs and milk and wool"));
	label->set_autowrap_mode(TextServer::AUTOWRAP_WORD);
	above->add_child(label);
	frame();
	EXPECT_EQ(label->get_size().x, 320);
	EXPECT_GT(label->get_line_count(), 2);
	EXPECT_EQ(outer->get_size().y, label->get_size().y);
	label->set_text("Carrots");
	frame();
	EXPECT_EQ(outer->get_combined_minimum_size().y, label->get_line_height());
}

TEST_F(Layout, ScrollContainerKeepsItsPlaceWhileItIsRefilled) {
	auto *scroll = memnew(ScrollContainer);
	scroll->set_horizontal_scroll_mode(ScrollContainer::SCROLL_MODE_DISABLED);
	auto *list = memnew(VBoxContainer);
	list->set_h_size_flags(C::SIZE_EXPAND_FILL);
	scroll->add_child(list);
	put(scroll, Rect2(0, 0, 300, 200));
	auto fill = [&] {
		for (int i = 0; i < 10; i++)
			list->add_child(block(100, 60));
	};
	fill();
	frame();
	EXPECT_EQ(list->get_size(), Vector2(292, 636)); // a bar of 8 beside it
	EXPECT_EQ(scroll->get_v_scroll_bar()->get_max(), 636);
	EXPECT_EQ(scroll->get_combined_minimum_size(), Vector2(108, 0));
	scroll->set_v_scroll(150);
	frame();
	EXPECT_EQ(list->get_position().y, -150);

	while (list->get_child_count() > 0)
		memdelete(list->get_child(0));
	fill();
	frame();
	EXPECT_EQ(scroll->get_v_scroll(), 150);
	scroll->ensure_control_visible(static_cast<C *>(list->get_child(9)));
	frame();
	EXPECT_EQ(list->get_position().y, -436);

	scroll->set_horizontal_scroll_mode(ScrollContainer::SCROLL_MODE_AUTO);
	EXPECT_EQ(scroll->get_combined_minimum_size(), Vector2()) << "a bar that came and went with its own room would never settle";
}

TEST_F(Layout, ButtonMinimumIsMarginsIconAndText) {
	Ref<StyleBoxFlat> face;
	face.instantiate();
	face->set_border_width_all(6);
	face->set_content_margin(SIDE_LEFT, 18);
	face->set_content_margin(SIDE_RIGHT, 18);
	face->set_content_margin(SIDE_TOP, 8);
	face->set_content_margin(SIDE_BOTTOM, 8);
	Ref<ImageTexture> icon = ImageTexture::create_from_image(Image::create_empty(64, 32, false, Image::FORMAT_RGBA8));
	auto *button = memnew(Button("OK"));
	for (const char *state : { "normal", "hover", "pressed" })
		button->add_theme_stylebox_override(state, face);
	hud->add_child(button);
	Vector2 words = button->get_theme_font("font")->get_string_size("OK", HORIZONTAL_ALIGNMENT_LEFT, -1, 34);
	EXPECT_EQ(button->get_combined_minimum_size(), words + Vector2(36, 16));
	button->set_button_icon(icon);
	EXPECT_EQ(button->get_combined_minimum_size(), words + Vector2(36 + 64 + 4, 16));
	button->add_theme_constant_override("icon_max_width", 20);
	EXPECT_EQ(button->get_combined_minimum_size(), words + Vector2(36 + 20 + 4, 16));
	button->set_expand_icon(true);
	EXPECT_EQ(button->get_combined_minimum_size(), words + Vector2(36, 16));
	button->set_clip_text(true);
	EXPECT_EQ(button->get_combined_minimum_size(), Vector2(36, words.y + 16));
	face->set_content_margin(SIDE_TOP, 20); // whatever shows it measures it again
	EXPECT_EQ(button->get_combined_minimum_size().y, words.y + 28);
}

TEST_F(Layout, MirroredBelowARightToLeftControl) {
	auto *sheet = memnew(Control);
	sheet->set_layout_direction(C::LAYOUT_DIRECTION_RTL);
	put(sheet, Rect2(0, 0, 300, 100));
	auto *row = memnew(HBoxContainer);
	sheet->add_child(row);
	row->set_anchors_and_offsets_preset(C::PRESET_TOP_WIDE);
	row->add_child(block(50, 20));
	row->add_child(block(80, 20));
	C *aside = block(10, 10);
	aside->set_position(Vector2(5, 50));
	sheet->add_child(aside);
	frame();
	EXPECT_EQ(static_cast<C *>(row->get_child(0))->get_rect(), Rect2(250, 0, 50, 20));
	EXPECT_EQ(static_cast<C *>(row->get_child(1))->get_rect(), Rect2(166, 0, 80, 20));
	EXPECT_EQ(aside->get_position(), Vector2(285, 50));
	sheet->set_layout_direction(C::LAYOUT_DIRECTION_LTR);
	EXPECT_EQ(aside->get_position(), Vector2(5, 50));
}

TEST_F(Layout, ABoxThatGrowsWhileItIsSortedIsStopped) {
	auto *box = memnew(VBoxContainer);
	box->add_child(block(10, 10));
	box->connect("sort_children", fn(box, [box] { static_cast<C *>(box->get_child(0))->set_custom_minimum_size(box->get_size() + Vector2(1, 1)); }));
	hud->add_child(box);
	expect_error("doesn't settle");
	frame();
	EXPECT_LT(box->get_size().x, 1000);
}

TEST_F(Layout, AChildMayAddOthersWhileItIsPlaced) {
	auto *panel = memnew(PanelContainer);
	for (int i = 0; i < 3; i++) {
		C *child = block(10, 10);
		child->connect("resized", fn(child, [panel] {
			for (int more = 0; more < 8 && panel->get_child_count() < 60; more++)
				panel->add_child(block(20, 10));
		}));
		panel->add_child(child);
	}
	hud->add_child(panel);
	panel->set_size(Vector2(50, 50));
	frame();
	EXPECT_EQ(static_cast<C *>(panel->get_child(panel->get_child_count() - 1))->get_size(), Vector2(50, 50));
}

TEST_F(Layout, CopiesKeepTheirLook) {
	auto *button = memnew(Button("SELL"));
	button->add_theme_font_size_override("font_size", 50);
	button->set_position(Vector2(30, 40));
	button->set_expand_icon(true);
	hud->add_child(button);
	auto *copy = static_cast<Button *>(button->duplicate());
	hud->add_child(copy);
	EXPECT_EQ(copy->get_rect(), button->get_rect());
	EXPECT_EQ(copy->get_theme_font_size("font_size"), 50);
	EXPECT_TRUE(copy->is_expand_icon());
}

} // namespace godot
