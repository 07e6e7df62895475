#include "sdk/values/DataStateService.h"

#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "sdk/services/Services.h"

namespace Modules::General {

DataStateService& DataStateService::Instance() {
    if (auto* service = Services::GetService<DataStateService>()) return *service;
    Services::CreateServiceSingleton<DataStateService>(std::make_unique<DataStateService>());
    return Services::GetRequiredService<DataStateService>();
}

void DataStateService::Remove(const std::string& path) {
    Engine::App().preferences.Delete(path);
    if (values.erase(path) == 0) return;
    const std::string below = path + '.';
    const auto first = values.lower_bound(below);
    auto last = first;
    while (last != values.end() && last->first.starts_with(below)) ++last;
    values.erase(first, last);
}

} // namespace Modules::General
