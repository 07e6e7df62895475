#pragma once

#include "app/network/InternetManager.h"

namespace Dodi {

class StorageManager;

/// Who tells in which country a player is. Without an address nobody is asked.
class GeoConfig final : public Engine::Config {
public:
    std::string address, user, password;
    void Describe(Base::Fields& f) override { FIELDS(f, address, user, password); }
};

/// Knows the player's country, by the last answer that there was.
class GeoManager {
public:
    GeoManager(InternetManager& internet, StorageManager& storage);
    GeoManager(const GeoManager&) = delete;
    ~GeoManager() { request.Abort(); }

    /// Two capital letters; empty while nobody knows.
    const std::string& CachedCountryCode() const;
    Base::Signal<const std::string&> OnCountryCodeChanged;

private:
    void Load();
    void Answered(const Engine::WebAnswer& answer);

    StorageManager& storage;
    const std::shared_ptr<const GeoConfig> config;
    Engine::WebHandle request;
    Base::Connection online;
};

} // namespace Dodi
