// For the renderer's own files: numbered things on the GPU.
#pragma once

#include "render/gl.h"

#include <cstdint>
#include <vector>

namespace godot::gl {

constexpr int kScratchUnit = 15; // the texture unit for uploads: nothing drawn reads it
constexpr int kShadowUnit = 14;

// Numbers start at 1 and are reused once their item is gone.
template <class T>
class NumberTable {
	std::vector<T> items;
	std::vector<uint32_t> free;

public:
	uint32_t add(T item) {
		if (free.empty()) {
			items.push_back(std::move(item));
			return uint32_t(items.size());
		}
		const uint32_t number = free.back();
		free.pop_back();
		items[number - 1] = std::move(item);
		return number;
	}
	void remove(uint32_t number) {
		items[number - 1] = T();
		free.push_back(number);
	}
	T &operator[](uint32_t number) { return items[number - 1]; }
};

bool is_open(); // without opening it
bool is_forbidden(); // nothing is ever drawn
bool is_shown(); // in a window: every frame is drawn
bool is_minimized(); // then no frame is drawn
extern bool in_software; // there is no graphics card: pictures are drawn so that they cost the processor less
GLuint plain_texture(uint32_t abgr); // one pixel
void drop_texture(uint32_t number);

} // namespace godot::gl
