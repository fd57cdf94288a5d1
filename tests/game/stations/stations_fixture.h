#pragma once

// What stations and people need of a farm, without a World: a root for the goods, their batch, the Save and Sfx nodes,
// a view, and the ticks that a world would run. With KESTOVA_SHOTS=folder, shot() and strip() save pictures there.

#include "cores/quorvel.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "game/stations/item_batch.h"
#include "game/world/farm_now.h"
#include "register_classes.h"
#include "support/fixture.h"
#include "support/fn_callable.h"
#include "support/picture.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>

#include <cstdlib>
#include <filesystem>

namespace godot {

class StationsTest : public KestovaTest {
public:
	Node3D *farm = nullptr; // stations and people are its children

	template <class T>
	T *put(T *node, const Vector3 &at = Vector3()) {
		node->set_position(at);
		farm->add_child(node);
		return node;
	}
	// Onto a pile or a carried stack
	template <class T>
	void fill(T *holder, const String &kind, int n) {
		for (int i = 0; i < n; i++)
			holder->add(Item::spawn(kind, holder->get_global_position()));
	}
	// How many exist, wherever they are
	int goods(const String &kind) const {
		int n = 0;
		for (int i = 0; i < FarmNow::items_root->get_child_count(); i++) {
			const Node *holder = FarmNow::items_root->get_child(i);
			for (int k = 0; k < holder->get_child_count(); k++)
				if (const Item *good = Object::cast_to<Item>(holder->get_child(k)))
					n += good->kind == kind && !good->is_queued_for_deletion();
		}
		return n;
	}
	static int flow(const String &key) { return FarmNow::flow().get(key, 0); } // "made:egg"
	static std::string reads(const Label3D *sign) { return sign && sign->is_visible() ? text(sign->get_text()) : ""; } // "" while hidden

	static void look_here() { Quorvel::set_view(Rect2(-1000, -1000, 2000, 2000)); }
	static void look_away() { Quorvel::set_view(Rect2(5000, 5000, 20, 20)); }

	[[nodiscard]] bool wait_until(const std::function<bool()> &condition, double seconds) {
		for (double t = 0; t < seconds && !condition(); t += 1.0 / 60)
			frame();
		return condition();
	}

	struct View {
		Vector3 at = {};
		float distance = 8;
		Vector3 from = Vector3(0, 0.7f, 1); // the direction in which the camera stands
		const Node3D *follows = nullptr; // then `at` counts from it
	};
	void shot(const std::string &name, const View &view) { strip(name, view, 1, 0); }
	// Pictures in rows of four, one now and one after each pause. The time passes even if no pictures are wanted.
	void strip(const std::string &name, const View &view, int pictures, double pause_s) {
		const char *folder = std::getenv("KESTOVA_SHOTS");
		const int side = pictures == 1 ? 900 : 450, columns = std::min(pictures, 4);
		const Ref<Image> sheet = folder ? Image::create_empty(side * columns, side * ((pictures + 3) / 4), false, Image::FORMAT_RGBA8) : Ref<Image>();
		for (int i = 0; i < pictures; i++) {
			if (i > 0)
				step(pause_s);
			if (folder)
				sheet->blit_rect(seen(view, side), Rect2i(0, 0, side, side), Vector2i(i % 4, i / 4) * side);
		}
		if (!folder)
			return;
		std::filesystem::create_directories(folder);
		EXPECT_EQ(sheet->save_png(String::utf8((std::string(folder) + "/" + name + ".png").c_str())), OK);
	}

protected:
	void SetUp() override {
		KestovaTest::SetUp();
		reset_statics();
		look_here();
		add(memnew(Save));
		add(memnew(Sfx));
		farm = add(memnew(Node3D));
		FarmNow::items_root = put(memnew(Node3D));
		put(memnew(ItemBatch));
		tree->connect("process_frame", fn(farm, [this] {
			WalkerCore::tick_far(farm->get_process_delta_time());
			Quorvel::slow_tick(farm->get_process_delta_time());
		}));
	}
	void TearDown() override {
		KestovaTest::TearDown();
		FarmNow::items_root = nullptr;
		reset_statics();
	}

private:
	Ref<Image> seen(const View &view, int side) {
		if (!std::exchange(lit, true))
			add_daylight(farm);
		SubViewport *viewport = add(memnew(SubViewport));
		viewport->set_size(Vector2i(side, side));
		viewport->set_msaa_3d(Viewport::MSAA_4X);
		Camera3D *camera = memnew(Camera3D);
		viewport->add_child(camera);
		camera->set_fov(40);
		const Vector3 at = view.at + (view.follows ? view.follows->get_global_position() : Vector3());
		camera->set_transform(Transform3D(Basis::looking_at(-view.from), at + view.from.normalized() * view.distance));
		const Ref<Image> image = viewport->get_texture()->get_image();
		memdelete(viewport);
		return image;
	}

	bool lit = false;
};

} // namespace godot
