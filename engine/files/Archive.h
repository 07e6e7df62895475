#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct zip;

namespace Engine {

/// Zip archive in memory. Its files are unpacked when they are read.
class Archive {
public:
    /// Returns null if this is no archive.
    static std::shared_ptr<const Archive> Open(std::string bytes);

    /// Returns an archive with these files, each given by name and content.
    static std::string Pack(const std::vector<std::pair<std::string, std::string>>& files);

    /// Names of the files, in the order of the archive. They may have folders in them, and anything else if the archive
    /// comes from outside.
    const std::vector<std::string>& Names() const { return names; }

    /// Returns nothing if there is no such file, if it is damaged, or if it would unpack to more than `maxSize` bytes.
    std::optional<std::string> Read(std::string_view name, std::size_t maxSize = std::size_t(1) << 28) const;

    const std::string& Bytes() const { return bytes; }

private:
    explicit Archive(std::string bytes) : bytes(std::move(bytes)) {}

    const std::string bytes;
    std::shared_ptr<::zip> archive;
    std::vector<std::string> names;
};

} // namespace Engine
