#include "game/stations/pile.h"

#include "game/models/models.h"
#include "game/models/signs.h"

#include <algorithm>

namespace godot {

void Pile::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_count_sign"), &Pile::_count_sign);
}

Pile *Pile::make(const Layout &layout, float layer_h, const Vector3 &position, Node *parent) {
	Pile *pile = memnew(Pile);
	pile->cols = layout.cols;
	pile->rows = layout.rows;
	pile->spacing = layout.spacing;
	pile->max_shown = layout.shown;
	pile->flat = layout.flat;
	pile->layer_h = layer_h;
	pile->set_position(position);
	parent->add_child(pile);
	return pile;
}

void Pile::_count_sign() {
	if (max_shown <= 0 && !flat)
		return; // the pile shows all that it holds
	const int layer = std::max(cols * rows, 1);
	if (no_sign || count() <= (max_shown > 0 ? max_shown : layer)) {
		if (sign)
			sign->hide();
		on_sign = -1;
		return;
	}
	if (!sign) {
		const float height = flat ? std::max(1.0f, sign_h) : (max_shown - 1) / layer * layer_h + sign_h;
		sign = Models::label("", 44, Color(1, 1, 1), { 0, height, 0 }, this, true, 10);
	}
	sign->show();
	if (on_sign != count()) {
		on_sign = count();
		write_sign(sign, itos(on_sign));
	}
}

} // namespace godot
