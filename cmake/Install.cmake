# What `cmake --install build/release` lays out: the programs beside their folder, as they lie in the build folder, a link to
# the game, and what a desktop knows it by. `cpack --preset release` makes a Debian package of that.
include(GNUInstallDirs)
set(OWN ${CMAKE_INSTALL_LIBEXECDIR}/tilvora)
set(ICONS ${CMAKE_INSTALL_DATADIR}/icons/hicolor/scalable/apps)
# The list of what was installed before: another user's can't be written anew, and would stop this installation.
install(CODE "file(REMOVE ${CMAKE_BINARY_DIR}/install_manifest.txt)")
# Folders that are new are open to all users, whatever the umask of whoever installs the game.
install(CODE "execute_process(COMMAND sh -c [[umask 022 && mkdir -p \"$0\" && cd \"$0\" && mkdir -p \"$@\"]]
    \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}\" ${CMAKE_INSTALL_BINDIR} ${OWN} ${CMAKE_INSTALL_DATADIR}/applications ${ICONS})")
install(TARGETS tilvora localserver DESTINATION ${OWN})
install(DIRECTORY ${APP} DESTINATION ${OWN})
file(RELATIVE_PATH game ${CMAKE_INSTALL_FULL_BINDIR} ${CMAKE_INSTALL_FULL_LIBEXECDIR}/tilvora/tilvora)
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
file(CREATE_LINK ${game} ${CMAKE_BINARY_DIR}/bin/tilvora SYMBOLIC)
install(FILES ${CMAKE_BINARY_DIR}/bin/tilvora DESTINATION ${CMAKE_INSTALL_BINDIR})
install(FILES ${PROJECT_SOURCE_DIR}/cmake/tilvora.desktop DESTINATION ${CMAKE_INSTALL_DATADIR}/applications)
install(FILES ${PROJECT_SOURCE_DIR}/assets/art/tilvora.svg DESTINATION ${ICONS})

set(CPACK_PACKAGE_CONTACT Tilvora)
set(CPACK_PACKAGE_DESCRIPTION "You play whole games with people or robots, by mouse or finger.")
set(CPACK_STRIP_FILES ON)
set(CPACK_DEBIAN_PACKAGE_SECTION games)
string(TIMESTAMP now %Y%m%d%H%M%S UTC)  # apt installs no package again whose version it has
set(CPACK_DEBIAN_PACKAGE_VERSION ${PROJECT_VERSION}+${now})
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
# The first is loaded only when a window opens; the second tells browsers whose the links are.
set(CPACK_DEBIAN_PACKAGE_DEPENDS "libgl1, desktop-file-utils")
include(CPack)
