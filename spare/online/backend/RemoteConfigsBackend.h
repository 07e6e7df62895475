#pragma once

#include "online/configs/UsingConfig.h"
#include "spare/online/backend/ApplicationConfig.h"

#include <memory>
#include <set>

namespace ZephOnline {

/// The server's side of remote configs: says which one of a set a player gets. Testers get what they are meant to see;
/// players of a running test stay in it, also when they come to a newer config that goes on with it; all others get
/// the config for their version of the application, as a new player of a test or as one of its versions.
class RemoteConfigsBackend {
public:
    /// Reads all conditions and puts together all that players can get, so that requests are cheap. The warnings are
    /// for those who have written the conditions.
    static Base::Result<std::unique_ptr<RemoteConfigsBackend>> Create(const std::vector<ApplicationConfig>& configs,
                                                                      std::vector<std::string>* warnings = nullptr);
    ~RemoteConfigsBackend();

    /// `reported` is what the player says that he has, `stored` what he got last time.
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

    std::vector<Config> configs; // those for the newest applications first
    std::set<std::string> forcedConfigUserIDs;
};

} // namespace ZephOnline
