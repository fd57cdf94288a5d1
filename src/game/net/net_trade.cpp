#include "game/net/net_trade.h"

#include "game/world/world.h"
#include "support/records.h"

namespace godot {

Deal Deal::from_record(const Dictionary &record) {
	return { read_text(record, "id"), read_text(record, "side"), read_text(record, "kind"), read_int(record, "n", 0, 0, kMostStored), read_int64(record, "price", 0, 0, World::kMostMoney) };
}

Dictionary Deal::record() const {
	return dictionary_of({ { "id", id }, { "side", side }, { "kind", kind }, { "n", n }, { "price", price } });
}

} // namespace godot
