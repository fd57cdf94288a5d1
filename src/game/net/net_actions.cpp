// What one member tells another, and the news of what everybody does.

#include "game/data/goods.h"
#include "game/friends/farm_coop.h"
#include "game/net/net.h"
#include "game/profile/reports.h"
#include "game/profile/save.h"
#include "support/records.h"
#include "support/unix_now.h"

#include <utility>

namespace godot {

namespace {

constexpr int kLongestNews = 80, kTopLevel = 2;
constexpr size_t kMostFeedLines = 20;
constexpr double kHoldAsked_s = 20, kHoldByDefault_s = 10, kLongestHold_s = 40;

} // namespace

void Net::send_hold() {
	if (!online())
		return;
	holds[my_id()] = now_s() + kHoldAsked_s;
	send_all("hold", dictionary_of({ { "s", kHoldAsked_s } }));
	_flush();
}

void Net::_got_hold(int from, const Dictionary &d) {
	holds[from] = now_s() + read_number(d, "s", kHoldByDefault_s, 0, kLongestHold_s);
}

// --- For others

void Net::_got_presence(int, const Dictionary &d) {
	if (Reports::instance)
		Reports::instance->saw_guest(d);
}

void Net::_got_week(int from, const Dictionary &d) {
	coop->merge_week(from, d);
}

void Net::_got_team_week(int, const Dictionary &d) {
	coop->take_week(d);
}

// --- News

void Net::post_act(const String &text, int level, const String &about) {
	if (!text.begins_with("SOLD ")) // a farm sells by itself
		coop->stamp();
	if (!online())
		return;
	if (level > 0)
		_push_feed("YOU: " + text);
	send_all("act", dictionary_of({ { "t", text }, { "l", level }, { "w", about } }));
}

void Net::_got_act(int from, const Dictionary &d) {
	const String text = clean_chat(read_text(d, "t", String(), kLongestNews));
	const int level = read_int(d, "l", 0, 0, kTopLevel);
	if (text.is_empty())
		return;
	members.find(from)->act = text;
	if (read_text(d, "w") == Save::instance->net_token()) { // I was there
		_changed();
		return;
	}
	if (level > 0) {
		_push_feed(vformat("%s: %s", name_of(from), text));
		MemberFeed &his = heard[from].feed;
		his.lines.insert(his.lines.begin(), { text, level, unix_now() });
		if (his.lines.size() > kMostFeedLines)
			his.lines.pop_back();
		his.unseen++;
	}
	emit_signal("friend_event", from, text, level);
	_changed();
}

const MemberFeed &Net::feed_of(int peer) const {
	return _heard_of(peer).feed;
}

void Net::mark_feed_seen(int peer) {
	if (feed_of(peer).unseen == 0)
		return;
	heard[peer].feed.unseen = 0;
	_changed();
}

// --- Sales, which are too many to be sent one by one

void Net::note_sale(const String &kind, int64_t n) {
	coop->add_sold(kind, n);
	if (online())
		digest[kind] = read_int64(digest, kind) + n;
}

void Net::_post_digest() {
	const Dictionary sold = std::exchange(digest, Dictionary());
	const Array kinds = sold.keys();
	for (int i = 0; i < kinds.size(); i++)
		post_act("SOLD " + Good::counted(sold[kinds[i]], kinds[i]), 0, String());
}

} // namespace godot
