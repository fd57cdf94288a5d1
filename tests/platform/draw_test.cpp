// Pictures at chosen points: light, shadow, panes, shaders, worlds, viewports. Colours are sRGB, 0 to 255.

#include "support/fixture.h"
#include "support/fn_callable.h"
#include "support/picture.h"
#include "render/buffers.h"
#include "render/gl_tables.h"
#include "render/server.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/color_rect.hpp>
#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/environment.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/omni_light3d.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/plane_mesh.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/quad_mesh.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/shader_material.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/classes/world_environment.hpp>

#include <cmath>
#include <filesystem>
#include <fstream>

namespace godot {

namespace {

Ref<StandardMaterial3D> paint(const Color &color, bool unshaded = true) {
	Ref<StandardMaterial3D> m;
	m.instantiate();
	m->set_albedo(color);
	if (unshaded)
		m->set_shading_mode(BaseMaterial3D::SHADING_MODE_UNSHADED);
	if (color.a < 1)
		m->set_transparency(BaseMaterial3D::TRANSPARENCY_ALPHA);
	return m;
}

Ref<ShaderMaterial> shaded_by(const char *code) {
	Ref<Shader> shader;
	shader.instantiate();
	shader->set_code(code);
	Ref<ShaderMaterial> m;
	m.instantiate();
	m->set_shader(shader);
	return m;
}

template <class M>
Ref<M> mesh(const Vector3 &size) {
	Ref<M> m;
	m.instantiate();
	if constexpr (std::is_same_v<M, BoxMesh>)
		m->set_size(size);
	else
		m->set_size(Vector2(size.x, size.y));
	return m;
}

// Seen by an orthogonal camera from +z, 10 m high: 1 unit is 10 pixels, the middle (50, 50).
struct DrawTest : KestovaTest {
	SubViewport *viewport = nullptr;
	Camera3D *camera = nullptr;
	Ref<Image> image;

	void SetUp() override {
		KestovaTest::SetUp();
		viewport = add(memnew(SubViewport));
		viewport->set_size(Vector2i(100, 100));
		viewport->set_use_own_world_3d(true);
		viewport->set_transparent_background(true);
		viewport->set_update_mode(SubViewport::UPDATE_ALWAYS);
		camera = memnew(Camera3D);
		camera->set_orthogonal(10, 0.1f, 100);
		camera->set_position(Vector3(0, 0, 50));
		viewport->add_child(camera);
	}
	void TearDown() override {
		image.unref();
		KestovaTest::TearDown();
	}

	MeshInstance3D *put(const Ref<Mesh> &shape, const Ref<Material> &material, const Vector3 &at = Vector3()) {
		MeshInstance3D *node = memnew(MeshInstance3D);
		node->set_mesh(shape);
		node->set_material_override(material);
		node->set_position(at);
		viewport->add_child(node);
		return node;
	}
	DirectionalLight3D *sun(const Vector3 &towards) {
		DirectionalLight3D *light = memnew(DirectionalLight3D);
		viewport->add_child(light);
		light->look_at_from_position(Vector3(), towards, std::abs(towards.normalized().y) > 0.9f ? Vector3(0, 0, 1) : Vector3(0, 1, 0));
		return light;
	}
	void ambient(const Color &color) {
		Ref<Environment> e;
		e.instantiate();
		e->set_ambient_source(Environment::AMBIENT_SOURCE_COLOR);
		e->set_ambient_light_color(color);
		WorldEnvironment *node = memnew(WorldEnvironment);
		node->set_environment(e);
		viewport->add_child(node);
	}

	void look() {
		frame();
		image = viewport->get_texture()->get_image();
		ASSERT_TRUE(image.is_valid());
	}
	// The colour at a place of the world's x and y.
	void expect(float x, float y, const Color &wanted, const char *what, int tolerance = 3) {
		const Color got = image->get_pixel(int(50 + x * 10), int(50 - y * 10));
		for (int i = 0; i < 4; i++)
			if (std::abs(got[i] - wanted[i]) * 255 > float(tolerance)) {
				ADD_FAILURE() << what << ": got " << text(String(Variant(got))) << ", expected " << text(String(Variant(wanted)));
				return;
			}
	}
	int monitor(Performance::Monitor which) { return int(Performance::get_singleton()->get_monitor(which)); }
};

constexpr Color kNothing(0, 0, 0, 0);

} // namespace

TEST_F(DrawTest, LightAddsUpLinear) {
	const Ref<Material> white = paint(Color(1, 1, 1), false);
	put(mesh<QuadMesh>(Vector3(4, 4, 0)), white, Vector3(-2.5f, 0, 0));
	MeshInstance3D *slanted = put(mesh<QuadMesh>(Vector3(4, 4, 0)), white, Vector3(2.5f, 0, 0));
	slanted->set_rotation(Vector3(0, Math::deg_to_rad(60.0f), 0));
	look();
	expect(-2.5f, 0, Color(0, 0, 0), "no light");
	expect(-4.9f, 4, kNothing, "nothing there");

	DirectionalLight3D *light = sun(Vector3(0, 0, -1));
	light->set_param(Light3D::PARAM_SPECULAR, 0);
	look();
	expect(-2.5f, 0, Color(1, 1, 1), "full light on white");
	expect(2.5f, 0, Color(0.735f, 0.735f, 0.735f), "half the light, at 60 degrees"); // 0.5 linear

	light->set_param(Light3D::PARAM_ENERGY, 0.25f);
	ambient(Color(0.5f, 0.5f, 0.5f)); // 0.214 linear
	look();
	expect(-2.5f, 0, Color(0.714f, 0.714f, 0.714f), "0.25 + 0.214");
}

TEST_F(DrawTest, SunCastsAShadow) {
	ambient(Color(0.5f, 0.5f, 0.5f));
	DirectionalLight3D *light = sun(Vector3(1, 0, -1)); // over the left shoulder
	light->set_shadow(true);
	light->set_param(Light3D::PARAM_SPECULAR, 0);
	put(mesh<QuadMesh>(Vector3(9, 9, 0)), paint(Color(1, 1, 1), false));
	MeshInstance3D *box = put(mesh<BoxMesh>(Vector3(1, 1, 1)), paint(Color(1, 0, 0), false), Vector3(-2, 0, 3));
	look();
	const Color lit(0.959f, 0.959f, 0.959f), dark(0.5f, 0.5f, 0.5f); // 0.707 + 0.214
	expect(1, 0, dark, "shadow, 3 m to the right");
	expect(1, 2, lit, "beside the shadow");
	expect(-3.5f, 0, lit, "on the sun's side");
	box->set_position(Vector3(-7, 0, 8));
	look();
	expect(1, 0, dark, "shadow of a box out of view");
	box->set_position(Vector3(-2, 0, 3));

	box->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	look();
	expect(1, 0, lit, "shadow switched off");
	box->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_SHADOWS_ONLY);
	look();
	expect(1, 0, dark, "shadow alone");
	expect(-2, 0, lit, "the box itself is gone");
	box->set_material_override(paint(Color(1, 0, 0, 0.5f), false));
	box->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_ON);
	look();
	expect(1, 0, lit, "a pane casts none");
}

TEST_F(DrawTest, TheSunSeesNoShadow) {
	Ref<ShaderMaterial> leaves; // they sway, and have to sway alike in the shadow
	leaves.instantiate();
	leaves->set_shader(ResourceLoader::get_singleton()->load("res://shaders/tree.gdshader"));
	Ref<SphereMesh> crown;
	crown.instantiate();
	crown->set_radius(3);
	crown->set_height(9);
	crown->set_radial_segments(10);
	crown->set_rings(6);
	put(crown, leaves, Vector3(1.5f, 0, 0));
	put(mesh<BoxMesh>(Vector3(2, 1, 2)), paint(Color(1, 1, 1), false), Vector3(-2, 0, 0))->set_rotation(Vector3(1, 0.3f, 0));
	const Vector3 from(20, 30, 40);
	camera->set_perspective(14, 1, 200);
	camera->look_at_from_position(from, Vector3());
	DirectionalLight3D *light = sun(-from);
	look();
	const Ref<Image> without = image;
	light->set_shadow(true);
	look();
	int darker = 0;
	for (int i = 0; i < 100 * 100; i++)
		darker += without->get_pixel(i % 100, i / 100).g - image->get_pixel(i % 100, i / 100).g > 0.02f;
	EXPECT_LE(darker, 5);
}

TEST_F(DrawTest, PanesBlendInOrder) {
	const Ref<Mesh> square = mesh<QuadMesh>(Vector3(4, 4, 0));
	put(square, paint(Color(0, 0, 1)), Vector3(0, 0, 0));
	const Ref<StandardMaterial3D> red = paint(Color(1, 0, 0, 0.5f)), green = paint(Color(0, 1, 0, 0.5f));
	put(square, green, Vector3(0, 0, 2));
	put(square, red, Vector3(1, 0, 1));
	put(square, paint(Color(1, 1, 1, 0.5f)), Vector3(0, 0, -1)); // behind the wall
	look();
	expect(0, 0, Color(0.25f, 0.5f, 0.25f), "green over red over blue");
	expect(-1.5f, 0, Color(0, 0.5f, 0.5f), "green over blue");
	expect(2.5f, 0, Color(0.5f, 0, 0, 0.5f), "red over nothing");
	red->set_render_priority(1);
	look();
	expect(0, 0, Color(0.5f, 0.25f, 0.25f), "a higher priority comes later");
	red->set_blend_mode(BaseMaterial3D::BLEND_MODE_ADD);
	red->set_render_priority(0);
	look();
	expect(2.5f, 0, Color(0.5f, 0, 0, 0.5f), "added to nothing");
	expect(0, 0, Color(0.25f, 0.5f, 0.5f), "added light, then green");
}

TEST_F(DrawTest, ShadersTurnLimbsByCustomData) {
	const Ref<ShaderMaterial> material = shaded_by(R"(shader_type spatial;
render_mode unshaded, cull_disabled;
uniform vec4 tone : source_color = vec4(1.0, 0.0, 0.0, 1.0);
uniform vec3 lamps[2];
global uniform vec3 test_tint;
varying flat int limb;
void vertex() {
	float a = INSTANCE_CUSTOM.x;
	VERTEX.xy = vec2(VERTEX.x * cos(a) - VERTEX.y * sin(a), VERTEX.x * sin(a) + VERTEX.y * cos(a));
	limb = int(COLOR.g * 2.0);
}
void fragment() {
	ALBEDO = mix(tone.rgb, lamps[1], float(limb)) * test_tint;
}
)");
	ProjectSettings::get_singleton()->set_setting("shader_globals/test_tint", Dictionary());
	Ref<MultiMesh> arms;
	arms.instantiate();
	arms->set_transform_format(MultiMesh::TRANSFORM_3D);
	arms->set_use_colors(true);
	arms->set_use_custom_data(true);
	arms->set_mesh(mesh<QuadMesh>(Vector3(3, 0.5f, 0)));
	arms->set_instance_count(3); // the third is never written: it draws nothing
	arms->set_instance_transform(0, Transform3D(Basis(), Vector3(-2.5f, 0, 0)));
	arms->set_instance_custom_data(0, Color(float(Math_PI) / 2, 0, 0, 0));
	arms->set_instance_color(0, Color(1, 0, 1));
	arms->set_instance_transform(1, Transform3D(Basis(), Vector3(2.5f, 0, 0)));
	arms->set_instance_custom_data(1, Color(0, 0, 0, 0));
	arms->set_instance_color(1, Color(1, 0.6f, 1));
	MultiMeshInstance3D *node = memnew(MultiMeshInstance3D);
	node->set_multimesh(arms);
	node->set_material_override(material);
	viewport->add_child(node);

	RenderingServer *server = RenderingServer::get_singleton();
	server->global_shader_parameter_set("test_tint", Vector3(1, 1, 1));
	PackedVector3Array lamps;
	lamps.append(Vector3(1, 1, 1));
	lamps.append(Vector3(0, 1, 0));
	material->set_shader_parameter("lamps", lamps);
	material->set_shader_parameter("no_such_name", 1);
	look();
	expect(-2.5f, 1.2f, Color(1, 0, 0), "turned upright");
	expect(-3.7f, 0, kNothing, "no longer level");
	expect(3.7f, 0, Color(0, 1, 0), "the other stays level, and has another limb's colour");
	expect(0, 0, kNothing, "an instance without a place");

	material->set_shader_parameter("tone", Color(0, 0, 1));
	server->global_shader_parameter_set("test_tint", Vector3(0.5f, 0.5f, 0.5f));
	look();
	expect(-2.5f, 1.2f, Color(0, 0, 0.735f), "new values");
	server->global_shader_parameter_set("test_undeclared", 1);
	expect_error("isn't declared");
}

TEST_F(DrawTest, ShaderLightsBySelf) {
	sun(Vector3(0, 0, -1));
	put(mesh<QuadMesh>(Vector3(4, 4, 0)), shaded_by(R"(shader_type spatial;
void fragment() {
	ALBEDO = vec3(1.0);
	EMISSION = vec3(0.0, 0.0, 0.214);
}
void light() {
	DIFFUSE_LIGHT += vec3(1.0, 0.214, 0.0) * dot(NORMAL, LIGHT) * ATTENUATION * LIGHT_COLOR / PI;
}
)"));
	look();
	expect(0, 0, Color(1, 0.5f, 0.5f), "own light and emission");
}

// Sunlight falls on the back of what is seen, through a box.
TEST_F(DrawTest, ATurnedAwaySurfaceIsInTheShadow) {
	sun(Vector3(0.1f, 0, 1))->set_shadow(true);
	put(mesh<BoxMesh>(Vector3(9, 9, 1)), paint(Color(1, 1, 1)), Vector3(0, 0, -3));
	put(mesh<QuadMesh>(Vector3(4, 4, 0)), shaded_by("shader_type spatial;\nvoid light() { DIFFUSE_LIGHT = vec3(ATTENUATION); }"));
	look();
	expect(0, 0, Color(0, 0, 0), "its ATTENUATION");
}

TEST_F(DrawTest, OlderDriversTakeColorsAsSrgb) {
	constexpr float kHalf = 0.735f; // 0.5 of linear light, as sRGB
	const struct {
		const char *mode, *code;
		float newer, older;
	// clang-format off
	} rows[] = {
		{ "unshaded",          "ALBEDO = vec3(0.5);",                        kHalf, 0.5f },
		{ "unshaded",          "ALBEDO = given.rgb;",                        0.5f,  0.5f },
		{ "unshaded",          "ALBEDO = texture(picture, UV).rgb;",         0.5f,  0.5f },
		{ "unshaded",          "ALBEDO = vec3(OUTPUT_IS_SRGB ? 1.0 : 0.0);", 0,     1 },
		{ "unshaded",          "ALBEDO = vec3(told);",                       0,     1 },
		{ "specular_disabled", "ALBEDO = vec3(0.5);",                        kHalf, 0.5f },
		{ "specular_disabled", "ALBEDO = vec3(0.0); EMISSION = vec3(0.5);",  kHalf, 0.5f },
	};
	// clang-format on
	PackedByteArray grey;
	grey.append(128);
	const Ref<ImageTexture> pixel = ImageTexture::create_from_image(Image::create_from_data(1, 1, false, Image::FORMAT_L8, grey));
	sun(Vector3(0, 0, -1));
	MeshInstance3D *quad = put(mesh<QuadMesh>(Vector3(4, 4, 0)), nullptr);
	for (const auto &row : rows) {
		std::string code = std::string("shader_type spatial;\nrender_mode ") + row.mode + ";\nuniform vec4 given : source_color;\nuniform sampler2D picture : source_color;\n";
		code += std::string("varying float told;\nvoid vertex() { told = OUTPUT_IS_SRGB ? 1.0 : 0.0; }\nvoid fragment() { ") + row.code + " }";
		const Ref<ShaderMaterial> material = shaded_by(code.c_str());
		material->set_shader_parameter("given", Color(0.5f, 0.5f, 0.5f));
		material->set_shader_parameter("picture", pixel);
		quad->set_material_override(material);
		for (const auto &[age, seen] : { std::pair(WithDrivers::NEWER, row.newer), std::pair(WithDrivers::OLDER, row.older) }) {
			const WithDrivers drivers(age);
			look();
			expect(0, 0, Color(seen, seen, seen), row.code);
		}
	}
}

TEST_F(DrawTest, OlderDriversDrawASunWithShadowsByItself) {
	const WithDrivers drivers(WithDrivers::OLDER);
	EXPECT_EQ(RenderingServer::get_singleton()->get_rendering_device(), nullptr);
	ambient(Color(0.3f, 0.3f, 0.3f)); // 0.073 linear
	DirectionalLight3D *light = sun(Vector3(0, 0, -1));
	light->set_param(Light3D::PARAM_SPECULAR, 0);
	light->set_param(Light3D::PARAM_ENERGY, 0.073f);
	put(mesh<QuadMesh>(Vector3(4, 4, 0)), paint(Color(1, 1, 1), false));
	look();
	expect(0, 0, Color(0.419f, 0.419f, 0.419f), "twice the light");
	light->set_shadow(true);
	look();
	expect(0, 0, Color(0.6f, 0.6f, 0.6f), "twice the colour");
}

// Room for a colour comes along with the custom data there, and the mesh's own colour is multiplied by it, written or not.
TEST_F(DrawTest, OlderDriversBlackenInstancesWithCustomDataAlone) {
	MultiMeshInstance3D *node = memnew(MultiMeshInstance3D);
	node->set_material_override(shaded_by("shader_type spatial;\nrender_mode unshaded;\nvoid fragment() { ALBEDO = COLOR.rgb; }"));
	viewport->add_child(node);
	for (const auto &[age, seen] : { std::pair(WithDrivers::NEWER, 1.0f), std::pair(WithDrivers::OLDER, 0.0f) }) {
		const WithDrivers drivers(age);
		Ref<MultiMesh> one;
		one.instantiate();
		one->set_transform_format(MultiMesh::TRANSFORM_3D);
		one->set_use_custom_data(true);
		one->set_mesh(mesh<QuadMesh>(Vector3(4, 4, 0)));
		one->set_instance_count(1);
		one->set_instance_transform(0, Transform3D());
		node->set_multimesh(one);
		look();
		expect(0, 0, Color(seen, seen, seen), age == WithDrivers::OLDER ? "older drivers" : "newer drivers");
	}
}

// Where software draws, values of 0 and all switches are written into the program.
TEST_F(DrawTest, ValuesWrittenIntoTheProgramFollow) {
	const Ref<ShaderMaterial> m = shaded_by("shader_type spatial;\nrender_mode unshaded;\nuniform float red = 1.0;\nuniform float green;\nuniform float blue : hint_range(0.0, 1.0, 1.0);\nvoid fragment() { ALBEDO = vec3(red, green, blue); }");
	put(mesh<QuadMesh>(Vector3(2, 2, 0)), m);
	for (const Vector2 &value : { Vector2(1, 0), Vector2(0, 1), Vector2(0, 0), Vector2(1, 1) }) {
		m->set_shader_parameter("red", value.x);
		m->set_shader_parameter("green", value.y);
		m->set_shader_parameter("blue", float(value.x == value.y));
		look();
		expect(0, 0, Color(value.x, value.y, value.x == value.y), "the square");
	}
}

TEST_F(DrawTest, APausedGameIsDrawnOnlyWhenSomethingMoves) {
	if (!gl::in_software)
		GTEST_SKIP() << "a graphics card draws";
	MeshInstance3D *square = put(mesh<QuadMesh>(Vector3(2, 2, 0)), paint(Color(1, 0, 0)));
	tree->set_pause(true);
	for (const float x : { 0.0f, 3.0f }) {
		square->set_position(Vector3(x, 0, 0));
		look();
		EXPECT_GT(monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME), 0);
		for (int still = 0; still < 2; still++) {
			expect(x, 0, Color(1, 0, 0), "the square");
			expect(3 - x, 0, kNothing, "where it isn't");
			look();
			EXPECT_EQ(monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME), 0);
		}
	}
	tree->set_pause(false);
}

TEST_F(DrawTest, FaultyShadersAreDrawnPlain) {
	struct Fault {
		const char *code, *said;
	};
	constexpr Fault kFaults[] = {
		{ "shader_type spatial;\nrender_mode shiny;\n", "line 2: render mode \"shiny\" isn't known" },
		{ "shader_type spatial;\nvoid fragment() {\n\tfloat x = 1;\n\tALBEDO = vec3(x);\n}\n", "line 3: initializer of type int cannot be assigned" },
		{ "shader_type spatial;\n\n\nvoid fragment() {\n\tALBEDO = sky(UV);\n}\n", "line 5: no function with name 'sky'" },
		{ "shader_type spatial;\nvoid vertex() {\n\tALBEDO = vec3(1.0);\n}\n", "line 3: \"ALBEDO\" can't be used in \"vertex\"" },
		{ "shader_type spatial;\nvoid vertex() {\n\tif (true) {\n}\n", "line 2: function \"vertex\" never ends" },
		{ "shader_type spatial;\nuniform vec3 a = vec2(1.0);\n", "line 2: the default of \"a\" doesn't fit" },
		{ "shader_type spatial;\n#include \"res://none.gdshaderinc\" // gone\n", "line 2: \"res://none.gdshaderinc\" can't be included" },
		{ "shader_type spatial;\nconst vec2 EDGE = vec2(0.9), RIM = vec2(1.0);\n", "line 2: \"RIM\" is a built-in" },
		{ "shader_type spatial;\nuniform float AO = 1.0;\n", "line 2: \"AO\" is a built-in" },
		{ "shader_type spatial;\nvarying vec3 NORMAL;\n", "line 2: \"NORMAL\" is a built-in" },
		{ "nonsense", "line 1: a shader begins with" },
	};
	for (const Fault &fault : kFaults) {
		MeshInstance3D *node = put(mesh<QuadMesh>(Vector3(4, 4, 0)), shaded_by(fault.code));
		expect_error(fault.said);
		look();
		EXPECT_EQ(image->get_pixel(50, 50).a, 1.0f) << fault.said;
		memdelete(node);
	}
}

TEST_F(DrawTest, AShaderIsRebuiltOnceNobodyHoldsIt) {
	expect_error("\"dull\" isn't known"); // reported each time that it is built
	const auto draw_once = [this] {
		const Ref<ShaderMaterial> material = shaded_by("shader_type spatial;\nrender_mode dull;\n");
		MeshInstance3D *node = put(mesh<QuadMesh>(Vector3(4, 4, 0)), material);
		look();
		memdelete(node);
		return material->get_shader();
	};
	draw_once();
	look();
	const Ref<Shader> held = draw_once();
	EXPECT_EQ(errors().size(), 2u);
	look();
	draw_once();
	EXPECT_EQ(errors().size(), 2u);
}

TEST_F(DrawTest, TheProjectsShadersWorkWithAllDrivers) {
	DirectionalLight3D *light = sun(Vector3(0, 0, -1));
	for (const auto &entry : std::filesystem::recursive_directory_iterator(KESTOVA_PROJECT_DIR)) {
		if (entry.path().extension() != ".gdshader")
			continue;
		std::ifstream file(entry.path());
		const std::string code((std::istreambuf_iterator<char>(file)), std::istreambuf_iterator<char>());
		const bool is_canvas = code.find("canvas_item") != std::string::npos;
		const Ref<ShaderMaterial> material = shaded_by(code.c_str());
		Node *shown = nullptr;
		if (is_canvas) {
			ColorRect *rect = memnew(ColorRect);
			rect->set_material(material);
			rect->set_size(Vector2(50, 50));
			viewport->add_child(rect);
			shown = rect;
		} else {
			shown = put(mesh<QuadMesh>(Vector3(4, 4, 0)), material);
		}
		light->set_shadow(true);
		look();
		light->set_shadow(false);
		look();
		const Ref<Image> newer = image;
		const WithDrivers older(WithDrivers::OLDER);
		look();
		EXPECT_LT(differing_pixels(newer, image), 20) << entry.path().filename(); // some move meanwhile
		memdelete(shown);
		for (const std::string &line : errors())
			ADD_FAILURE() << entry.path().filename() << ": " << line;
	}
}

TEST_F(DrawTest, WorldsKeepApart) {
	put(mesh<QuadMesh>(Vector3(4, 4, 0)), paint(Color(1, 0, 0)));
	SubViewport *other = add(memnew(SubViewport)), *same = memnew(SubViewport);
	viewport->add_child(same);
	for (SubViewport *v : { other, same }) {
		v->set_size(Vector2i(100, 100));
		v->set_transparent_background(true);
		v->set_update_mode(SubViewport::UPDATE_ONCE);
		Camera3D *eye = memnew(Camera3D);
		eye->set_orthogonal(20, 0.1f, 100); // half as large
		eye->set_position(Vector3(0, 0, 50));
		v->add_child(eye);
	}
	frame();
	EXPECT_EQ(other->get_texture()->get_image()->get_pixel(50, 50).a, 0) << "nothing of the own world shows elsewhere";
	EXPECT_EQ(Performance::get_singleton()->get_monitor(Performance::RENDER_TOTAL_OBJECTS_IN_FRAME), 0) << "so it isn't drawn for that picture";
	image = same->get_texture()->get_image();
	expect(0, 0, Color(1, 0, 0), "a viewport without a world shows the one above");
	expect(1.5f, 0, kNothing, "by its own camera");

	put(mesh<QuadMesh>(Vector3(20, 20, 0)), paint(Color(0, 1, 0)), Vector3(0, 0, 1));
	frame();
	image = same->get_texture()->get_image();
	expect(0, 0, Color(1, 0, 0), "drawn once only");
	same->set_update_mode(SubViewport::UPDATE_ONCE);
	frame();
	image = same->get_texture()->get_image();
	expect(0, 0, Color(0, 1, 0), "and again when asked again");

	same->set_use_own_world_3d(true); // in the middle of its life
	same->set_update_mode(SubViewport::UPDATE_ONCE);
	frame();
	image = same->get_texture()->get_image();
	expect(0, 0, kNothing, "a world of its own is empty");
}

TEST_F(DrawTest, PicturesStandUpright) {
	put(mesh<QuadMesh>(Vector3(1, 1, 0)), paint(Color(1, 0, 0)), Vector3(-4, 4, 0));
	look();
	EXPECT_EQ(image->get_pixel(10, 10).r, 1) << "top left";
	EXPECT_EQ(image->get_pixel(10, 90).a, 0) << "bottom left";

	// the same on a surface that shows it
	const Ref<StandardMaterial3D> screen = paint(Color(1, 1, 1));
	screen->set_texture(BaseMaterial3D::TEXTURE_ALBEDO, viewport->get_texture());
	MeshInstance3D *wall = memnew(MeshInstance3D);
	wall->set_mesh(mesh<QuadMesh>(Vector3(1, 1, 0)));
	wall->set_material_override(screen);
	const Ref<Image> seen = picture(wall, Vector2i(200, 200), { Vector3(0, 0, 1), false });
	EXPECT_GT(seen->get_pixel(30, 30).r, 0.9f);
	EXPECT_LT(seen->get_pixel(30, 170).r, 0.1f);
	memdelete(wall);
}

TEST_F(DrawTest, EdgesAreSmoothAndScaled) {
	MeshInstance3D *square = put(mesh<QuadMesh>(Vector3(4, 4, 0)), paint(Color(1, 0, 0)));
	square->set_rotation(Vector3(0, 0, 0.3f));
	const auto count_partial = [&] {
		int count = 0;
		for (int i = 0; i < 100; i++) {
			const Color seen = image->get_pixel(i, 35);
			count += seen.a > 0.05f && seen.a < 0.95f;
			EXPECT_NEAR(seen.r, seen.a, 0.01f) << "red comes multiplied by alpha";
		}
		return count;
	};
	for (const int msaa : { Viewport::MSAA_DISABLED, Viewport::MSAA_2X, Viewport::MSAA_4X, Viewport::MSAA_8X }) {
		viewport->set_msaa_3d(Viewport::MSAA(msaa));
		for (const float scale : { 1.0f, 0.5f }) {
			viewport->set_scaling_3d_scale(scale);
			look();
			expect(0, 0, Color(1, 0, 0), "the middle");
			expect(4, 4, kNothing, "outside");
			EXPECT_EQ(count_partial() > 0, msaa != Viewport::MSAA_DISABLED || scale < 1) << "mode " << msaa << ", scale " << scale;
		}
	}
}

TEST_F(DrawTest, TexturesReadByTheirFormat) {
	struct Row {
		Image::Format format;
		std::initializer_list<uint8_t> bytes;
		Color seen;
	};
	const Row rows[] = {
		{ Image::FORMAT_L8, { 128 }, Color(0.5f, 0.5f, 0.5f) },
		{ Image::FORMAT_R8, { 255 }, Color(1, 0, 0) },
		{ Image::FORMAT_RG8, { 255, 128 }, Color(1, 0.5f, 0) },
		{ Image::FORMAT_RGB8, { 10, 128, 255 }, Color(0.04f, 0.5f, 1) },
		{ Image::FORMAT_RGBA8, { 0, 128, 0, 128 }, Color(0, 0.5f, 0) },
	};
	const Ref<StandardMaterial3D> material = paint(Color(1, 1, 1));
	put(mesh<QuadMesh>(Vector3(4, 4, 0)), material);
	Ref<ImageTexture> texture;
	for (const Row &row : rows) {
		PackedByteArray bytes;
		for (const uint8_t byte : row.bytes)
			bytes.append(byte);
		const Ref<Image> pixel = Image::create_from_data(1, 1, false, row.format, bytes);
		if (texture.is_null())
			texture = ImageTexture::create_from_image(pixel);
		else
			texture->set_image(pixel); // in place: the material shows it by itself
		material->set_texture(BaseMaterial3D::TEXTURE_ALBEDO, texture);
		look();
		expect(0, 0, row.seen, text(vformat("format %d", row.format)).c_str());
	}
}

TEST_F(DrawTest, SameThingsAreDrawnTogether) {
	viewport->set_transparent_background(false);
	DirectionalLight3D *light = sun(Vector3(1, -1, -1));
	light->set_shadow(true);
	std::vector<Ref<Mesh>> shapes;
	std::vector<Ref<Material>> paints;
	for (int i = 0; i < 6; i++)
		shapes.push_back(mesh<BoxMesh>(Vector3(0.1f, 0.1f, 0.1f * float(i + 1))));
	for (int i = 0; i < 10; i++)
		paints.push_back(paint(Color(0.1f * float(i), 0.5f, 0), false));
	Node3D *parent = nullptr;
	for (int i = 0; i < 3000; i++) {
		if (i % 100 == 0) {
			parent = memnew(Node3D); // whichever nodes they belong to
			viewport->add_child(parent);
		}
		MeshInstance3D *node = memnew(MeshInstance3D);
		node->set_mesh(shapes[size_t(i) % 6]);
		node->set_material_override(paints[size_t(i) / 6 % 10]);
		node->set_position(Vector3(float(i % 60) * 0.15f - 4.5f, float(i) / 60.0f * 0.18f - 4.5f, 0));
		parent->add_child(node);
	}
	look();
	EXPECT_EQ(monitor(Performance::RENDER_TOTAL_OBJECTS_IN_FRAME), 3000);
	EXPECT_EQ(monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME), 120) << "one for each shape in each paint, and one for its shadow";
	render::is_compatibility = true;
	look();
	render::is_compatibility = false;
	EXPECT_EQ(monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME), 6000) << "one for each thing";

	parent->hide();
	look();
	EXPECT_EQ(monitor(Performance::RENDER_TOTAL_OBJECTS_IN_FRAME), 2900);
	camera->set_position(Vector3(200, 0, 50));
	look();
	EXPECT_EQ(monitor(Performance::RENDER_TOTAL_OBJECTS_IN_FRAME), 0) << "out of view";
}

TEST_F(DrawTest, SmallPlainThingsLookTheSameInOneCall) {
	sun(Vector3(-0.5f, -0.3f, -1));
	ambient(Color(0.3f, 0.3f, 0.3f));
	const Color colors[] = { Color(0.9f, 0.2f, 0.1f), Color(0.1f, 0.6f, 0.3f), Color(0.05f, 0.1f, 0.8f) };
	const Vector3 scales[] = { { 1, 1, 1 }, { -1, 1, 1 }, { 0.6f, 1.5f, 3 } };
	std::vector<Ref<StandardMaterial3D>> paints;
	for (int i = 0; i < 3; i++) {
		paints.push_back(paint(colors[i], false));
		Node3D *stretched = memnew(Node3D);
		stretched->set_scale(scales[i]);
		stretched->set_position(Vector3(float(i) * 3 - 3, 0, 0));
		viewport->add_child(stretched);
		MeshInstance3D *box = put(mesh<BoxMesh>(Vector3(1.5f, 1.5f, 1.5f)), paints.back());
		box->set_rotation(Vector3(0.5f, 0.6f, 0));
		box->reparent(stretched, false);
	}
	look();
	EXPECT_EQ(render::counts.own_calls, 1);
	EXPECT_EQ(monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME), 3) << "the engine doesn't";
	const Ref<Image> together = image;

	for (const Ref<StandardMaterial3D> &m : paints)
		m->set_flag(BaseMaterial3D::FLAG_ALBEDO_FROM_VERTEX_COLOR, true); // which are white: the same look, drawn one by one
	look();
	EXPECT_EQ(render::counts.own_calls, 3);
	int differing = 0;
	for (int i = 0; i < 100 * 100; i++) {
		const Color a = together->get_pixel(i % 100, i / 100), b = image->get_pixel(i % 100, i / 100);
		differing += std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > 0.02f;
	}
	EXPECT_LE(differing, 3);
}

TEST_F(DrawTest, TextsShareTheirCalls) {
	const Color colors[] = { Color(1, 0, 0), Color(0, 1, 0), Color(0, 0, 1) };
	for (int i = 0; i < 3; i++) {
		Label3D *label = memnew(Label3D);
		label->set_text("I");
		label->set_font_size(100);
		label->set_pixel_size(0.04f);
		label->set_modulate(colors[i]);
		label->set_billboard_mode(BaseMaterial3D::BILLBOARD_ENABLED);
		label->set_position(Vector3(float(i) * 3 - 3, 0, float(i)));
		viewport->add_child(label);
	}
	look();
	EXPECT_EQ(render::counts.own_calls, 2) << "outlines, letters";
	EXPECT_EQ(monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME), 6) << "for each label in the engine";
	for (int i = 0; i < 3; i++)
		expect(float(i) * 3 - 3, 0, colors[i], "each in its place and colour");
}

TEST_F(DrawTest, RangesLayersAndInstances) {
	MeshInstance3D *node = put(mesh<QuadMesh>(Vector3(4, 4, 0)), paint(Color(1, 0, 0)));
	const auto is_seen = [&](float z) {
		camera->set_position(Vector3(0, 0, z));
		look();
		return image->get_pixel(50, 50).a > 0;
	};
	node->set_visibility_range_end(30);
	node->set_visibility_range_end_margin(5);
	EXPECT_TRUE(is_seen(20));
	EXPECT_TRUE(is_seen(34)) << "within the margin it stays";
	EXPECT_FALSE(is_seen(36));
	EXPECT_FALSE(is_seen(28)) << "within the margin it stays away";
	EXPECT_TRUE(is_seen(24));
	node->set_visibility_range_end(0);
	EXPECT_TRUE(is_seen(50));

	node->set_layer_mask(4);
	camera->set_cull_mask(3);
	EXPECT_FALSE(is_seen(50)) << "a layer that the camera leaves out";
	camera->set_cull_mask(4);
	EXPECT_TRUE(is_seen(50));

	RenderingServer::get_singleton()->instance_set_visible(node->get_instance(), false);
	EXPECT_FALSE(is_seen(50));
	EXPECT_TRUE(node->is_visible_in_tree());
	node->hide();
	node->show();
	EXPECT_TRUE(is_seen(50)) << "the last writer wins";
	node->set_scale(Vector3(-1, 1, 1));
	EXPECT_TRUE(is_seen(50)) << "a mirrored face still looks to the front";
	node->set_rotation(Vector3(0, float(Math_PI), 0));
	EXPECT_FALSE(is_seen(50)) << "its back";
}

TEST_F(DrawTest, LampsReachTheirLayers) {
	OmniLight3D *lamp = memnew(OmniLight3D);
	lamp->set_param(Light3D::PARAM_RANGE, 4);
	lamp->set_param(Light3D::PARAM_ENERGY, 2);
	lamp->set_cull_mask(0xFFFFD);
	lamp->set_position(Vector3(-2, 0, 1));
	viewport->add_child(lamp);
	const Ref<Material> white = paint(Color(1, 1, 1), false);
	put(mesh<QuadMesh>(Vector3(3, 3, 0)), white, Vector3(-2, 0, 0));
	MeshInstance3D *ground = put(mesh<QuadMesh>(Vector3(3, 1, 0)), white, Vector3(-2, 3, 0));
	ground->set_layer_mask(2);
	look();
	expect(-2, 0, Color(1, 1, 1), "below the lamp");
	EXPECT_LT(image->get_pixel(17, 50).r, 1) << "weaker farther away";
	EXPECT_GT(image->get_pixel(17, 50).r, 0.2f);
	expect(-2, 3, Color(0, 0, 0), "the ground's layer is left out");
}

TEST_F(DrawTest, ParticlesRestOutOfView) {
	for (int i = 0; i < 5; i++)
		look(); // the world has been drawn for a while when the emitter comes
	CPUParticles3D *smoke = memnew(CPUParticles3D);
	smoke->set_mesh(mesh<BoxMesh>(Vector3(1, 1, 1)));
	smoke->set_material_override(paint(Color(1, 1, 1)));
	smoke->set_direction(Vector3(0, 1, 0));
	smoke->set_spread(0);
	smoke->set_gravity(Vector3());
	smoke->set_param_min(CPUParticles3D::PARAM_INITIAL_LINEAR_VELOCITY, 4);
	smoke->set_param_max(CPUParticles3D::PARAM_INITIAL_LINEAR_VELOCITY, 4);
	viewport->add_child(smoke);
	const auto is_seen_at = [&](float y) {
		for (int i = 0; i < 70; i++)
			look();
		return image->get_pixel(50, int(50 - y * 10)).a > 0;
	};
	EXPECT_TRUE(is_seen_at(2));
	camera->set_position(Vector3(100, 0, 50));
	EXPECT_FALSE(is_seen_at(2));
	camera->set_position(Vector3(0, 0, 50));
	EXPECT_TRUE(is_seen_at(2)) << "back in view it goes on";
}

TEST_F(DrawTest, LabelsStandInTheWorld) {
	Label3D *label = memnew(Label3D);
	label->set_text("I\nI");
	label->set_font_size(100);
	label->set_outline_size(40);
	label->set_pixel_size(0.03f); // letters 2.1 m high, lines 4.1 m apart
	label->set_modulate(Color(0, 1, 0));
	label->set_outline_modulate(Color(1, 0, 0));
	viewport->add_child(label);
	EXPECT_EQ(label->get_aabb().size, Vector3()) << "icons are framed without it";
	look();
	EXPECT_NEAR(label->get_aabb().size.y, 8.17f * 0.76f, 0.7f);
	for (const float y : { 2.0f, -2.0f })
		expect(0, y, Color(0, 1, 0), "a letter");
	expect(0.5f, 2, Color(1, 0, 0), "its outline, a quarter of 40 pixels wide", 60);
	expect(1.5f, 2, kNothing, "beside it");
	expect(0, 0, kNothing, "between the lines");

	label->set_text("I I");
	label->set_autowrap_mode(TextServer::AUTOWRAP_WORD);
	label->set_width(60);
	look();
	for (const float y : { 2.0f, -2.0f })
		expect(0, y, Color(0, 1, 0), "each word on a line of its own");

	label->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT);
	label->set_vertical_alignment(VERTICAL_ALIGNMENT_TOP);
	label->set_billboard_mode(BaseMaterial3D::BILLBOARD_ENABLED);
	label->set_rotation(Vector3(0, 1.5f, 0));
	put(mesh<QuadMesh>(Vector3(9, 9, 0)), paint(Color(0, 0, 1)), Vector3(0, 0, 5));
	look();
	expect(0.55f, -2, Color(0, 0, 1), "hidden by a wall");
	label->set_draw_flag(Label3D::FLAG_DISABLE_DEPTH_TEST, true);
	look();
	expect(0.55f, -2, Color(0, 1, 0), "through the wall, turned to the camera, right of and below its place");
	label->set_text("");
	look();
	expect(0.55f, -2, Color(0, 0, 1), "no text");
}

TEST_F(DrawTest, CamerasFindPointsAgain) {
	struct Case {
		Camera3D::ProjectionType projection;
		Camera3D::KeepAspect keep;
		Vector2i size;
	};
	constexpr Case kCases[] = {
		{ Camera3D::PROJECTION_PERSPECTIVE, Camera3D::KEEP_HEIGHT, Vector2i(200, 100) },
		{ Camera3D::PROJECTION_PERSPECTIVE, Camera3D::KEEP_WIDTH, Vector2i(100, 300) },
		{ Camera3D::PROJECTION_ORTHOGONAL, Camera3D::KEEP_HEIGHT, Vector2i(200, 100) },
	};
	const Vector3 point(1, 2, -3);
	for (const Case &c : kCases) {
		viewport->set_size(c.size);
		camera->set_projection(c.projection);
		camera->set_keep_aspect_mode(c.keep);
		camera->look_at_from_position(Vector3(6, 9, 14), Vector3(1, 1, -2));
		const Vector2 seen = camera->unproject_position(point);
		const Vector3 origin = camera->project_ray_origin(seen), way = camera->project_ray_normal(seen);
		EXPECT_LT((point - origin).cross(way).length(), 0.001f) << "the ray through the point's picture meets the point";
		EXPECT_TRUE(camera->is_position_in_frustum(point));
		EXPECT_FALSE(camera->is_position_behind(point));
		EXPECT_TRUE(camera->is_position_behind(Vector3(12, 18, 30)));
		EXPECT_FALSE(camera->is_position_in_frustum(point + camera->get_global_basis().get_column(0) * 100));
		const TypedArray<Plane> planes = camera->get_frustum();
		ASSERT_EQ(planes.size(), 6);
		for (int i = 0; i < 6; i++)
			EXPECT_LT(Plane(planes[i]).distance_to(point), 0) << "normals point outward";

		// the picture agrees
		MeshInstance3D *dot = put(mesh<BoxMesh>(Vector3(1, 1, 1)), paint(Color(1, 0, 0)), point);
		look();
		EXPECT_EQ(image->get_pixel(int(seen.x), int(seen.y)).r, 1);
		memdelete(dot);
	}
}

TEST_F(DrawTest, OneCameraIsCurrent) {
	Camera3D *second = memnew(Camera3D), *third = memnew(Camera3D);
	third->make_current();
	viewport->add_child(second);
	EXPECT_EQ(viewport->get_camera_3d(), camera) << "the first one stays";
	viewport->add_child(third);
	EXPECT_EQ(viewport->get_camera_3d(), third) << "asked for before it came";
	memdelete(third);
	EXPECT_EQ(viewport->get_camera_3d(), camera) << "handed over";
	second->make_current();
	EXPECT_FALSE(camera->is_current());
	memdelete(second);
	memdelete(camera);
	EXPECT_EQ(viewport->get_camera_3d(), nullptr);
	look(); // nothing to see, no crash
}

TEST_F(DrawTest, SignalsComeRoundEveryFrame) {
	std::string order;
	RenderingServer *server = RenderingServer::get_singleton();
	const Callable before = fn(root, [&] { order += 'a'; }), after = fn(root, [&] { order += 'b'; });
	server->connect("frame_pre_draw", before);
	server->connect("frame_post_draw", after);
	step(3.0 / 60);
	server->disconnect("frame_pre_draw", before);
	server->disconnect("frame_post_draw", after);
	EXPECT_EQ(order, "ababab");
}

} // namespace godot
