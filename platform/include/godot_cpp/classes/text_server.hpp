#pragma once

#include <godot_cpp/core/class_db.hpp>

namespace godot {

// Here only for its names; text is shaped by the controls and fonts themselves.
class TextServer : public Object {
	ENGINE_CLASS(TextServer, Object)

protected:
	static void _bind_methods() {}

public:
	enum Direction { DIRECTION_AUTO, DIRECTION_LTR, DIRECTION_RTL, DIRECTION_INHERITED };
	enum Orientation { ORIENTATION_HORIZONTAL, ORIENTATION_VERTICAL };
	enum AutowrapMode { AUTOWRAP_OFF, AUTOWRAP_ARBITRARY, AUTOWRAP_WORD, AUTOWRAP_WORD_SMART };
	enum OverrunBehavior {
		OVERRUN_NO_TRIMMING, OVERRUN_TRIM_CHAR, OVERRUN_TRIM_WORD, OVERRUN_TRIM_ELLIPSIS, OVERRUN_TRIM_WORD_ELLIPSIS,
	};
	enum JustificationFlag { JUSTIFICATION_NONE = 0, JUSTIFICATION_KASHIDA = 1, JUSTIFICATION_WORD_BOUND = 2 };
	enum LineBreakFlag { BREAK_NONE = 0, BREAK_MANDATORY = 1, BREAK_WORD_BOUND = 2, BREAK_GRAPHEME_BOUND = 4, BREAK_ADAPTIVE = 8 };
};

} // namespace godot
