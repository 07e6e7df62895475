#pragma once

#include <optional>
#include <string>

namespace Engine {

/// A folder belongs to one running program: a second one would write over what the first has done since it began. It
/// can leave a message there, and go.
class FolderLock {
public:
    explicit FolderLock(const std::string& folder);
    FolderLock(const FolderLock&) = delete;
    ~FolderLock();

    /// Also where nothing can be written.
    bool IsOurs() const { return isOurs; }
    void Tell(const std::string& message) const;
    /// What the last one who came too late has said, once.
    std::optional<std::string> Heard() const;

private:
    const std::string messages;
    int file;
    bool isOurs;
};

} // namespace Engine
