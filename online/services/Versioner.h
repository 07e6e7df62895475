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
    float recheckPeriod = 300; // seconds

    VersionData AppVersion() const;
    void Describe(Base::Fields& f) override;
};

/// Finds out from the server whether the player has to update the game. The last answer is stored, and used when the
/// server cannot be reached.
class Versioner : public ZephOnlineFeature {
public:
    Versioner(Network& network, const VersionerConfig& config) : ZephOnlineFeature(network, config), config(config) {}

    /// Asks the server which versions it accepts. `onFinished` gets what this means for the player.
    void GetVersion(std::function<void(VersionStatus)> onFinished);
    /// To be called in each frame. Repeats the request regularly until the server has answered once. Calls
    /// `onRestartRequired` if the player must update the game.
    void RecheckRequireds(std::function<void()> onRestartRequired);

    ZephOnline::VersionStatus VersionStatus() const { return status; }
    /// Returns the version to which the player should update, or an empty text.
    std::string VersionStatusDescription() const;

private:
    const VersionerConfig& config;
    ZephOnline::VersionStatus status = ZephOnline::VersionStatus::Unknown;
    double lastCheck = -1e9; // time of the last request, in seconds of Clock::UnscaledNow()
    bool isAnswered = false; // in this run of the game
};

} // namespace ZephOnline
