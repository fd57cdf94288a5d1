#pragma once

#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/variant/transform2d.hpp>

namespace godot {

class InputEvent : public Resource {
	ENGINE_CLASS(InputEvent, Resource)

protected:
	static void _bind_methods();

public:
	static constexpr int DEVICE_ID_EMULATION = -1; // made from another device's event

	void set_device(int32_t device) { this->device = device; }
	int32_t get_device() const { return device; }
	virtual bool is_pressed() const { return false; }
	virtual bool is_echo() const { return false; }
	Ref<InputEvent> xformed_by(const Transform2D &xform, const Vector2 &local_ofs = Vector2()) const;

	// ---- the runtime's side
	virtual Ref<InputEvent> _copy() const; // a fresh one of the same class and values
	virtual void _transform(const Transform2D &xform) {} // positions and movements

private:
	int32_t device = 0;
};

} // namespace godot
