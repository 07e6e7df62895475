#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct zip;

namespace Engine {

/// A zip archive, read from memory. Its entries are unpacked when they are asked for.
class Archive {
public:
    /// Null when this is no archive.
    static std::shared_ptr<const Archive> Open(std::string bytes);

    /// An archive of these files: name and content.
    static std::string Pack(const std::vector<std::pair<std::string, std::string>>& files);

    /// The files, in the order of the archive. Names may hold folders, and anything else when they come from outside.
    const std::vector<std::string>& Names() const { return names; }

    /// None when there is no such file, it is damaged or it would unpack to more than `most` bytes.
    std::optional<std::string> Read(std::string_view name, std::size_t most = std::size_t(1) << 28) const;

    const std::string& Bytes() const { return bytes; }

private:
    explicit Archive(std::string bytes) : bytes(std::move(bytes)) {}

    const std::string bytes;
    std::shared_ptr<::zip> archive;
    std::vector<std::string> names;
};

} // namespace Engine
