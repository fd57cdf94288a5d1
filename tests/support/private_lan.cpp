#include "support/private_lan.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <sched.h>
#include <unistd.h>

namespace godot {

namespace {

int this_network() {
	return open("/proc/thread-self/ns/net", O_RDONLY | O_CLOEXEC);
}

// Brings this thread back into the network where it was.
struct Excursion {
	const int home = this_network();
	~Excursion() {
		EXPECT_EQ(setns(home, CLONE_NEWNET), 0);
		close(home);
	}
};

void run_in(int network, const std::string &script) {
	const Excursion excursion;
	ASSERT_EQ(setns(network, CLONE_NEWNET), 0) << "no network namespace: run the tests through tools/own_network.sh";
	EXPECT_EQ(system(("set -e; PATH=$PATH:/usr/sbin:/sbin; " + script).c_str()), 0) << script;
}

constexpr int kNetworkNumber = 10; // the bridge's; the machines follow

int number_of(const std::string &address) {
	return std::stoi(address.substr(address.rfind('.') + 1));
}

} // namespace

PrivateLan::~PrivateLan() {
	for (const int network : networks)
		close(network);
}

int PrivateLan::new_network() {
	const Excursion excursion;
	return networks.emplace_back(unshare(CLONE_NEWNET) == 0 ? this_network() : -1);
}

PrivateLan::Machine PrivateLan::add_machine() {
	if (networks.empty())
		run_in(new_network(), "ip link add name switch up type bridge");
	const std::string number = std::to_string(kNetworkNumber + networks.size());
	const Machine machine{ new_network(), network + "." + number };
	const std::string place = "/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(machine.network);
	run_in(networks[0], "ip link add name port" + number + " master switch up type veth peer name eth0 netns " + place);
	run_in(machine.network, "ip link set lo up; ip address add " + machine.address + (has_router() ? "/24" : "/16") + " broadcast + dev eth0");
	plug_in(machine.address);
	return machine;
}

void PrivateLan::unplug(const std::string &address) {
	run_in(networks[number_of(address) - kNetworkNumber], "ip link set eth0 down");
}

void PrivateLan::plug_in(const std::string &address) {
	const int number = number_of(address);
	std::string script = "ip link set eth0 up";
	if (has_router())
		script += "; ip route add default dev eth0";
	if (!passes_broadcasts)
		script += "; ip route replace blackhole 255.255.255.255; ip route del table local broadcast " + network + ".255 dev eth0; ip route replace blackhole " + network + ".255";
	run_in(networks[number - kNetworkNumber], script);
	// A port wakes in real time, while the copies' clock races. What they send before is lost, and the system looks for the
	// receiver again only after a second.
	run_in(networks[0], "for try in $(seq 200); do bridge link show dev port" + std::to_string(number) + " | grep -q forwarding && exit; sleep 0.02; done; exit 1");
}

} // namespace godot
