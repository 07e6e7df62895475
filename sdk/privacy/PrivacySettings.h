#pragma once

#include "sdk/log/BuildInfo.h"
#include "sdk/singletons/AssetSingleton.h"

namespace Modules::General {

class FeskPrivacySettings final : public AssetSingleton<FeskPrivacySettings> {
public:
    struct Server {
        std::string uri, secretKey;
        void Describe(Base::Fields& f) { f("uri", uri)("secretKey", secretKey); }
    };

    std::string appID;                          // by which the server knows the game
    Server developmentServer, productionServer; // without an address nobody is told anything
    std::string termsOfUseUri;
    float secondsForSendDataOnServer = 10; // until what has failed is sent again
    float additionalDelayBeforeFirstGDPRPopup = -1;
    /// Nobody is asked about personalised ads, and nobody gets them.
    bool shouldSkipGdprConsentPopup = true;

    const Server& GetServer() const { return BuildInfo::IsDebugBuild ? developmentServer : productionServer; }
    void Describe(Base::Fields& f) override {
        f("appID", appID)("developmentServer", developmentServer)("productionServer", productionServer);
        f("termsOfUseUri", termsOfUseUri)("secondsForSendDataOnServer", secondsForSendDataOnServer);
        f("additionalDelayBeforeFirstGDPRPopup", additionalDelayBeforeFirstGDPRPopup);
        f("shouldSkipGdprConsentPopup", shouldSkipGdprConsentPopup);
    }
};

} // namespace Modules::General
