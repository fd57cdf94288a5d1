#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class World;

// The sticker album. A sticker's id is a good, "a_" and a producer's kind, "p_" and a pet, or "r_" and a rare find.
class FarmAlbum : public Node {
	GDCLASS(FarmAlbum, Node)

public:
	struct Page {
		String title;
		Array stickers;
	};
	static const std::vector<Page> &pages();
	static int total();
	static String sticker_name(const String &id);

	void _process(double delta) override;
	void scan(); // adds the stickers for all that the farm has now
	void on_event(const String &type, const String &kind);
	void add_sticker(const String &id);

	int found_count() const;
	int page_found(int page) const;
	bool is_page_done(int page) const { return pages_done.has(String::num_int64(page)); }

	void load_from(const Dictionary &saved);
	Dictionary to_save() const;

	World *world = nullptr;
	Dictionary found; // sticker id: true

protected:
	static void _bind_methods() {}

private:
	void page_done(int page);

	Dictionary pages_done; // index as a text: true
	double scan_in_s = 0.5;
	bool fresh = true; // a new album takes in what is already there silently, without rewards
};

} // namespace godot
