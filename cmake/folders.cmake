# Precompiles the standard library headers that most files include, which saves a fifth of the compile time.
# tools/check_includes finds files that use these headers without including them. All targets share one precompiled
# header. It is compatible with all of their options except -g0 and -D_REENTRANT, which SDL adds.
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU" AND NOT WHOLE AND NOT CMAKE_DISABLE_PRECOMPILE_HEADERS)
  set(headers <algorithm> <array> <charconv> <chrono> <cmath> <cstdint> <deque> <functional> <map> <memory> <optional> <set>
      <span> <string> <string_view> <unordered_map> <utility> <variant> <vector>)
  file(CONFIGURE OUTPUT standard_headers.cpp CONTENT "")
  add_library(standard_headers OBJECT ${PROJECT_BINARY_DIR}/standard_headers.cpp)
  target_precompile_headers(standard_headers PRIVATE ${headers})
  # g++ generates a different precompiled header each time, even from the same source. Make ccache compare this file
  # instead (CCACHE_PCH_EXTSUM in tools/build), so that all copies of the project can share its results.
  file(CONFIGURE OUTPUT CMakeFiles/standard_headers.dir/cmake_pch.hxx.gch.sum CONTENT "${headers}\n")
endif()
function(use_standard_headers name)
  if(TARGET standard_headers)
    target_precompile_headers(${name} REUSE_FROM standard_headers)
  endif()
endfunction()

# folder(battle/sim USES data base LIBS PkgConfig::X TESTS_USE data)
#
# Builds src/battle/sim as the library battle-sim, and tests/battle/sim as the test program battle-sim_test. Headers are
# included as "battle/sim/step.h". Only the headers of the folders in USES can be found, so a dependency in the wrong
# direction doesn't compile. LIBS are libraries whose headers can only be included by the folder's own sources. CHECKED
# marks tests that also run under the sanitisers, and CONTENT marks tests that load images or fonts.
function(folder path)
  cmake_parse_arguments(ARG "CHECKED;CONTENT" "" "USES;LIBS;TESTS_USE" ${ARGN})
  string(REPLACE "/" "-" name ${path})
  set(source_folder ${PROJECT_SOURCE_DIR}/src/${path})
  if(path STREQUAL server)  # The server's folder is next to src.
    set(source_folder ${PROJECT_SOURCE_DIR}/server)
  endif()
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${source_folder}/*.cpp ${source_folder}/*.h)
  string(REPLACE "/" "-" uses "${ARG_USES}")
  if(NOT sources)
    add_library(${name} INTERFACE)  # The folder has no sources yet.
    target_link_libraries(${name} INTERFACE ${uses})
    return()
  endif()
  add_library(${name} STATIC ${sources})
  set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
  folder_headers(${name} ${path} ${source_folder})
  target_link_libraries(${name} PUBLIC ${uses} PRIVATE ${ARG_LIBS})
  if(NOT PkgConfig::sdl2 IN_LIST ARG_LIBS)
    use_standard_headers(${name})
  endif()

  file(GLOB tests CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tests/${path}/*.cpp)
  if(tests)
    add_executable(${name}_test ${tests})
    use_standard_headers(${name}_test)
    if(NOT SANITIZE)
      # Optimise tests less: they account for a third of the compile time, but run only once.
      target_compile_options(${name}_test PRIVATE -O1 -Wno-mismatched-new-delete)
    endif()
    string(REPLACE "/" "-" tests_use "${ARG_TESTS_USE}")
    target_link_libraries(${name}_test PRIVATE ${name} ${tests_use} GTest::gtest GTest::gtest_main)
    # Define SOURCE_DIR and BINARY_DIR only for tests that use them: copies of the project can't share the compiler
    # cache's results if the compiler's arguments contain the project's path.
    execute_process(COMMAND grep -lE "SOURCE_DIR|BINARY_DIR|(ui|ui_common|cards|player)_test.h" -r ${PROJECT_SOURCE_DIR}/tests/${path}
                    OUTPUT_VARIABLE files_with_paths OUTPUT_STRIP_TRAILING_WHITESPACE)
    if(files_with_paths)
      target_compile_definitions(${name}_test PRIVATE SOURCE_DIR="${PROJECT_SOURCE_DIR}" BINARY_DIR="${PROJECT_BINARY_DIR}")
    endif()
    add_test(NAME ${name} COMMAND ${name}_test)
    set_tests_properties(${name} PROPERTIES TIMEOUT 600 ENVIRONMENT GTEST_BRIEF=1)
    if(ARG_CONTENT)
      add_dependencies(${name}_test content)
    endif()
    if(ARG_CHECKED)
      set_tests_properties(${name} PROPERTIES LABELS checked)
      set_property(GLOBAL APPEND PROPERTY CHECKED_TESTS ${name}_test)
    endif()
  endif()
endfunction()

# Creates the only path through which a folder's headers can be included: build/include/NAME/PATH is a link to src/PATH.
function(folder_headers name path source_folder)
  set(root ${PROJECT_BINARY_DIR}/include/${name})
  get_filename_component(parent ${root}/${path} DIRECTORY)
  file(MAKE_DIRECTORY ${parent})
  file(CREATE_LINK ${source_folder} ${root}/${path} SYMBOLIC)
  target_include_directories(${name} PUBLIC ${root})
endfunction()

# program(battle_run USES battle/skills): builds the program in programs/battle_run.
function(program name)
  cmake_parse_arguments(ARG "" "" "USES;LIBS" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/programs/${name}/*.cpp)
  add_executable(${name} ${sources})
  use_standard_headers(${name})
  string(REPLACE "/" "-" uses "${ARG_USES}")
  target_link_libraries(${name} PRIVATE ${uses} ${ARG_LIBS})
endfunction()
