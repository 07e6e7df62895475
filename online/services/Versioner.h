#pragma once

#include "online/network/Network.h"
#include "online/services/VersionData.h"

namespace ZephOnline {

enum class VersionUsing { FromApplicationSettings, FromThisConfig };
ENUM_NAMES(VersionUsing, FromApplicationSettings, FromThisConfig);

class VersionerConfig : public ZephOnlineFeatureConfig {
public:
    ZephOnline::VersionUsing versionUsing = VersionUsing::FromApplicationSettings;
    VersionData appVersion;
    float recheckPeriod = 300;

    VersionData AppVersion() const;
    void Describe(Base::Fields& f) override;
};

/// Knows whether the player has to update the game. The server's last answer is kept for starts without a network.
class Versioner : public ZephOnlineFeature {
public:
    Versioner(Network& network, const VersionerConfig& config) : ZephOnlineFeature(network, config), config(config) {}

    void GetVersion(std::function<void(VersionStatus)> onFinished);
    /// Every frame. Asks again now and then until the server has answered once.
    void RecheckRequireds(std::function<void()> onRestartRequired);

    ZephOnline::VersionStatus VersionStatus() const { return status; }
    /// The version that the player should get, if any.
    std::string VersionStatusDescription() const;

private:
    const VersionerConfig& config;
    ZephOnline::VersionStatus status = ZephOnline::VersionStatus::Unknown;
    double lastCheck = -1e9;
    bool isAnswered = false;
};

} // namespace ZephOnline
