#pragma once

#include <godot_cpp/classes/control.hpp>

namespace godot {

struct ShapedLine;

// One line of text to be typed.
class LineEdit : public Control {
	ENGINE_CLASS(LineEdit, Control)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	enum VirtualKeyboardType {
		KEYBOARD_TYPE_DEFAULT, KEYBOARD_TYPE_MULTILINE, KEYBOARD_TYPE_NUMBER, KEYBOARD_TYPE_NUMBER_DECIMAL, KEYBOARD_TYPE_PHONE,
		KEYBOARD_TYPE_EMAIL_ADDRESS, KEYBOARD_TYPE_PASSWORD, KEYBOARD_TYPE_URL,
	};

	LineEdit();
	~LineEdit();

	void set_text(const String &text); // no signal
	String get_text() const { return text; }
	void clear() { set_text(String()); }
	void set_placeholder(const String &text);
	String get_placeholder() const { return placeholder; }
	void set_max_length(int32_t chars); // 0: no limit
	int32_t get_max_length() const { return max_length; }
	void set_horizontal_alignment(HorizontalAlignment alignment);
	HorizontalAlignment get_horizontal_alignment() const { return alignment; }
	void set_text_direction(TextDirection direction);
	TextDirection get_text_direction() const { return text_direction; }
	void set_virtual_keyboard_type(VirtualKeyboardType type) { keyboard_type = type; }
	VirtualKeyboardType get_virtual_keyboard_type() const { return keyboard_type; }
	void set_editable(bool enabled);
	bool is_editable() const { return editable; }
	void set_secret(bool enabled);
	bool is_secret() const { return secret; }
	void edit(); // takes the focus, too; only then typing reaches the text
	void unedit(); // keeps the focus
	bool is_editing() const { return editing; }
	void set_context_menu_enabled(bool enabled) {} // there is none here
	void set_caret_column(int32_t position);
	void insert_text_at_caret(const String &text);
	void delete_char_at_caret();
	void select(int32_t from = 0, int32_t to = -1);
	void select_all() { select(); }
	void deselect();
	bool has_selection() const { return selection_from < selection_to; }
	String get_selected_text();

	Vector2 _get_minimum_size() const override;
	void _handle_input(const Ref<InputEvent> &event) override;
	void _show_composition(const String &text); // what an input method has not yet confirmed

protected:
	void _theme_changed() override { _reshape(); }

private:
	String text, placeholder, composition;
	int32_t max_length = 0;
	HorizontalAlignment alignment = HORIZONTAL_ALIGNMENT_LEFT;
	TextDirection text_direction = TEXT_DIRECTION_AUTO;
	VirtualKeyboardType keyboard_type = KEYBOARD_TYPE_DEFAULT;
	bool editable = true, secret = false, editing = false;
	bool tells_change = false; // later in this frame
	int32_t caret = 0, selection_from = 0, selection_to = 0, selection_anchor = -1;
	float scrolled = 0; // the text's left part that is out of view
	mutable std::shared_ptr<const ShapedLine> line; // null: to be shaped

	const ShapedLine &_line() const;
	float _text_left() const;
	void _reshape();
	void _type(const String &typed);
	bool _key(const Ref<InputEvent> &event);
	void _move_caret(int32_t to, bool selecting);
	bool _delete_selection();
	void _edited();
	void _tell_change();
	void _switch_editing(bool on);
	void _draw_field();
};

} // namespace godot
