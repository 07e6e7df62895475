#pragma once

#include <string>
#include <string_view>

namespace Modules::General {

/// What was decided when the program was built.
class BuildInfo {
public:
#ifdef DEBUG_TARGET
    static constexpr bool IsDebugBuild = true;
#else
    static constexpr bool IsDebugBuild = false;
#endif
    static constexpr bool IsUaBuild = false, IsChinaBuild = false; // of other markets

    static constexpr std::string_view BuildNumberKey = "BuildNumber", BranchKey = "GitBranch",
                                      GitCommitHashKey = "GitCommitHash";

    /// From the record that each build leaves beside its content, as "jenkins_build_info.json". Empty when it does not
    /// say.
    static std::string GetInfoByKey(std::string_view key);
};

} // namespace Modules::General
