#pragma once

#include <godot_cpp/core/stream_player.hpp>

namespace godot {

// Plays one stream at a time, the same on both sides.
class AudioStreamPlayer : public Node, public StreamPlayer {
	ENGINE_CLASS(AudioStreamPlayer, Node)

protected:
	static void _bind_methods();

public:
	AudioStreamPlayer() : StreamPlayer(this) {}
	void stop() { _let_go(); }

	void _detach() override;

private:
	void _set_gains(Voice &of) const override;
};

} // namespace godot
