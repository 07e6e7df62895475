#pragma once

#include "app/network/InternetManager.h"

#include <optional>

namespace Dodi {

class StorageManager;

/// Who tells in which country a player is. Without an address nobody is asked.
class GeoConfig final : public Engine::Config {
public:
    std::string address, user, password;
    void Describe(Base::Fields& f) override { FIELDS(f, address, user, password); }
};

/// Knows the player's country. What it has found holds for the whole run, whatever save comes meanwhile.
class GeoManager {
public:
    GeoManager(InternetManager& internet, StorageManager& storage);
    GeoManager(const GeoManager&) = delete;
    ~GeoManager() { request.Abort(); }

    /// Two capital letters; empty while nobody knows.
    const std::string& CachedCountryCode() const { return cachedCountryCode; }
    Base::Signal<const std::string&> OnCountryCodeChanged;

    using Done = std::function<void(std::optional<std::string> code)>;
    /// Looks it up. All who ask at the same time get the one answer.
    void LoadGeoAsync(Done done = {});
    /// Answers at once when it is known.
    void TryGetGeoSync(Done done);

private:
    /// Empty when it is no answer.
    static std::string Read(const Engine::WebAnswer& answer);
    void Finish(const std::string& found);

    const InternetManager& internet;
    StorageManager& storage;
    const std::shared_ptr<const GeoConfig> config;
    std::string cachedCountryCode;
    bool isLoading = false;
    std::vector<Done> waiting;
    Engine::WebHandle request;
    Base::Connection online;
};

} // namespace Dodi
