#include "cores/quorvel.h"

#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/mesh.hpp>

#include <algorithm>
#include <unordered_map>

namespace godot {

// --- Mesh simplification

namespace {

// All vertices that merge into one.
struct Cluster {
	Vector3 position, normal; // sums
	Color color = Color(0, 0, 0, 0);
	int32_t count = 0;
};

// A unit normal's component, as one of 1, 2, 3.
uint64_t coarse(float component) {
	return uint64_t(int64_t(std::round(component * 1.4f)) + 2);
}

// Vertices with equal keys merge: same cell, same side, similar colour.
uint64_t cluster_key(const Vector3 &from_corner, float cell, const Vector3 &normal, const Color &color) {
	const uint64_t place = uint64_t(from_corner.x / cell) | uint64_t(from_corner.y / cell) << 12 | uint64_t(from_corner.z / cell) << 24;
	const uint64_t side = coarse(normal.x) << 36 | coarse(normal.y) << 39 | coarse(normal.z) << 42;
	const uint64_t shade = uint64_t(uint32_t(color.to_rgba32()) & 0xF0F0F0F0u) * 0x9E3779B97F4A7C15ull;
	return (place | side) ^ shade;
}

} // namespace

void Quorvel::simplify(Array arrays, int32_t cells) {
	ERR_FAIL_COND_MSG(arrays.size() <= Mesh::ARRAY_INDEX, "These are no surface arrays.");
	const PackedVector3Array vertices = arrays[Mesh::ARRAY_VERTEX];
	const PackedVector3Array normals = arrays[Mesh::ARRAY_NORMAL];
	const PackedColorArray colors = arrays[Mesh::ARRAY_COLOR];
	const PackedInt32Array indices = arrays[Mesh::ARRAY_INDEX];
	const int64_t n = vertices.size();
	if (cells < 1 || n == 0)
		return;
	ERR_FAIL_COND_MSG(normals.size() != n || colors.size() != n, "Every vertex needs a normal and a colour.");
	const int32_t *index = indices.ptr();
	for (int64_t i = 0; i < indices.size(); i++)
		ERR_FAIL_INDEX(index[i], n);

	const Vector3 *vertex = vertices.ptr(), *normal = normals.ptr();
	const Color *color = colors.ptr();
	AABB box(vertex[0], Vector3());
	for (int64_t i = 1; i < n; i++)
		box.expand_to(vertex[i]);
	const float cell = std::max(std::max({ box.size.x, box.size.y, box.size.z }) / cells, 0.0001f);

	std::unordered_map<uint64_t, int32_t> numbers;
	std::vector<Cluster> clusters; // in order of first appearance
	std::vector<int32_t> cluster_of(n);
	for (int64_t i = 0; i < n; i++) {
		const auto [entry, is_new] = numbers.try_emplace(cluster_key(vertex[i] - box.position, cell, normal[i], color[i]), int32_t(clusters.size()));
		if (is_new)
			clusters.emplace_back();
		cluster_of[i] = entry->second;
		Cluster &cluster = clusters[entry->second];
		cluster.position += vertex[i];
		cluster.normal += normal[i];
		cluster.color += color[i];
		cluster.count++;
	}

	PackedInt32Array new_indices;
	new_indices.resize(indices.size());
	int32_t *out = new_indices.ptrw();
	int64_t kept = 0;
	for (int64_t t = 0; t + 2 < indices.size(); t += 3) {
		const int32_t a = cluster_of[index[t]], b = cluster_of[index[t + 1]], c = cluster_of[index[t + 2]];
		if (a == b || b == c || c == a)
			continue; // shrunk to a line or a point
		out[kept++] = a;
		out[kept++] = b;
		out[kept++] = c;
	}
	new_indices.resize(kept);

	PackedVector3Array new_vertices, new_normals;
	PackedColorArray new_colors;
	new_vertices.resize(clusters.size());
	new_normals.resize(clusters.size());
	new_colors.resize(clusters.size());
	Vector3 *new_vertex = new_vertices.ptrw(), *new_normal = new_normals.ptrw();
	Color *new_color = new_colors.ptrw();
	for (const Cluster &cluster : clusters) {
		const float part = 1.0f / cluster.count;
		*new_vertex++ = cluster.position * part;
		*new_normal++ = cluster.normal.normalized();
		*new_color++ = cluster.color * part;
	}

	arrays[Mesh::ARRAY_VERTEX] = new_vertices;
	arrays[Mesh::ARRAY_NORMAL] = new_normals;
	arrays[Mesh::ARRAY_COLOR] = new_colors;
	arrays[Mesh::ARRAY_INDEX] = new_indices;
}

// --- Ground pictures

namespace {

constexpr int kTile = 128, kPicture = 1024;

// The noise tile, repeated over the picture `frequency` times each way and interpolated between its bytes.
class NoiseField {
	struct Tap {
		int low, high; // neighbours on the tile
		float part; // of the way between them
	};
	const std::vector<float> &_tile;
	std::vector<Tap> _down, _across;

	static std::vector<Tap> taps(int frequency, float offset) {
		std::vector<Tap> taps(kPicture);
		for (int i = 0; i < kPicture; i++) {
			const float turn = float(frequency) * i / kPicture + offset;
			const float at = (turn - std::floor(turn)) * kTile - 0.5f;
			const int low = int(std::floor(at));
			taps[i] = { low & (kTile - 1), (low + 1) & (kTile - 1), at - low };
		}
		return taps;
	}

public:
	NoiseField(const std::vector<float> &tile, int frequency, float offset_y = 0, float offset_x = 0) :
			_tile(tile), _down(taps(frequency, offset_y)), _across(taps(frequency, offset_x)) {}

	float at(int row, int column) const {
		const Tap &y = _down[row], &x = _across[column];
		const float *above = &_tile[y.low * kTile], *below = &_tile[y.high * kTile];
		const float top = above[x.low] + (above[x.high] - above[x.low]) * x.part;
		const float bottom = below[x.low] + (below[x.high] - below[x.low]) * x.part;
		return top + (bottom - top) * y.part;
	}
};

} // namespace

Array Quorvel::ground_tables(const PackedByteArray &noise) {
	ERR_FAIL_COND_V_MSG(noise.size() != kTile * kTile, Array(), "The noise tile must have 128 x 128 bytes.");
	std::vector<float> tile(kTile * kTile);
	for (int i = 0; i < kTile * kTile; i++)
		tile[i] = noise.ptr()[i] / 255.0f;
	const NoiseField patches(tile, 3), spots(tile, 9), grains(tile, 7);
	const NoiseField drifts(tile, 2, 3.0f / kTile, 17.0f / kTile); // shifted, so that it doesn't line up with the patches

	PackedByteArray low, fine;
	low.resize(kPicture * kPicture * 2);
	fine.resize(kPicture * kPicture);
	uint8_t *to_low = low.ptrw(), *to_fine = fine.ptrw();
	for (int row = 0; row < kPicture; row++)
		for (int column = 0; column < kPicture; column++) {
			const float patch = patches.at(row, column);
			*to_low++ = uint8_t((0.65f * patch + 0.35f * spots.at(row, column)) * 255);
			*to_low++ = uint8_t(drifts.at(row, column) * 255);
			*to_fine++ = uint8_t((0.6f * patch + 0.4f * grains.at(row, column)) * 255);
		}

	Array pictures;
	pictures.append(Image::create_from_data(kPicture, kPicture, false, Image::FORMAT_RG8, low));
	pictures.append(Image::create_from_data(kPicture, kPicture, false, Image::FORMAT_R8, fine));
	return pictures;
}

} // namespace godot
