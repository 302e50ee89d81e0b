# Includes go downwards: a layer includes only itself and the layers that it stands on, directly or through others, by
# the `layer` lines of src/CMakeLists.txt.
#
#     cmake -DSOURCES=src -P tests/layers.cmake
cmake_minimum_required(VERSION 3.25)
get_filename_component(SOURCES ${SOURCES} ABSOLUTE)

file(STRINGS ${SOURCES}/CMakeLists.txt lines REGEX "^layer\\(")
foreach(line ${lines})
  string(REGEX MATCHALL "[^ ()]+" words ${line})
  list(POP_FRONT words command layer)
  cmake_parse_arguments(arg "QUICK;BATCHED" "" "ON;USES" ${words})
  set(allowed_${layer} ${layer})
  foreach(lower ${arg_ON})
    list(APPEND allowed_${layer} ${allowed_${lower}})
  endforeach()
endforeach()

file(GLOB_RECURSE files RELATIVE ${SOURCES} ${SOURCES}/*.h ${SOURCES}/*.cpp ${SOURCES}/*.inc)
if(NOT files)
  message(FATAL_ERROR "there are no sources in ${SOURCES}")
endif()
foreach(file ${files})
  string(REGEX MATCH "^[^/]+" layer ${file})
  file(STRINGS ${SOURCES}/${file} includes REGEX "^ *# *include *[\"<]")
  foreach(include ${includes})
    string(REGEX MATCH "([\"<])([^/\">]+)" match ${include})
    set(included ${CMAKE_MATCH_2})
    if(CMAKE_MATCH_1 STREQUAL "<" AND NOT DEFINED allowed_${included})
      continue()  # a library's
    endif()
    if(NOT included IN_LIST allowed_${layer} OR include MATCHES "/\\.\\./")
      message(SEND_ERROR "${file}: ${layer} does not stand on what it includes: ${include}")
    endif()
  endforeach()
endforeach()
