// The farmer can be seen wherever he can walk, and can walk to everything that he works with.

#include "cores/farm_items.h"
#include "game/models/farmhouse_model.h"
#include "game/stations/crop_field.h"
#include "game/world/rebuild_fixture.h"

#include <godot_cpp/classes/array_mesh.hpp>
#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>

#include <algorithm>
#include <array>

namespace godot {

namespace {

constexpr float kStep = 0.25f; // of the grid, in metres
constexpr float kHat[] = { 1.8f, 1.92f, 2.05f }; // from its brim to its top
constexpr int kRoof = 2; // steps to either side: what hides less than a metre is a post or a tree

struct InSight : RebuildTest {
	Rect2 land;
	int columns = 0, rows = 0;
	std::vector<bool> walked; // by column, then row
	struct Shade {
		float from_z, to_z;
	};
	std::vector<std::array<std::vector<Shade>, std::size(kHat)>> shades; // by column: where the camera doesn't see that height

	void measure(const Rect2 &area) {
		land = area;
		columns = int(land.size.x / kStep) + 1;
		rows = int(land.size.y / kStep) + 1;
		walked.assign(size_t(columns) * rows, false);
		shades.assign(columns, {});
	}
	Vector3 place(int column, int row) const { return on_ground(land.position + Vector2(column, row) * kStep); }

	// Marks all that can be reached on foot from the road
	void walk_everywhere() {
		const Player *farmer = world()->player;
		std::vector<Vector2i> next = { { columns / 2, int((1.2f - land.position.y) / kStep) } };
		while (!next.empty()) {
			const Vector2i at = next.back();
			next.pop_back();
			if (at.x < 0 || at.y < 0 || at.x >= columns || at.y >= rows || walked[at.x * rows + at.y] || farmer->open_place(place(at.x, at.y)) != place(at.x, at.y))
				continue;
			walked[at.x * rows + at.y] = true;
			for (const Vector2i &way : { Vector2i(1, 0), Vector2i(-1, 0), Vector2i(0, 1), Vector2i(0, -1) })
				next.push_back(at + way);
		}
	}
	template <class Condition>
	bool can_stand_where(const Rect2 &about, const Condition &holds) const {
		const Vector2 first = ((about.position - land.position) / kStep).floor(), last = ((about.get_end() - land.position) / kStep).ceil();
		for (int column = std::max(0, int(first.x)); column <= std::min(columns - 1, int(last.x)); column++)
			for (int row = std::max(0, int(first.y)); row <= std::min(rows - 1, int(last.y)); row++)
				if (walked[column * rows + row] && holds(place(column, row)))
					return true;
		return false;
	}

	// The camera follows him, so it always looks at him from the same side, and what lies between lies in his own column.
	void cast_shades() {
		const Vector3 camera = world()->camera->get_global_position() - farmer_at();
		for (const MeshInstance3D *thing : find_all<MeshInstance3D>(world())) {
			const Transform3D at = thing->get_global_transform();
			if (!thing->is_visible_in_tree() || thing->get_mesh().is_null() || at.xform(thing->get_aabb()).get_end().y < kHat[0] || moves(thing))
				continue;
			const Array arrays = thing->get_mesh()->surface_get_arrays(0);
			const PackedVector3Array corners = arrays[Mesh::ARRAY_VERTEX];
			const PackedInt32Array order = arrays[Mesh::ARRAY_INDEX];
			for (int i = 0; i + 2 < (order.is_empty() ? corners.size() : order.size()); i += 3) {
				Vector3 triangle[3];
				for (int k = 0; k < 3; k++)
					triangle[k] = at.xform(corners[order.is_empty() ? i + k : order[i + k]]);
				cast_shade(triangle, camera);
			}
		}
	}
	void cast_shade(const Vector3 (&triangle)[3], const Vector3 &camera) {
		const auto [west, east] = std::minmax({ triangle[0].x, triangle[1].x, triangle[2].x });
		for (int column = std::max(0, int((west - land.position.x) / kStep)); column < columns && place(column, 0).x <= east; column++) {
			std::vector<Vector3> cut;
			for (int k = 0; k < 3; k++)
				if (const Vector3 &a = triangle[k], &b = triangle[(k + 1) % 3]; (a.x <= place(column, 0).x) != (b.x <= place(column, 0).x))
					cut.push_back(a.lerp(b, (place(column, 0).x - a.x) / (b.x - a.x)));
			if (cut.size() < 2)
				continue;
			if (cut[0].y > cut[1].y)
				std::swap(cut[0], cut[1]);
			for (size_t height = 0; height < std::size(kHat); height++) {
				const float hat = kHat[height], run = camera.z / (camera.y - hat); // metres along the ground for one up
				if (cut[1].y <= hat)
					continue;
				const Vector3 low = cut[0].y < hat ? cut[0].lerp(cut[1], (hat - cut[0].y) / (cut[1].y - cut[0].y)) : cut[0];
				const auto [from, to] = std::minmax({ low.z - (low.y - hat) * run, cut[1].z - (cut[1].y - hat) * run });
				shades[column][height].push_back({ from, to });
			}
		}
	}
	bool moves(const Node *thing) const {
		for (; thing != world(); thing = thing->get_parent())
			if (Object::cast_to<Walker>(thing) || Object::cast_to<ItemCore>(thing) || Object::cast_to<UnlockTile>(thing) || thing == world()->guide_arrow)
				return true;
		return false;
	}
	bool is_hidden(int column, int row) const {
		const float z = place(column, row).z;
		for (int i = std::max(0, column - kRoof); i <= std::min(columns - 1, column + kRoof); i++)
			for (const std::vector<Shade> &shade : shades[i])
				if (std::ranges::none_of(shade, [z](const Shade &one) { return one.from_z < z && z < one.to_z; }))
					return false;
		return true;
	}

	void expect_all_in_reach(const std::string &farm) const {
		const auto expect_reached = [&](const Rect2 &ground, const std::function<bool(const Vector3 &)> &works_at, const String &what) {
			EXPECT_TRUE(!land.has_point(ground.get_center()) || can_stand_where(ground, works_at)) << farm << ": " << text(what);
		};
		const Array tiles = world()->tiles.values(), fields = world()->crop_fields.keys();
		for (int i = 0; i < tiles.size(); i++)
			if (const UnlockTile *tile = live_in<UnlockTile>(tiles[i])) {
				const Rect2 ground = rect_around(tile->get_position(), 2 * Vector2(tile->half(), tile->half()));
				expect_reached(ground, [ground](const Vector3 &p) { return ground.has_point(from_above(p)); }, tile->d["id"]);
			}
		for (int i = 0; i < world()->zones.size(); i++)
			if (const Zone *zone = live_in<Zone>(world()->zones[i]))
				expect_reached(rect_around(zone->pos, zone->size), [zone](const Vector3 &p) { return zone->has_point(p); }, zone->group);
		for (int i = 0; i < world()->cash_tiles.size(); i++) {
			const Vector3 at = live_in<CashTile>(world()->cash_tiles[i])->get_global_position();
			expect_reached(rect_around(at, { 2, 2 }), [at](const Vector3 &p) { return ground_distance(p, at) < 1; }, vformat("cash at %s", at));
		}
		for (int i = 0; i < fields.size(); i++)
			if (const CropField *field = live_in<CropField>(world()->crop_fields[fields[i]]))
				expect_reached(field->rect, [field](const Vector3 &p) { return field->contains(p); }, fields[i]);
	}
	void expect_him_seen(const std::string &farm) {
		for (int column = 0; column < columns; column++)
			for (int row = 0; row < rows; row++)
				EXPECT_FALSE(walked[column * rows + row] && is_hidden(column, row)) << farm << ": nothing is seen of him at " << text(place(column, row));
		const Vector2 chair = (from_above(World::house_pos() + FarmhouseModel::chair_pos()) - land.position) / kStep;
		EXPECT_FALSE(land.has_point(from_above(World::house_pos())) && is_hidden(int(chair.x), int(chair.y))) << farm << ": nothing is seen of him on his porch";
	}
	void look_over(const std::string &farm) {
		wait(5); // until the camera rests
		for (const Rect2 &area : { world()->player->home_area, world()->player->second_home_area }) {
			if (!area.has_area())
				continue;
			measure(area);
			walk_everywhere();
			cast_shades();
			expect_him_seen(farm);
			expect_all_in_reach(farm);
		}
	}
};

TEST_F(InSight, NoRoofHidesTheFarmerAndNothingIsOutOfHisReach) {
	for (const char *farm : { "--stage=12", "--stage=60", "--stage=250", "--maxfarm" }) {
		Save::instance ? restart({ "--play", "--fresh", farm }) : start({ "--play", farm });
		wait_for_farm();
		look_over(farm);
	}
	const Array types = FarmData::kinds().keys();
	int built = 0;
	for (int i = 0; i < 3 * types.size(); i++)
		built += world()->place_extra(types[i % types.size()]);
	EXPECT_GT(built, types.size());
	look_over("with extra buildings");
}

} // namespace

} // namespace godot
