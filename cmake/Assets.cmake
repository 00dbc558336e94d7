# The application's own folder, "app" beside the programs: everything in assets/, and the fonts. It holds copies, so that
# a build folder that is moved or copied keeps its own texts.
set(APP ${CMAKE_BINARY_DIR}/app)
file(MAKE_DIRECTORY ${APP})
file(GLOB parts RELATIVE ${PROJECT_SOURCE_DIR}/assets CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/assets/*)
file(GLOB_RECURSE assets CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/assets/*)
list(TRANSFORM parts PREPEND ${APP}/ OUTPUT_VARIABLE copies)
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/assets.stamp
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${copies}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${PROJECT_SOURCE_DIR}/assets ${APP}
    COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/assets.stamp
    DEPENDS ${assets} COMMENT "Copying the assets" VERBATIM)
add_custom_target(assets ALL DEPENDS ${CMAKE_BINARY_DIR}/assets.stamp)
add_dependencies(base assets)

if(TILVORA_DEVICE)
    # The system's own Python has the packaged fontTools; another one that stands first on the path may not.
    find_program(SYSTEM_PYTHON python3 PATHS /usr/bin NO_DEFAULT_PATH)
    find_program(SYSTEM_PYTHON python3 REQUIRED)
    add_custom_command(OUTPUT ${APP}/fonts/fonts.conf
        COMMAND ${CMAKE_COMMAND} -E rm -rf ${APP}/fonts
        COMMAND ${SYSTEM_PYTHON} ${PROJECT_SOURCE_DIR}/scripts/make_fonts.py ${APP}/fonts
        DEPENDS ${PROJECT_SOURCE_DIR}/scripts/make_fonts.py COMMENT "Laying out the fonts" VERBATIM)
    add_custom_target(fonts ALL DEPENDS ${APP}/fonts/fonts.conf)
    add_dependencies(device fonts)

    # Countries' flags; without the package players have a plain one.
    find_path(FLAGS iso-flags-png-320x240/de.png PATHS /usr/share NO_DEFAULT_PATH)
    if(FLAGS)
        add_custom_command(OUTPUT ${APP}/flags/de.png
            COMMAND ${CMAKE_COMMAND} -E rm -rf ${APP}/flags
            COMMAND ${SYSTEM_PYTHON} ${PROJECT_SOURCE_DIR}/scripts/make_flags.py ${FLAGS}/iso-flags-png-320x240 ${APP}/flags
            DEPENDS ${PROJECT_SOURCE_DIR}/scripts/make_flags.py COMMENT "Laying out the flags" VERBATIM)
        add_custom_target(flags ALL DEPENDS ${APP}/flags/de.png)
        add_dependencies(game flags)
    endif()
endif()
