// What ground looks like: on the farm, on the map and behind the title.

#include "game/models/models.h"

#include "cores/quorvel.h"
#include "game/models/in_pieces.h"
#include "support/lasting.h"

#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/surface_tool.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr int kNoiseSide = 128;

struct Noise {
	Ref<ImageTexture> noise, low, fine;
};

// The same for all farms of a run, whatever else is reset
const Noise &noise_kit() {
	// Built on the first call and kept by reference. The fixed seed gives the same 16384 bytes in
	// each run, and the tables are derived from those very bytes, so the three textures belong
	// together.
	static const Noise &kept = lasting([] {
		const Ref<RandomNumberGenerator> rng = Models::seeded_rng(11);
		PackedByteArray bytes;
		bytes.resize(kNoiseSide * kNoiseSide);
		// The cast keeps the low 8 bits of each random number, one grey value per pixel.
		std::generate_n(bytes.ptrw(), bytes.size(), [&] { return uint8_t(rng->randi()); });
		const Array tables = Quorvel::ground_tables(bytes);
		return Noise{ ImageTexture::create_from_image(Image::create_from_data(kNoiseSide, kNoiseSide, false, Image::FORMAT_L8, bytes)),
			ImageTexture::create_from_image(tables[0]), ImageTexture::create_from_image(tables[1]) };
	}());
	return kept;
}

} // namespace

Color Models::dirt_color() {
	return "dd9a5c"_c;
}

Ref<ImageTexture> Models::ground_noise() {
	return noise_kit().noise;
}

Ref<ShaderMaterial> Models::ground_material(const Color &color, bool dirt) {
	Caches &kit = caches();
	// The hex text holds 8 bits per channel, so colours that differ by less share a material.
	// Opaque dd9a5c as dirt gives "dd9a5cfftrue".
	const String key = color.to_html() + (dirt ? "true" : "false");
	if (kit.ground_materials.has(key))
		return kit.ground_materials[key];
	const Ref<ShaderMaterial> material = shader_material("res://shaders/ground.gdshader");
	material->set_shader_parameter("base_color", color.srgb_to_linear());
	// Dimming and lightening work on the sRGB values; the change to linear comes last, or the
	// shades would turn out differently.
	material->set_shader_parameter("dark_color", dim(color, dirt ? 0.88f : 0.84f).srgb_to_linear());
	material->set_shader_parameter("dry_color", (dirt ? color.lightened(0.12f) : "9fb64e"_c).srgb_to_linear());
	material->set_shader_parameter("dry_amount", dirt ? 0.6 : 0.45);
	// Grass sets neither of these and keeps the shader's own defaults.
	if (dirt) {
		material->set_shader_parameter("grain", 0.09);
		material->set_shader_parameter("grassy", 0.0);
	}
	material->set_shader_parameter("noise_tex", ground_noise());
	material->set_shader_parameter("low_tex", noise_kit().low);
	material->set_shader_parameter("fine_tex", noise_kit().fine);
	// The stored material is handed out again for the same key, so a parameter changed later shows
	// on all ground that uses it.
	kit.ground_materials[key] = material;
	return material;
}

const Dictionary &Models::ground_materials() {
	return caches().ground_materials;
}

Ref<Mesh> Models::tuft_mesh(const Color &color) {
	Ref<SurfaceTool> blades;
	blades.instantiate();
	blades->begin(Mesh::PRIMITIVE_TRIANGLES);
	for (int k = 0; k < 5; k++) {
		const float angle = 0.4f * (k % 2) + float(Math_TAU) * k / 5;
		const Vector3 out(std::cos(angle), 0, std::sin(angle));
		// At right angles to the blade's direction and half its width, so a foot measures 0.036
		// across.
		const Vector3 across = Vector3(out.z, 0, -out.x) * 0.018f;
		const float lean = 0.05f + 0.025f * (k % 3);
		// SurfaceTool gives the current colour to the vertices that follow. Set before the feet
		// and again before the tip, it shades each blade from dark to light.
		blades->set_color(dim(color, 0.75f));
		blades->add_vertex(out * (0.4f * lean) + across);
		blades->add_vertex(out * (0.4f * lean) - across);
		blades->set_color(color.lightened(0.12f + 0.06f * (k % 3)).lerp("c8d86a"_c, 0.15f * (k % 2)));
		// The remainders by 2, 3 and 4 vary the blades without random numbers: k = 3 leans 0.05
		// and stands 0.185 tall.
		blades->add_vertex(out * lean + Vector3(0, 0.11f + 0.025f * (k % 4), 0));
	}
	return blades->commit();
}

GeometryInstance3D *Models::meadow(const std::vector<Transform3D> &places, const Color &color) {
	return copies(tuft_mesh(color), shader_material("res://shaders/tuft.gdshader"), places);
}

} // namespace godot
