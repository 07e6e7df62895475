#pragma once

#include "sdk/log/BuildInfo.h"
#include "sdk/singletons/AssetSingleton.h"

namespace Modules::General {

class FeskPrivacySettings final : public AssetSingleton<FeskPrivacySettings> {
public:
    std::string appID;                                     // by which the server knows the game
    std::string developmentServerUri, productionServerUri; // without an address nobody is told anything
    std::string developmentSecretKey, productionSecretKey; // nobody is shown them
    std::string termsOfUseUri;
    float secondsForSendDataOnServer = 10; // until what has failed is sent again
    float additionalDelayBeforeFirstGDPRPopup = -1;
    /// Nobody is asked about personalised ads, and nobody gets them.
    bool shouldSkipGdprConsentPopup = true;
    /// The device itself asks for that, where it can.
    bool skipPersonalizedAdsConsent = false;
    // By which the device is asked whether the player is where the law wants him to be asked, and how long it may take.
    std::string publisherID;
    float maxSecondsBeforeEeaLocationResponse = 2;

    /// The services that hear of the player's choice, in this order; without any, all do.
    /// Analytics services by their names, others by their full class names.
    std::vector<std::string> consentApiClasses;

    /// What is wrong with it stands in the log.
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
