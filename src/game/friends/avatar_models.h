#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <optional>
#include <span>

namespace godot {

class Node3D;

// How one of the ready-made busts looks
struct AvatarPreset {
	enum Style { SHORT, CAP, CURLY, SPIKY, BUZZ, SIDE, LONG, HIJAB, PIGTAILS, BUN, PUFFS, PONYTAIL };
	struct Extras {
		std::optional<Color> cap{}, hat{}, scarf{}, flower{};
		const char *acc = nullptr; // a hat of the model kit
		bool glasses = false, freckles = false;
	};

	String key() const { return String("p:") + id; }

	const char *id;
	bool girl;
	int skin; // 0, the lightest, to 5
	Color hair;
	Style style;
	Color shirt;
	Color bg; // of the disc behind it
	Extras with{};
};

// The sixteen busts from which a player chooses a face. The head's middle is the origin, and it looks along -z.
class AvatarModels : public RefCounted {
	GDCLASS(AvatarModels, RefCounted)

public:
	inline static const Vector2i icon_size = Vector2i(192, 192);
	inline static const Vector3 icon_view = Vector3(-0.2f, 0.08f, -1);

	static std::span<const AvatarPreset> presets(); // every copy picks stand-ins by index: keep the order
	static const AvatarPreset *preset(const String &id); // null when there is none
	static Node3D *bust(const AvatarPreset &preset);

protected:
	static void _bind_methods() {}
};

} // namespace godot
