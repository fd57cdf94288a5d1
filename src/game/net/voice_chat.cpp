#include "game/net/voice_chat.h"

#include "game/net/net.h"
#include "game/profile/save.h"

#include <godot_cpp/classes/audio_effect_low_pass_filter.hpp>
#include <godot_cpp/classes/audio_server.hpp>
#include <godot_cpp/classes/audio_stream_microphone.hpp>
#include <godot_cpp/classes/audio_stream_player.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

#include <utility>

namespace godot {

namespace {

constexpr const char *kMicBus = "Mic", *kPermission = "RECORD_AUDIO";
constexpr const char *kMutedText = "THE HOST MUTED YOU", *kNotAllowedText = "THE MICROPHONE IS NOT ALLOWED";
constexpr float kCutoff_hz = 7000; // the encoder drops samples without filtering
constexpr float kCaptureHolds_s = 0.5f;

bool host_muted_me() {
	return Net::instance->is_muted(Net::instance->my_id());
}

void note(const String &text) {
	Net::instance->emit_signal("note", text);
}

bool needs_permission() {
	const OS *os = OS::get_singleton();
	return os->get_name() == "Android" && !os->get_granted_permissions().has(String("android.permission.") + kPermission);
}

} // namespace

// --- The node

void VoiceChat::_bind_methods() {
	ADD_SIGNAL(MethodInfo("mic_changed"));
}

void VoiceChat::_ready() {
	enabled = Save::instance && Save::instance->voice_open;
	_build_tables();
}

void VoiceChat::_process(double delta) {
	if (mic_on()) {
		if (Net::instance->online() && (ptt || live))
			_capture();
		else
			_stop_mic();
	} else if (live) {
		_use_mic(Use::OPEN_MIC); // it paused during a reconnect, and its button still says that it is on
	}
	if (!peers.empty())
		_pump();
}

void VoiceChat::_notification(int what) {
	const bool put_away = what == NOTIFICATION_APPLICATION_PAUSED || (what == NOTIFICATION_APPLICATION_FOCUS_OUT && OS::get_singleton()->has_feature("mobile"));
	if (put_away && (mic_on() || ptt || live))
		_fall_silent(); // `pending` stays: the phone's own question takes the focus too
}

void VoiceChat::reset() {
	for (const auto &[id, peer] : peers)
		peer.player->queue_free();
	peers.clear();
	pending = Use::NONE;
	_fall_silent();
}

// --- The switches

void VoiceChat::talk(bool on) {
	if (on && host_muted_me()) {
		note(kMutedText);
		on = false;
	}
	if (ptt == on)
		return;
	ptt = on;
	if (on)
		_ask_mic(Use::PUSH_TO_TALK);
	else if (!live)
		_stop_mic();
	emit_signal("mic_changed");
}

void VoiceChat::set_live(bool on) {
	if (on && host_muted_me()) {
		note(kMutedText);
	} else if (on && Net::instance->online()) {
		_ask_mic(Use::OPEN_MIC);
		return;
	}
	live = false;
	if (pending == Use::OPEN_MIC)
		pending = Use::NONE;
	if (!ptt)
		_stop_mic();
	emit_signal("mic_changed");
}

void VoiceChat::set_enabled(bool on) {
	enabled = Save::instance->voice_open = on;
	Save::instance->write_file();
	if (!on)
		set_live(false);
	emit_signal("mic_changed");
}

void VoiceChat::_fall_silent() {
	live = ptt = false;
	_stop_mic();
	emit_signal("mic_changed");
}

bool VoiceChat::mic_on() const {
	return mic && mic->is_playing();
}

bool VoiceChat::is_sending() const {
	return mic_on() && (ptt || Net::now_s() < gate_until);
}

// --- The phone's permission

void VoiceChat::_ask_mic(Use use) {
	if (!needs_permission()) {
		_use_mic(use);
		return;
	}
	pending = use;
	const Callable answered = callable_mp(this, &VoiceChat::_on_permission);
	if (!get_tree()->is_connected("on_request_permissions_result", answered))
		get_tree()->connect("on_request_permissions_result", answered);
	if (OS::get_singleton()->request_permission(kPermission))
		_use_mic(std::exchange(pending, Use::NONE));
}

void VoiceChat::_on_permission(const String &permission, bool granted) {
	if (!permission.ends_with(kPermission))
		return;
	const Use use = std::exchange(pending, Use::NONE);
	if (granted) {
		_use_mic(use);
	} else {
		note(kNotAllowedText);
		live = false;
	}
	emit_signal("mic_changed");
}

// While the phone was asking, the game may have ended or the host may have muted this player.
void VoiceChat::_use_mic(Use use) {
	if (!Net::instance->online() || host_muted_me())
		return;
	if (use == Use::PUSH_TO_TALK && ptt) {
		_start_mic();
	} else if (use == Use::OPEN_MIC) {
		_start_mic();
		live = mic_on();
		emit_signal("mic_changed");
	}
}

// --- The microphone

void VoiceChat::_mic_bus() {
	AudioServer *server = AudioServer::get_singleton();
	int bus = server->get_bus_index(kMicBus);
	if (bus < 0) {
		bus = server->get_bus_count(); // at the end: Sfx keeps the numbers of the others
		server->add_bus();
		server->set_bus_name(bus, kMicBus);
		server->set_bus_send(bus, "Master");
	}
	server->set_bus_mute(bus, true); // nobody wants to hear himself
	capture.unref();
	for (int i = 0; i < server->get_bus_effect_count(bus) && capture.is_null(); i++)
		capture = server->get_bus_effect(bus, i);
	if (capture.is_valid()) {
		capture->set_buffer_length(kCaptureHolds_s);
		return;
	}
	const Ref<AudioEffectLowPassFilter> filter = memnew(AudioEffectLowPassFilter);
	filter->set_cutoff(kCutoff_hz);
	filter->set_db(AudioEffectFilter::FILTER_24DB);
	server->add_bus_effect(bus, filter);
	capture.instantiate();
	capture->set_buffer_length(kCaptureHolds_s); // first: its buffer is made when it joins the bus
	server->add_bus_effect(bus, capture);
}

void VoiceChat::_start_mic() {
	if (mic_on())
		return;
	if (!bool(ProjectSettings::get_singleton()->get_setting("audio/driver/enable_input", false))) {
		note(kNotAllowedText);
		return;
	}
	_mic_bus();
	if (!mic) {
		mic = memnew(AudioStreamPlayer);
		mic->set_stream(Ref<AudioStreamMicrophone>(memnew(AudioStreamMicrophone)));
		mic->set_bus(kMicBus);
		add_child(mic);
	}
	capture->clear_buffer();
	_start_encoder(AudioServer::get_singleton()->get_mix_rate());
	mic->play(0);
	emit_signal("mic_changed");
}

void VoiceChat::_stop_mic() {
	if (!mic_on())
		return;
	mic->stop();
	capture->clear_buffer();
	gate_until = 0;
	emit_signal("mic_changed");
}

void VoiceChat::_capture() {
	const int frames = capture->get_frames_available();
	if (frames <= 0)
		return;
	const uint64_t began_us = Time::get_singleton()->get_ticks_usec();
	_encode(capture->get_buffer(frames), true);
	stats.enc_us += int64_t(Time::get_singleton()->get_ticks_usec() - began_us);
}

} // namespace godot
