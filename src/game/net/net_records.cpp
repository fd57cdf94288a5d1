#include "game/net/net_records.h"

#include "game/net/net.h"
#include "support/records.h"

#include <algorithm>
#include <iterator>
#include <string_view>

namespace godot {

namespace {

constexpr int kLongestId = 32; // of an outfit, a pet or an avatar
constexpr int kLongestList = 512;
constexpr int kMostPets = 16;
constexpr int kMostOfAnything = 999; // a level or a capacity

PackedStringArray pet_ids(const Variant &value) {
	PackedStringArray ids;
	const Array list = value.get_type() == Variant::PACKED_STRING_ARRAY ? Array(value) : as_array(value);
	for (int i = 0; i < list.size() && i < kMostPets; i++)
		if (const String id = as_text(list[i], String(), kLongestId); !id.is_empty())
			ids.push_back(id);
	return ids;
}

String as_line(const Variant &value, const String &fallback, int longest) {
	return Net::clean_chat(as_text(value, fallback, longest));
}

// A value of the wrong type keeps the old one.
struct StatusKey {
	const char *key;
	void (*take)(PeerStatus &, const Variant &);
	Variant (*give)(const PeerStatus &);
};
#define STATUS_KEY(m_key, m_field, m_taken)                                 \
	{ m_key, [](PeerStatus &s, const Variant &v) { s.m_field = m_taken; }, \
		[](const PeerStatus &s) { return Variant(s.m_field); } }
constexpr StatusKey kStatusKeys[] = {
	STATUS_KEY("n", name, as_line(v, s.name, kLongestPeerName)),
	STATUS_KEY("m", money, as_int64(v, s.money)),
	STATUS_KEY("p", progress, as_int(v, s.progress, 0, 100)),
	STATUS_KEY("v", visiting, as_flag(v, s.visiting)),
	STATUS_KEY("vp", viewed_farm, as_int(v, s.viewed_farm)),
	STATUS_KEY("o", outfit, as_text(v, s.outfit, kLongestId)),
	STATUS_KEY("c", carried, as_text(v, s.carried, kLongestList)),
	STATUS_KEY("cap", capacity, as_int(v, s.capacity, 0, kMostOfAnything)),
	{ "pets", [](PeerStatus &s, const Variant &v) { s.pets = pet_ids(v); }, [](const PeerStatus &s) { return Variant(Array(s.pets)); } },
	STATUS_KEY("hl", horse_level, as_int(v, s.horse_level, 0, kMostOfAnything)),
	STATUS_KEY("cl", cart_level, as_int(v, s.cart_level, 0, kMostOfAnything)),
	STATUS_KEY("ip", ip, as_text(v, s.ip, kLongestToken)),
	STATUS_KEY("av", avatar, as_text(v, s.avatar, kLongestId)),
	STATUS_KEY("ac", active, as_flag(v, s.active)),
	STATUS_KEY("bd", badge, as_int(v, s.badge, 0, kMostOfAnything)),
	STATUS_KEY("nd", needs, as_text(v, s.needs, kLongestList)),
};
#undef STATUS_KEY

constexpr uint32_t bit_of(std::string_view key) {
	for (size_t i = 0; i < std::size(kStatusKeys); i++)
		if (key == kStatusKeys[i].key)
			return 1u << i;
	return 0;
}
constexpr uint32_t kRosterKeys = bit_of("n") | bit_of("ip"); // a member has them before any status

} // namespace

void PeerStatus::take_status(const Dictionary &d) {
	for (size_t i = 0; i < std::size(kStatusKeys); i++) {
		const Variant key = kStatusKeys[i].key;
		if (!d.has(key))
			continue;
		kStatusKeys[i].take(*this, d[key]);
		keys_seen |= 1u << i;
	}
}

Dictionary PeerStatus::status_dict() const {
	Dictionary d;
	for (size_t i = 0; i < std::size(kStatusKeys); i++)
		if ((keys_seen | kRosterKeys) & 1u << i)
			d[kStatusKeys[i].key] = kStatusKeys[i].give(*this);
	return d;
}

bool PeerStatus::has_status() const {
	constexpr uint32_t kMoney = bit_of("m");
	return keys_seen & kMoney;
}

bool PeerStatus::has_key(const char *key) const {
	return (keys_seen | kRosterKeys) & bit_of(key);
}

NetMember *MemberTable::find(int id) {
	const auto row = std::ranges::find(rows, id, &NetMember::id);
	return row == rows.end() ? nullptr : &*row;
}

const NetMember *MemberTable::find(int id) const {
	return const_cast<MemberTable *>(this)->find(id);
}

std::vector<int> MemberTable::ids() const {
	std::vector<int> all;
	for (const NetMember &member : rows)
		all.push_back(member.id);
	return all;
}

NetMember &MemberTable::add(int id, const String &token, int color) {
	if (NetMember *there = find(id))
		return *there;
	NetMember &member = rows.emplace_back();
	member.id = id;
	member.token = token;
	member.color = color;
	return member;
}

void MemberTable::erase(int id) {
	std::erase_if(rows, [id](const NetMember &member) { return member.id == id; });
}

void MemberTable::rekey(const Dictionary &map) {
	std::vector<NetMember> moved;
	const Array old_ids = map.keys();
	for (int i = 0; i < old_ids.size(); i++) {
		const int old_id = old_ids[i];
		if (const NetMember *member = find(old_id)) {
			moved.push_back(*member);
			erase(old_id);
		}
	}
	for (NetMember &member : moved) {
		member.id = rekeyed(member.id, map);
		add(member.id, member.token, member.color) = member;
	}
	for (NetMember &member : rows)
		member.viewed_farm = rekeyed(member.viewed_farm, map);
}

} // namespace godot
