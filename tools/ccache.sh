#!/bin/sh
# Compiles through ccache: ccache.sh COMPILER ARGUMENTS…
# It caches nothing with precompiled headers unless it is told to trust them. And it mustn't find the old one when it is
# to make a new one: it would look at that instead of at the headers, and might hand out one of other headers.
for word; do
	case $word in *.gch) rm -f "$word" ;; esac
done
CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime exec ccache "$@"
