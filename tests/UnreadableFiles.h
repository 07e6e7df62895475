#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>
#include <unistd.h>

/// While this object exists, the files that were in a folder before can't be read. Root may read every file: if root
/// runs the tests, the program acts as another user, unless the system refuses that.
class UnreadableFiles {
public:
    explicit UnreadableFiles(const std::string& folder) : folder(folder) {
        SetPermissions(std::filesystem::perms::none);
        constexpr uid_t nobody = 65534;
        if (user == 0 && chown(folder.c_str(), nobody, static_cast<gid_t>(-1)) == 0) isOtherUser = seteuid(nobody) == 0;
    }
    UnreadableFiles(const UnreadableFiles&) = delete;
    ~UnreadableFiles() {
        if (isOtherUser && seteuid(user) != 0) std::abort(); // all later tests would fail
        SetPermissions(std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    }

private:
    void SetPermissions(std::filesystem::perms permissions) const {
        for (const auto& entry : std::filesystem::directory_iterator(folder))
            if (entry.is_regular_file()) std::filesystem::permissions(entry, permissions);
    }

    const std::string folder;
    const uid_t user = geteuid();
    bool isOtherUser = false;
};
