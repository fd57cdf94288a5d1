#pragma once

#include "cores/farm_fields.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

// A field as it is seen: its plants, and a ploughed bed under grain and sunflowers. It stands at the farm's origin.
class CropField : public FieldCore {
	GDCLASS(CropField, FieldCore)

public:
	void setup(const String &k, const Rect2 &r); // once, in the tree

	String kind = "egg"; // the crop
	static constexpr int kPlantsAGood = 3; // for the farmer, workers and tractors alike

protected:
	static void _bind_methods();

private:
	void _add_bed();
};

} // namespace godot
