/*
 * Command-line entry of the content build: it either builds a content folder into a target folder
 * or deletes unused pictures from the listed art folders. It exits with 2 for wrong arguments and
 * 1 when the work throws.
 */
#include "tools/content/Build.h"
#include "tools/content/UnusedPictures.h"

#include <cstdio>
#include <exception>
#include <string_view>

int main(int count, char** arguments) {
    // The flag needs at least one folder after it, hence more than three arguments.
    const bool cleans = count > 3 && std::string_view(arguments[2]) == "--delete-unused-pictures";
    if (count != 3 && !cleans) {
        std::fprintf(stderr,
                     "Usage: %s CONTENT_FOLDER TARGET_FOLDER\n"
                     "       %s CONTENT_FOLDER --delete-unused-pictures FOLDER_OF_ART...\n",
                     arguments[0], arguments[0]);
        return 2;
    }
    try {
        if (cleans)
            ContentBuild::DeleteUnusedPictures(arguments[1], {arguments + 3, arguments + count});
        else
            ContentBuild::Build(arguments[1], arguments[2]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "The content could not be built: %s\n", error.what());
        return 1;
    }
}
