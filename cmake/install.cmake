# The library with its header, the programs, and what pkg-config and find_package(kx4) look for.
install(TARGETS kx4 EXPORT kx4 INCLUDES DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})
install(TARGETS torvenix_program ldq)

set(package_folder ${CMAKE_INSTALL_LIBDIR}/cmake/kx4)
install(EXPORT kx4 NAMESPACE kx4:: FILE kx4-config.cmake DESTINATION ${package_folder})
include(CMakePackageConfigHelpers)
write_basic_package_version_file(kx4-config-version.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${PROJECT_BINARY_DIR}/kx4-config-version.cmake DESTINATION ${package_folder})

# The prefix can be chosen as late as at the installation, so kx4.pc finds the header from its own place.
file(RELATIVE_PATH header_folder ${CMAKE_INSTALL_FULL_LIBDIR}/pkgconfig ${CMAKE_INSTALL_FULL_INCLUDEDIR})
configure_file(cmake/kx4.pc.in kx4.pc @ONLY)
install(FILES ${PROJECT_BINARY_DIR}/kx4.pc DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig)
