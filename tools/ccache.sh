#!/bin/sh
# Compiles through ccache: ccache.sh COMPILER ARGUMENTS…
# ccache caches nothing that uses precompiled headers unless it is told to trust them. And before it makes a new one, the old
# one has to go: ccache would check that instead of the headers, and might return one that was made from other headers.
for word; do
	case $word in *.gch) rm -f "$word" ;; esac
done
CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime exec ccache "$@"
