# For the scripts that people run: `. tools/build.sh` in the project's folder, then `build PRESET`.
# Installs the Debian packages that are missing, configures and builds. Quiet when there is nothing to do.

# Shows the progress: in one changing line on a terminal, elsewhere in a new line every half minute.
next_line_s=0
tell() {
	if [ -t 1 ]; then
		printf '\r\033[K%s' "$1"
	elif [ $SECONDS -ge $next_line_s ]; then
		echo "$1"
		next_line_s=$((SECONDS + 30))
	fi
}

stop_telling() {
	[ ! -t 1 ] || printf '\r\033[K'
}

# install_packages LIST…
install_packages() {
	command -v dpkg-query >/dev/null || return 0 # another system: cmake says what is missing
	local missing root=""
	missing=$(comm -23 <(sort "$@") \
		<(cat "$@" | xargs dpkg-query -W -f '${Package} ${db:Status-Status}\n' 2>/dev/null | sed -n 's/ installed$//p' | sort))
	[ -n "$missing" ] || return 0
	[ "$(id -u)" = 0 ] || root=sudo
	if { [ -z "$root" ] || command -v sudo >/dev/null; } && tell "Installing what the build needs." && $root apt-get update -qq &&
		$root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends -o APT::Status-Fd=1 $missing |
		while read -r line; do
			case $line in *status:*) tell "Installing what the build needs: ${line##*:}" ;; esac
		done
	then
		return 0
	fi
	stop_telling
	echo "Packages are missing. As root: apt-get install" $missing >&2
	return 1
}

# Prints what a log says about the fault, without the steps that went well and the compiler's command lines.
show_fault() {
	stop_telling
	sed -E '/^[0-9]+ of [0-9]+: /d; /^(-- |ninja: Entering)/d; /^FAILED: /{n;d}' "$1" | head -n 60 >&2
	echo "The build has failed. The whole log: $PWD/$1" >&2
	return 1
}

# Runs in a process of its own, which holds the lock until it ends.
build() (
	set -o pipefail
	folder=build/$1 log=build/$1.log
	if [ -x "$folder/kestova" ] && [ ! -w "$folder" ]; then
		# built by another user, for everybody
		if [ -n "$(find src platform -newer "$log" -print -quit 2>/dev/null)" ]; then
			echo "Files have changed since $(stat -c %U "$log") built this, and only that user can build it again."
		fi
		exit 0
	fi
	if ! mkdir -p build 2>/dev/null || ! [ -w build ]; then
		echo "The game isn't built yet, and you may not write to $PWD: have its owner start the game once, or copy the folder." >&2
		exit 1
	fi
	exec 9>build/lock
	if ! flock -n 9; then
		echo "Another build is running here: waiting for it."
		flock 9
	fi

	packages=tools/packages.txt
	[ "$1" = release ] || packages="$packages tools/packages_for_tests.txt"
	install_packages $packages 9>&- || exit 1
	# a renamed or copied folder would go on building in its old place
	if ! [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null)" -ef . ]; then
		rm -rf "$folder"
	fi
	if [ ! -f "$folder/build.ninja" ]; then
		tell "Building ($1)."
		cmake --preset "$1" >"$log" 2>&1 || show_fault "$log" || exit 1
	fi
	NINJA_STATUS="%f of %t: " ninja -C "$folder" 2>&1 | tee "$log" | while read -r line; do
		case $line in
			*Re-checking*|*Re-running*) ;;
			[0-9]*" of "[0-9]*": "*) tell "Building ($1): ${line%%:*} files" ;;
		esac
	done || show_fault "$log" || exit 1
	stop_telling
)
