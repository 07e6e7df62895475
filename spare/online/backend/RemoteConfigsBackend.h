#pragma once

#include "online/configs/UsingConfig.h"
#include "spare/online/backend/ApplicationConfig.h"

#include <memory>
#include <set>

namespace ZephOnline {

/// Server side of remote configs: chooses the config for a player. Testers get the variant to which they are assigned.
/// Players of a running test stay in it, even if they get a newer config that continues the test. All others get the
/// config for their version of the application, as new players of a test or in one of its variants.
class RemoteConfigsBackend {
public:
    /// Parses all conditions, and prepares everything that players can get, so that requests are fast. `warnings` are
    /// for the authors of the conditions.
    static Base::Result<std::unique_ptr<RemoteConfigsBackend>> Create(const std::vector<ApplicationConfig>& configs,
                                                                      std::vector<std::string>* warnings = nullptr);
    ~RemoteConfigsBackend();

    /// `reported` is the config that the player's application names, `stored` the one that it got last time.
    RemoteConfigResponse RequestConfig(const RemoteConfigUserAdditionalInfo& user, const ConditionInput& input,
                                       const UsingConfig& reported, const std::optional<UsingConfig>& stored);

private:
    struct Config;
    struct Test;
    struct Choice;

    RemoteConfigsBackend();

    Config* FindApplicableConfig(const VersionData& appVersion);
    std::optional<Choice> ChooseForced(const std::string& userId) const;
    std::optional<Choice> ChooseRunningTest(const RemoteConfigUserAdditionalInfo& user, const UsingConfig& current);

    std::vector<Config> configs; // newest application versions first
    std::set<std::string> forcedConfigUserIDs;
};

} // namespace ZephOnline
