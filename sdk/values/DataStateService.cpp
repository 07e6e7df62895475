#include "sdk/values/DataStateService.h"

#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "sdk/services/ServiceContainer.h"

namespace Modules::General {

DataStateService& DataStateService::Instance() { return Services::GetOrCreateService<DataStateService>(); }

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
