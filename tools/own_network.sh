#!/bin/bash
# Runs a command in a network of its own, with nothing but loopback: the game uses fixed ports, and broadcasts to find
# hosts, and none of that may reach a real network. Where the system doesn't allow this, the command runs all the same, and
# the tests that host or search, whose suites are named Lan…, skip themselves (tests/support/main.cpp).
PATH=$PATH:/usr/sbin:/sbin
if unshare -rn ip link set lo up; then
	exec unshare -rn sh -c 'ip link set lo up && export KESTOVA_OWN_NETWORK="$(readlink /proc/self/ns/net)" && exec "$@"' sh "$@"
fi
echo "This system doesn't allow network namespaces: the tests that host or search are left out." >&2
exec "$@"
