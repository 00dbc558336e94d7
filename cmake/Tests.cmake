# One test program for each folder of tests/, linked with the layer that it is named after (or with all of them).
find_package(GTest REQUIRED)
include(GoogleTest)

set(TEST_ENVIRONMENT
    SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy LC_ALL=C.UTF-8
    ASAN_OPTIONS=detect_stack_use_after_return=1 UBSAN_OPTIONS=print_stacktrace=1:halt_on_error=1
    TSAN_OPTIONS=halt_on_error=1 LSAN_OPTIONS=suppressions=${PROJECT_SOURCE_DIR}/tests/lsan.supp:print_suppressions=0)

file(GLOB suites RELATIVE ${PROJECT_SOURCE_DIR}/tests CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/*)
foreach(suite ${suites})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/${suite}/*.cpp)
    if(NOT sources OR (NOT TILVORA_DEVICE AND NOT suite STREQUAL threads))
        continue()
    endif()
    if(suite STREQUAL threads)
        set(layer base OpenSSL::SSL)
    elseif(suite STREQUAL fuzz)
        set(layer protocol)
    elseif(suite STREQUAL localserver)
        set(layer localserver_parts)
    elseif(TARGET ${suite})
        set(layer ${suite})
    else()
        set(layer game)
    endif()
    add_executable(test_${suite} ${sources})
    target_include_directories(test_${suite} PRIVATE ${PROJECT_SOURCE_DIR})
    target_link_libraries(test_${suite} PRIVATE ${layer} GTest::gmock GTest::gtest_main)
    if(TARGET localserver_parts AND TILVORA_DEVICE)
        target_link_libraries(test_${suite} PRIVATE localserver_parts)
    endif()
    target_compile_definitions(test_${suite} PRIVATE SOURCE_DIR="${PROJECT_SOURCE_DIR}")
    gtest_discover_tests(test_${suite} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60
        PROPERTIES LABELS ${suite} TIMEOUT 120 ENVIRONMENT "${TEST_ENVIRONMENT}")
endforeach()
