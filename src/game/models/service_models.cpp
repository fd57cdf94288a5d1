#include "game/models/service_models.h"

#include "game/models/home_models.h"

namespace godot {

Node3D *ServiceModels::building(const String &trade) {
	if (trade == "carpenter")
		return carpenter_shop();
	if (trade == "electric")
		return electrician_shop();
	if (trade == "vet")
		return vet_clinic();
	return HomeModels::service_shop(trade);
}

Node3D *ServiceModels::by_trade(const String &trade, Fill carpenter, Fill electric, Fill vet, Node3D *(*others)(const String &trade)) {
	const struct { const char *trade; Fill fill; } trades[] = { { "carpenter", carpenter }, { "electric", electric }, { "vet", vet } };
	for (const auto &row : trades) {
		if (trade == row.trade) {
			Node3D *root = memnew(Node3D);
			row.fill(root);
			return root;
		}
	}
	return others(trade);
}

} // namespace godot
