#include "sdk/startup/RemoteAvailabilityService.h"

#include "engine/app/Log.h"
#include "sdk/abtests/AbTestRecords.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/services/ServiceContainer.h"

namespace Modules::General {

void RemoteAvailabilityService::InitializeService(ServiceContainer& services, ServiceStart start) {
    const auto* abTests = services.GetService<IAbTestService>();
    const auto* data = abTests ? abTests->GetTestData<RemoteAvailabilityAbTestData>() : nullptr;
    if (!data || data->IsApplicationEnabled) {
        Engine::Log::Message("Application is allowed to run");
        return start(InitializationStatus::Success);
    }
    if (auto* popups = Services::SystemPopupService())
        popups->ShowPopupWithoutButtons("Error", "Sorry, this game is unavailable in your country");
    Engine::Log::Error("Application is not allowed to run");
    start(InitializationStatus::Failed);
}

} // namespace Modules::General
