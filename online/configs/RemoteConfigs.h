#pragma once

#include "online/configs/RemoteConfigsSaves.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "online/configs/UserData.h"
#include "online/network/Network.h"

namespace ZephOnline {

enum class ConfigSource { Local, Remote };
ENUM_NAMES(ConfigSource, Local, Remote);

class RemoteConfigsConfig : public ZephOnlineFeatureConfig {
public:
    ConfigSource BuildConfigSource = ConfigSource::Local; // local: features keep what they were shipped with
    bool DiscardObsoleteCache = false;

    void Describe(Base::Fields& f) override;
};

/// Gets the configs of the features from the server, which may have others for some players.
class RemoteConfigs : public ZephOnlineFeature {
public:
    RemoteConfigs(Network& network, const RemoteConfigsConfig& config, RemoteFeaturesContainer& features);

    /// Called back in any case: without an answer features have what was kept last, or what they were shipped with.
    void LoadRemoteConfig(const RCUserDataBase& userData, const std::string& userId,
                          const std::string& forcedConfigUserID, std::function<void()> onFinish);
    /// The player can do something: with what was loaded the game gets on.
    void HaveDoneNoHarm() { saves.HasDoneNoHarm(); }
    /// Whether a load would bring something new.
    void RequestRemoteConfigChangesAvailability(const RCUserDataBase& userData, const std::string& userId,
                                                const std::string& forcedConfigUserID,
                                                std::function<void(bool)> onComplete);

    const ZephOnline::UsingConfig& UsingConfig() const { return saves.UsingConfig(); }
    /// What the last answer has changed in the player's tests.
    ZephOnline::UsingConfig::StateChange LastStateChanging() const { return lastStateChanging; }

private:
    void Request(const RCUserDataBase& userData, const std::string& userId, const std::string& forcedConfigUserID,
                 std::function<void(const std::optional<RemoteConfigResponse>&)> onAnswer);
    void Apply(const std::optional<RemoteConfigResponse>& answer);

    const RemoteConfigsConfig& config;
    RemoteFeaturesContainer& features;
    RemoteConfigsSaves saves;
    ZephOnline::UsingConfig::StateChange lastStateChanging = ZephOnline::UsingConfig::StateChange::Unknown;
};

} // namespace ZephOnline
