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
    ConfigSource BuildConfigSource = ConfigSource::Local; // Local: the server is not used
    bool DiscardObsoleteCache = false;

    void Describe(Base::Fields& f) override;
};

/// Loads the configs of features from the server, which can send different ones to different players.
class RemoteConfigs : public ZephOnlineFeature {
public:
    RemoteConfigs(Network& network, const RemoteConfigsConfig& config, RemoteFeaturesContainer& features);

    /// Loads the configs. `onFinish` is always called: if the server does not answer, features use the stored configs,
    /// or those of the shipped game.
    void LoadRemoteConfig(const RCUserDataBase& userData, const std::string& userId,
                          const std::string& forcedConfigUserID, std::function<void()> onFinish);
    /// Must be called when the game has started successfully with the loaded configs (see RemoteConfigsSaves).
    void ConfirmStart() { saves.ConfirmStart(); }
    /// Asks the server whether it has new configs, without using them.
    void RequestRemoteConfigChangesAvailability(const RCUserDataBase& userData, const std::string& userId,
                                                const std::string& forcedConfigUserID,
                                                std::function<void(bool)> onComplete);

    const ZephOnline::UsingConfig& UsingConfig() const { return saves.UsingConfig(); }
    /// How the last answer has changed the player's participation in A/B tests.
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
