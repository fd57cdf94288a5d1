#include "gui/canvas_atlas.h"

#include "render/gl.h"

#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/texture2d.hpp>

#include <algorithm>

namespace godot {

// On the GPU

void PageTexture::update(const std::vector<Page> &pages) {
	if (!texture)
		glGenTextures(1, &texture);
	GLenum format = colored ? GL_RGBA : GL_RED;
	glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
	glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
	if (uploaded.size() != std::max<size_t>(pages.size(), 1)) {
		uploaded.assign(std::max<size_t>(pages.size(), 1), ~0u);
		glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, colored ? GL_RGBA8 : GL_R8, page_size, page_size, GLsizei(uploaded.size()), 0, format, GL_UNSIGNED_BYTE, nullptr);
		glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
		glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
		glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
		glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, colored ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
		glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAX_LEVEL, colored ? 3 : 0);
	}
	bool changed = false;
	for (size_t i = 0; i < pages.size(); i++) {
		if (uploaded[i] == pages[i].version)
			continue;
		uploaded[i] = pages[i].version;
		changed = true;
		glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, 0, GLint(i), page_size, page_size, 1, format, GL_UNSIGNED_BYTE, pages[i].pixels);
	}
	if (changed && colored)
		glGenerateMipmap(GL_TEXTURE_2D_ARRAY);
}

// Icons

const AtlasPlace *IconAtlas::place(const Texture2D &texture) {
	constexpr int kLargest = 256;
	constexpr size_t kMostPages = 12;
	if (texture._live_gl_texture())
		return nullptr;
	Entry &entry = entries[texture.get_instance_id()];
	if (entry.version == texture._get_version())
		return entry.fits ? &entry.place : nullptr;
	int width = texture.get_width(), height = texture.get_height();
	bool same_size = entry.fits && entry.place.width == width && entry.place.height == height;
	entry.version = texture._get_version();
	if (!same_size)
		entry.fits = width > 0 && height > 0 && width <= kLargest && height <= kLargest && texture._pixels() && packer.place(width, height, entry.place);
	if (!entry.fits)
		return nullptr;
	if (size_t(packer.page_count()) > kMostPages) { // full of pictures that nobody shows any more
		packer.clear();
		entries.clear();
		all.clear();
		emptied++;
		return place(texture);
	}
	copy(texture, entry.place);
	return &entry.place;
}

void IconAtlas::copy(const Texture2D &texture, const AtlasPlace &place) {
	while (all.size() <= place.page)
		all.push_back({ std::vector<uint8_t>(size_t(PAGE_SIZE) * PAGE_SIZE * 4), 0 });
	Ref<Image> image = texture.get_image();
	image->convert(Image::FORMAT_RGBA8);
	const uint8_t *from = image->_get_bytes().data();
	constexpr int kEdge = kGutter / 2;
	for (int y = -kEdge; y < place.height + kEdge; y++) {
		for (int x = -kEdge; x < place.width + kEdge; x++) {
			const uint8_t *pixel = from + (size_t(std::clamp(y, 0, place.height - 1)) * place.width + std::clamp(x, 0, place.width - 1)) * 4;
			uint8_t *to = &all[place.page].pixels[(size_t(place.y + y) * PAGE_SIZE + size_t(place.x + x)) * 4];
			std::copy_n(pixel, 4, to);
		}
	}
	all[place.page].version = ++changes; // never a version that a page had before the atlas was emptied
}

std::vector<PageTexture::Page> IconAtlas::pages() const {
	std::vector<PageTexture::Page> list;
	for (const OnePage &page : all)
		list.push_back({ page.pixels.data(), page.version });
	return list;
}

} // namespace godot
