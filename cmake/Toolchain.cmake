# Compiler settings that hold for every file, and the switches that the presets turn.
option(TILVORA_TESTS "Build the tests" ON)
option(TILVORA_DEVICE "Build everything that needs a screen; off for the worker-thread tests and small servers" ON)
option(TILVORA_IOS "Be the other system's build to the services (framework/Build.h)" OFF)
option(TILVORA_FUZZERS "Build a libFuzzer program for each reader" OFF)
set(TILVORA_SANITIZE "" CACHE STRING "Sanitizers for every target, such as address,undefined")

if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE RelWithDebInfo)
endif()

add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -fno-strict-aliasing)
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    # A delayed call is known by its member function: equal functions must keep their own addresses.
    add_compile_options(-fno-ipa-icf)
endif()
if(TILVORA_IOS)
    add_compile_definitions(TILVORA_IOS)
endif()
if(TILVORA_SANITIZE)
    # Three checks double the code, and the address checks stop at the same faults.
    add_compile_options(-fsanitize=${TILVORA_SANITIZE} -fno-sanitize=null,alignment,object-size -fno-omit-frame-pointer)
    # -no-pie: some kernels would place the program where the checks keep their own memory.
    add_link_options(-fsanitize=${TILVORA_SANITIZE} -no-pie)
    if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
        add_compile_options(-Wno-maybe-uninitialized)  # wrong in instrumented code
    endif()
endif()

find_program(CCACHE ccache)
if(CCACHE)
    # So it keeps what is compiled with precompiled headers, and finds it again for another build folder.
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_BASEDIR=${CMAKE_BINARY_DIR} ${CCACHE})
    if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
        add_compile_options(-fpch-preprocess)
    endif()
endif()
