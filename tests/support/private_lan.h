#pragma once

#include <string>
#include <vector>

namespace godot {

// Machines on one switch that leads nowhere: a network namespace for each, and one for the bridge between them. They
// are gone with this object and the last process inside. Fails the test where the system allows none.
class PrivateLan {
public:
	struct Machine {
		int network = -1; // a descriptor for setns()
		std::string address = "127.0.0.1";
	};

	PrivateLan() = default;
	PrivateLan(const PrivateLan &) = delete;
	~PrivateLan();

	Machine add_machine(); // 192.168.77.11, .12, …

	// As when a phone's Wi-Fi goes off, and on again.
	void unplug(const std::string &address);
	void plug_in(const std::string &address);

	// Set before the first machine
	std::string network = "192.168.77"; // 169.254.…: a cable without DHCP, and so without a way to anywhere else
	bool passes_broadcasts = true;

private:
	int new_network();
	bool has_router() const { return !network.starts_with("169.254."); }

	std::vector<int> networks; // the bridge's first, then by the machines' numbers
};

} // namespace godot
