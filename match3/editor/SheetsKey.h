#pragma once

#include "base/Function.h"
#include "engine/time/OwnRoutine.h"

#include <string>
#include <string_view>

namespace Puzzle::Match3 {

/// Access to the online tables. The designer grants it once, on a page of the service in the browser. The resulting key
/// is stored in the data folder, where only they can read it.
class SheetsKey final {
public:
    /// Preferences: file with the credentials of this application, name of the user, and scope of the access.
    static constexpr std::string_view CredentialsKey = "LevelSheets.Credentials", UserKey = "LevelSheets.User",
                                      ScopeKey = "LevelSheets.Scope";
    static constexpr const char* Folder = "googleToken"; // in the data folder
    using Done = std::function<void(const std::string& key)>;

    SheetsKey() = default;
    SheetsKey(const SheetsKey&) = delete;

    /// `done` gets an empty key if there are no credentials, or if access is refused. Another call replaces the
    /// previous one.
    void Ask(Done done);

private:
    Engine::OwnRoutine routine;
};

} // namespace Puzzle::Match3
