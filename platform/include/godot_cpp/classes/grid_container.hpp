#pragma once

#include <godot_cpp/classes/container.hpp>

namespace godot {

class GridContainer : public Container {
	ENGINE_CLASS(GridContainer, Container)

protected:
	static void _bind_methods();

public:
	void set_columns(int32_t columns);
	int32_t get_columns() const { return columns; }

	Vector2 _get_minimum_size() const override;
	void _sort() override;

private:
	struct Track { // a column or a row
		float size = 0;
		bool expands = false;
	};
	void _measure(std::vector<Track> &across, std::vector<Track> &down) const;

	int32_t columns = 1;
};

} // namespace godot
