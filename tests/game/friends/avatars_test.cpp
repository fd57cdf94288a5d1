#include "play/farm_play.h"

#include "game/friends/avatar_models.h"
#include "game/friends/avatar_view.h"
#include "game/friends/avatars.h"
#include "game/friends/team_ui.h"
#include "game/hud/hud.h"
#include "game/models/models.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/world/world.h"
#include "support/random.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/file_dialog.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/os.hpp>

namespace godot {

namespace {

const Color kRed(1, 0, 0), kBlue(0, 0, 1);

// Blue, with a red square in the middle that is as big as fits
Ref<Image> framed(int width, int height) {
	const Ref<Image> picture = Image::create_empty(width, height, false, Image::FORMAT_RGBA8);
	const int side = std::min(width, height);
	picture->fill(kBlue);
	picture->fill_rect(Rect2i((width - side) / 2, (height - side) / 2, side, side), kRed);
	return picture;
}

Ref<Image> noise(int side) {
	const Ref<Image> picture = Image::create_empty(side, side, false, Image::FORMAT_RGB8);
	for (int i = 0; i < side * side; i++)
		picture->set_pixel(i % side, i / side, Color(random_between(0, 1), random_between(0, 1), random_between(0, 1)));
	return picture;
}

PackedByteArray padded(PackedByteArray bytes, int size) {
	while (bytes.size() < size)
		bytes.push_back(0);
	return bytes;
}

struct Photos : FarmPlay {
	String import(const Ref<Image> &picture) {
		picture->save_png("user://1000012345"); // as phones name them
		return Avatars::import_photo("user://1000012345");
	}
	PackedByteArray my_photo() const { return Avatars::photo_bytes(Avatars::hash_of(Avatars::my_key())); }
};

TEST_F(Photos, OnlyPresetsAndHashesAreKeysAndNoOtherNameReachesAFile) {
	start();
	for (const char *key : { "p:b3", "p:g8", "u:0123456789abcdef" })
		EXPECT_TRUE(Avatars::valid_key(key)) << key;
	for (const char *key : { "", "p:", "u:", "b3", "p:B3", "p:1", "u:0123456789abcde", "u:0123456789abcdef0", "u:0123456789ABCDEF", "u:-123456789abcdef" })
		EXPECT_FALSE(Avatars::valid_key(key)) << key;

	DirAccess::make_dir_recursive_absolute("user://avatars");
	framed(16, 16)->save_png("user://a_secret_file.img");
	const String outside = "../a_secret_file";
	ASSERT_EQ(outside.length(), 16);
	EXPECT_FALSE(Avatars::has_photo(outside));
	EXPECT_TRUE(Avatars::photo_bytes(outside).is_empty());
	EXPECT_TRUE(Avatars::texture(Avatars::photo_key(outside)).is_null());
}

TEST_F(Photos, ThePresetOfTheTokenStandsInUntilThePhotoHasCome) {
	start();
	EXPECT_EQ(text(Avatars::default_key("")), "p:b6"); // 5381 % 16
	EXPECT_EQ(text(Avatars::default_key("d")), "p:g2"); // (5381 * 33 + 100) % 16
	const PackedByteArray bytes = framed(32, 32)->save_png_to_buffer();
	const String hash = Avatars::photo_hash(bytes);
	AvatarView *view = add(memnew(AvatarView)->setup(Avatars::photo_key(hash), "d", kRed, 0));
	EXPECT_EQ(view->texture, Avatars::texture("p:g2"));
	EXPECT_EQ(view->background, "ffe0ec"_c);
	wait(1.6);
	EXPECT_FALSE(view->is_processing());

	EXPECT_FALSE(Avatars::store_photo("0123456789abcdef", bytes));
	EXPECT_FALSE(Avatars::has_photo("0123456789abcdef"));
	ASSERT_TRUE(Avatars::store_photo(hash, bytes));
	Net::instance->emit_signal("avatar_ready", "0123456789abcdef");
	EXPECT_EQ(view->texture, Avatars::texture("p:g2"));
	Net::instance->emit_signal("avatar_ready", hash);
	EXPECT_EQ(view->texture->get_width(), 32);
	EXPECT_EQ(view->background, "eceff1"_c);
}

TEST_F(Photos, TheMiddleOfAPictureBecomesASmallPhotoThatIsKept) {
	start();
	for (const Vector2i size : { Vector2i(16, 1000), Vector2i(1500, 1100) }) {
		ASSERT_EQ(text(import(framed(size.x, size.y))), "");
		const Ref<Image> photo = Avatars::decode_photo(my_photo());
		ASSERT_TRUE(photo.is_valid());
		EXPECT_EQ(photo->get_size(), Vector2i(128, 128));
		for (const int corner : { 0, 127 })
			EXPECT_EQ(photo->get_pixel(corner, corner), kRed);
		EXPECT_EQ(my_photo()[0], 0x89);
	}
	ASSERT_EQ(text(import(noise(128))), "");
	EXPECT_EQ(my_photo()[0], 0xff) << "too busy for a PNG";
	const String key = Avatars::my_key();

	EXPECT_EQ(text(import(framed(100, 15))), "COULD NOT OPEN THAT PICTURE");
	EXPECT_EQ(text(Avatars::save_photo(noise(400), false)), "THAT PICTURE IS TOO BIG");
	EXPECT_EQ(text(Avatars::save_photo(framed(300, 200), false)), "COULD NOT SAVE THE PICTURE");
	expect_error("nothing.png");
	EXPECT_EQ(text(Avatars::import_photo("user://nothing.png")), "COULD NOT OPEN THAT PICTURE");
	Avatars::make_test_photo();
	EXPECT_NE(text(Avatars::my_key()), text(key));
	restart({});
	EXPECT_EQ(text(Avatars::my_key()), text(key));
}

// A decoder that got one of the forged files would complain of its checksum or its early end, and so fail the test.
TEST_F(Photos, WhatIsTooBigIsRefusedByItsHeader) {
	const PackedByteArray png = framed(256, 200)->save_png_to_buffer(), jpeg = framed(200, 256)->save_jpg_to_buffer();
	for (const PackedByteArray &bytes : { png, jpeg, padded(png, 40000) })
		EXPECT_TRUE(Avatars::decode_photo(bytes).is_valid()) << bytes.size();

	PackedByteArray huge_png = png, huge_jpeg = jpeg;
	huge_png.set(18, 0x3f);
	huge_png.set(22, 0x3f);
	int frame_at = 0;
	while (jpeg[frame_at] != 0xff || jpeg[frame_at + 1] != 0xc0)
		frame_at++;
	huge_jpeg.set(frame_at + 5, 0x3f);
	huge_jpeg.set(frame_at + 7, 0x3f);
	const PackedByteArray refused[] = {
		huge_png, huge_jpeg, padded(png, 40001), png.slice(0, 7), png.slice(0, 20), jpeg.slice(0, frame_at + 6), padded({}, 100),
		framed(257, 16)->save_png_to_buffer(), framed(16, 257)->save_jpg_to_buffer(),
	};
	for (const PackedByteArray &bytes : refused)
		EXPECT_TRUE(Avatars::decode_photo(bytes).is_null()) << &bytes - refused;
}

TEST_F(Photos, BustsHaveAllTheirParts) {
	for (const auto &[id, parts] : { std::pair("b1", 28), { "b2", 28 }, { "b4", 45 }, { "b6", 28 }, { "b8", 32 }, { "g2", 30 }, { "g6", 56 } }) {
		Node3D *bust = add(AvatarModels::bust(*AvatarModels::preset(id)));
		EXPECT_EQ(Models::mesh_parts(bust).size(), parts) << id;
	}
}

struct ProfileSheet : FarmPlay {
	void open() {
		world()->hud->open_pause();
		wait(0.4);
		tap("MY PROFILE");
		wait(0.5);
	}
	// The big picture comes first.
	std::vector<AvatarView *> views() const { return find_all<AvatarView>(world()->hud->panel_layer); }
	Control *camera_button() const { return find_all<Button>(views().front()->get_parent()).at(0); }
	void show(const std::string &name) {
		wait(1); // for the busts
		shot(name);
	}
};

TEST_F(ProfileSheet, ANameIsKeptBySaveAndAFaceAtOnce) {
	play();
	Save::instance->avatar = "p:b2";
	open();
	expect_text("0/16");
	tap(find<LineEdit>());
	type("  ");
	tap("SAVE");
	expect_text("TYPE YOUR NAME FIRST", 5);
	tap(find<LineEdit>());
	type("Nour of the hills and dales");
	expect_text("16/16");
	show("profile_boys");

	tap("GIRLS");
	wait(0.1);
	ASSERT_EQ(views().size(), 9u);
	tap(Object::cast_to<Control>(views()[4]->get_parent()));
	wait(0.1);
	EXPECT_EQ(text(views()[0]->key), "p:g4");
	EXPECT_EQ(views()[4]->ring, Hud::col_lime);
	EXPECT_EQ(text(Save::instance->name), "");
	tap(find<LineEdit>());
	key(KEY_ENTER);
	expect_text("SAVED!", 5);
	show("profile_girls");

	window = kWide;
	play_again();
	EXPECT_EQ(text(Save::instance->name), "Nour of the hi");
	open();
	EXPECT_EQ(text(views().at(1)->key), "p:g1");
	show("profile_wide");
	tap("CLOSE");
	wait(0.1);
	EXPECT_TRUE(views().empty());
}

TEST_F(ProfileSheet, APhotoIsPickedFromTheFiles) {
	play();
	Avatars::make_test_photo();
	Avatars::decode_photo(Avatars::photo_bytes(Avatars::hash_of(std::exchange(Avatars::override_key(), String()))))->save_png("user://me.png");
	framed(8, 8)->save_png("user://tiny.png");
	open();
	tap("MY PHOTO");
	tap("UPLOAD PHOTO");
	key(KEY_ESCAPE);
	frame();
	EXPECT_TRUE(!find<FileDialog>() && sees("MY PROFILE"));
	const auto choose = [&](const char *button) {
		wait(0.1);
		tap("UPLOAD PHOTO");
		ASSERT_TRUE(find<FileDialog>());
		find<FileDialog>()->set_current_dir(String::utf8(user_dir.c_str()));
		wait(0.1);
		tap(button);
		wait(0.1);
		EXPECT_FALSE(find<FileDialog>());
	};
	choose("CANCEL");
	choose("tiny.png");
	expect_text("COULD NOT OPEN THAT PICTURE", 5);
	EXPECT_EQ(text(Save::instance->avatar), "");
	choose("me.png");
	expect_text("PHOTO SAVED!", 6);
	show("profile_photo");

	play_again();
	open();
	ASSERT_EQ(views().size(), 2u);
	EXPECT_EQ(views()[1]->texture->get_width(), 128);
}

TEST_F(ProfileSheet, APhoneIsAskedForItsPicturesFirst) {
	play();
	open();
	OS *os = OS::get_singleton();
	const String system = os->get_name(), pictures = "android.permission.READ_MEDIA_IMAGES", files = "android.permission.READ_EXTERNAL_STORAGE";
	const auto last_question = [&] {
		const PackedStringArray asked = os->_get_asked_permissions();
		return asked.is_empty() ? "" : text(asked[asked.size() - 1]);
	};
	for (const bool is_old : { true, false }) {
		SCOPED_TRACE(is_old ? "Android 12" : "Android 13");
		os->_set_name("Android");
		os->_set_version(is_old ? "12" : "13");
		const String known = is_old ? files : pictures;
		Net::instance->voice->talk(true);
		tap(camera_button());
		EXPECT_EQ(last_question(), "android.permission.RECORD_AUDIO") << "one question at a time";
		os->_answer_permission("RECORD_AUDIO", true);
		Net::instance->voice->talk(false);
		tap(camera_button());
		tap(camera_button());
		EXPECT_EQ(os->_get_asked_permissions().size(), 2);
		EXPECT_EQ(last_question(), text(known));
		os->_answer_permission("android.permission.RECORD_AUDIO", true);
		os->_answer_permission(known, false);
		if (!is_old)
			os->_answer_permission(files, false); // the phone does so by itself
		expect_text("PHOTOS ARE NOT ALLOWED", 5);
		EXPECT_FALSE(find<FileDialog>());

		tap(camera_button());
		os->_answer_permission(known, true);
		os->_answer_permission(known, true);
		EXPECT_EQ(find_all<FileDialog>().size(), 1u);
		key(KEY_ESCAPE);
		frame();
	}
	os->_set_name(system);
	os->_set_version("");
}

} // namespace

} // namespace godot
