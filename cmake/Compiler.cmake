# Compiler options of all targets. The simulation of levels must have the same results on every machine, so
# floating-point operations are never contracted or reordered.
add_library(compiler INTERFACE)
target_compile_options(compiler INTERFACE
    -Wall -Wextra -Werror -Wnon-virtual-dtor -Woverloaded-virtual -Wimplicit-fallthrough -Wno-missing-field-initializers
    -Wno-deprecated-declarations # the standard library's own stable_sort
    -ffp-contract=off -fno-fast-math -fvisibility-inlines-hidden)
target_include_directories(compiler INTERFACE ${CMAKE_SOURCE_DIR})

option(SANITIZE "Find memory faults and undefined behaviour while running" OFF)
if(SANITIZE)
    target_compile_options(compiler INTERFACE -fsanitize=address,undefined -fno-sanitize-recover=all
                           -fno-omit-frame-pointer)
    target_link_options(compiler INTERFACE -fsanitize=address,undefined)
endif()

find_program(MOLD mold)
if(MOLD)
    # In release builds, the linker merges identical functions.
    target_link_options(compiler INTERFACE -fuse-ld=mold $<$<CONFIG:Release>:-Wl,--icf=safe>)
endif()

find_program(CCACHE ccache)
if(CCACHE)
    # All checkouts share one cache, because paths below the root of a checkout are hashed as relative paths.
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
        ${CCACHE})
    # Tests contain the names of their files (__FILE__), which must not depend on the checkout either.
    target_compile_options(compiler INTERFACE -fmacro-prefix-map=${CMAKE_SOURCE_DIR}/=)
endif()
