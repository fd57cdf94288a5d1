#include "game/models/signs.h"

#include "cores/quorvel.h"
#include "support/lasting.h"
#include "support/weak_node.h"

#include <unordered_map>

namespace godot {

namespace {

std::unordered_map<uint64_t, String, IdHash> &noted() { // by the sign's id
	static auto &texts = lasting<std::unordered_map<uint64_t, String, IdHash>>();
	return texts;
}

bool can_be_read(const Label3D *sign) {
	constexpr float kRunUp = 4; // metres
	return !sign->is_inside_tree() || Quorvel::in_view(sign->get_global_position(), kRunUp);
}

} // namespace

void write_sign(Label3D *sign, const String &text) {
	if (!can_be_read(sign)) {
		noted()[sign->get_instance_id()] = text;
		return;
	}
	noted().erase(sign->get_instance_id());
	sign->set_text(text);
}

void write_signs_in_view() {
	std::erase_if(noted(), [](const auto &entry) {
		Label3D *sign = live<Label3D>(entry.first);
		if (sign && !can_be_read(sign))
			return false;
		if (sign)
			sign->set_text(entry.second);
		return true;
	});
}

} // namespace godot
