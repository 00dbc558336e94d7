# One test program for each folder of tests/, linked with the layer that it is named after (or with all of them).
# ctest runs each in shards: a process for every case would spend most of its time on starting.
find_package(GTest REQUIRED)

# What all test programs share: their memory checks, their folder and, compiled once, the headers of the test library.
add_library(test_parts OBJECT ${PROJECT_SOURCE_DIR}/tests/MemoryChecks.cpp ${PROJECT_SOURCE_DIR}/tests/LeakSearch.cpp
                              ${PROJECT_SOURCE_DIR}/tests/OwnFolder.cpp)
target_link_libraries(test_parts PUBLIC GTest::gmock GTest::gtest_main)
tilvora_precompile(test_parts <gmock/gmock.h> <gtest/gtest.h>)

file(GLOB suites RELATIVE ${PROJECT_SOURCE_DIR}/tests CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/*)
foreach(suite ${suites})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/${suite}/*.cpp)
    if(NOT sources OR (NOT TILVORA_DEVICE AND NOT suite STREQUAL threads))
        continue()
    endif()
    if(suite STREQUAL threads)
        set(layer base OpenSSL::SSL)
    elseif(suite STREQUAL fuzz)
        set(layer protocol records formats)
    elseif(suite STREQUAL localserver)
        set(layer localserver_parts)
    elseif(TARGET ${suite})
        set(layer ${suite})
    else()
        set(layer game)
    endif()
    add_executable(test_${suite} ${sources}
                   "$<$<IN_LIST:${suite},logic;game>:${PROJECT_SOURCE_DIR}/tests/StuckPlayer.cpp>")
    target_include_directories(test_${suite} PRIVATE ${PROJECT_SOURCE_DIR})
    target_link_libraries(test_${suite} PRIVATE ${layer} test_parts)
    target_precompile_headers(test_${suite} REUSE_FROM test_parts)
    if(TILVORA_DEVICE)
        target_link_libraries(test_${suite} PRIVATE localserver_parts)
    endif()
    target_compile_definitions(test_${suite} PRIVATE SOURCE_DIR="${PROJECT_SOURCE_DIR}")
    list(LENGTH sources files)
    math(EXPR shards "(${files} + 1) / 2")
    foreach(shard RANGE 1 ${shards})
        math(EXPR index "${shard} - 1")
        add_test(NAME ${suite}_${shard} COMMAND ${PROJECT_SOURCE_DIR}/scripts/run_tests.sh $<TARGET_FILE:test_${suite}>)
        # run_tests.sh ends a test sooner, and names it, but waits for all that the test has forked.
        set_tests_properties(${suite}_${shard} PROPERTIES LABELS ${suite} TIMEOUT 1000 SKIP_RETURN_CODE 77
            ENVIRONMENT "GTEST_TOTAL_SHARDS=${shards};GTEST_SHARD_INDEX=${index}")
    endforeach()
endforeach()
