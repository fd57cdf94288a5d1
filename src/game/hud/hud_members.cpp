// How a member of the session is shown, the same on every screen.

#include "game/hud/hud.h"

#include "game/friends/avatar_view.h"
#include "game/net/net.h"

#include <cstdlib>

namespace godot {

Color Hud::player_color(int id) {
	const NetMember *member = Net::instance->members.find(id);
	return player_palette[std::abs(int64_t(member ? member->color : id)) % std::ssize(player_palette)];
}

int Hud::ping_band(int id) {
	const int ms = Net::instance->ping_ms(id);
	return ms < 0 ? 3 : (ms >= 60) + (ms >= 150);
}

String Hud::ping_text(int id) {
	const Net *net = Net::instance;
	if (net->is_away(id))
		return "RECONNECTING...";
	const int ms = net->ping_ms(id);
	return ms < 0 || !net->is_ready(id) ? String("CONNECTING") : vformat("PING %d MS", ms);
}

AvatarView *Hud::member_avatar(int id, float size) {
	AvatarView *view = memnew(AvatarView);
	view->set_custom_minimum_size(Vector2(size, size));
	return view->setup(Net::instance->avatar_of(id), Net::instance->token_of(id), player_color(id), id);
}

} // namespace godot
