// The project's buses, from lines like these:
//
//   bus/1/name = &"Music"
//   bus/1/effect/0/effect = SubResource("muffle")

#include "sound/mixer.h"
#include "sound/sound.h"
#include "system/files.h"
#include "system/text_format.h"

#include <godot_cpp/classes/audio_server.hpp>
#include <godot_cpp/core/error_macros.hpp>

namespace godot {

namespace {

constexpr const char *kLayout = "res://default_bus_layout.tres";

Ref<AudioEffect> make_effect(const TextSection &section) {
	const String type = section.attributes.get("type", "");
	const ClassInfo *info = ClassDB::_find(type);
	ERR_FAIL_COND_V_MSG(!info || !info->inherits(ClassDB::_find("AudioEffect")), {}, vformat("%s: there is no effect '%s'.", kLayout, type));
	Ref<AudioEffect> effect(Object::cast_to<AudioEffect>(ClassDB::_instantiate(type)));
	for (const DictionaryEntry *entry = section.values._data()->first; entry; entry = entry->next)
		effect->set(StringName(String(entry->key)), entry->value);
	return effect;
}

void add_buses(const Dictionary &lines) {
	AudioServer *server = AudioServer::get_singleton();
	for (int bus = 0; bus == 0 || lines.has(vformat("bus/%d/name", bus)); bus++) {
		const auto line = [&](const String &key, const Variant &usual) { return lines.get(vformat("bus/%d/%s", bus, key), usual); };
		if (bus > 0) {
			server->add_bus();
			server->set_bus_name(bus, line("name", ""));
			server->set_bus_send(bus, line("send", "Master"));
		}
		server->set_bus_volume_db(bus, line("volume_db", 0.0));
		server->set_bus_mute(bus, line("mute", false));
		for (int i = 0;; i++) {
			const Ref<AudioEffect> effect = line(vformat("effect/%d/effect", i), Variant());
			if (effect.is_null())
				break;
			server->add_bus_effect(bus, effect);
			server->set_bus_effect_enabled(bus, i, line(vformat("effect/%d/enabled", i), true));
		}
	}
}

} // namespace

void load_bus_layout() {
	{
		const std::lock_guard held(mixer().lock);
		mixer().forget_buses();
	}
	std::string text;
	if (!files::read_all(files::real_path(kLayout), text))
		return;
	Dictionary effects;
	TextReader reader(text);
	reader.find_resource = [&](const std::string &, const String &id) { return effects.get(id, Variant()); };
	for (TextSection section; reader.next(section);) {
		if (section.name == "sub_resource")
			effects[String(section.attributes.get("id", ""))] = make_effect(section);
		else if (section.name == "resource")
			add_buses(section.values);
	}
	ERR_FAIL_COND_MSG(!reader.error.empty(), vformat("%s, line %d: %s.", kLayout, reader.line, from_std(reader.error)));
}

} // namespace godot
