# Creates an object library for each layer in the table of the top CMakeLists.txt.
#
# Classes register themselves in their source files. Often nothing else refers to these files, so the linker would leave
# them out of a static library. Programs are therefore linked with all object files of the layers that they use.

# Prefer /usr/bin, because the pkg-config of conda doesn't find the system's libraries. The environment variable
# PKG_CONFIG can name another one.
if(NOT DEFINED ENV{PKG_CONFIG})
    find_program(PKG_CONFIG_EXECUTABLE pkg-config PATHS /usr/bin NO_DEFAULT_PATH)
endif()
find_package(PkgConfig REQUIRED)

# layer(NAME ON LAYER... CALLS SYSTEM_LIBRARY...)
function(layer name)
    cmake_parse_arguments(PARSE_ARGV 1 layer "" "" "ON;CALLS")
    get_property(known GLOBAL PROPERTY LAYERS)
    foreach(below IN LISTS layer_ON)
        if(NOT below IN_LIST known)
            message(FATAL_ERROR "Layer ${name} can only build on layers that stand above it in the table, not on ${below}")
        endif()
    endforeach()
    set_property(GLOBAL APPEND PROPERTY LAYERS ${name})
    set_property(GLOBAL PROPERTY LAYER_${name}_ON ${layer_ON})
    set_property(GLOBAL PROPERTY LAYER_${name}_CALLS ${layer_CALLS})
endfunction()

# Sets OUT to the layer and all layers that it uses directly or indirectly. Leaves out layers without source files.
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

# Makes the system libraries of these layers available to a target. A program is also linked with them.
function(link_system_libraries target)
    foreach(layer IN LISTS ARGN)
        get_property(libraries GLOBAL PROPERTY LAYER_${layer}_CALLS)
        foreach(library IN LISTS libraries)
            if(NOT TARGET PkgConfig::${library})
                pkg_check_modules(${library} REQUIRED IMPORTED_TARGET GLOBAL ${library})
            endif()
            target_link_libraries(${target} PRIVATE PkgConfig::${library})
        endforeach()
    endforeach()
endfunction()

# Links a program with a layer and all layers that it uses.
function(link_layers program name)
    layer_closure(${name} layers)
    foreach(layer IN LISTS layers)
        target_sources(${program} PRIVATE $<TARGET_OBJECTS:${layer}>)
    endforeach()
    link_system_libraries(${program} ${layers})
endfunction()

# The precompiled header for all layers. Its target needs at least one source file, so create an empty one.
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/empty.cpp CONTENT "")
add_library(precompiled OBJECT ${CMAKE_BINARY_DIR}/empty.cpp)
target_precompile_headers(precompiled PRIVATE src/pch.h)

# These files compute every pixel of each frame, so the tests would spend a quarter of their time in them. They are
# therefore always optimised. The precompiled header can't be used with other options than its own.
set_source_files_properties(
    src/engine/drawing/Painter.cpp src/engine/drawing/PixelRows.cpp src/engine/drawing/SoftwareDrawing.cpp
    src/engine/graphics/Texture.cpp
    PROPERTIES COMPILE_OPTIONS -O2 SKIP_PRECOMPILE_HEADERS ON)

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
