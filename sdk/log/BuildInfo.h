#pragma once

#include <string>
#include <string_view>

namespace Modules::General {

/// Facts about this build.
class BuildInfo {
public:
#ifdef DEBUG_TARGET
    static constexpr bool IsDebugBuild = true;
#else
    static constexpr bool IsDebugBuild = false;
#endif
    static constexpr bool IsUaBuild = false, IsChinaBuild = false; // further kinds of builds; not used

    static constexpr std::string_view BuildNumberKey = "BuildNumber", BranchKey = "GitBranch",
                                      GitCommitHashKey = "GitCommitHash";

    /// Returns a value of "jenkins_build_info.json", which each build writes beside its content. Empty if there is
    /// none.
    static std::string GetInfoByKey(std::string_view key);
};

} // namespace Modules::General
