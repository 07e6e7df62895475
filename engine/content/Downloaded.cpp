/*
 * Unpacks one file of a package into the download folder, and reads it only once its name has
 * given a path inside.
 */
#include "engine/content/Downloaded.h"

#include "engine/files/Archive.h"
#include "engine/files/Files.h"

namespace Engine {

bool AddToDownloadedContent(const Archive& package, const std::string& name) {
    const auto path = Files::Inside(DownloadedContent(), name);
    const auto content = path ? package.Read(name) : std::nullopt;
    return content && Files::Write(*path, *content) == FileResult::Done;
}

} // namespace Engine
