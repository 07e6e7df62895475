/*
 * Asks the server for its version limits and turns them into a status for this game's version.
 * `GetVersion` stores each new answer and falls back on the stored one if the request fails.
 * `RecheckRequireds` calls it again at intervals until `isAnswered` is set.
 */
#include "online/services/Versioner.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/storage/CustomPrefs.h"

namespace ZephOnline {

namespace {

enum class VersionerProcess { GetApplicationVersion = 1 };
ENUM_NAMES(VersionerProcess, GetApplicationVersion);

struct GetVersionRequest : NoData {
    static constexpr auto ProcessType = VersionerProcess::GetApplicationVersion;
    using Data = VersionsData;
};

constexpr const char* SavedVersionsKey = "zephOnlineVersionerSavesVersionsData";

VersionsData SavedVersions() { return Modules::General::CustomPrefs::Get<VersionsData>(SavedVersionsKey); }

} // namespace

VersionData VersionerConfig::AppVersion() const {
    return versionUsing == VersionUsing::FromThisConfig
               ? appVersion
               : VersionData(Modules::General::TargetSettings::Instance().versionName);
}

void VersionerConfig::Describe(Base::Fields& f) {
    ZephOnlineFeatureConfig::Describe(f);
    FIELDS(f, versionUsing, appVersion, recheckPeriod);
}

void Versioner::GetVersion(std::function<void(ZephOnline::VersionStatus)> onFinished) {
    // Set before sending, so that `RecheckRequireds` does not send another request in each frame
    // while this one is pending.
    lastCheck = Engine::App().clock.UnscaledNow();
    Send(GetVersionRequest(), [this, onFinished = std::move(onFinished)](const std::optional<VersionsData>& answer) {
        // A later failure does not reset an earlier success.
        isAnswered |= answer.has_value();
        // Without an answer both values are equal, and nothing is written.
        const VersionsData saved = SavedVersions(), versions = answer.value_or(saved);
        if (versions != saved) Modules::General::CustomPrefs::Set(SavedVersionsKey, versions, true);
        status = versions.CheckVersionStatus(config.AppVersion());
        onFinished(status);
    });
}

void Versioner::RecheckRequireds(std::function<void()> onRestartRequired) {
    // With a period of 300 seconds, a request at 1000 is followed by the next one at 1300 at the
    // earliest. The initial `lastCheck` lies so far back that the first call need not wait.
    if (isAnswered || !config.HasServer() || Engine::App().clock.UnscaledNow() - lastCheck < config.recheckPeriod)
        return;
    GetVersion([onRestartRequired = std::move(onRestartRequired)](ZephOnline::VersionStatus newStatus) {
        if (newStatus == ZephOnline::VersionStatus::UpdateRequired) onRestartRequired();
    });
}

// Reads the stored limits, which `GetVersion` updates before it sets `status`.
std::string Versioner::VersionStatusDescription() const {
    switch (status) {
    case ZephOnline::VersionStatus::UpdateRequired: return SavedVersions().hard.AsString();
    case ZephOnline::VersionStatus::UpdateSoftlyRecommended: return SavedVersions().soft.AsString();
    default: return "";
    }
}

} // namespace ZephOnline
