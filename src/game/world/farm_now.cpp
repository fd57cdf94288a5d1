#include "game/world/farm_now.h"

#include "support/lasting.h"
#include "support/records.h"

namespace godot {

Dictionary &FarmNow::staff_jobs() {
	static Dictionary &jobs = lasting<Dictionary>();
	return jobs;
}

Dictionary &FarmNow::flow() {
	static Dictionary &counts = lasting<Dictionary>();
	return counts;
}

void FarmNow::count_flow(const String &key, int n) {
	Variant &count = flow()[key];
	count = as_int64(count) + n;
}

Vector3 FarmNow::camera_offset() {
	return Vector3(0, 11.5f, 9.6f);
}

} // namespace godot
