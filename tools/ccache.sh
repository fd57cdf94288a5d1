#!/bin/sh
# Compiles through ccache: ccache.sh COMPILER ARGUMENTS…
# ccache caches nothing that uses precompiled headers unless it is told to trust them. Making one needs care:
# - The old one has to go first. ccache would check that instead of the headers, and might return one that was made from
#   other headers.
# - It must be made again even if only a comment has changed: the compiler takes a header that differs in anything for
#   another one, and includes both. So ccache has to compare whole files, in a cache without those that it matched otherwise.
for word; do
	case $word in *.gch) rm -f "$word"; export CCACHE_DEPEND=1 CCACHE_NAMESPACE=whole_files ;; esac
done
CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime exec ccache "$@"
