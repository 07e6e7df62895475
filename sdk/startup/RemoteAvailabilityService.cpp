#include "sdk/startup/RemoteAvailabilityService.h"

#include "sdk/abtests/AbTestRecords.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/ServiceContainer.h"
#include "sdk/services/Services.h"

namespace Modules::General {

void RemoteAvailabilityService::InitializeService(ServiceContainer& services, ServiceStart done) {
    const auto* abTests = services.GetService<IAbTestService>();
    const auto* data = abTests ? abTests->GetTestData<RemoteAvailabilityAbTestData>() : nullptr;
    if (!data || data->IsApplicationEnabled) {
        CustomDebug::Log("Application is allowed to run");
        return done(InitializationStatus::Success);
    }
    if (auto* popups = Services::SystemPopupService())
        popups->ShowPopupWithoutButtons("Error", "Sorry, this game is unavailable in your country");
    CustomDebug::LogError("Application is not allowed to run");
    done(InitializationStatus::Failed);
}

} // namespace Modules::General
