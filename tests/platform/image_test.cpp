#include "support/fixture.h"

#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/gradient.hpp>
#include <godot_cpp/classes/gradient_texture2d.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

#include <webp/encode.h>

namespace godot {

struct Images : KestovaTest {
	// Red left to right, green downward, blue in the last corner, half see-through if asked.
	static Ref<Image> sample(int32_t width, int32_t height, Image::Format format) {
		Ref<Image> image = Image::create(width, height, false, format);
		for (int y = 0; y < height; y++)
			for (int x = 0; x < width; x++)
				image->set_pixel(x, y, Color(float(x) / width, float(y) / height, x + 1 == width && y + 1 == height ? 1 : 0, 0.5f));
		return image;
	}

	static PackedByteArray webp(const Ref<Image> &image) {
		uint8_t *written = nullptr;
		const size_t length = WebPEncodeLosslessRGB(image->_get_bytes().data(), image->get_width(), image->get_height(), image->get_width() * 3, &written);
		PackedByteArray file;
		file.resize(length);
		memcpy(file.ptrw(), written, length);
		WebPFree(written);
		return file;
	}
};

TEST_F(Images, ChecksSizeAndFormat) {
	PackedByteArray bytes;
	bytes.resize(12);
	EXPECT_TRUE(Image::create_from_data(2, 2, false, Image::FORMAT_RGB8, bytes).is_valid());
	expect_error("length that size and format");
	EXPECT_TRUE(Image::create_from_data(2, 2, false, Image::FORMAT_RGBA8, bytes).is_null());
	expect_error("can't have this size");
	EXPECT_TRUE(Image::create(0, 5, false, Image::FORMAT_L8).is_null());
	expect_error("Index");
	sample(4, 4, Image::FORMAT_L8)->set_pixel(4, 0, Color());
}

TEST_F(Images, FormatsReadAsInAShader) {
	const struct {
		Image::Format format;
		Color color;
	} cases[] = {
		{ Image::FORMAT_L8, Color(0.8f, 0.8f, 0.8f, 1) },
		{ Image::FORMAT_R8, Color(0.2f, 0, 0, 1) },
		{ Image::FORMAT_RG8, Color(0.2f, 0.8f, 0, 1) },
		{ Image::FORMAT_RGB8, Color(0.2f, 0.8f, 0.4f, 1) },
		{ Image::FORMAT_RGBA8, Color(0.2f, 0.8f, 0.4f, 0.6f) },
	};
	for (const auto &each : cases) {
		Ref<Image> image = Image::create(3, 2, false, each.format);
		image->fill(Color(0.2f, 0.8f, 0.4f, 0.6f));
		EXPECT_TRUE(image->get_pixel(2, 1).is_equal_approx(each.color)) << each.format;
	}
}

TEST_F(Images, FilesKeepThePicture) {
	for (Image::Format format : { Image::FORMAT_L8, Image::FORMAT_RGB8, Image::FORMAT_RGBA8 }) {
		Ref<Image> image = sample(17, 9, format), back;
		back.instantiate();
		ASSERT_EQ(back->load_png_from_buffer(image->save_png_to_buffer()), OK);
		EXPECT_EQ(back->get_format(), format);
		EXPECT_EQ(back->_get_bytes(), image->_get_bytes());
	}
	Ref<Image> photo = sample(64, 48, Image::FORMAT_RGB8), back;
	back.instantiate();
	ASSERT_EQ(back->load_jpg_from_buffer(photo->save_jpg_to_buffer(0.9f)), OK);
	EXPECT_EQ(back->get_size(), Vector2i(64, 48));
	EXPECT_NEAR(back->get_pixel(32, 12).r, 0.5f, 0.05f);
	EXPECT_NEAR(back->get_pixel(32, 12).g, 0.25f, 0.05f);
	ASSERT_EQ(back->load_webp_from_buffer(webp(photo)), OK);
	EXPECT_EQ(back->_get_bytes(), photo->_get_bytes());

	photo->save_png("user://photo.png");
	EXPECT_EQ(Image::load_from_file("user://photo.png")->_get_bytes(), photo->_get_bytes());
	photo->save_png("user://photo.dat"); // the ending decides how it is read
	for (const char *unreadable : { "user://photo.dat", "user://missing.png" }) {
		expect_error("Can't load the image");
		EXPECT_TRUE(Image::load_from_file(unreadable).is_null());
	}
}

// Other players can send such bytes.
TEST_F(Images, BrokenFilesAreRefusedWholeOrHarmless) {
	const Ref<Image> photo = sample(40, 30, Image::FORMAT_RGB8);
	const struct {
		const char *name;
		PackedByteArray file;
		Error (Image::*load)(const PackedByteArray &);
	} kinds[] = {
		{ "PNG", photo->save_png_to_buffer(), &Image::load_png_from_buffer },
		{ "JPEG", photo->save_jpg_to_buffer(0.8f), &Image::load_jpg_from_buffer },
		{ "WebP", webp(photo), &Image::load_webp_from_buffer },
	};
	for (const auto &kind : kinds) {
		Ref<Image> image = sample(2, 2, Image::FORMAT_L8);
		const std::vector<uint8_t> before = image->_get_bytes();
		EXPECT_NE((image.ptr()->*kind.load)(PackedByteArray()), OK) << kind.name;
		for (int part = 1; part < 8; part++)
			EXPECT_NE((image.ptr()->*kind.load)(kind.file.slice(0, kind.file.size() * part / 8)), OK) << kind.name << " cut at " << part;
		EXPECT_EQ(image->_get_bytes(), before) << kind.name;
		for (const auto &other : kinds) {
			if (other.load != kind.load) {
				EXPECT_NE((image.ptr()->*kind.load)(other.file), OK);
			}
		}
		uint32_t dice = 12345;
		for (int round = 0; round < 300; round++) {
			PackedByteArray spoilt = kind.file;
			for (int i = 0; i < 3; i++) {
				dice = dice * 1664525 + 1013904223;
				spoilt.set((dice >> 8) % spoilt.size(), uint8_t(dice >> 24));
			}
			(image.ptr()->*kind.load)(spoilt); // may still be readable: the sanitizers watch
		}
	}
}

TEST_F(Images, CutsAndScales) {
	Ref<Image> image = sample(100, 50, Image::FORMAT_RGB8);
	Ref<Image> part = image->get_region(Rect2i(90, 40, 20, 20)); // reaches over the edge
	EXPECT_EQ(part->get_size(), Vector2i(20, 20));
	EXPECT_EQ(part->get_pixel(9, 9), image->get_pixel(99, 49));
	EXPECT_EQ(part->get_pixel(10, 10), Color(0, 0, 0));
	image->shrink_x2();
	EXPECT_EQ(image->get_size(), Vector2i(50, 25));
	EXPECT_NEAR(image->get_pixel(25, 10).r, 0.5f, 0.02f);

	const Image::Interpolation ways[] = { Image::INTERPOLATE_NEAREST, Image::INTERPOLATE_BILINEAR, Image::INTERPOLATE_CUBIC, Image::INTERPOLATE_LANCZOS };
	for (Image::Interpolation way : ways) {
		for (const Vector2i &size : { Vector2i(128, 128), Vector2i(13, 7) }) {
			Ref<Image> scaled = sample(100, 50, Image::FORMAT_RGB8);
			scaled->resize(size.x, size.y, way);
			ASSERT_EQ(scaled->get_size(), size);
			EXPECT_NEAR(scaled->get_pixel(size.x / 2, size.y / 2).r, 0.5f, 0.06f) << way;
			EXPECT_NEAR(scaled->get_pixel(size.x / 2, size.y / 2).g, 0.5f, 0.08f) << way;
		}
	}

	// a white square on see-through black keeps white edges once its colour reaches beyond them
	Ref<Image> icon = Image::create(64, 64, false, Image::FORMAT_RGBA8);
	icon->fill(Color(0, 0, 0, 0));
	icon->fill_rect(Rect2i(16, 16, 33, 33), Color(1, 1, 1, 1));
	icon->fix_alpha_edges();
	EXPECT_EQ(icon->get_pixel(12, 30), Color(1, 1, 1, 0));
	EXPECT_EQ(icon->get_pixel(11, 30), Color(0, 0, 0, 0));
	icon->resize(20, 20, Image::INTERPOLATE_BILINEAR);
	for (int x = 0; x < 20; x++) {
		if (icon->get_pixel(x, 10).a > 0.05f) {
			EXPECT_GT(icon->get_pixel(x, 10).r, 0.97f) << x;
		}
	}
}

struct Listener : Object {
	int heard = 0;
	void hear() { heard++; }
};

TEST_F(Images, ATextureTellsThatItsPictureChanged) {
	Ref<ImageTexture> icon = ImageTexture::create_from_image(sample(8, 8, Image::FORMAT_RGBA8));
	auto *listener = memnew(Listener);
	icon->connect("changed", callable_mp(listener, &Listener::hear));
	Ref<Image> photo = sample(30, 20, Image::FORMAT_RGB8);
	icon->set_image(photo);
	EXPECT_EQ(listener->heard, 1);
	EXPECT_EQ(icon->get_size(), Vector2(30, 20));
	const Color corner = photo->get_pixel(0, 0);
	photo->fill(Color(1, 1, 1));
	EXPECT_EQ(icon->get_image()->get_pixel(0, 0), corner) << "the texture has its own copy";
	memdelete(listener);
}

TEST_F(Images, PictureFilesLoadAsTextures) {
	Ref<FileAccess> file = FileAccess::open("user://half.svg", FileAccess::WRITE);
	file->store_string("<svg xmlns='http://www.w3.org/2000/svg' width='40' height='36'><rect width='20' height='36' fill='#ff8000' fill-opacity='0.5'/></svg>");
	file->close();
	Ref<Texture2D> half = ResourceLoader::get_singleton()->load("user://half.svg");
	ASSERT_TRUE(half.is_valid());
	EXPECT_EQ(half->get_size(), Vector2(40, 36));
	const Color left = half->get_image()->get_pixel(10, 18);
	EXPECT_NEAR(left.r, 1, 0.01f);
	EXPECT_NEAR(left.g, 0.5f, 0.01f);
	EXPECT_NEAR(left.a, 0.5f, 0.01f);
	EXPECT_EQ(half->get_image()->get_pixel(30, 18).a, 0);
	EXPECT_NEAR(half->get_image()->get_pixel(21, 18).g, 0.5f, 0.01f) << "the colour reaches into what is clear";

	file = FileAccess::open("user://broken.svg", FileAccess::WRITE);
	file->store_string("<svg><rect");
	file->close();
	expect_error("Can't load the image");
	EXPECT_TRUE(ResourceLoader::get_singleton()->load("user://broken.svg").is_null());
}

TEST_F(Images, PictureFilesHaveTheMipmapsThatTheProjectAsksFor) {
	sample(8, 8, Image::FORMAT_RGB8)->save_png("user://picture.png");
	ProjectSettings *settings = ProjectSettings::get_singleton();
	const Variant before = settings->get_setting("importer_defaults/texture");
	for (const bool generate : { false, true }) {
		Dictionary defaults;
		defaults["mipmaps/generate"] = generate;
		settings->set_setting("importer_defaults/texture", defaults);
		const Ref<ImageTexture> texture = ResourceLoader::get_singleton()->load("user://picture.png");
		EXPECT_EQ(texture->get_image()->has_mipmaps(), generate);
		if (generate)
			expect_error("size, format and mipmaps");
		texture->update(sample(8, 8, Image::FORMAT_RGB8));
	}
	settings->set_setting("importer_defaults/texture", before);
}

TEST_F(Images, GradientsFillTextures) {
	Ref<Gradient> gradient;
	gradient.instantiate();
	EXPECT_EQ(gradient->sample(0.5f), Color(0.5f, 0.5f, 0.5f));
	Ref<GradientTexture2D> shade;
	shade.instantiate();
	shade->set_gradient(gradient);
	EXPECT_EQ(shade->get_size(), Vector2(64, 64));
	EXPECT_EQ(shade->get_image()->get_pixel(0, 40).r, 0);
	EXPECT_EQ(shade->get_image()->get_pixel(63, 40).r, 1);

	// a lamp's halo
	gradient->set_color(0, Color(1, 1, 0, 1));
	gradient->set_color(1, Color(1, 1, 0, 0));
	gradient->add_point(0.5f, Color(1, 1, 0, 0.25f));
	shade->set_fill(GradientTexture2D::FILL_RADIAL);
	shade->set_fill_from(Vector2(0.5f, 0.5f));
	shade->set_fill_to(Vector2(1, 0.5f));
	const Ref<Image> halo = shade->get_image();
	EXPECT_GT(halo->get_pixel(32, 32).a, 0.95f);
	EXPECT_NEAR(halo->get_pixel(32, 48).a, 0.25f, 0.03f);
	EXPECT_EQ(halo->get_pixel(0, 0).a, 0);
}

} // namespace godot
