#include <godot_cpp/classes/multiplayer_api.hpp>

#include "net/network.h"
#include "net/wire.h"
#include "scene/lists.h"

#include <godot_cpp/classes/offline_multiplayer_peer.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/time.hpp>

#include <utility>

namespace godot {

ENGINE_CLASS_IMPL(MultiplayerAPI)
ENGINE_CLASS_IMPL(OfflineMultiplayerPeer)

namespace {

constexpr int32_t kHost = MultiplayerPeer::TARGET_PEER_SERVER;

// A method that Node::rpc_config has opened to peers. Nothing else can be reached from outside.
struct RemoteMethod {
	ObjectID node;
	StringName name;
	MultiplayerAPI::RPCMode callers;
	MultiplayerPeer::TransferMode mode;
	int32_t channel;
	bool calls_local;

	Node *owner() const { return Object::cast_to<Node>(ObjectDB::get_instance(node)); }
};

std::vector<RemoteMethod> &remote_methods() {
	static auto *all = new std::vector<RemoteMethod>;
	return *all;
}

template <class Test>
std::optional<RemoteMethod> find_remote(const Test &fits) {
	for (const RemoteMethod &method : remote_methods())
		if (method.owner() && method.owner()->is_inside_tree() && fits(method))
			return method;
	return std::nullopt;
}

bool takes(const Node *node, const StringName &method, const Array &arguments) {
	const MethodBind *bind = node->_get_class_info()->find_method(method);
	if (!bind || bind->get_argument_count() != arguments.size())
		return false;
	for (int i = 0; i < bind->get_argument_count(); i++) {
		const Variant::Type need = bind->argument_types[size_t(i)], have = arguments[i].get_type();
		if (need != Variant::NIL && need != have)
			return false;
	}
	return true;
}

// A peer can send any number of bad calls: a few lines a second in the log are enough.
void refuse(int32_t from, const char *why) {
	constexpr int kLinesASecond = 5;
	Network &net = network();
	if (const uint64_t now = Time::get_singleton()->get_ticks_msec() / 1000; std::exchange(net.refusals_at_s, now) != now)
		net.refusals = 0;
	if (net.refusals++ < kLinesASecond)
		ERR_PRINT(vformat("Remote call of peer %d dropped: %s.", from, why));
}

} // namespace

// ---- the tree's and the nodes' share ----

Ref<MultiplayerAPI> SceneTree::get_multiplayer(const NodePath &) const {
	if (lists->multiplayer.is_null())
		lists->multiplayer = memnew(MultiplayerAPI);
	return lists->multiplayer;
}

void SceneTree::_poll_multiplayer() {
	if (lists->multiplayer.is_valid())
		get_multiplayer()->poll();
}

Ref<MultiplayerAPI> Node::get_multiplayer() const {
	return tree ? tree->get_multiplayer() : Ref<MultiplayerAPI>();
}

void Node::rpc_config(const StringName &method, const Variant &config) {
	std::erase_if(remote_methods(), [&](const RemoteMethod &old) { return !old.owner() || (old.owner() == this && old.name == method); });
	if (config.get_type() != Variant::DICTIONARY)
		return;
	const Dictionary keys = config;
	const auto callers = MultiplayerAPI::RPCMode(int(keys.get("rpc_mode", 0)));
	const auto mode = MultiplayerPeer::TransferMode(int(keys.get("transfer_mode", int(MultiplayerPeer::TRANSFER_MODE_RELIABLE))));
	remote_methods().push_back({ ObjectID(get_instance_id()), method, callers, mode, keys.get("channel", 0), keys.get("call_local", false) });
}

Error Node::_rpc(int64_t peer, const StringName &method, const Array &arguments) {
	ERR_FAIL_COND_V_MSG(!tree, ERR_UNCONFIGURED, "A remote call needs a node inside the tree.");
	return get_multiplayer()->_call_remote(int32_t(peer), this, method, arguments);
}

// ---- the session ----

MultiplayerAPI::MultiplayerAPI() : peer(memnew(OfflineMultiplayerPeer)) {}

void MultiplayerAPI::set_multiplayer_peer(const Ref<MultiplayerPeer> &to) {
	if (to == peer)
		return;
	ERR_FAIL_COND_MSG(to.is_valid() && to->get_connection_status() == MultiplayerPeer::CONNECTION_DISCONNECTED, "Supplied MultiplayerPeer must be connecting or connected.");
	peer = to;
	known.clear();
	_tell_status();
}

int32_t MultiplayerAPI::get_unique_id() {
	return peer.is_valid() ? peer->get_unique_id() : 0;
}

bool MultiplayerAPI::is_server() {
	return get_unique_id() == kHost;
}

PackedInt32Array MultiplayerAPI::get_peers() {
	PackedInt32Array ids;
	for (int32_t id : known)
		if (peer->_has(is_server() ? id : kHost))
			ids.append(id);
	return ids;
}

// ---- calling ----

Error MultiplayerAPI::_call_remote(int32_t to, Node *node, const StringName &name, const Array &arguments) {
	const std::optional<RemoteMethod> method = find_remote([&](const RemoteMethod &one) { return one.owner() == node && one.name == name; });
	ERR_FAIL_COND_V_MSG(!method, ERR_INVALID_PARAMETER, vformat("The method '%s' is not configured for remote calls.", name));
	ERR_FAIL_COND_V_MSG(peer.is_null() || peer->get_connection_status() != MultiplayerPeer::CONNECTION_CONNECTED, ERR_CONNECTION_ERROR,
			vformat("Remote call '%s' without a connection.", name));
	const bool is_to_all = to == MultiplayerPeer::TARGET_PEER_BROADCAST, is_to_self = to == get_unique_id();
	ERR_FAIL_COND_V_MSG(is_to_self && !method->calls_local, ERR_INVALID_PARAMETER, vformat("Remote call '%s' to oneself is not allowed.", name));
	const PackedInt32Array others = get_peers();
	ERR_FAIL_COND_V_MSG(!is_to_all && !is_to_self && !others.has(to), ERR_INVALID_PARAMETER, vformat("Remote call '%s' to peer %d, which is not connected.", name, to));

	const PackedByteArray packet = wire::write_call({ String(node->get_path()), String(name), arguments });
	Error result = OK;
	for (int32_t id : others)
		if (is_to_all || id == to)
			result = peer->_has(id) ? peer->_send(id, method->mode, method->channel, packet)
									: peer->_send(kHost, method->mode, method->channel, wire::write_about(wire::RELAYED, id, packet));
	if (method->calls_local && (is_to_all || is_to_self))
		_run(get_unique_id(), packet);
	return result;
}

// ---- being called ----

Error MultiplayerAPI::poll() {
	const Ref<MultiplayerPeer> read = peer; // a handler may close it or put another in its place
	if (read.is_null())
		return ERR_UNCONFIGURED;
	read->_exchange();
	_tell_status();
	network().is_held = false;
	for (MultiplayerPeer::Event event; peer == read && !network().is_held && read->_next(event);) {
		switch (event.kind) {
			case MultiplayerPeer::Event::CAME: _came(event.peer); break;
			case MultiplayerPeer::Event::WENT: _went(event.peer); break;
			case MultiplayerPeer::Event::PACKET: _take(event); break;
		}
		_tell_status();
	}
	return OK;
}

void MultiplayerAPI::_tell_status() {
	const int32_t now = peer.is_valid() ? peer->get_connection_status() : MultiplayerPeer::CONNECTION_DISCONNECTED;
	const int32_t before = std::exchange(told_status, now);
	if (now == MultiplayerPeer::CONNECTION_DISCONNECTED && before != now)
		emit_signal(before == MultiplayerPeer::CONNECTION_CONNECTING ? "connection_failed" : "server_disconnected");
}

void MultiplayerAPI::_came(int32_t id) {
	if (is_server()) {
		for (int32_t other : get_peers()) {
			if (other == id)
				continue;
			peer->_send(other, MultiplayerPeer::TRANSFER_MODE_RELIABLE, 0, wire::write_about(wire::CAME, id));
			peer->_send(id, MultiplayerPeer::TRANSFER_MODE_RELIABLE, 0, wire::write_about(wire::CAME, other));
		}
	}
	known.insert(id);
	emit_signal("peer_connected", id);
	if (id == kHost && get_peers().has(kHost))
		emit_signal("connected_to_server");
}

void MultiplayerAPI::_went(int32_t id) {
	if (!known.erase(id)) // nobody answered
		return;
	if (is_server())
		for (int32_t other : get_peers())
			peer->_send(other, MultiplayerPeer::TRANSFER_MODE_RELIABLE, 0, wire::write_about(wire::WENT, id));
	if (id == kHost)
		known.clear();
	emit_signal("peer_disconnected", id);
}

void MultiplayerAPI::_take(const PeerEvent &event) {
	const PackedByteArray &packet = event.bytes;
	if (packet.size() < wire::kHeadWithId || packet[0] == wire::CALL)
		return _run(event.peer, packet);
	const uint8_t kind = packet[0];
	const int32_t id = int32_t(packet.decode_s32(1));
	const bool is_another_client = id > kHost && id != get_unique_id() && id != event.peer;
	if (!is_another_client || kind > wire::RELAYED || (is_server() && kind != wire::RELAYED))
		return refuse(event.peer, "it can't be read");

	if (kind == wire::RELAYED && is_server()) // one who has just left gets nothing
		peer->_send(id, event.mode, event.channel, wire::write_about(wire::RELAYED, event.peer, packet.slice(wire::kHeadWithId)));
	else if (kind == wire::RELAYED && known.contains(id))
		_run(id, packet.slice(wire::kHeadWithId));
	else if (kind == wire::CAME && !known.contains(id))
		_came(id);
	else if (kind == wire::WENT && known.contains(id))
		_went(id);
}

void MultiplayerAPI::_run(int32_t from, const PackedByteArray &packet) {
	const std::optional<wire::Call> call = wire::read_call(packet);
	if (!call)
		return refuse(from, "it can't be read");
	const std::optional<RemoteMethod> method = find_remote([&](const RemoteMethod &one) {
		return String(one.name) == call->method && String(one.owner()->get_path()) == call->path;
	});
	if (!method)
		return refuse(from, "there is no such remote method");
	if (method->callers != RPC_MODE_ANY_PEER && !(method->callers == RPC_MODE_AUTHORITY && from == kHost))
		return refuse(from, "it may not call that method");
	if (!takes(method->owner(), method->name, call->arguments))
		return refuse(from, "its arguments are wrong");

	const int32_t outer = std::exchange(sender, from);
	method->owner()->callv(method->name, call->arguments);
	sender = outer;
	if (network().after_call)
		network().after_call(call->method, call->arguments);
}

void MultiplayerAPI::_bind_methods() {
	ADD_SIGNAL(MethodInfo("peer_connected", PropertyInfo(Variant::INT, "id")));
	ADD_SIGNAL(MethodInfo("peer_disconnected", PropertyInfo(Variant::INT, "id")));
	ADD_SIGNAL(MethodInfo("connected_to_server"));
	ADD_SIGNAL(MethodInfo("connection_failed"));
	ADD_SIGNAL(MethodInfo("server_disconnected"));
}

} // namespace godot
