#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/classes/translation_server.hpp>

namespace godot {

void Node::set_auto_translate_mode(AutoTranslateMode mode) {
	if (auto_translate_mode == mode)
		return;
	auto_translate_mode = mode;
	propagate_notification(NOTIFICATION_TRANSLATION_CHANGED);
}

bool Node::can_auto_translate() const {
	for (const Node *node = this; node; node = node->parent) {
		if (node->auto_translate_mode != AUTO_TRANSLATE_MODE_INHERIT)
			return node->auto_translate_mode == AUTO_TRANSLATE_MODE_ALWAYS;
	}
	return true;
}

String Node::atr(const String &message, const StringName &context) const {
	const TranslationServer *server = TranslationServer::get_singleton();
	if (message.is_empty() || !server || !server->_has_translations() || !can_auto_translate())
		return message;
	return String(server->translate(message, context));
}

} // namespace godot
