#pragma once

#include <godot_cpp/classes/control.hpp>

namespace godot {

// A value between two ends, in steps.
class Range : public Control {
	ENGINE_CLASS(Range, Control)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	void set_value(double value);
	double get_value() const { return value; }
	void set_min(double minimum);
	double get_min() const { return minimum; }
	void set_max(double maximum);
	double get_max() const { return maximum; }
	void set_step(double step);
	double get_step() const { return step; }
	void set_page(double page); // how much of it a scroll bar's view shows
	double get_page() const { return page; }
	void set_as_ratio(double ratio) { set_value(minimum + ratio * (maximum - minimum)); }
	double get_as_ratio() const;
	virtual void _value_changed(double new_value) {}

private:
	double value = 0, minimum = 0, maximum = 100, page = 0;

	double _fit(double to) const;
	void _range_changed();

protected:
	double step = 1;
	bool hovered = false, grabbed = false; // by the pointer
	double value_before = 0; // when it was grabbed
};

} // namespace godot
