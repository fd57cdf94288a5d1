#pragma once

#include <godot_cpp/classes/control.hpp>

namespace godot {

struct ShapedLine;

class Label : public Control {
	ENGINE_CLASS(Label, Control)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	Label();
	RUNTIME_ONLY explicit Label(const String &text);
	~Label();

	void set_text(const String &text);
	String get_text() const { return text; } // as it was set, never the translation
	void set_horizontal_alignment(HorizontalAlignment alignment);
	HorizontalAlignment get_horizontal_alignment() const { return horizontal_alignment; }
	void set_vertical_alignment(VerticalAlignment alignment);
	VerticalAlignment get_vertical_alignment() const { return vertical_alignment; }
	void set_autowrap_mode(TextServer::AutowrapMode mode);
	TextServer::AutowrapMode get_autowrap_mode() const { return autowrap_mode; }
	void set_text_overrun_behavior(TextServer::OverrunBehavior behavior);
	TextServer::OverrunBehavior get_text_overrun_behavior() const { return overrun_behavior; }
	void set_text_direction(TextDirection direction);
	TextDirection get_text_direction() const { return text_direction; }
	void set_clip_text(bool enable);
	bool is_clipping_text() const { return clip_text; }
	void set_uppercase(bool enable);
	bool is_uppercase() const { return uppercase; }
	void set_max_lines_visible(int32_t lines);
	int32_t get_max_lines_visible() const { return max_lines; }
	int32_t get_line_count() const;
	int32_t get_line_height(int32_t line = -1) const;
	int32_t get_visible_line_count() const;

	Vector2 _get_minimum_size() const override;

protected:
	void _theme_changed() override { _reshape(); }

private:
	String text;
	HorizontalAlignment horizontal_alignment = HORIZONTAL_ALIGNMENT_LEFT;
	VerticalAlignment vertical_alignment = VERTICAL_ALIGNMENT_TOP;
	TextServer::AutowrapMode autowrap_mode = TextServer::AUTOWRAP_OFF;
	TextServer::OverrunBehavior overrun_behavior = TextServer::OVERRUN_NO_TRIMMING;
	TextDirection text_direction = TEXT_DIRECTION_AUTO;
	bool clip_text = false;
	bool uppercase = false;
	int32_t max_lines = -1;

	mutable std::vector<std::shared_ptr<const ShapedLine>> lines; // wrapped at `lines_width`; empty: to be shaped
	mutable float lines_width = -1;

	float _wrap_width() const;
	const std::vector<std::shared_ptr<const ShapedLine>> &_lines() const;
	void _reshape();
	void _draw_text();
};

} // namespace godot
