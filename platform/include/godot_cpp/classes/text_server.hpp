#pragma once

#include <godot_cpp/core/class_db.hpp>

namespace godot {

// Here only for its names; text is shaped by the controls and fonts themselves.
class TextServer : public Object {
	ENGINE_CLASS(TextServer, Object)

protected:
	static void _bind_methods() {}

public:
	enum AutowrapMode { AUTOWRAP_OFF, AUTOWRAP_ARBITRARY, AUTOWRAP_WORD, AUTOWRAP_WORD_SMART };
	enum OverrunBehavior {
		OVERRUN_NO_TRIMMING, OVERRUN_TRIM_CHAR, OVERRUN_TRIM_WORD, OVERRUN_TRIM_ELLIPSIS,
	};
};

} // namespace godot
