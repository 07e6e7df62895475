#pragma once

#include "base/Function.h"
#include "engine/time/OwnRoutine.h"

#include <string>
#include <string_view>

namespace Puzzle::Match3 {

/// The right to read and change tables. The designer gives it once, on a page of the service in his browser. What came
/// of it is kept in the data folder, in a file that only he can read.
class SheetsKey final {
public:
    /// Settings: the file with which the service knows this application, whose right it is, and what it is for.
    static constexpr std::string_view CredentialsKey = "LevelSheets.Credentials", UserKey = "LevelSheets.User",
                                      ScopeKey = "LevelSheets.Scope";
    static constexpr const char* Folder = "googleToken"; // in the data folder
    using Done = std::function<void(const std::string& key)>;

    SheetsKey() = default;
    SheetsKey(const SheetsKey&) = delete;

    /// Without credentials, or when the right is refused, the key is empty. A new question takes the place of the last.
    void Ask(Done done);

private:
    Engine::OwnRoutine asking;
};

} // namespace Puzzle::Match3
