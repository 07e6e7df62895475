/*
 * Logs the construction, start and calls of small sample services, so that the log shows the order
 * in which the initialization queue works. A component adds the services to the queue when it is
 * created, sets the callbacks and then calls Apply(). Each service reports its result through
 * `done`, and the completion callback looks the services up and calls them.
 */
#include "spare/sdk/startup/SampleServices.h"

#include "sdk/log/CustomDebug.h"
#include "sdk/services/Services.h"
#include "sdk/startup/InitializationQueue.h"

namespace Modules::General::Sample {

ServiceA::ServiceA() { CustomDebug::Log("ServiceA::ctor"); }
void ServiceA::InitializeService(ServiceContainer&, ServiceStart done) {
    CustomDebug::Log("ServiceA:: register");
    done(InitializationStatus::Success);
}
void ServiceA::Test() { CustomDebug::Log("ServiceA::Test"); }

void ServiceAMock::InitializeService(ServiceContainer&, ServiceStart done) { done(InitializationStatus::Success); }
void ServiceAMock::Test() { CustomDebug::Log("ServiceAMock::Test"); }

ServiceB::ServiceB() { CustomDebug::Log("ServiceB::ctor"); }
void ServiceB::InitializeService(ServiceContainer&, ServiceStart done) {
    CustomDebug::Log("ServiceB:: register");
    done(InitializationStatus::Success);
}
void ServiceB::Test() { CustomDebug::Log("ServiceB::Test"); }

void ServiceC::InitializeService(ServiceContainer&, ServiceStart done) {
    CustomDebug::Log("ServiceC::registered");
    done(InitializationStatus::Success);
}

void TestInitializationQueue::Created() {
    auto& queue = InitializationQueue::Instance().AddService<ServiceA>().AddService<ServiceB>();
    // Without a template, ServiceC is left out and the queue gets only the other two.
    if (serviceCPrefab) queue.AddService<ServiceC>(*serviceCPrefab);
    queue
        .SetOnComplete([] {
            // Services are looked up by interface, so this needn't change if ServiceAMock is
            // queued for ServiceA.
            if (auto* const a = Services::GetService<IServiceA>()) a->Test();
            if (auto* const b = Services::GetService<IServiceB>()) b->Test();
            if (const auto* const c = Services::GetService<IServiceC>())
                CustomDebug::Log("ServiceC::ObjectName " + c->ObjectName());
        })
        .SetOnError([](Base::TypeKey, InitializationStatus) { CustomDebug::LogError("Initialization queue failed!"); })
        .Apply();
}

} // namespace Modules::General::Sample
