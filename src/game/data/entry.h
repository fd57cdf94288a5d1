#pragma once

#include "game/data/farm_data.h"
#include "support/color.h"
#include "support/lasting.h"
#include "support/records.h"

#include <cstddef>

namespace godot {

// One thing that can be bought: a row of the catalogue, read by name. (In a Dictionary, a misspelt key would read as nothing.)
// Copies share the row. A field that a kind of entry doesn't have reads as empty.
class Entry {
public:
	Entry() = default;
	Entry(const Dictionary &p_row) : row(p_row) {}
	Entry(const Variant &p_row) : row(as_dictionary(p_row)) {}
	static Entry of(const String &id) { return FarmData::entry_by_id(id); }
	operator const Dictionary &() const { return row; }
	bool is_empty() const { return row.is_empty(); }

	// The whole catalogue, in its order; a loop may add to it.
	class List {
	public:
		struct Iterator {
			const Array &rows;
			int i = 0;
			Entry operator*() const { return rows[i]; }
			void operator++() { i++; }
			bool operator!=(std::nullptr_t) const { return i < rows.size(); }
		};
		Iterator begin() const { return { rows }; }
		std::nullptr_t end() const { return nullptr; }

	private:
		const Array rows = FarmData::catalog();
	};
	static List all() { return {}; }

	// every kind has these
	String id() const { return read_text(row, KEY("id")); }
	String kind() const { return read_text(row, KEY("kind")); }
	String title(const String &fallback = String()) const { return read_text(row, KEY("title"), fallback); }
	String region() const { return read_text(row, KEY("region")); }
	Vector2 pos() const { return read_vector2(row, KEY("pos")); }
	Array costs() const { return read_array(row, KEY("costs")); } // of each level
	int base() const { return read_int(row, KEY("base")); } // the levels that count for the farm's completion
	Array req() const { return read_array(row, KEY("req")); } // "coop_b@2": what must be owned first, and at which level
	bool extra() const { return read_flag(row, KEY("extra")); } // the player added it
	// Whether the market hires more of it: only staff. One more of anything else is another building.
	bool takes_helpers() const {
		const String of = kind();
		return of == "hauler" || of == "crew" || of == "workers" || of == "waiter" || of == "waterman";
	}
	bool annex() const { return read_flag(row, KEY("annex")); } // another canteen or workers' home

	// what it makes or sells
	String product() const { return read_text(row, KEY("product")); }
	String crop() const { return read_text(row, KEY("crop")); }
	Array products() const { return row.get(KEY("products"), Array::make(product())); } // of a stall
	int yield() const { return read_int(row, KEY("yield"), 1); }
	String good() const { return row.has(KEY("product")) ? product() : crop(); }
	Dictionary flavors() const { return read_dictionary(row, KEY("flavors")); } // product: recipe
	Dictionary recipe() const { return read_dictionary(row, KEY("recipe")); }
	Array kinds() const { return read_array(row, KEY("kinds")); } // the goods that it carries or keeps
	Dictionary machines() const { return read_dictionary(row, KEY("machines")); } // machine: goods that a pantry brings

	// whom it serves, by id
	String dst() const { return read_text(row, KEY("dst")); }
	String factory() const { return read_text(row, KEY("factory")); }
	String field() const { return read_text(row, KEY("field")); }
	String depot() const { return read_text(row, KEY("depot")); }
	String target() const { return read_text(row, KEY("target")); } // the region that a land opens
	String trade() const { return read_text(row, KEY("trade")); } // of a service
	String alias() const { return read_text(row, KEY("alias")); } // in a machine's copy: the id of the original

	// the helpers that a machine's copy brings along
	Array feed_kinds() const { return read_array(row, KEY("feed_kinds")); }
	Array out_kinds() const { return read_array(row, KEY("out_kinds")); }
	String carry_to() const { return read_text(row, KEY("carry_to")); }
	bool feed_only() const { return read_flag(row, KEY("feed_only")); } // a crew that only cooks

	// its ground and looks
	Vector2 pad() const { return read_vector2(row, KEY("pad"), pos()); } // of its price tile
	Vector2 home_pos() const { return read_vector2(row, KEY("home_pos"), pos()); } // before it was moved
	String home_region() const { return read_text(row, KEY("home_region"), region()); }
	Vector2 at() const { return read_vector2(row, KEY("at")); } // where an annex stands
	Vector2 cash(const Vector2 &usual) const { return read_vector2(row, KEY("cash"), usual); } // the cash tile
	Rect2 block() const { return row.get(KEY("block"), Rect2()); } // more ground than its slot
	Rect2 rect() const { return row.get(KEY("rect"), Rect2()); } // of a field
	Vector2 pallet() const { return read_vector2(row, KEY("pallet")); }
	Color bed() const { return row.get(KEY("bed"), Color()); }
	Color roof() const { return row.get(KEY("roof"), "ef6c00"_c); }
	Color color() const { return row.get(KEY("color"), "d32f2f"_c); }

private:
	Dictionary row;
};

} // namespace godot
