#pragma once

// Looks of people in one line: look("skin=d9a07a style=cap cap=fafafa apron=f4f4f4 blood")

#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/variant.hpp>

namespace godot {

inline Dictionary look(const String &text) {
	Dictionary look;
	const PackedStringArray entries = text.split(" ", false);
	for (int64_t i = 0; i < entries.size(); i++) {
		const String key = entries[i].get_slice("=", 0), value = entries[i].get_slice("=", 1);
		if (!entries[i].contains("="))
			look[key] = true;
		else if (value.is_valid_html_color())
			look[key] = Color::html(value);
		else
			look[key] = value;
	}
	return look;
}

// People of the farm, who differ in everything that a look can set
constexpr const char *kPeople[] = {
	"skin=f1c27d shirt=ffd54f pants=2e7d32 overalls=43a047 hair=3e2723 style=long hat=e8c170 shoes=5d4037",
	"skin=f1c27d shirt=e53935 pants=1e88e5 hair=3e2723 style=cap cap=e53935 shoes=fafafa",
	"skin=f1c27d shirt=8d6e63 pants=37474f hair=4e342e style=short beard shoes=3e2723",
	"skin=f1c27d shirt=fafafa pants=424242 hair=3e2723 style=short acc=chef shoes=212121",
	"skin=f1c27d shirt=a1887f pants=1565c0 hair=5d4037 style=short acc=cowboy shoes=4e342e",
	"skin=f1c27d shirt=263238 pants=263238 hair=212121 style=short acc=tophat shoes=212121",
	"skin=f1c27d shirt=6a1b9a pants=4a148c hair=6d4c41 style=short beard acc=crown shoes=ffb300",
	"skin=f1c27d shirt=ffd54f pants=ffb300 overalls=ffca28 hair=3e2723 style=short acc=helmet shoes=ff8f00",
	"skin=f1c27d shirt=ec407a pants=3949ab hair=4e342e style=cap cap=f48fb1 shoes=fafafa",
	"skin=f1c27d shirt=1e88e5 pants=263238 overalls=1565c0 hair=3e2723 style=cap cap=ffb300 shoes=ffb300",
	"",
	"skin=8d5524 shirt=ffb74d pants=5d4037 hair=1b1b1b style=bun",
	"skin=ffdbac shirt=66bb6a pants=455a64 hair=e0a030 style=long shoes=8e2430",
	"skin=c68642 shirt=90caf9 pants=37474f style=bald beard hair=212121",
	"skin=e0ac69 shirt=ffffff pants=1565c0 overalls=1976d2 hair=4e342e style=cap cap=ff7043 beard",
	"skin=d9a07a shirt=eeeeee pants=37474f shoes=212121 hair=2b1d14 style=cap cap=fafafa beard apron=f4f4f4 blood",
	"skin=c68642 shirt=e3f2fd pants=455a64 shoes=eceff1 hair=1b1b1b style=cap cap=4fc3f7 apron=eef3f5 blood",
	"skin=e0ac69 shirt=fafafa pants=37474f shoes=212121 hair=2b1d14 style=short acc=chef beard apron=eef3f5",
	"skin=c68642 shirt=fafafa pants=212121 overalls=263238 hair=3e2723 style=short",
	"skin=d8a47f shirt=4fc3f7 pants=37474f overalls=0277bd hair=3e2723 style=cap cap=01579b",
	"skin=b67b52 shirt=e9dcc0 pants=6b5b45 hair=2b1d14 shoes=5d4037 style=short hat=e8c66e",
	"skin=e0ac69 shirt=6a1b9a pants=4e342e hair=5d4037 style=short",
	"skin=8d5524 shirt=fff176 pants=00695c hair=212121 style=bun apron=8d6e63",
	"skin=ffdbac shirt=cfd8dc pants=6d4c41 hair=9e9e9e style=bald hat=795548 beard",
};

} // namespace godot
