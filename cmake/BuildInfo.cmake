# Writes the number of the build (from the environment), its branch and its commit (from git) to the JSON file RECORD.
# Unknown values are left out. The file is not touched if it would stay the same.
cmake_minimum_required(VERSION 3.25)
set(BuildNumber "$ENV{BUILD_NUMBER}")
find_package(Git QUIET)
if(Git_FOUND)
    execute_process(COMMAND ${GIT_EXECUTABLE} branch --show-current
                    OUTPUT_VARIABLE GitBranch OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
    execute_process(COMMAND ${GIT_EXECUTABLE} rev-parse HEAD
                    OUTPUT_VARIABLE GitCommitHash OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
endif()
set(record "{}")
foreach(fact BuildNumber GitBranch GitCommitHash)
    if(${fact} MATCHES "^[A-Za-z0-9/._+-]+$")
        string(JSON record SET "${record}" ${fact} "\"${${fact}}\"")
    endif()
endforeach()
file(CONFIGURE OUTPUT ${RECORD} CONTENT "${record}\n" @ONLY)
