#include "app/network/GeoManager.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/content/Json.h"
#include "engine/files/Base64.h"

#include <utility>

namespace Dodi {

using Engine::App;

GeoManager::GeoManager(InternetManager& internet)
    : config(App().content.Load<GeoConfig>("online/GeoConfig")),
      code(Storage::GetOrCreate<CommonStorage>().CachedCountryCode) {
    if (!config || config->address.empty()) return;
    if (internet.IsInternetAvailable())
        Load();
    else
        internetCame = internet.InternetStatusChanged.Subscribe([this](bool isThere) {
            if (!isThere) return;
            internetCame = {};
            Load();
        });
}

void GeoManager::Load() {
    const std::string account = Engine::ToBase64(config->userName + ":" + config->password);
    request =
        App().web.Send({.address = config->address, .headers = {{"Authorization", "Basic " + account}}, .timeLimit = 3},
                       [this](const Engine::WebAnswer& answer) {
                           const auto json = Engine::Json::Parse(answer ? answer.body : "");
                           const std::string found =
                               json ? Base::Upper(json->At("place.address.country_code").Text("")) : "";
                           if (found.empty()) return Engine::Log::Warning("[GeoIp] Load with error - " + answer.error);
                           Take(found);
                       });
}

void GeoManager::Take(const std::string& newCode) {
    if (std::exchange(code, newCode) == newCode) return;
    Storage::GetOrCreate<CommonStorage>().CachedCountryCode = code;
    Storage::MarkForSaving<CommonStorage>();
    OnCountryCodeChanged.Raise(code);
}

} // namespace Dodi
