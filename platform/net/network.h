#pragma once

// What the tests ask of the network, and what its classes share.

#include <godot_cpp/variant/variant.hpp>

#include <functional>
#include <optional>

namespace godot {

// This process's connection to the world. It applies to all its sockets.
struct Network {
	bool is_cut = false; // nothing leaves, nothing arrives
	double loss = 0; // the share of arriving datagrams that is lost
	std::function<void(const String &method, const Array &arguments)> after_call; // called after each remote call that has run here
	bool is_held = false; // set by `after_call`: what else has arrived waits for the next frame

	bool loses_datagram(); // decides at random whether an arriving datagram is lost
	uint32_t lot = 1;

	uint64_t refusals_at_s = 0; // the second of the last refused call
	uint64_t refusals = 0; // in that second
};

Network &network(); // never destroyed

// Dotted text or a name, and back. Addresses are IPv4, in the network's byte order.
std::optional<uint32_t> resolve_address(const String &name);
String address_text(uint32_t address);

} // namespace godot
