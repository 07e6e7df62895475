/*
 * Finds the player's country code by asking a web service, and falls back on the code kept in
 * CommonStorage. An answer goes from LoadGeoAsync() through ParseCountryCode() to OnLoaded(),
 * which stores a new code, announces a change and then calls the callbacks. Callers that arrive
 * during a request wait for the same answer.
 */
#include "app/network/GeoManager.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/Json.h"
#include "engine/files/Base64.h"
#include "sdk/log/CustomDebug.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Engine::App;

namespace {
constexpr double TimeLimit = 3; // seconds
}

GeoManager::GeoManager(InternetManager& internet, StorageManager& storage)
    : internet(internet), storage(storage), config(App().content.Load<GeoConfig>("online/GeoConfig")) {
    LoadGeoAsync();
    // Offline, the call above has already ended with the stored code, so the server is asked once
    // a connection comes.
    if (config && !config->address.empty() && !internet.IsInternetAvailable())
        online = internet.InternetStatusChanged.Subscribe([this](bool isAvailable) {
            if (!isAvailable) return;
            online = {}; // once is enough
            LoadGeoAsync();
        });
}

void GeoManager::LoadGeoAsync(Done done) {
    if (done) waiting.push_back(std::move(done));
    // While a request runs, a further call just leaves its callback in `waiting`.
    if (std::exchange(isLoading, true)) return;
    // OnLoaded() runs before this returns, so `done` is called at once here.
    if (!config || config->address.empty() || !internet.IsInternetAvailable()) return OnLoaded("");
    request = App().web.Send(
        {.address = config->address,
         .headers = {{"Authorization", "Basic " + Engine::ToBase64(config->user + ":" + config->password)}},
         .timeLimit = TimeLimit},
        [this](const Engine::WebAnswer& answer) { OnLoaded(ParseCountryCode(answer)); });
}

void GeoManager::TryGetGeoSync(Done done) {
    if (cachedCountryCode.empty()) return LoadGeoAsync(std::move(done));
    done(cachedCountryCode);
}

std::string GeoManager::ParseCountryCode(const Engine::WebAnswer& answer) {
    const auto json = Engine::Json::Parse(answer.body);
    // Upper case comes before the check: "de" passes as "DE", while "DEU" and "D1" are rejected.
    const std::string code = json ? Base::Upper((*json)["place"]["address"]["country_code"].Text()) : "";
    const auto isLetter = [](char c) { return c >= 'A' && c <= 'Z'; };
    if (code.size() == 2 && std::ranges::all_of(code, isLetter)) return code;
    CustomDebug::LogWarning("[GeoIp] Load with error - " + answer.error + "\n\njson : " + answer.body);
    return "";
}

/// Without an answer, the country of an earlier run counts.
void GeoManager::OnLoaded(const std::string& newCode) {
    // Cleared before the callbacks run, so that one of them can start a new load.
    isLoading = false;
    std::string& stored = storage.GetOrCreateItem<CommonStorage>().CachedCountryCode;
    if (!newCode.empty() && newCode != stored) {
        CustomDebug::Log(
            Base::Format("[GeoIp] Code in storage ({0}) updated from Code on server ({1})", stored, newCode));
        stored = newCode;
        storage.MarkForSaving<CommonStorage>();
    }
    std::string code = newCode;
    if (code.empty()) code = cachedCountryCode;
    if (code.empty()) code = stored;
    if (!newCode.empty())
        CustomDebug::Log("[GeoIp] Code used from server " + code);
    else if (!code.empty())
        CustomDebug::Log("[GeoIp] Code used from storage " + code);
    // A callback that calls LoadGeoAsync() adds to the emptied list, not to the one being walked.
    const auto callbacks = std::exchange(waiting, {});
    // The field is replaced before the signal is raised, so listeners that call TryGetGeoSync()
    // get the new code.
    if (std::exchange(cachedCountryCode, code) != code) OnCountryCodeChanged.Raise(code);
    const auto result = cachedCountryCode.empty() ? std::nullopt : std::optional(cachedCountryCode);
    for (const Done& callback : callbacks) callback(result);
}

} // namespace Dodi
