#include "app/network/GeoManager.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/Json.h"
#include "engine/files/Base64.h"
#include "sdk/log/CustomDebug.h"

namespace Dodi {

using Engine::App;

namespace {
constexpr double TimeLimit = 3; // seconds
}

GeoManager::GeoManager(InternetManager& internet, StorageManager& storage)
    : storage(storage), config(App().content.Load<GeoConfig>("online/GeoConfig")) {
    if (!config || config->address.empty()) return;
    if (internet.IsInternetAvailable())
        Load();
    else
        online = internet.InternetStatusChanged.Subscribe([this](bool isAvailable) {
            if (isAvailable) Load();
        });
}

const std::string& GeoManager::CachedCountryCode() const {
    return storage.GetOrCreateItem<CommonStorage>().CachedCountryCode;
}

void GeoManager::Load() {
    online = {}; // once is enough
    request = App().web.Send(
        {.address = config->address,
         .headers = {{"Authorization", "Basic " + Engine::ToBase64(config->user + ":" + config->password)}},
         .timeLimit = TimeLimit},
        [this](const Engine::WebAnswer& answer) { Answered(answer); });
}

void GeoManager::Answered(const Engine::WebAnswer& answer) {
    const auto read = Engine::Json::Parse(answer.body);
    const std::string code = read ? Base::Upper((*read)["place"]["address"]["country_code"].Text()) : "";
    auto& common = storage.GetOrCreateItem<CommonStorage>();
    if (code.empty()) {
        CustomDebug::LogWarning("[GeoIp] Load with error - " + answer.error + "\n\njson : " + answer.body);
        if (!common.CachedCountryCode.empty())
            CustomDebug::Log("[GeoIp] Code used from storage " + common.CachedCountryCode);
        return;
    }
    CustomDebug::Log("[GeoIp] Code used from server " + code);
    if (common.CachedCountryCode == code) return;
    CustomDebug::Log(Base::Format("[GeoIp] Code in storage ({0}) updated from Code on server ({1})",
                                  common.CachedCountryCode, code));
    common.CachedCountryCode = code;
    storage.MarkForSaving<CommonStorage>();
    OnCountryCodeChanged.Raise(code);
}

} // namespace Dodi
