#pragma once

#include "sdk/log/BuildInfo.h"
#include "sdk/singletons/AssetSingleton.h"

namespace Modules::General {

/// Settings of the consent dialogs, and of the server that keeps the players' decisions.
class FeskPrivacySettings final : public AssetSingleton<FeskPrivacySettings> {
public:
    std::string appID;                                     // id of the game on the server
    std::string developmentServerUri, productionServerUri; // if empty, nothing is sent
    std::string developmentSecretKey, productionSecretKey; // never write them to the log
    std::string termsOfUseUri;
    float secondsForSendDataOnServer = 10;          // pause before failed requests are repeated
    float additionalDelayBeforeFirstGDPRPopup = -1; // seconds; below 0.1, it is 0.1
    /// True: players are not asked about personalised ads, and do not get them.
    bool shouldSkipGdprConsentPopup = true;
    /// True: players are not asked about personalised ads, because the device's system does that.
    bool skipPersonalizedAdsConsent = false;
    // For finding out whether the player's country demands consent: id of the game's ads, and a time limit.
    std::string publisherID;
    float maxSecondsBeforeEeaLocationResponse = 2;

    /// Services that are told of the player's decision; if empty, all of them. Analytics services are listed by their
    /// names, others by their full class names.
    std::vector<std::string> consentApiClasses;

    /// Returns true for an empty id, too. Logs what is wrong.
    bool IsAppIdValid() const;

    const std::string& ServerUri() const {
        return BuildInfo::IsDebugBuild ? developmentServerUri : productionServerUri;
    }
    const std::string& SecretKey() const {
        return BuildInfo::IsDebugBuild ? developmentSecretKey : productionSecretKey;
    }
    void Describe(Base::Fields& f) override {
        FIELDS(f, appID, developmentServerUri, productionServerUri, developmentSecretKey, productionSecretKey,
               termsOfUseUri, secondsForSendDataOnServer, additionalDelayBeforeFirstGDPRPopup,
               shouldSkipGdprConsentPopup, skipPersonalizedAdsConsent, publisherID, maxSecondsBeforeEeaLocationResponse,
               consentApiClasses);
    }
};

} // namespace Modules::General
