# The game's library for the real engine: tools/build_library.py calls this. It gets the name that project/kestova.gdextension
# has for the target's system and processor; the name of the bindings' own library ends in the same way.
string(REPLACE "Darwin" "macos" SYSTEM ${CMAKE_SYSTEM_NAME})
string(TOLOWER ${SYSTEM} SYSTEM)
file(STRINGS project/kestova.gdextension LINES REGEX "^${SYSTEM}[. ].*/libquorvel\\.")

# The macros that name a compiler's target processor. With a cross compiler CMAKE_SYSTEM_PROCESSOR may be empty, or this machine's.
include(CheckCXXSourceCompiles)
set(CMAKE_REQUIRED_QUIET ON)
set(TOLD_BY_x86_64 "defined __x86_64__ || defined _M_X64")
set(TOLD_BY_x86_32 "defined __i386__ || defined _M_IX86")
set(TOLD_BY_arm64 "defined __aarch64__ || defined _M_ARM64")
set(TOLD_BY_arm32 "defined __arm__ || defined _M_ARM")

foreach(line IN LISTS LINES)
	string(REGEX MATCH "libquorvel(.+\\.([a-z0-9_]+))(\\.[a-z]+)\"" _ "${line}")
	set(target ${CMAKE_MATCH_1})
	set(processor ${CMAKE_MATCH_2})
	set(suffix ${CMAKE_MATCH_3})
	if(TOLD_BY_${processor}) # a universal library is for all
		check_cxx_source_compiles("#if !(${TOLD_BY_${processor}})\n#error\n#endif\nint main() {}" BUILDS_FOR_${processor})
		if(NOT BUILDS_FOR_${processor})
			continue()
		endif()
	endif()
	set(file ${KESTOVA_BINDINGS}/bin/libgodot-cpp${target}${CMAKE_STATIC_LIBRARY_SUFFIX})
	list(APPEND WANTED ${file})
	if(EXISTS ${file})
		set(BINDINGS ${file})
		set(NAME libquorvel${target})
		set(SUFFIX ${suffix})
	endif()
endforeach()
if(NOT WANTED)
	message(FATAL_ERROR "project/kestova.gdextension has no line for ${SYSTEM} on this compiler's processor.")
elseif(NOT BINDINGS)
	message(FATAL_ERROR "The bindings aren't built: ${WANTED} is missing.")
endif()

file(GLOB_RECURSE GAME_SOURCES CONFIGURE_DEPENDS src/*.cpp)
add_library(quorvel SHARED ${GAME_SOURCES})
target_include_directories(quorvel PRIVATE src)
target_include_directories(quorvel SYSTEM PRIVATE ${KESTOVA_BINDINGS}/include ${KESTOVA_BINDINGS}/gen/include ${KESTOVA_BINDINGS}/gdextension)
target_link_libraries(quorvel PRIVATE ${BINDINGS})
set_target_properties(quorvel PROPERTIES PREFIX "" OUTPUT_NAME ${NAME} SUFFIX ${SUFFIX}
	LIBRARY_OUTPUT_DIRECTORY ${CMAKE_SOURCE_DIR}/project/bin$<1:> # $<1:> keeps some generators from adding a folder
	RUNTIME_OUTPUT_DIRECTORY ${CMAKE_SOURCE_DIR}/project/bin$<1:>)
if(MSVC)
	set_target_properties(quorvel PROPERTIES MSVC_RUNTIME_LIBRARY MultiThreaded) # like the bindings
	target_compile_definitions(quorvel PRIVATE TYPED_METHOD_BIND NOMINMAX)
	target_compile_options(quorvel PRIVATE /utf-8 /bigobj)
else()
	target_compile_options(quorvel PRIVATE -fno-exceptions -fno-math-errno)
endif()
if(MINGW)
	target_link_options(quorvel PRIVATE -static) # players don't have MinGW's libraries
elseif(APPLE)
	target_link_options(quorvel PRIVATE -Wl,-exported_symbol,_quorvel_init)
elseif(UNIX)
	target_link_options(quorvel PRIVATE -Wl,--version-script=${CMAKE_SOURCE_DIR}/src/exports.map)
endif()
if(ANDROID)
	target_link_options(quorvel PRIVATE -Wl,-z,max-page-size=16384) # newer phones have pages of 16 KB, and an NDK before r28 links for 4 KB
endif()

if(EXISTS /usr/share/fonts/truetype/noto/NotoSans-Black.ttf)
	include(cmake/fonts.cmake)
endif()
