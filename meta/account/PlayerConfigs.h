#pragma once

#include "online/configs/RemoteConfigs.h"

namespace Dodi {

class Analytics;
class Match3Progress;
class ZephOnlineCurrentAuthorization;

/// What the server has set for this player: it knows him by his account and by how far he has got. That may be a test,
/// of which statistics learn.
class PlayerConfigs final : public ZephOnline::RemoteConfigs {
public:
    PlayerConfigs(ZephOnline::Network& network, const ZephOnline::RemoteConfigsConfig& settings,
                  ZephOnline::RemoteFeaturesContainer& features, const ZephOnlineCurrentAuthorization& authorization,
                  const Match3Progress& progress, const Analytics& analytics);

    void Load(std::function<void()> onFinish);
    /// Looks whether the server has other ones for the player by now. They come with the next start.
    void CheckRemoteConfigChangesAvailability(std::function<void()> onResponseReceived = [] {});
    /// As whom the server and testers know the player.
    std::string ConfigUserID() const;
    /// Statistics learn when the player has come into a test or out of it.
    void TellOfTest() const;

    /// What the server begins with: all settings of the features, and what its conditions can ask of players.
    void CopyClientConfigToClipboardAsJson() const;
    static void CopyClientVariablesToClipboardAsJson();

private:
    const ZephOnline::RemoteFeaturesContainer& features;
    const ZephOnlineCurrentAuthorization& authorization;
    const Match3Progress& progress;
    const Analytics& analytics;
    bool isNewAvailable = false;
    Base::Connection quitting;
};

} // namespace Dodi
