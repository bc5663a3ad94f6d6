# How this project declares its libraries, tests, examples and benchmarks. Files and subfolders are
# found by themselves; only a new library needs a line.

# Each configuring makes all links to headers anew (see house_library), so that a header that has
# moved can't be found any more through the library that had it.
file(REMOVE_RECURSE ${PROJECT_BINARY_DIR}/include)

# The files below a folder that match one of the patterns, without those of the subfolders EXCEPT.
function(house_find result folder)
  cmake_parse_arguments(PARSE_ARGV 2 arg "" "" "PATTERNS;EXCEPT")
  list(TRANSFORM arg_PATTERNS PREPEND ${folder}/)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS ${arg_PATTERNS})
  foreach(subfolder IN LISTS arg_EXCEPT)
    file(GLOB_RECURSE others ${folder}/${subfolder}/*)
    list(REMOVE_ITEM files "" ${others})
  endforeach()
  set(${result} ${files} PARENT_SCOPE)
endfunction()

# Adds sources to a target. A unity build compiles them in batches of about ten: most of its time goes
# into headers. Small folders of one room share a batch, so that a new file disturbs only its neighbours.
function(house_sources target)
  target_sources(${target} PRIVATE ${ARGN})
  set_target_properties(${target} PROPERTIES UNITY_BUILD_MODE GROUP)
  set(folders)
  foreach(source IN LISTS ARGN)
    cmake_path(GET source PARENT_PATH folder)
    cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR})
    list(APPEND folders "${folder}")
    list(APPEND "files of ${folder}" ${source})
  endforeach()
  list(SORT folders)
  list(REMOVE_DUPLICATES folders)

  set(size 0)
  set(room)
  foreach(folder IN LISTS folders)
    string(REGEX MATCH "^[^/]*/?[^/]*" room_of_folder "${folder}")
    list(LENGTH "files of ${folder}" count)
    math(EXPR together "${size} + ${count}")
    if(NOT room_of_folder STREQUAL room OR size GREATER_EQUAL 8 OR together GREATER 12)
      string(MAKE_C_IDENTIFIER "${folder}" batch)
      set(size 0)
    endif()
    set(room "${room_of_folder}")
    foreach(source IN LISTS "files of ${folder}")
      if(size EQUAL 12)
        string(APPEND batch _)
        set(size 0)
      endif()
      set_source_files_properties(${source} PROPERTIES UNITY_GROUP "${batch}")
      math(EXPR size "${size} + 1")
    endforeach()
  endforeach()
endfunction()

# house_library(NAME FOLDER folder... [EXCEPT subfolder...] [USES target...] [PRIVATE_USES target...]
#               [EXPORTS file] [OFFERS directory] [STATIC])
# A library of all that lies below some folders of src/, except subfolders that are libraries of
# their own. Unless it is STATIC it is a shared one, so that hundreds of test programs need not hold a copy
# each. With EXPORTS it shows only the names in that linker script.
# Its users can include its headers, as "folder/file.h", and those of the libraries it USES, but
# no others: each library offers its headers through a directory of links of its own. With OFFERS
# they get the headers of that directory, and none of the folder.
function(house_library name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "STATIC" "EXPORTS;OFFERS" "FOLDER;EXCEPT;USES;PRIVATE_USES")
  set(root ${CMAKE_CURRENT_SOURCE_DIR})
  set(sources)
  set(headers)
  foreach(folder IN LISTS arg_FOLDER)
    house_find(found ${root}/${folder} PATTERNS *.cpp EXCEPT ${arg_EXCEPT})
    list(APPEND sources ${found})
    house_find(found ${root}/${folder} PATTERNS *.h *.inc EXCEPT ${arg_EXCEPT})
    list(APPEND headers ${found})
  endforeach()

  set(offered ${PROJECT_BINARY_DIR}/include/${name})
  file(MAKE_DIRECTORY ${offered})
  foreach(header IN LISTS headers)
    file(RELATIVE_PATH path ${root} ${header})
    cmake_path(GET path PARENT_PATH folder)
    file(MAKE_DIRECTORY ${offered}/${folder})
    file(CREATE_LINK ${header} ${offered}/${path} SYMBOLIC)
  endforeach()

  if(NOT sources)
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE ${offered})
    target_link_libraries(${name} INTERFACE ${arg_USES})
    return()
  endif()
  if(arg_STATIC)
    add_library(${name} STATIC)
  else()
    add_library(${name} SHARED)
  endif()
  set_target_properties(${name} PROPERTIES DEFINE_SYMBOL "")  # its objects are also libgantt.so's
  if(arg_EXPORTS)
    set(exports ${root}/${arg_EXPORTS})
    set_target_properties(${name} PROPERTIES CXX_VISIBILITY_PRESET hidden LINK_DEPENDS ${exports})
    target_link_options(${name} PRIVATE LINKER:--version-script=${exports})
  elseif(NOT arg_STATIC)
    target_link_options(${name} PRIVATE LINKER:-Bsymbolic-functions)
    set_property(DIRECTORY APPEND PROPERTY HOUSE_LIBRARIES ${name})
    set_property(DIRECTORY APPEND PROPERTY HOUSE_PACKAGES ${arg_USES} ${arg_PRIVATE_USES})
  endif()
  house_sources(${name} ${sources})
  if(arg_OFFERS)
    target_include_directories(${name} PUBLIC ${arg_OFFERS} PRIVATE ${offered})
  else()
    target_include_directories(${name} PUBLIC ${offered})
  endif()
  target_link_libraries(${name} PUBLIC ${arg_USES} PRIVATE ${arg_PRIVATE_USES})
endfunction()

# house_texts(NAME file...)
# The library can include each of these files of src/ as a UTF-16 literal: "folder/file.ini.inc".
function(house_texts name)
  set(literals ${PROJECT_BINARY_DIR}/texts/${name})
  foreach(file IN LISTS ARGN)
    file(READ ${CMAKE_CURRENT_SOURCE_DIR}/${file} text)
    file(CONFIGURE OUTPUT ${literals}/${file}.inc CONTENT "uR\"text(@text@)text\"\n" @ONLY)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${file})
  endforeach()
  target_include_directories(${name} PRIVATE ${literals})
endfunction()

# house_resources(NAME folder)
# The library can include the files of this folder of the project as "folder.inc": a list of
# {"name", "content"}.
function(house_resources name folder)
  file(GLOB files RELATIVE ${PROJECT_SOURCE_DIR}/${folder} CONFIGURE_DEPENDS
       ${PROJECT_SOURCE_DIR}/${folder}/*)
  set(list "")
  foreach(file IN LISTS files)
    file(READ ${PROJECT_SOURCE_DIR}/${folder}/${file} text)
    string(APPEND list "{\"${file}\", R\"text(${text})text\"},\n")
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS
                 ${PROJECT_SOURCE_DIR}/${folder}/${file})
  endforeach()
  file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/texts/${name}/${folder}.inc CONTENT "@list@" @ONLY)
  target_include_directories(${name} PRIVATE ${PROJECT_BINARY_DIR}/texts/${name})
endfunction()

# house_program(NAME SOURCES file... USES target...)
# An example or a benchmark.
function(house_program name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "SOURCES;USES")
  add_executable(${name} ${arg_SOURCES})
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR})
  target_link_libraries(${name} PRIVATE ${arg_USES})
endfunction()

# house_drawings(USES target...)
# Each file and subfolder of the present folder that no program has yet is one that draws into the
# folder that it is given, and a test: ctest has it draw into pictures/.
function(house_drawings)
  cmake_parse_arguments(PARSE_ARGV 0 arg "" "" "USES")
  set(pictures ${CMAKE_CURRENT_BINARY_DIR}/pictures)
  file(MAKE_DIRECTORY ${pictures})
  file(GLOB sources CONFIGURE_DEPENDS *.cpp */main.cpp)
  foreach(source IN LISTS sources)
    cmake_path(GET source STEM name)
    set(parts ${source})
    if(name STREQUAL main)
      cmake_path(GET source PARENT_PATH folder)
      cmake_path(GET folder FILENAME name)
      file(GLOB parts CONFIGURE_DEPENDS ${folder}/*.cpp)
    endif()
    if(NOT TARGET ${name})
      house_program(${name} SOURCES ${parts} USES ${arg_USES})
      add_test(NAME ${name} COMMAND ${name} ${pictures})
    endif()
  endforeach()
endfunction()

# house_programs(RESULT PREFIX prefix FOLDER folder [EXCEPT subfolder...] USES target... [OF_ROOMS])
# One program for each folder with sources at or below FOLDER, named by the prefix and the folder's
# path: test_foundation_time. With OF_ROOMS it also has what lies in subfolders: the path has two
# names at most. RESULT lists them.
function(house_programs result)
  cmake_parse_arguments(PARSE_ARGV 1 arg "OF_ROOMS" "PREFIX;FOLDER" "EXCEPT;USES")
  house_find(sources ${CMAKE_CURRENT_SOURCE_DIR}/${arg_FOLDER} PATTERNS *.cpp EXCEPT ${arg_EXCEPT})
  set(programs)
  foreach(source IN LISTS sources)
    cmake_path(GET source PARENT_PATH folder)
    cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR})
    if(arg_OF_ROOMS)
      string(REGEX MATCH "^[^/]*/?[^/]*" folder ${folder})
    endif()
    string(MAKE_C_IDENTIFIER ${arg_PREFIX}${folder} name)
    list(APPEND programs ${name})
    list(APPEND sources_of_${name} ${source})
  endforeach()
  list(REMOVE_DUPLICATES programs)
  foreach(name IN LISTS programs)
    house_program(${name} USES ${arg_USES})
    house_sources(${name} ${sources_of_${name}})
  endforeach()
  set(${result} ${programs} PARENT_SCOPE)
endfunction()

# house_test(NAME program [argument...])
# A test for ctest. Those in the list LONG_TESTS begin first, in parts, so that no core waits for the
# last of them.
function(house_test name)
  if(name IN_LIST LONG_TESTS)
    add_test(NAME ${name} COMMAND ${PROJECT_SOURCE_DIR}/tests/in_parts ${ARGN})
    set_tests_properties(${name} PROPERTIES PROCESSORS 4 COST 1000)
  else()
    add_test(NAME ${name} COMMAND ${ARGN})
  endif()
endfunction()

# house_tests(FOLDER folder [EXCEPT subfolder...] USES target...)
# A test program for each room at or below a folder of tests/, which ctest runs as a whole.
# A test of threads has "Threads" in its name; its program has the label "threads", and the target
# thread_tests builds it.
function(house_tests)
  house_programs(programs OF_ROOMS PREFIX test_ ${ARGN})
  foreach(name IN LISTS programs)
    target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}/tests)
    # What is tested is optimised, the tests themselves need not be: they compile in half the time.
    target_compile_options(${name} PRIVATE -O0 "SHELL:-include failures.h")
    target_link_libraries(${name} PRIVATE GTest::gtest GTest::gtest_main Threads::Threads)
    house_test(${name} $<TARGET_FILE:${name}> --gtest_brief=1)
    get_target_property(sources ${name} SOURCES)
    foreach(source IN LISTS sources)
      file(STRINGS ${source} of_threads REGEX "^TEST.*Threads")
      if(of_threads)
        add_dependencies(thread_tests ${name})
        set_tests_properties(${name} PROPERTIES LABELS threads)
      endif()
    endforeach()
  endforeach()
endfunction()

# house_includes(NAME LIBRARY)
# NAME loads a shared library at run time: it includes its headers, without linking it.
function(house_includes name library)
  target_include_directories(
    ${name} PRIVATE $<TARGET_PROPERTY:${library},INTERFACE_INCLUDE_DIRECTORIES>)
  add_dependencies(${name} ${library})
endfunction()

# house_loads(NAME LIBRARY)
# The same, and NAME finds the library under the path <LIBRARY>_FILE.
function(house_loads name library)
  house_includes(${name} ${library})
  string(TOUPPER ${library}_FILE file)
  target_compile_definitions(${name} PRIVATE ${file}="$<TARGET_FILE:${library}>")
endfunction()
