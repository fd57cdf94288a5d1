#pragma once

// What the host, the tests and the benchmarks ask of the sound.

#include <godot_cpp/classes/audio_stream_wav.hpp>
#include <godot_cpp/variant/vector2.hpp>

#include <vector>

namespace godot {

void reset_sound(); // as in a new process: the master bus alone, no tape, no scripted microphone
void load_bus_layout(); // replaces all buses by the project's; without a layout only the master stays

// From now on the sound card sets the pace. Without one the frames still do, in silence.
bool open_sound_device();
void close_sound_device();
bool has_sound_device();
void sound_frame_done(double seconds); // call it after each frame

void record_mix(std::vector<Vector2> *tape); // each frame without a device adds its sound, unclipped; null ends that

// What microphones that start from now on will hear, then silence. Null: the real microphone.
void script_microphone(const Ref<AudioStream> &heard);
Ref<AudioStreamWAV> make_tone(double hz, double seconds, float level = 0.5f, int rate = 22050);

} // namespace godot
