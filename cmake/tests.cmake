# One process for each test file's suites would start the runtime hundreds of times: ctest runs a few shards instead.
foreach(shard RANGE 0 5)
	add_test(NAME tests_${shard} COMMAND kestova_tests --gtest_brief=1)
	set_tests_properties(tests_${shard} PROPERTIES
		ENVIRONMENT "GTEST_TOTAL_SHARDS=6;GTEST_SHARD_INDEX=${shard};SDL_VIDEODRIVER=offscreen;UBSAN_OPTIONS=print_stacktrace=1"
		TIMEOUT 300)
endforeach()
