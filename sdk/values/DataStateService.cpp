#include "sdk/values/DataStateService.h"

#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "sdk/services/Services.h"

namespace Modules::General {

DataStateService& DataStateService::Instance() { return Services::GetOrCreateService<DataStateService>(); }

void DataStateService::Remove(const std::string& path) {
    Engine::App().preferences.Delete(path, true);
    state.Remove(path);
}

} // namespace Modules::General
