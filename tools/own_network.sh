#!/bin/bash
# Runs a command in a network of its own, with nothing but loopback: the game has fixed ports and broadcasts to find
# hosts, and none of that may reach a real network. Where the system allows no such thing, the command runs without the
# tests that host or search, whose suites are named Lan….
PATH=$PATH:/usr/sbin:/sbin
if unshare -rn ip link set lo up 2>/dev/null; then
	exec unshare -rn sh -c 'ip link set lo up && exec "$@"' sh "$@"
fi
echo "This system allows no network namespace: tests that host or search are left out." >&2
GTEST_FILTER='-Lan*' exec "$@"
