#include "support/gui_fixture.h"

#include <godot_cpp/classes/font_file.hpp>
#include <godot_cpp/classes/resource_loader.hpp>

namespace godot {

void GuiTest::SetUp() {
	KestovaTest::SetUp();
	root->set_size(Vector2i(720, 1560));
	Ref<FontFile> latin = ResourceLoader::get_singleton()->load("res://assets/fonts/NotoSans-Black.ttf");
	Ref<FontFile> arabic = ResourceLoader::get_singleton()->load("res://assets/fonts/NotoSansArabic-Black.ttf");
	ASSERT_TRUE(latin.is_valid() && arabic.is_valid());
	latin->set_fallbacks(TypedArray<Font>({ arabic }));
	Ref<Theme> theme;
	theme.instantiate();
	theme->set_default_font(latin);
	theme->set_default_font_size(34);
	hud = memnew(Control);
	hud->set_theme(theme);
	hud->set_anchors_preset(Control::PRESET_FULL_RECT);
	root->add_child(hud);
}

Control *GuiTest::block(float width, float height, Control::SizeFlags across, Control::SizeFlags down) {
	auto *made = memnew(Control);
	made->set_custom_minimum_size(Vector2(width, height));
	made->set_h_size_flags(across);
	made->set_v_size_flags(down);
	return made;
}

} // namespace godot
