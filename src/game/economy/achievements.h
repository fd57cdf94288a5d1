#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class World;

// Lifetime achievements of a farm, counted on tracks of three stars each. Stars pay, and unlock outfits.
class Achievements : public RefCounted {
	GDCLASS(Achievements, RefCounted)

public:
	static constexpr int kStarsATrack = 3;
	struct Track {
		String id; // also of the mission event that it counts, if there is one
		const char *label;
		int thresholds[kStarsATrack];

		int goal(int t) const { return thresholds[MIN(t, kStarsATrack - 1)]; } // with `t` stars reached
	};
	static const std::vector<Track> &tracks();
	static const Track *find_track(const String &id); // null when there is none
	static String track_label(const Track &track, int t);
	static int max_stars() { return int(tracks().size()) * kStarsATrack; } // without the banked ones

	void bump(const String &id, int64_t n);
	void raise_to(const String &id, int64_t v);
	void add_banked(int n);

	int total_stars() const;
	int tier_of(const String &id) const { return tiers.get(id, 0); }
	int count_of(const String &id) const;

	void from_dict(const Dictionary &d);
	Dictionary to_dict() const;

	World *world = nullptr;
	int banked = 0; // stars from the album, the daily ladder and the checklists

protected:
	static void _bind_methods() {}

private:
	void check(const Track &track);
	void award(const Track &track, int t);

	Dictionary counts, tiers; // by track id
};

} // namespace godot
