#include "tools/content/Build.h"

#include <cstdio>
#include <exception>

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "Usage: %s CONTENT_FOLDER TARGET_FOLDER\n", arguments[0]);
        return 2;
    }
    try {
        ContentBuild::Build(arguments[1], arguments[2]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "The content could not be built: %s\n", error.what());
        return 1;
    }
}
