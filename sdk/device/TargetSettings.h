#pragma once

#include "sdk/singletons/AssetSingleton.h"

namespace Modules::General {

/// Settings for internal builds, read by build tools.
struct InternalPlatformSettings {
    bool shouldUseInternalSettingsForLocalBuild = false;
    std::string applicationIdentifier, additionalDefineSymbols;
    void Describe(Base::Fields& f) {
        FIELDS(f, shouldUseInternalSettingsForLocalBuild, applicationIdentifier, additionalDefineSymbols);
    }
};

/// Identity of the application in its store, addresses of servers, and keys.
class TargetSettings : public AssetSingleton<TargetSettings> {
public:
    std::string applicationIdentifier, applicationName, applicationCompany, versionName;
    std::string applicationStoreIdentifier, engineProjectId;
    InternalPlatformSettings internalSettings;

    /// Addresses of servers. The game's page in the store is "<storeHost>/store/apps/details?id=", the time is
    /// "<timeHost>/v1/info/time". If a host is empty, no request is sent.
    std::string storeHost, timeHost;
    /// Salt for the hash in DeviceInfo::RequestDeviceId().
    std::string deviceIdHashSalt;
    /// Key for signing the players' saves. Never change it: existing saves would be rejected.
    std::string saveKey;

    void Describe(Base::Fields& f) override {
        FIELDS(f, applicationIdentifier, applicationName, applicationCompany, versionName, applicationStoreIdentifier,
               engineProjectId, internalSettings, storeHost, timeHost, deviceIdHashSalt, saveKey);
    }
};

} // namespace Modules::General
