#pragma once

// Pictures that many controls share, so that a whole screen needs few draw calls: letters, and icons of any texture that
// is small enough. Kept here as bytes and in a texture array on the GPU.

#include "gui/text_shaping.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

namespace godot {

class Texture2D;

// A texture array that follows pages in memory.
class PageTexture {
public:
	PageTexture(int page_size, bool colored) : page_size(page_size), colored(colored) {}

	struct Page {
		const uint8_t *pixels;
		uint32_t version;
	};
	void update(const std::vector<Page> &pages);
	uint32_t number() const { return texture; }

private:
	int page_size;
	bool colored; // four bytes per pixel, and smaller copies
	uint32_t texture = 0;
	std::vector<uint32_t> uploaded; // versions
};

class IconAtlas {
public:
	static constexpr int PAGE_SIZE = 1024;

	// Null for a texture that is too large or lives on the GPU only: it needs a draw call of its own.
	const AtlasPlace *place(const Texture2D &texture);
	std::vector<PageTexture::Page> pages() const;
	uint32_t generation() const { return emptied; } // grows when the atlas is emptied

private:
	struct Entry {
		AtlasPlace place;
		uint32_t version = 0;
		bool fits = false;
	};
	struct OnePage {
		std::vector<uint8_t> pixels;
		uint32_t version = 0;
	};
	static constexpr int kGutter = 8; // filled with the picture's edge, so that its smaller copies stay clean
	AtlasPacker packer{ PAGE_SIZE, kGutter };
	std::unordered_map<uint64_t, Entry> entries; // by instance id
	std::vector<OnePage> all;
	uint32_t changes = 0, emptied = 0;

	void copy(const Texture2D &texture, const AtlasPlace &place);
};

} // namespace godot
