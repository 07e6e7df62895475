#pragma once

#include "sdk/singletons/AssetSingleton.h"

namespace Modules::General {

/// For the tools that make builds which stay within the team.
struct InternalPlatformSettings {
    bool shouldUseInternalSettingsForLocalBuild = false;
    std::string applicationIdentifier, additionalDefineSymbols;
    void Describe(Base::Fields& f) {
        FIELDS(f, shouldUseInternalSettingsForLocalBuild, applicationIdentifier, additionalDefineSymbols);
    }
};

/// Who the application is in its store, and the servers that it asks about itself.
class TargetSettings : public AssetSingleton<TargetSettings> {
public:
    std::string applicationIdentifier, applicationName, applicationCompany, versionName;
    std::string applicationStoreIdentifier, engineProjectId;
    InternalPlatformSettings internalSettings;

    /// The store's page of the game is "<host>/store/apps/details?id=", the server's time "<host>/v1/info/time". Where
    /// there is no host nobody is asked.
    std::string storeHost, timeHost;
    /// Goes into the id of a device when that is made.
    std::string deviceIdHashSalt;
    /// Signs the saves of players. With another one they cannot be read.
    std::string saveKey;

    void Describe(Base::Fields& f) override {
        FIELDS(f, applicationIdentifier, applicationName, applicationCompany, versionName, applicationStoreIdentifier,
               engineProjectId, internalSettings, storeHost, timeHost, deviceIdHashSalt, saveKey);
    }
};

} // namespace Modules::General
