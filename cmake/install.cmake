# What users get: libgantt.so with its headers, the planning engine beside it, and the files by
# which CMake and pkg-config find them.

include(CMakePackageConfigHelpers)
include(GNUInstallDirs)

# One file of all that the libraries of src/ hold, with the packages that they use.
get_directory_property(libraries DIRECTORY src HOUSE_LIBRARIES)
get_directory_property(packages DIRECTORY src HOUSE_PACKAGES)
list(REMOVE_ITEM packages ${libraries} gantt_vocabulary)
list(REMOVE_DUPLICATES packages)
list(TRANSFORM libraries REPLACE "(.+)" "$<TARGET_OBJECTS:\\1>" OUTPUT_VARIABLE objects)

set(exports ${PROJECT_SOURCE_DIR}/src/control/exports.map)
add_library(gantt SHARED ${objects})
add_library(gantt::gantt ALIAS gantt)
target_link_libraries(gantt PRIVATE ${packages})
target_link_options(gantt PRIVATE LINKER:--version-script=${exports} LINKER:--gc-sections
                                  $<TARGET_PROPERTY:gantt_foundation,INTERFACE_LINK_OPTIONS>)
target_compile_features(gantt PUBLIC cxx_std_20)
target_include_directories(gantt PUBLIC $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}/include>
                                        $<INSTALL_INTERFACE:${CMAKE_INSTALL_INCLUDEDIR}>)
add_dependencies(gantt tarvus)  # which is looked for beside it
set_target_properties(gantt PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}
                                       VERSION ${PROJECT_VERSION} SOVERSION ${PROJECT_VERSION_MAJOR}
                                       LINK_DEPENDS ${exports})

install(TARGETS gantt EXPORT gantt)
install(TARGETS tarvus)
install(DIRECTORY include/gantt TYPE INCLUDE)
install(DIRECTORY web/ DESTINATION ${CMAKE_INSTALL_DATADIR}/gantt)
install(FILES THIRD-PARTY.md DESTINATION ${CMAKE_INSTALL_DATAROOTDIR}/doc/gantt)

set(package ${CMAKE_INSTALL_LIBDIR}/cmake/gantt)
install(EXPORT gantt NAMESPACE gantt:: FILE gantt-config.cmake DESTINATION ${package})
write_basic_package_version_file(gantt-config-version.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${PROJECT_BINARY_DIR}/gantt-config-version.cmake DESTINATION ${package})

# The prefix is chosen as late as the installing, so the file tells its paths from where it lies.
file(RELATIVE_PATH headers ${CMAKE_INSTALL_FULL_LIBDIR} ${CMAKE_INSTALL_FULL_INCLUDEDIR})
file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/gantt.pc @ONLY CONTENT [[
libdir=${pcfiledir}/..
includedir=${libdir}/@headers@

Name: gantt
Description: @PROJECT_DESCRIPTION@
Version: @PROJECT_VERSION@
Cflags: -I${includedir}
Libs: -L${libdir} -lgantt
]])
install(FILES ${PROJECT_BINARY_DIR}/gantt.pc DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig)
