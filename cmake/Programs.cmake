# Programs: the game, the local server, the tools and the benchmark. Each tools/NAME.cpp is one tool.
file(GLOB_RECURSE server CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/localserver/*.cpp)
list(FILTER server EXCLUDE REGEX "/localserver/main.cpp$")
add_library(localserver_parts STATIC ${server})
target_include_directories(localserver_parts PUBLIC ${PROJECT_SOURCE_DIR})
target_link_libraries(localserver_parts PUBLIC base rules protocol)
add_executable(localserver ${PROJECT_SOURCE_DIR}/localserver/main.cpp)
target_link_libraries(localserver PRIVATE localserver_parts)

if(TILVORA_DEVICE)
    add_executable(tilvora ${PROJECT_SOURCE_DIR}/src/game/main.cpp)
    set_target_properties(tilvora PROPERTIES ENABLE_EXPORTS ON)  # an error's place is told with the names of its calls
    target_link_libraries(tilvora PRIVATE game localserver_parts)  # with servers of its own for pictures of a game
    if(CMAKE_BUILD_TYPE STREQUAL RelWithDebInfo AND CMAKE_OBJCOPY)
        # Debuggers find what they need in a file beside the program, which is a thirtieth of its size without that.
        foreach(program tilvora localserver)
            add_custom_command(TARGET ${program} POST_BUILD
                COMMAND ${CMAKE_OBJCOPY} --only-keep-debug $<TARGET_FILE:${program}> $<TARGET_FILE:${program}>.debug
                COMMAND ${CMAKE_OBJCOPY} --strip-all --add-gnu-debuglink=$<TARGET_FILE:${program}>.debug $<TARGET_FILE:${program}>
                VERBATIM)
        endforeach()
    endif()

    file(GLOB tools CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tools/*.cpp)
    foreach(source ${tools})
        get_filename_component(name ${source} NAME_WE)
        add_executable(${name} ${source})
        target_link_libraries(${name} PRIVATE game)
    endforeach()

    file(GLOB bench CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/benchmarks/*.cpp)
    add_executable(bench ${bench})
    add_dependencies(bench tilvora localserver)  # some figures are of the programs themselves
    target_include_directories(bench PRIVATE ${PROJECT_SOURCE_DIR})
    target_link_libraries(bench PRIVATE game localserver_parts SDL2::SDL2 PkgConfig::GLES)
endif()
