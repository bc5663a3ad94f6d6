# How this project declares its libraries, tests, examples and benchmarks.

# house_library(NAME FOLDERS folder... [USES target...] [PRIVATE_USES target...] [EXPORTS file])
# A library of all sources in the named folders of src/ (subfolders are named on their own).
# With EXPORTS it is a shared one, of the names in that linker script.
# Its users can include its headers, as "folder/file.h", and those of the libraries it USES, but
# no others: each library offers its headers through a directory of links of its own.
function(house_library name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "EXPORTS" "FOLDERS;USES;PRIVATE_USES")
  set(offered ${CMAKE_BINARY_DIR}/include/${name})
  set(sources)
  foreach(folder IN LISTS arg_FOLDERS)
    file(GLOB found CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${folder}/*.cpp)
    list(APPEND sources ${found})
    file(GLOB headers CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${folder}/*.h
                                        ${PROJECT_SOURCE_DIR}/src/${folder}/*.inc)
    file(MAKE_DIRECTORY ${offered}/${folder})
    foreach(header IN LISTS headers)
      get_filename_component(file ${header} NAME)
      if(NOT EXISTS ${offered}/${folder}/${file})
        file(CREATE_LINK ${header} ${offered}/${folder}/${file} SYMBOLIC)
      endif()
    endforeach()
  endforeach()
  if(arg_EXPORTS)
    set(exports ${PROJECT_SOURCE_DIR}/src/${arg_EXPORTS})
    add_library(${name} SHARED ${sources})
    set_target_properties(${name} PROPERTIES CXX_VISIBILITY_PRESET hidden LINK_DEPENDS ${exports})
    target_link_options(${name} PRIVATE LINKER:--version-script=${exports})
  else()
    add_library(${name} STATIC ${sources})
  endif()
  set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
  target_include_directories(${name} PUBLIC ${offered})
  target_link_libraries(${name} PUBLIC ${arg_USES} PRIVATE ${arg_PRIVATE_USES})
endfunction()

# house_test(NAME FOLDERS folder... USES target...)
# A test program of all sources in the named folders of tests/; ctest knows each test by its name.
function(house_test name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "FOLDERS;USES")
  set(sources)
  foreach(folder IN LISTS arg_FOLDERS)
    file(GLOB found CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/${folder}/*.cpp)
    list(APPEND sources ${found})
  endforeach()
  add_executable(${name} ${sources})
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}/tests)
  # What is tested is optimised, the tests themselves need not be: they compile in half the time.
  target_compile_options(${name} PRIVATE -O0 -g1)
  target_link_libraries(${name} PRIVATE ${arg_USES} GTest::gtest GTest::gtest_main Threads::Threads)
  gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST TEST_PREFIX ${name}.)
endfunction()

# house_program(NAME SOURCES file... USES target...)
# An example or a benchmark.
function(house_program name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "SOURCES;USES")
  add_executable(${name} ${arg_SOURCES})
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR})
  target_link_libraries(${name} PRIVATE ${arg_USES})
endfunction()

# house_loads(NAME LIBRARY)
# NAME loads a shared library at run time: it includes its headers, and finds it under the path
# <LIBRARY>_FILE.
function(house_loads name library)
  string(TOUPPER ${library}_FILE file)
  target_include_directories(
    ${name} PRIVATE $<TARGET_PROPERTY:${library},INTERFACE_INCLUDE_DIRECTORIES>)
  target_compile_definitions(${name} PRIVATE ${file}="$<TARGET_FILE:${library}>")
  add_dependencies(${name} ${library})
endfunction()
