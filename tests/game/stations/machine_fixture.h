#pragma once

#include "game/data/farm_data.h"
#include "game/stations/machine.h"
#include "game/stations/stations_fixture.h"

namespace godot {

// The catalogue's entries that are machines, factories or kitchens.
inline std::vector<Dictionary> machine_entries() {
	std::vector<Dictionary> found;
	const Array catalog = FarmData::catalog();
	for (int i = 0; i < catalog.size(); i++)
		if (Dictionary(catalog[i]).has("recipe"))
			found.push_back(catalog[i]);
	return found;
}

class MachineTest : public StationsTest {
public:
	Machine *put_machine(const Dictionary &entry, const Vector3 &at = Vector3()) {
		Machine *machine = memnew(Machine);
		machine->id = entry["id"];
		machine->alias = entry.get("alias", "");
		machine->recipe = entry["recipe"];
		machine->flavors = entry.get("flavors", Dictionary());
		machine->product = entry["product"];
		machine->title = entry["title"];
		machine->roof = entry["roof"];
		machine->yield = entry.get("yield", 1);
		return put(machine, at);
	}
	Machine *machine_for(const String &product, const Vector3 &at = Vector3()) {
		for (const Dictionary &entry : machine_entries())
			if (String(entry["product"]) == product)
				return put_machine(entry, at);
		ADD_FAILURE() << "nothing makes " << text(product);
		return nullptr;
	}
	// Supplies every line of its recipe this many times
	void supply(Machine *machine, int times) {
		const Array kinds = machine->recipe.keys();
		for (int i = 0; i < kinds.size(); i++)
			fill(machine->input, kinds[i], times * int(machine->recipe[kinds[i]]));
	}
};

} // namespace godot
