#pragma once

#include "app/network/InternetManager.h"

namespace Dodi {

/// Who is asked for the player's country. The address and the account belong to the shipped build.
class GeoConfig final : public Engine::Config {
public:
    std::string address, userName, password; // no address: nobody
    void Describe(Base::Fields& f) override { f("address", address)("userName", userName)("password", password); }
};

/// Finds out which country the player is in. The save keeps it for the time without internet.
class GeoManager {
public:
    explicit GeoManager(InternetManager& internet);
    GeoManager(const GeoManager&) = delete;
    ~GeoManager() { request.Abort(); }

    Base::Signal<const std::string&> OnCountryCodeChanged;
    /// As "DE"; empty while nobody knows.
    const std::string& CachedCountryCode() const { return code; }

private:
    void Load();
    void Take(const std::string& newCode);

    const std::shared_ptr<const GeoConfig> config;
    std::string code;
    Engine::WebHandle request;
    Base::Connection internetCame;
};

} // namespace Dodi
