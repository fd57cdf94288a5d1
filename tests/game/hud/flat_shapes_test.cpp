#include "support/gui_fixture.h"

#include "game/hud/flat_shapes.h"
#include "game/hud/ui.h"
#include "render/gl_tables.h"

#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/panel.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>

#include <algorithm>

namespace godot {

struct FlatShapesTest : GuiTest {
	Ref<Image> look() {
		frame();
		return root->get_texture()->get_image();
	}
};

TEST_F(FlatShapesTest, BoxesLookAsTheirStylesDo) {
	if (!gl::open())
		GTEST_SKIP() << "no OpenGL";
	const struct {
		Ref<StyleBoxFlat> style;
		Rect2 rect;
	} boxes[] = {
		{ UI::lipped(UI::style_box("5a9e34"_c, 16, "3f6f24"_c, 2), 2, 6), Rect2(20, 20, 112, 86) },
		{ UI::style_box("7cb35d"_c, 16, "ffd54f"_c, 4), Rect2(160, 20, 112, 86) },
		{ UI::style_box("4e2f18"_c, 0), Rect2(20, 140, 52, 90) },
		{ UI::style_box("ff5252"_c, 10), Rect2(160, 140, 20, 20) }, // a disc
	};
	FlatShapes shapes;
	for (const auto &box : boxes) {
		hud->add_child(UI::plate(box.style, box.rect));
		shapes.box(box.style, box.rect);
	}
	const Ref<Image> expected = look();
	UI::remove_children(hud);
	hud->add_child(shapes.node());
	const Ref<Image> drawn = look();

	int differing = 0;
	for (int y = 0; y < 250; y++)
		for (int x = 0; x < 300; x++) {
			const Color a = expected->get_pixel(x, y), b = drawn->get_pixel(x, y);
			const float off = std::max({ std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b) });
			EXPECT_LT(off, 0.35f) << x << ", " << y;
			differing += off > 0.1f;
		}
	EXPECT_LT(differing, 100) << "all on the edges of corners";
	EXPECT_GT(drawn->get_pixel(40, 60).g, 0.5f);
}

} // namespace godot
