#pragma once

#include <optional>
#include <string>

namespace Engine {

/// Reserves a folder for one running program, since a second one would overwrite what the first has saved. The second
/// one can leave a message for the first, and end.
class FolderLock {
public:
    /// `name`: the file in the folder that is locked. Locks of different files do not exclude each other.
    explicit FolderLock(const std::string& folder, const std::string& name = "lock");
    FolderLock(const FolderLock&) = delete;
    ~FolderLock();

    /// True also if the folder can't be locked, such as one that is read-only.
    bool IsOurs() const { return isOurs; }
    /// Leaves a message for the program that has the folder.
    void LeaveMessage(const std::string& message) const;
    /// Returns the last message of another program, and deletes it. The first one may be older than this lock.
    std::optional<std::string> TakeMessage() const;

private:
    const std::string messagePath;
    int file;
    bool isOurs;
};

} // namespace Engine
