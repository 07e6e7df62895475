#pragma once

#include "app/network/InternetManager.h"

#include <optional>

namespace Dodi {

class StorageManager;

/// Service that knows in which country a player is. Without an address it isn't asked.
class GeoConfig final : public Engine::Config {
public:
    std::string address, user, password;
    void Describe(Base::Fields& f) override { FIELDS(f, address, user, password); }
};

/// Finds out the player's country from a service, or else from an earlier run. Loading another save does not change the
/// result.
class GeoManager {
public:
    GeoManager(InternetManager& internet, StorageManager& storage);
    GeoManager(const GeoManager&) = delete;
    ~GeoManager() { request.Abort(); }

    /// Two capital letters; empty while the country is unknown.
    const std::string& CachedCountryCode() const { return cachedCountryCode; }
    Base::Signal<const std::string&> OnCountryCodeChanged;

    /// Gets the country code, or nullopt if the country is unknown.
    using Done = std::function<void(std::optional<std::string> code)>;
    /// Asks the service. Callers during a request all get its answer.
    void LoadGeoAsync(Done done = {});
    /// Like LoadGeoAsync(), but calls `done` at once if the country is known.
    void TryGetGeoSync(Done done);

private:
    /// Returns an empty text if the answer has no country.
    static std::string ParseCountryCode(const Engine::WebAnswer& answer);
    void OnLoaded(const std::string& newCode);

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
