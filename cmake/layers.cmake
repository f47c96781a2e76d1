# Makes a library of object files out of each layer in the table of the top CMakeLists.txt.
#
# Classes register themselves from their own source files, which nothing else refers to, and layers may know one
# another in circles. So a program is linked with all object files of each layer that it needs, and not with archives,
# out of which the linker would pick.

find_package(PkgConfig REQUIRED)

# layer(NAME ON LAYER... CALLS SYSTEM_LIBRARY...)
function(layer name)
    cmake_parse_arguments(PARSE_ARGV 1 layer "" "" "ON;CALLS")
    set_property(GLOBAL APPEND PROPERTY LAYERS ${name})
    set_property(GLOBAL PROPERTY LAYER_${name}_ON ${layer_ON})
    set_property(GLOBAL PROPERTY LAYER_${name}_CALLS ${layer_CALLS})
endfunction()

# Sets OUT to the layer itself and all that it builds on, directly or not, as far as they have sources.
function(layer_closure name out)
    set(reached ${name})
    set(open ${name})
    while(open)
        list(POP_FRONT open next)
        get_property(below GLOBAL PROPERTY LAYER_${next}_ON)
        list(REMOVE_ITEM below ${reached})
        list(APPEND reached ${below})
        list(APPEND open ${below})
    endwhile()
    foreach(layer IN LISTS reached)
        if(TARGET ${layer})
            list(APPEND present ${layer})
        endif()
    endforeach()
    set(${out} ${present} PARENT_SCOPE)
endfunction()

# Gives a target the headers of the system libraries that these layers call, and links them if it is a program.
function(link_system_libraries target)
    foreach(layer IN LISTS ARGN)
        get_property(libraries GLOBAL PROPERTY LAYER_${layer}_CALLS)
        foreach(library IN LISTS libraries)
            if(NOT TARGET PkgConfig::${library})
                pkg_check_modules(${library} REQUIRED QUIET IMPORTED_TARGET GLOBAL ${library})
            endif()
            target_link_libraries(${target} PRIVATE PkgConfig::${library})
        endforeach()
    endforeach()
endfunction()

# Links a program with a layer and all that it builds on.
function(link_layers program name)
    layer_closure(${name} layers)
    foreach(layer IN LISTS layers)
        target_sources(${program} PRIVATE $<TARGET_OBJECTS:${layer}>)
    endforeach()
    link_system_libraries(${program} ${layers})
endfunction()

# One precompiled header for all layers. A target that owns one needs a source file, if only an empty one.
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/empty.cpp CONTENT "")
add_library(precompiled OBJECT ${CMAKE_BINARY_DIR}/empty.cpp)
target_precompile_headers(precompiled PRIVATE src/pch.h)

layers()
get_property(all_layers GLOBAL PROPERTY LAYERS)
foreach(layer IN LISTS all_layers)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS src/${layer}/*.cpp)
    list(REMOVE_ITEM sources ${CMAKE_SOURCE_DIR}/src/app/main.cpp)
    if(sources)
        add_library(${layer} OBJECT ${sources})
        target_precompile_headers(${layer} REUSE_FROM precompiled)
    endif()
endforeach()
foreach(layer IN LISTS all_layers)
    if(TARGET ${layer})
        layer_closure(${layer} closure)
        link_system_libraries(${layer} ${closure})
    endif()
endforeach()
