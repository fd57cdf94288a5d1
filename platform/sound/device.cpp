// What asks the mixer for its blocks: the sound card, or the frames.

#include "core/log.h"
#include "sound/mixer.h"
#include "sound/sound.h"

#include <SDL2/SDL.h>
#include <dlfcn.h>

#include <algorithm>

namespace godot {

namespace {

SDL_AudioDeviceID device = 0;
std::vector<Vector2> *tape = nullptr;
double frames_owed = 0;

void fill(void *, Uint8 *bytes, int size) {
	Vector2 *frames = reinterpret_cast<Vector2 *>(bytes);
	const int count = size / int(sizeof(Vector2));
	for (int at = 0; at + kBlock <= count; at += kBlock)
		mixer().mix_block(frames + at);
	for (int i = 0; i < count; i++)
		frames[i] = Vector2(std::clamp(frames[i].x, -1.0f, 1.0f), std::clamp(frames[i].y, -1.0f, 1.0f));
}

void say_nothing(const char *, int, const char *, int, const char *, ...) {}

// ALSA, where SDL uses it, prints eight lines about a missing card. Ours is enough.
void hush_alsa() {
	if (const auto set_handler = reinterpret_cast<int (*)(decltype(&say_nothing))>(dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler")))
		set_handler(say_nothing);
}

SDL_AudioDeviceID open_card() {
	if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
		return 0;
	SDL_AudioSpec wanted = {};
	wanted.freq = kMixRate;
	wanted.format = AUDIO_F32SYS;
	wanted.channels = 2;
	wanted.samples = 4 * kBlock;
	wanted.callback = fill;
	mixer(); // creates it on this thread
	return SDL_OpenAudioDevice(nullptr, false, &wanted, nullptr, 0); // SDL converts whatever the card wants otherwise
}

} // namespace

bool open_sound_device() {
	hush_alsa();
	device = open_card();
	if (device)
		SDL_PauseAudioDevice(device, false);
	else
		log_print_error("There is no sound card that the game could use: it runs without sound.");
	return device;
}

void close_sound_device() {
	if (device)
		SDL_CloseAudioDevice(device);
	device = 0;
}

bool has_sound_device() {
	return device;
}

void sound_frame_done(double seconds) {
	mixer().direct_voices();
	if (device)
		return;
	for (frames_owed += seconds * kMixRate; frames_owed >= kBlock; frames_owed -= kBlock) {
		if (tape)
			tape->resize(tape->size() + kBlock);
		mixer().mix_block(tape ? &tape->back() + 1 - kBlock : nullptr);
	}
}

void record_mix(std::vector<Vector2> *onto) {
	tape = onto;
}

void reset_sound() {
	Mixer &mix = mixer();
	record_mix(nullptr);
	script_microphone({});
	frames_owed = 0;
	const std::lock_guard held(mix.lock);
	std::erase_if(mix.voices, [](const std::unique_ptr<Voice> &voice) { return !voice->player; });
	mix.forget_buses();
}

} // namespace godot
