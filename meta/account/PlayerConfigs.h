#pragma once

#include "online/configs/RemoteConfigs.h"

namespace Dodi {

class Analytics;
class Match3Progress;
class ZephOnlineCurrentAuthorization;

/// Remote configs for this player, chosen by account and progress. They may belong to an A/B test, which is reported to
/// analytics.
class PlayerConfigs final : public ZephOnline::RemoteConfigs {
public:
    PlayerConfigs(ZephOnline::Network& network, const ZephOnline::RemoteConfigsConfig& settings,
                  ZephOnline::RemoteFeaturesContainer& features, const ZephOnlineCurrentAuthorization& authorization,
                  const Match3Progress& progress, const Analytics& analytics);

    void Load(std::function<void()> onFinish);
    /// Asks whether the server has other configs for the player by now. They are applied at the next start.
    void CheckRemoteConfigChangesAvailability(std::function<void()> onResponseReceived = [] {});
    /// Id under which the server and testers know the player.
    std::string ConfigUserID() const;
    /// Sends an event if the player has joined or left an A/B test.
    void ReportTest() const;

    /// For developers: copies the settings of all features, or the variables that the server's conditions can use, as
    /// JSON to the clipboard.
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
