# One process per test file would start the runtime hundreds of times, so ctest runs shards instead: enough of them to keep
# all cores busy to the end.
# The address sanitizer guesses where the graphics driver keeps its threads' variables, and now and then crashes on a wrong
# guess when it looks for leaks: hence ASAN_OPTIONS below.
set(SHARDS 48)
math(EXPR LAST_SHARD "${SHARDS} - 1")
foreach(shard RANGE 0 ${LAST_SHARD})
	add_test(NAME tests_${shard} COMMAND ${CMAKE_SOURCE_DIR}/tools/own_network.sh $<TARGET_FILE:kestova_tests> --gtest_brief=1)
	set_tests_properties(tests_${shard} PROPERTIES
		ENVIRONMENT "GTEST_TOTAL_SHARDS=${SHARDS};GTEST_SHARD_INDEX=${shard};SDL_VIDEODRIVER=offscreen;SDL_AUDIODRIVER=dummy;UBSAN_OPTIONS=print_stacktrace=1;ASAN_OPTIONS=intercept_tls_get_addr=0"
		TIMEOUT 1200)
endforeach()
add_test(NAME sources COMMAND ${CMAKE_SOURCE_DIR}/tools/check_sources.py ${CMAKE_CXX_COMPILER} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
