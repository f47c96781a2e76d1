# Creates the program test_AREA for each folder tests/AREA and adds it to ctest. It is linked with the layer AREA and
# the layers below. If there is no such layer, it is linked with all layers. The tests of services, platform and model
# also need the layer session, because they log in to a game server. Benchmarks are linked with all layers.
#
# The tests themselves are compiled with -Og, because this takes a third less time than -O2.

enable_testing()
find_package(GTest REQUIRED)
add_custom_target(tests)
set(test_timeout 1200)  # in seconds; only stops tests that hang, so it must be long enough for a busy machine

if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    # g++ 14 warns about references to the player's data that the tests keep. They stay valid.
    add_compile_options(-Wno-dangling-reference)
endif()

add_library(test_main OBJECT tests/main.cpp)
set_source_files_properties(tests/main.cpp PROPERTIES COMPILE_DEFINITIONS VANTREL_CHECKOUT="${CMAKE_SOURCE_DIR}")
target_link_libraries(test_main PRIVATE GTest::gmock)
target_compile_options(test_main PRIVATE -Og)
target_precompile_headers(test_main PRIVATE tests/pch.h)

# Helpers for the tests of several areas. This is a static library, so that each program gets only the helpers that it
# uses. It may not be linked with the layers that the others need.
file(GLOB_RECURSE sources CONFIGURE_DEPENDS tests/support/*.cpp)
if(sources)
    add_library(test_support STATIC ${sources})
    target_include_directories(test_support PRIVATE tests)
    target_link_libraries(test_support PRIVATE GTest::gmock)
    target_compile_options(test_support PRIVATE -Og)
    target_precompile_headers(test_support REUSE_FROM test_main)
    target_compile_definitions(test_support PRIVATE VANTREL_SOURCE_DIR=".")
    link_system_libraries(test_support ${all_layers})
endif()

file(GLOB areas CONFIGURE_DEPENDS LIST_DIRECTORIES true RELATIVE ${CMAKE_SOURCE_DIR}/tests tests/*)
list(REMOVE_ITEM areas support)
foreach(area IN LISTS areas)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS tests/${area}/*.cpp)
    if(NOT sources)
        continue()
    endif()
    set(program test_${area})
    add_executable(${program} EXCLUDE_FROM_ALL ${sources} $<TARGET_OBJECTS:test_main>)
    add_dependencies(tests ${program})
    target_include_directories(${program} PRIVATE tests)
    target_compile_definitions(${program} PRIVATE VANTREL_SOURCE_DIR=".")
    target_compile_options(${program} PRIVATE -Og)
    target_precompile_headers(${program} REUSE_FROM test_main)
    if(TARGET test_support)
        target_link_libraries(${program} PRIVATE test_support)
    endif()
    target_link_libraries(${program} PRIVATE GTest::gmock)
    if(area MATCHES "^(services|platform|model)$")
        link_layers(${program} session)
    elseif(area IN_LIST all_layers)
        link_layers(${program} ${area})
    else()
        link_layers(${program} app)
    endif()
    if(area STREQUAL app)
        add_dependencies(${program} vantrel)  # the tests start the real program
    endif()
    # The tests of the whole client take long, so they are divided into parts that run at the same time. There are two
    # parts per core. The cores then finish at about the same time. No part reaches the time limit, even if somebody
    # runs the tests twice at the same time.
    set(parts 1)
    if(area STREQUAL app)
        cmake_host_system_information(RESULT parts QUERY NUMBER_OF_LOGICAL_CORES)
        math(EXPR parts "${parts} * 2")
    elseif(area STREQUAL model)
        set(parts 4)  # otherwise the other cores would wait for this program at the end
    endif()
    foreach(part RANGE 1 ${parts})
        set(name ${area})
        if(part GREATER 1)
            set(name ${area}-${part})
        endif()
        math(EXPR index "${part} - 1")
        add_test(NAME ${name} COMMAND ${program})
        set_tests_properties(${name} PROPERTIES TIMEOUT ${test_timeout}
            ENVIRONMENT "GTEST_TOTAL_SHARDS=${parts};GTEST_SHARD_INDEX=${index}")
    endforeach()
endforeach()

# The game server in the folder sandbox is a Python program with its own tests. Their names in ctest come from the
# files: test_bank.py becomes sandbox-bank.
add_custom_target(test_sandbox)
file(GLOB sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/sandbox sandbox/tests/test_*.py)
foreach(source IN LISTS sources)
    string(REGEX REPLACE ".*test_(.*)\\.py" "sandbox-\\1" name ${source})
    add_test(NAME ${name} COMMAND /usr/bin/python3 -m unittest ${source} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}/sandbox)
    set_tests_properties(${name} PROPERTIES TIMEOUT ${test_timeout})
endforeach()
add_test(NAME sandbox-types COMMAND /usr/bin/mypy --cache-dir ${CMAKE_BINARY_DIR}/mypy
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}/sandbox)
set_tests_properties(sandbox-types PROPERTIES TIMEOUT ${test_timeout})

add_test(NAME format COMMAND ${CMAKE_SOURCE_DIR}/tools/format --check)
# Checks all templates but only some pictures, because checking all pictures takes minutes.
add_test(NAME pictures COMMAND ${CMAKE_SOURCE_DIR}/tools/pictures --check Elements/* Emblems/* Flags/D* Map/Tower1 Portraits/1)

file(GLOB sources CONFIGURE_DEPENDS bench/*.cpp)
if(sources)
    find_package(benchmark REQUIRED)
    # The benchmarks use the helpers of the client's tests.
    file(GLOB players CONFIGURE_DEPENDS tests/app/*.cpp)
    list(FILTER players EXCLUDE REGEX "Test\\.cpp$")
    add_executable(bench EXCLUDE_FROM_ALL ${sources} ${players})
    target_compile_definitions(bench PRIVATE VANTREL_SOURCE_DIR="${CMAKE_SOURCE_DIR}")
    target_precompile_headers(bench REUSE_FROM precompiled)
    target_include_directories(bench PRIVATE tests)
    target_link_libraries(bench PRIVATE benchmark::benchmark_main test_support simdjson)
    link_layers(bench app)
endif()

if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
    file(GLOB sources CONFIGURE_DEPENDS fuzz/*.cpp)
    foreach(source IN LISTS sources)
        cmake_path(GET source STEM name)
        add_executable(fuzz_${name} EXCLUDE_FROM_ALL ${source})
        target_precompile_headers(fuzz_${name} REUSE_FROM precompiled)
        target_link_options(fuzz_${name} PRIVATE -fsanitize=fuzzer)
        # Link only the layer with the name of the file, because clang can't build all layers.
        link_layers(fuzz_${name} ${name})
    endforeach()
endif()
