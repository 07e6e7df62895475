# One set of rules for every file. The simulation must give the same result everywhere, so floating point is never
# contracted or reordered.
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
    # What players run keeps functions that are alike only once.
    target_link_options(compiler INTERFACE -fuse-ld=mold $<$<CONFIG:Release>:-Wl,--icf=safe>)
endif()

find_program(CCACHE ccache)
if(CCACHE)
    # Every checkout shares the cache: paths below its root are hashed as relative ones.
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
        ${CCACHE})
    # Tests name their files in what they say, which must not tell checkouts apart either.
    target_compile_options(compiler INTERFACE -fmacro-prefix-map=${CMAKE_SOURCE_DIR}/=)
endif()
