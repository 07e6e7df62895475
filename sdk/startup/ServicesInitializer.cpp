#include "sdk/startup/ServicesInitializer.h"

#include "base/ClassName.h"
#include "base/ErrorText.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/privacy/PrivacyManager.h"
#include "sdk/privacy/PrivacySettings.h"
#include "sdk/services/Services.h"

#include <algorithm>

namespace Modules::General {

/// Logs the failure of an asynchronous start. `task` is the number of the thread, or empty if the thread was not
/// started yet.
static void LogFailedStart(const std::string& task) {
    CustomDebug::LogFormat("Task {0} Exception Message {1}", task, Base::ErrorText());
}

std::string IInitializable::ConsentName() const { return std::string(Base::ClassName(typeid(*this))); }

ServicesInitializer::~ServicesInitializer() = default;

void ServicesInitializer::Initialize(const std::vector<IInitializable*>& services, ServiceStart done) {
    using enum InitializationStatus;
    waitingStart = OnInitialized.Subscribe(
        [done = std::move(done)](InitializationStatus status) { done(status == Failed ? Warning : Success); });
    Initialize(services);
}

void ServicesInitializer::Initialize(const std::vector<IInitializable*>& services) {
    if (services.empty()) {
        BeforeInitializationCallback(InitializationStatus::None);
        OnInitialized.Raise(InitializationStatus::None);
        return;
    }
    if (auto* privacy = Services::PrivacyManager())
        reports += privacy->ConsentChanged.SubscribeAs(this, [this](bool isConsentAvailable) {
            const auto& names = FeskPrivacySettings::Instance().consentApiClasses;
            if (names.empty())
                for (auto* service : availableServices) service->SetUserConsent(isConsentAvailable);
            for (const std::string& name : names)
                for (auto* service : availableServices)
                    if (service->ConsentName() == name) service->SetUserConsent(isConsentAvailable);
        });
    for (auto* service : services) {
        if (std::ranges::find(initializingServices, service) != initializingServices.end()) continue;
        initializingServices.push_back(service);
        toStart.push_back(service);
        reports += service->OnServiceInitialized.SubscribeAs(this, [this](IInitializable& reporter, auto status) {
            if (std::this_thread::get_id() == mainThread)
                OnServiceStarted(reporter, status);
            else
                PostToMainThread([this, &reporter, status] { OnServiceStarted(reporter, status); });
        });
    }
    StartNext();
}

void ServicesInitializer::StartNext() {
    while (!toStart.empty() && !isWorkerBusy) {
        IInitializable& service = *toStart.front();
        const bool isAsync = service.IsAsyncInitializationEnabled();
        toStart.pop_front();
        const auto* privacy = Services::PrivacyManager();
        const bool isConsentAvailable = !privacy || privacy->IsUserConsentAvailable();
        const auto& names = FeskPrivacySettings::Instance().consentApiClasses;
        const bool getsConsent = !privacy || names.empty() || Base::Contains(names, service.ConsentName());
        const auto start = [&service, getsConsent, isConsentAvailable] {
            if (getsConsent) service.SetUserConsent(isConsentAvailable);
            service.Initialize();
        };
        try {
            if (!isAsync) {
                start();
                continue;
            }
            service.PreInitialize();
        } catch (...) {
            if (isAsync)
                LogFailedStart("");
            else
                Engine::Log::Exception("the start of a service");
            OnServiceStarted(service, InitializationStatus::Failed);
            continue;
        }
        isWorkerBusy = true;
        worker = std::jthread([this, &service, start] {
            bool failed = false;
            try {
                start();
            } catch (...) {
                failed = true;
                LogFailedStart(std::to_string(std::hash<std::thread::id>()(std::this_thread::get_id())));
            }
            PostToMainThread([this, &service, failed] {
                isWorkerBusy = false;
                if (failed) OnServiceStarted(service, InitializationStatus::Failed);
                StartNext();
            });
        });
    }
}

void ServicesInitializer::OnServiceStarted(IInitializable& service, InitializationStatus status) {
    if (status == InitializationStatus::Failed) {
        isAnyServiceInitializationFailed = true;
        Engine::Log::Error(Base::Format("Service {0} initialized with status {1}", Base::ClassName(typeid(service)),
                                        Base::NameOf(status)));
    }
    SetAvailable(service, status != InitializationStatus::Failed && status != InitializationStatus::Skipped);
    std::erase(initializingServices, &service);
    if (!initializingServices.empty()) return;

    PostToMainThread([this] {
        const auto result =
            isAnyServiceInitializationFailed ? InitializationStatus::Failed : InitializationStatus::Success;
        BeforeInitializationCallback(result);
        OnInitialized.Raise(result);
        AfterInitializationCallback(result);
    });
}

void ServicesInitializer::SetAvailable(IInitializable& service, bool isAvailable) {
    const auto found = std::ranges::find(availableServices, &service);
    if ((found != availableServices.end()) == isAvailable) return;
    if (isAvailable)
        availableServices.push_back(&service);
    else
        availableServices.erase(found);
    AvailableServicesChanged(service, isAvailable);
}

void ServicesInitializer::PostToMainThread(std::function<void()> work) {
    Engine::App().Post(lifetime.Guard(std::move(work)));
}

} // namespace Modules::General
