# For the scripts that people run: `. tools/build.sh` in the project's folder, then `build PRESET`.
# Installs the Debian packages that are missing, configures and builds. Quiet when there is nothing to do.

install_packages() {
	command -v dpkg-query >/dev/null || return 0 # another system: cmake says what it misses
	local missing
	missing=$(comm -23 <(sort tools/packages.txt) \
		<(xargs dpkg-query -W -f '${Package} ${db:Status-Status}\n' <tools/packages.txt 2>/dev/null | sed -n 's/ installed$//p' | sort))
	[ -n "$missing" ] || return 0
	local root=""
	if [ "$(id -u)" != 0 ]; then
		root=sudo
		command -v sudo >/dev/null || { echo "Packages are missing and there is no sudo. As root: apt-get install" $missing >&2; return 1; }
	fi
	echo "Installing what the build needs:" $missing
	$root apt-get update -qq &&
		$root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null
}

build() {
	install_packages || return 1
	local log=build/$1.log
	mkdir -p build
	if [ ! -f "build/$1/build.ninja" ]; then
		cmake --preset "$1" >"$log" 2>&1 || { cat "$log" >&2; return 1; }
	fi
	ninja -C "build/$1" >"$log" 2>&1 &
	local ninja=$! waited=0
	while kill -0 $ninja 2>/dev/null && [ $waited -lt 30 ]; do
		sleep 0.1
		waited=$((waited + 1))
	done
	[ $waited -lt 30 ] || echo "Building ($1): this takes some minutes the first time."
	wait $ninja || { grep -vE '^\[[0-9]+/[0-9]+\]' "$log" | head -100 >&2; return 1; }
}
