# One folder is one library with one test program.
#
#   add_module(engine/base USES fmt::fmt)
#
# builds src/engine/base/*.cpp as `engine_base` and its *_test.cpp as `engine_base_test`, which ctest runs.
# USES lists the module's dependencies; its own users get them too. TEST_USES lists those of the tests alone.
# FOLDERS names subfolders that belong to the same library.
# WITHOUT names a file that is a program of its own, as main.cpp always is.
# A project that includes this one gets no tests.
function(add_module path)
  cmake_parse_arguments(PARSE_ARGV 1 module "" "WITHOUT" "USES;TEST_USES;FOLDERS")
  string(REPLACE "/" "_" name ${path})
  set(folder ${PROJECT_SOURCE_DIR}/src/${path})

  set(patterns ${folder}/*.cpp)
  foreach(subfolder ${module_FOLDERS})
    list(APPEND patterns ${folder}/${subfolder}/*.cpp)
  endforeach()
  file(GLOB sources CONFIGURE_DEPENDS ${patterns})
  set(tests ${sources})
  list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
  list(FILTER sources EXCLUDE REGEX "(_test|/main)\\.cpp$")
  list(REMOVE_ITEM sources ${folder}/${module_WITHOUT})

  if(sources)
    add_library(${name} STATIC ${sources})
    set(scope PUBLIC)
  else()
    add_library(${name} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_include_directories(${name} ${scope} ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(${name} ${scope} ${module_USES})
  target_compile_features(${name} ${scope} cxx_std_20)
  if(NOT PROJECT_IS_TOP_LEVEL)
    return()
  endif()
  if(sources AND NOT path STREQUAL engine/base)
    target_precompile_headers(${name} REUSE_FROM engine_base)
  endif()
  if(sources AND NOT path MATCHES "^net/")
    # Components and systems register themselves: keep object files that nothing refers to.
    target_link_options(${name} INTERFACE "LINKER:--whole-archive,$<TARGET_FILE:${name}>,--no-whole-archive")
  endif()

  if(tests)
    add_executable(${name}_test ${tests})
    target_precompile_headers(${name}_test REUSE_FROM every_test)
    target_link_libraries(${name}_test PRIVATE ${name} ${module_TEST_USES} every_test GTest::gmock GTest::gtest_main)
    add_test(NAME ${name} COMMAND ${name}_test WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
  endif()
endfunction()
