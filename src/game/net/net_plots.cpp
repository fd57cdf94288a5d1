// On a shared map every member sends the others what stands on its farm: the whole summary, or the levels that have
// changed since the last. A member who has missed one asks for the whole.

#include "game/map/shared_map.h"
#include "game/net/net.h"
#include "game/world/world.h"
#include "support/countdown.h"
#include "support/records.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kPlotEvery_s = 2;
constexpr int kLongestLevels = 30000, kHighestLevel = 99;
constexpr int kMostEntries = kLongestLevels / 4; // as many as a whole summary can name

struct Text {
	const char *key;
	int longest;
};
constexpr Text kTexts[] = { { "r", 600 }, { "x", 4000 }, { "m", 2000 } }; // regions, extras, moves

// 0 for what is gone
Dictionary changed_levels(const Dictionary &before, const Dictionary &now) {
	Dictionary changed;
	for (const Array &ids : { now.keys(), before.keys() })
		for (int i = 0; i < ids.size(); i++)
			if (read_int(now, ids[i]) != read_int(before, ids[i]))
				changed[ids[i]] = read_int(now, ids[i]);
	return changed;
}

void apply_change(Dictionary levels, const Dictionary &changed) {
	const Array ids = changed.keys();
	for (int i = 0; i < ids.size(); i++)
		if (read_int(changed, ids[i]) < 1)
			levels.erase(ids[i]);
		else if (levels.has(ids[i]) || levels.size() < kMostEntries)
			levels[ids[i]] = changed[ids[i]];
}

} // namespace

String Net::_pack_counts(const Dictionary &counts) {
	PackedStringArray items;
	const Array keys = counts.keys();
	for (int i = 0; i < keys.size(); i++)
		items.push_back(vformat("%s:%d", keys[i], read_int(counts, keys[i])));
	return String(",").join(items);
}

Dictionary Net::_unpack_counts(const String &text) {
	constexpr int kDigits = 18; // more don't fit a number
	Dictionary counts;
	for (const String &item : text.split(",", false))
		if (const PackedStringArray pair = item.split(":"); pair.size() == 2)
			counts[pair[0]] = std::clamp<int64_t>(pair[1].left(kDigits).to_int(), 0, kHighestLevel);
	return counts;
}

void Net::_plot_tick(float dt) {
	if (runs_out(sent_plot.next_in_s, dt, kPlotEvery_s))
		_send_plot();
}

void Net::_send_whole_plot_within(float seconds) {
	sent_plot.whole_next = true;
	sent_plot.next_in_s = std::min(sent_plot.next_in_s, seconds);
}

void Net::_send_plot() {
	if (visiting())
		return;
	const Dictionary now = SharedMap::plot_summary(world.get()), before = sent_plot.summary;
	const auto differs = [&](const Text &text) { return read_text(now, text.key) != read_text(before, text.key); };
	const bool whole = sent_plot.whole_next || before.is_empty() || std::ranges::any_of(kTexts, differs);
	const Dictionary levels = whole ? read_dictionary(now, "b") : changed_levels(read_dictionary(before, "b"), read_dictionary(now, "b"));
	if (!whole && levels.is_empty())
		return;

	sent_plot.whole_next = false;
	sent_plot.summary = now;
	Dictionary message = dictionary_of({ { "rev", ++sent_plot.rev } });
	if (whole) {
		message["full"] = true;
		for (const Text &text : kTexts)
			message[text.key] = read_text(now, text.key);
	} else {
		message["base"] = sent_plot.rev - 1;
	}
	message["b"] = _pack_counts(levels);
	send_all("plot", message);
}

void Net::_got_plot(int from, const Dictionary &d) {
	const String levels = read_text(d, "b");
	if (levels.length() > kLongestLevels)
		return;
	Dictionary plot = read_dictionary(plots, from);
	if (read_flag(d, "full")) {
		plot = dictionary_of({ { "b", _unpack_counts(levels) } });
		for (const Text &text : kTexts)
			plot[text.key] = read_text(d, text.key, String(), text.longest);
		plots[from] = plot;
	} else if (!plot.is_empty() && read_int(plot, "rev") == read_int(d, "base", -1)) {
		apply_change(plot["b"], _unpack_counts(levels));
	} else {
		return _send(from, "plot_req", Dictionary());
	}
	plot["rev"] = read_int(d, "rev");
	emit_signal("plot_changed", from);
}

// Two members may swap their ids, and a moved plot replaces one that stays.
void Net::_rekey_plots(const Dictionary &map) {
	Dictionary moved;
	const Array old_ids = map.keys();
	for (int i = 0; i < old_ids.size(); i++)
		if (plots.has(old_ids[i])) {
			moved[map[old_ids[i]]] = plots[old_ids[i]];
			plots.erase(old_ids[i]);
		}
	plots.merge(moved, true);
}

void Net::_reset_plots() {
	plots.clear();
	sent_plot.summary = Dictionary(); // so that the next one is whole
	sent_plot.rev = 0;
}

} // namespace godot
