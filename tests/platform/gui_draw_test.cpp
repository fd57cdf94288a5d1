#include "support/gui_fixture.h"

#include "support/cards.h"
#include "support/fn_callable.h"
#include "gui/canvas.h"
#include "gui/canvas_draw.h"
#include "gui/text_shaping.h"
#include "support/input.h"
#include "render/gl_tables.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/color_rect.hpp>
#include <godot_cpp/classes/cpu_particles2d.hpp>
#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/h_slider.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/panel.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/scroll_container.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/shader_material.hpp>
#include <godot_cpp/classes/style_box_flat.hpp>
#include <godot_cpp/classes/texture_rect.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>

#include <cstdlib>

namespace godot {

// With KESTOVA_PICTURES=FOLDER every picture that is looked at here is saved there.
struct GuiPictures : GuiTest {
	Ref<Image> picture;

	void SetUp() override {
		GuiTest::SetUp();
		if (!gl::open())
			GTEST_SKIP() << "no OpenGL";
	}

	void look(const char *name) {
		frame();
		picture = root->get_texture()->get_image();
		const char *folder = std::getenv("KESTOVA_PICTURES");
		if (folder)
			picture->save_png(String::utf8(folder).path_join(String(name) + ".png"));
	}

	std::string at(float x, float y) { return text(picture->get_pixel(int32_t(x), int32_t(y)).to_html(false)); }

	// The game's button: a thick lower edge.
	static Ref<StyleBoxFlat> face(const char *color, int top, int bottom) {
		Ref<StyleBoxFlat> style;
		style.instantiate();
		style->set_bg_color(Color::html(color));
		style->set_border_color(Color::html(color).darkened(0.3f));
		style->set_border_width_all(6);
		style->set_border_width(SIDE_TOP, top);
		style->set_border_width(SIDE_BOTTOM, bottom);
		style->set_corner_radius_all(22);
		style->set_content_margin(SIDE_LEFT, 18);
		style->set_content_margin(SIDE_RIGHT, 18);
		style->set_content_margin(SIDE_TOP, 8);
		style->set_content_margin(SIDE_BOTTOM, 8);
		return style;
	}

	Button *button(const char *words, const char *color, const Rect2 &rect) {
		auto *made = memnew(Button(words));
		made->add_theme_stylebox_override("normal", face(color, 2, 12));
		made->add_theme_stylebox_override("hover", face(color, 2, 12));
		made->add_theme_stylebox_override("pressed", face(color, 8, 6));
		made->add_theme_constant_override("outline_size", 9);
		made->add_theme_color_override("font_color", Color(1, 1, 1));
		return put(made, rect);
	}
};

TEST_F(GuiPictures, BoxesAndTheirEdges) {
	put(memnew(ColorRect), Rect2(0, 0, 720, 1560))->set_color(Color::html("dddddd"));
	auto *panel = put(memnew(Panel), Rect2(100, 100, 200, 120));
	Ref<StyleBoxFlat> style = face("00cc00", 2, 12);
	style->set_border_color(Color::html("0000cc"));
	style->set_shadow_color(Color(0, 0, 0, 0.5f));
	style->set_shadow_size(10);
	style->set_shadow_offset(Vector2(0, 8));
	panel->add_theme_stylebox_override("panel", style);
	look("box");
	EXPECT_EQ(at(200, 160), "00cc00"); // inside
	EXPECT_EQ(at(103, 160), "0000cc"); // each side's border
	EXPECT_EQ(at(107, 160), "00cc00");
	EXPECT_EQ(at(200, 101), "0000cc");
	EXPECT_EQ(at(200, 103), "00cc00");
	EXPECT_EQ(at(200, 209), "0000cc");
	EXPECT_EQ(at(200, 206), "00cc00");
	EXPECT_EQ(at(101, 101), "dddddd"); // beyond the round corner
	EXPECT_LT(picture->get_pixel(200, 224).r, 0.7f); // shadow
	EXPECT_EQ(at(200, 240), "dddddd"); // and its end
	style->set_bg_color(Color::html("ff0000")); // a later change is seen at once
	look("box_changed");
	EXPECT_EQ(at(200, 160), "ff0000");
}

TEST_F(GuiPictures, DrawnByHand) {
	auto *sheet = put(memnew(Control), Rect2(0, 0, 720, 400));
	Ref<Image> image = Image::create_empty(2, 2, false, Image::FORMAT_RGBA8);
	image->fill(Color(1, 1, 0));
	image->set_pixel(0, 0, Color(1, 0, 1));
	Ref<ImageTexture> texture = ImageTexture::create_from_image(image);
	sheet->connect("draw", fn(sheet, [sheet, texture] {
		sheet->draw_rect(Rect2(0, 0, 720, 400), Color(1, 1, 1));
		sheet->draw_circle(Vector2(60, 60), 40, Color(1, 0, 0));
		sheet->draw_arc(Vector2(160, 60), 40, 0, float(Math_TAU), 48, Color(0, 0, 1), 8, true);
		sheet->draw_polyline(PackedVector2Array({ { 220, 40 }, { 250, 80 }, { 300, 20 } }), Color(0, 0.5f, 0), 10, true);
		PackedVector2Array star; // dents need triangles of their own
		for (int i = 0; i < 10; i++)
			star.append(Vector2(380, 60) + Vector2::from_angle(float(i) * float(Math_PI) / 5 - float(Math_PI) / 2) * (i % 2 ? 18.0f : 45.0f));
		sheet->draw_colored_polygon(star, Color(1, 0.7f, 0));
		sheet->draw_texture_rect(texture, Rect2(440, 20, 80, 80), false);
		sheet->draw_string(sheet->get_theme_default_font(), Vector2(20, 160), "BASELINE", HORIZONTAL_ALIGNMENT_LEFT, -1, 40, Color(0, 0, 0));
		sheet->draw_line(Vector2(20, 160), Vector2(300, 160), Color(1, 0, 0));
	}));
	sheet->set_texture_filter(CanvasItem::TEXTURE_FILTER_NEAREST);
	look("by_hand");
	EXPECT_EQ(at(60, 60), "ff0000");
	EXPECT_EQ(at(60, 102), "ffffff");
	EXPECT_EQ(at(160, 60), "ffffff");
	EXPECT_EQ(at(120, 60), "0000ff");
	EXPECT_EQ(at(250, 78), "008000");
	EXPECT_EQ(at(380, 60), "ffb300");
	EXPECT_EQ(at(380, 95), "ffffff"); // between two points of the star
	EXPECT_EQ(at(450, 30), "ff00ff");
	EXPECT_EQ(at(500, 30), "ffff00");
	expect_error("Drawing is only allowed inside");
	sheet->draw_rect(Rect2(), Color());
}

TEST_F(GuiPictures, SmallPicturesAreAsSmoothAsTheirMipmapsAndTheFilterLetThem) {
	const struct {
		int side; // 512: too large for the page that icons share
		bool mipmaps;
		CanvasItem::TextureFilter filter;
		const char *seen;
	} cases[] = {
		{ 256, true, CanvasItem::TEXTURE_FILTER_LINEAR_WITH_MIPMAPS, "202020" },
		{ 512, true, CanvasItem::TEXTURE_FILTER_LINEAR_WITH_MIPMAPS, "202020" },
		{ 256, false, CanvasItem::TEXTURE_FILTER_LINEAR_WITH_MIPMAPS, "000000" },
		{ 512, false, CanvasItem::TEXTURE_FILTER_LINEAR_WITH_MIPMAPS, "000000" },
		{ 256, true, CanvasItem::TEXTURE_FILTER_LINEAR, "000000" },
		{ 512, true, CanvasItem::TEXTURE_FILTER_LINEAR, "000000" },
		{ 256, true, CanvasItem::TEXTURE_FILTER_PARENT_NODE, "202020" },
	};
	root->set_default_canvas_item_texture_filter(Viewport::DEFAULT_CANVAS_ITEM_TEXTURE_FILTER_LINEAR_WITH_MIPMAPS);
	for (const auto &each : cases) {
		const Ref<Image> lines = Image::create_empty(each.side, each.side, false, Image::FORMAT_RGBA8);
		lines->fill(Color(0, 0, 0));
		for (int x = 0; x < each.side; x += 8)
			lines->fill_rect(Rect2i(x, 0, 1, each.side), Color(1, 1, 1));
		if (each.mipmaps)
			lines->generate_mipmaps();
		auto *shown = put(memnew(TextureRect), Rect2(0, 0, 64, 64));
		shown->set_expand_mode(TextureRect::EXPAND_IGNORE_SIZE);
		shown->set_texture(ImageTexture::create_from_image(lines));
		shown->set_size(Vector2(each.side, each.side) / 8);
		shown->set_texture_filter(each.filter);
		look("small_picture");
		EXPECT_EQ(at(15, 15), each.seen) << each.side << ", mipmaps " << each.mipmaps << ", filter " << each.filter;
	}
}

TEST_F(GuiPictures, TintsClipsAndOrder) {
	auto *behind = put(memnew(ColorRect), Rect2(0, 0, 100, 100));
	behind->set_color(Color(1, 1, 1));
	auto *front = put(memnew(ColorRect), Rect2(50, 50, 100, 100));
	front->set_color(Color(1, 0, 0));
	auto *child = memnew(ColorRect);
	child->set_size(Vector2(200, 20));
	front->add_child(child);
	front->set_modulate(Color(1, 0.5f, 1)); // children too
	front->set_clip_contents(true);
	look("order");
	EXPECT_EQ(at(75, 60), "ff80ff");
	EXPECT_EQ(at(75, 80), "ff0000");
	EXPECT_NE(at(160, 60), "ff80ff"); // cut off
	behind->set_z_index(1);
	look("order_z");
	EXPECT_EQ(at(75, 80), "ffffff");
	behind->hide();
	look("order_hidden");
	EXPECT_EQ(at(75, 80), "ff0000");
}

TEST_F(GuiPictures, EveryWidget) {
	put(memnew(ColorRect), Rect2(0, 0, 720, 1560))->set_color(Color::html("6db35a"));
	Ref<Image> square = Image::create_empty(60, 60, false, Image::FORMAT_RGBA8);
	square->fill(Color(1, 1, 0));
	Ref<ImageTexture> icon = ImageTexture::create_from_image(square);
	button("MARKET", "43a047", Rect2(20, 20, 300, 90))->set_button_icon(icon);
	button("PRESSED", "fb8c00", Rect2(340, 20, 300, 90));
	button("OFF", "1e88e5", Rect2(20, 130, 300, 90))->set_disabled(true);
	auto *small = button("ICON RIGHT", "8e24aa", Rect2(340, 130, 340, 70));
	small->set_button_icon(icon);
	small->set_expand_icon(true);
	small->set_icon_alignment(HORIZONTAL_ALIGNMENT_RIGHT);
	small->add_theme_constant_override("icon_max_width", 40);

	float y = 240;
	for (const char *words : { "Fresh eggs: $12.50 × 3", "بيض طازج: \u2066$12.50\u2069 × 3", "سوق المزرعة (جديد) ★ 5", "مُحَمَّد لديه \u2066Level 7\u2069 و 25%", "لا إله، الآن، كلا" }) {
		auto *label = put(memnew(Label(String::utf8(words))), Rect2(20, y, 680, 50));
		label->add_theme_constant_override("outline_size", 10);
		y += 56;
	}
	auto *wrapped = memnew(Label(String::utf8("A card that breaks its text into lines, in the middle. الكلام العربي يُقسم إلى أسطر ثم يُرتب")));
	wrapped->set_autowrap_mode(TextServer::AUTOWRAP_WORD);
	put(wrapped, Rect2(20, y, 330, 10));
	wrapped->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_CENTER);
	wrapped->add_theme_font_size_override("font_size", 26);
	auto *field = put(memnew(LineEdit), Rect2(380, y, 320, 60));
	field->set_text("Typed text");
	put(memnew(LineEdit), Rect2(380, y + 70, 320, 60))->set_placeholder("placeholder");
	auto *slider = put(memnew(HSlider), Rect2(380, y + 150, 320, 30));
	slider->set_value(40);
	auto *scroll = put(memnew(ScrollContainer), Rect2(380, y + 200, 320, 220));
	auto *list = memnew(VBoxContainer);
	scroll->add_child(list);
	for (int i = 0; i < 8; i++)
		list->add_child(memnew(Button(vformat("Row %d", i))));
	auto *turned = button("TURNED", "c62828", Rect2(60, y + 300, 200, 90));
	turned->set_pivot_offset(Vector2(100, 45));
	turned->set_rotation(0.3f);
	turned->set_scale(Vector2(1.2f, 1.2f));
	frame();
	press(Vector2(500, 60));
	field->grab_focus();
	look("widgets");
	EXPECT_EQ(at(45, 65), "ffff00"); // an icon on the left
	EXPECT_EQ(at(655, 165), "ffff00"); // and one on the right

	// with and without a graphics card
	const Ref<Image> first = picture;
	gl::in_software = !gl::in_software;
	canvas::changed();
	look("widgets_other_way");
	gl::in_software = !gl::in_software;
	canvas::changed();
	const std::vector<uint8_t> &a = first->_get_bytes(), &b = picture->_get_bytes();
	int most = 0;
	for (size_t i = 0; i < a.size(); i++)
		most = std::max(most, std::abs(a[i] - b[i]));
	EXPECT_LE(most, 2);
	release(Vector2(0, 1500));

	root->set_content_scale_size(Vector2i(720, 1560));
	root->set_size(Vector2i(1080, 2340)); // crisp at any size
	look("widgets_large");
	EXPECT_EQ(picture->get_size(), Vector2i(1080, 2340));
	root->set_content_scale_size(Vector2i());
}

// The engine draws neighbouring rectangles of one texture with one call, and every other shape with one of its own.
TEST_F(GuiPictures, CallsAreCountedAsTheEngineMakesThem) {
	const auto icon = [] { return ImageTexture::create_from_image(Image::create_empty(8, 8, false, Image::FORMAT_RGBA8)); };
	const Ref<Texture2D> icons[] = { icon(), icon() };
	const Ref<StyleBoxFlat> shaded = face("00cc00", 2, 12);
	shaded->set_shadow_color(Color(0, 0, 0, 0.5f));
	shaded->set_shadow_size(10);
	const struct {
		const char *what;
		int calls;
		std::function<void(Control *)> draw;
	} cases[] = {
		{ "rectangles", 1, [](Control *c) { c->draw_rect(Rect2(0, 0, 9, 9), Color()); c->draw_rect(Rect2(20, 0, 9, 9), Color(1, 0, 0)); } },
		{ "pictures", 3, [&](Control *c) {
			for (const int i : { 0, 0, 1, 0 })
				c->draw_texture(icons[i], Vector2(float(20 * i), 0));
		} },
		{ "letters of two sizes", 2, [](Control *c) {
			for (const int size : { 20, 20, 30 })
				c->draw_string(c->get_theme_default_font(), Vector2(0, 50), "A", HORIZONTAL_ALIGNMENT_LEFT, -1, size);
		} },
		{ "style boxes with shadows", 2, [&](Control *c) { c->draw_style_box(shaded, Rect2(0, 0, 90, 90)); c->draw_style_box(shaded, Rect2(100, 0, 90, 90)); } },
		{ "circles and lines", 3, [](Control *c) { c->draw_circle(Vector2(9, 9), 5, Color()); c->draw_circle(Vector2(29, 9), 5, Color()); c->draw_line(Vector2(), Vector2(9, 9), Color()); } },
	};
	for (const auto &one : cases) {
		SCOPED_TRACE(one.what);
		auto *sheet = put(memnew(Control), Rect2(0, 0, 400, 400));
		sheet->connect("draw", fn(sheet, [&] { one.draw(sheet); }));
		look("calls");
		EXPECT_EQ(Performance::get_singleton()->get_monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME), one.calls);
		memdelete(sheet);
	}
}

TEST_F(GuiPictures, AStillScreenCostsNothing) {
	std::vector<Ref<ImageTexture>> icons;
	for (int i = 0; i < 30; i++) {
		Ref<Image> image = Image::create_empty(40 + i, 40, false, Image::FORMAT_RGBA8);
		image->fill(Color::from_hsv(float(i) / 30, 1, 1));
		icons.push_back(ImageTexture::create_from_image(image));
	}
	auto *column = memnew(VBoxContainer);
	put(column, Rect2(0, 0, 720, 1560));
	add_cards(column, [&icons](VBoxContainer *card, int number) {
		auto *picture = memnew(TextureRect);
		picture->set_texture(icons[size_t(number) % icons.size()]);
		card->add_child(picture);
		auto *name = memnew(Label(vformat("CARD %d", number)));
		name->add_theme_font_size_override("font_size", 20);
		card->add_child(name);
	});
	look("still"); // it is drawn only while somebody looks
	uint64_t shaped = shaped_line_count, drawn = canvas::redrawn_items;
	look("still");
	EXPECT_EQ(shaped_line_count, shaped);
	EXPECT_EQ(canvas::redrawn_items, drawn);
	EXPECT_FALSE(canvas_work.rebuilt);
	EXPECT_LE(canvas_work.draw_calls, 60);
	EXPECT_GT(canvas_work.draw_calls, 0);

	// an icon that is filled in later shows up by itself
	Ref<Image> late = Image::create_empty(40, 40, false, Image::FORMAT_RGBA8);
	late->fill(Color(0, 0, 0));
	icons[0]->set_image(late);
	look("still");
	EXPECT_EQ(at(20, 20), "000000");
}

TEST_F(GuiPictures, OwnShaderKeepsRoundEnds) {
	Ref<Shader> shader;
	shader.instantiate();
	shader->set_code("shader_type canvas_item;\nvoid fragment() { COLOR.rgb = mod(FRAGCOORD.x, 20.0) < 10.0 ? vec3(1.0) : COLOR.rgb; }");
	Ref<ShaderMaterial> stripes;
	stripes.instantiate();
	stripes->set_shader(shader);
	put(memnew(ColorRect), Rect2(0, 0, 720, 200))->set_color(Color(0, 0, 0));
	auto *bar = put(memnew(Panel), Rect2(40, 40, 400, 40));
	Ref<StyleBoxFlat> style;
	style.instantiate();
	style->set_bg_color(Color(0, 1, 0));
	style->set_corner_radius_all(20);
	bar->add_theme_stylebox_override("panel", style);
	bar->set_material(stripes);
	look("stripes");
	EXPECT_EQ(at(105, 60), "ffffff");
	EXPECT_EQ(at(115, 60), "00ff00");
	EXPECT_EQ(at(42, 42), "000000");
	bar->set_material(Ref<Material>(memnew(ShaderMaterial))); // without a shader: as if it had none
	look("stripes_missing");
	EXPECT_EQ(at(105, 60), "00ff00");
	Ref<ShaderMaterial>(bar->get_material())->set_shader(shader); // and nothing else changes on the canvas
	look("stripes_again");
	EXPECT_EQ(at(105, 60), "ffffff");
}

TEST_F(GuiPictures, ConfettiFlies) {
	auto *confetti = memnew(CPUParticles2D);
	confetti->set_position(Vector2(360, 400));
	confetti->set_amount(60);
	confetti->set_one_shot(true);
	confetti->set_explosiveness_ratio(1);
	confetti->set_lifetime(2);
	confetti->set_direction(Vector2(0, -1));
	confetti->set_param_min(CPUParticles2D::PARAM_INITIAL_LINEAR_VELOCITY, 300);
	confetti->set_param_max(CPUParticles2D::PARAM_INITIAL_LINEAR_VELOCITY, 600);
	confetti->set_param_min(CPUParticles2D::PARAM_SCALE, 4);
	confetti->set_param_max(CPUParticles2D::PARAM_SCALE, 15);
	hud->add_child(confetti);
	step(0.5);
	look("confetti");
	EXPECT_TRUE(confetti->is_emitting());
	step(2);
	EXPECT_FALSE(confetti->is_emitting());
	const uint64_t drawn = canvas::redrawn_items;
	step(0.5);
	EXPECT_EQ(canvas::redrawn_items, drawn) << "an emitter at rest isn't drawn";
}

} // namespace godot
