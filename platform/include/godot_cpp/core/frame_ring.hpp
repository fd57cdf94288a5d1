#pragma once

// The runtime's own: stereo frames that wait between the game and the mixer, first in, first out.

#include <godot_cpp/variant/vector2.hpp>

#include <vector>

namespace godot {

class FrameRing {
public:
	void make_room(int frames) {
		places.assign(size_t(frames), Vector2());
		first = filled = 0;
	}
	int count() const { return filled; }
	int room() const { return int(places.size()) - filled; }

	// The callers look at room() and count() first.
	void push(const Vector2 &frame) { places[size_t(first + filled++) % places.size()] = frame; }
	Vector2 pop() {
		const Vector2 frame = places[size_t(first)];
		drop(1);
		return frame;
	}
	void drop(int frames) {
		first = frames > 0 ? (first + frames) % int(places.size()) : first;
		filled -= frames;
	}

private:
	std::vector<Vector2> places;
	int first = 0, filled = 0;
};

} // namespace godot
