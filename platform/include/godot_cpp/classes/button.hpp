#pragma once

#include <godot_cpp/classes/base_button.hpp>

namespace godot {

struct ShapedLine;

class Button : public BaseButton {
	ENGINE_CLASS(Button, BaseButton)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	Button();
	RUNTIME_ONLY explicit Button(const String &text);
	~Button();

	void set_text(const String &text);
	String get_text() const { return text; } // as it was set, never the translation
	void set_button_icon(const Ref<Texture2D> &texture);
	Ref<Texture2D> get_button_icon() const;
	void set_expand_icon(bool enabled);
	bool is_expand_icon() const { return expand_icon; }
	void set_icon_alignment(HorizontalAlignment alignment);
	HorizontalAlignment get_icon_alignment() const { return icon_alignment; }
	void set_vertical_icon_alignment(VerticalAlignment alignment);
	VerticalAlignment get_vertical_icon_alignment() const { return vertical_icon_alignment; }
	void set_text_alignment(HorizontalAlignment alignment);
	HorizontalAlignment get_text_alignment() const { return text_alignment; }
	void set_text_overrun_behavior(TextServer::OverrunBehavior behavior);
	TextServer::OverrunBehavior get_text_overrun_behavior() const { return overrun_behavior; }
	void set_text_direction(TextDirection direction);
	TextDirection get_text_direction() const { return text_direction; }
	void set_clip_text(bool enabled);
	bool get_clip_text() const { return clip_text; }
	void set_flat(bool enabled);
	bool is_flat() const { return flat; }

	Vector2 _get_minimum_size() const override;
	void _resource_changed(const Resource *resource) override;

protected:
	void _theme_changed() override { lines.clear(); }

private:
	String text;
	Ref<Texture2D> icon;
	bool expand_icon = false, clip_text = false, flat = false;
	HorizontalAlignment icon_alignment = HORIZONTAL_ALIGNMENT_LEFT, text_alignment = HORIZONTAL_ALIGNMENT_CENTER;
	VerticalAlignment vertical_icon_alignment = VERTICAL_ALIGNMENT_CENTER;
	TextServer::OverrunBehavior overrun_behavior = TextServer::OVERRUN_NO_TRIMMING;
	TextDirection text_direction = TEXT_DIRECTION_AUTO;
	mutable std::vector<std::shared_ptr<const ShapedLine>> lines; // empty: to be shaped

	const std::vector<std::shared_ptr<const ShapedLine>> &_lines() const;
	Vector2 _text_size() const;
	Vector2 _icon_size(const Vector2 &natural, const Vector2 &room) const;
	void _draw_button();
	void _changed();
};

} // namespace godot
