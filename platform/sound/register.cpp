#include "core/runtime.h"
#include "scene/frame.h"
#include "sound/recording.h"
#include "sound/sound.h"
#include "system/loaders.h"

#include <godot_cpp/classes/audio_effect_capture.hpp>
#include <godot_cpp/classes/audio_effect_low_pass_filter.hpp>
#include <godot_cpp/classes/audio_listener3d.hpp>
#include <godot_cpp/classes/audio_server.hpp>
#include <godot_cpp/classes/audio_stream_generator.hpp>
#include <godot_cpp/classes/audio_stream_generator_playback.hpp>
#include <godot_cpp/classes/audio_stream_microphone.hpp>
#include <godot_cpp/classes/audio_stream_ogg_vorbis.hpp>
#include <godot_cpp/classes/audio_stream_player.hpp>
#include <godot_cpp/classes/audio_stream_player3d.hpp>

namespace godot {

void register_sound_classes() {
	GDREGISTER_CLASS(AudioServer)
	GDREGISTER_CLASS(AudioEffect)
	GDREGISTER_CLASS(AudioEffectFilter)
	GDREGISTER_CLASS(AudioEffectLowPassFilter)
	GDREGISTER_CLASS(AudioEffectCapture)
	GDREGISTER_CLASS(AudioStream)
	GDREGISTER_CLASS(AudioStreamWAV)
	GDREGISTER_CLASS(AudioStreamOggVorbis)
	GDREGISTER_CLASS(AudioStreamGenerator)
	GDREGISTER_CLASS(AudioStreamMicrophone)
	GDREGISTER_CLASS(AudioStreamPlayback)
	GDREGISTER_CLASS(AudioStreamGeneratorPlayback)
	GDREGISTER_CLASS(AudioStreamPlayer)
	GDREGISTER_CLASS(AudioStreamPlayer3D)
	GDREGISTER_CLASS(AudioListener3D)
	add_resource_loader("wav", load_wav);
	add_resource_loader("ogg", load_ogg);
	frame_hooks().sound.push_back([](SceneTree *, double seconds) { sound_frame_done(seconds); });
}

} // namespace godot
