#pragma once

#include "engine/scene/SceneObject.h"
#include "sdk/startup/IInitializableService.h"

#include <string>

// Samples for the initialization queue: a service that is a class, one that replaces another one, and one that is a
// component on a template.
namespace Modules::General::Sample {

class IServiceA {
public:
    virtual ~IServiceA() = default;
    virtual void Test() = 0;
};
class IServiceB {
public:
    virtual ~IServiceB() = default;
    virtual void Test() = 0;
};
class IServiceC {
public:
    virtual ~IServiceC() = default;
    virtual std::string ObjectName() const = 0;
};

class ServiceA final : public IServiceA, public IInitializableService {
public:
    using InQueue = InitQueueService<10, IServiceA>;
    ServiceA();
    void InitializeService(ServiceContainer& services, ServiceStart done) override;
    void Test() override;
};

/// Replacement for ServiceA that does nothing, for example in tests.
class ServiceAMock final : public IServiceA, public IInitializableService {
public:
    using InQueue = InitQueueService<10, IServiceA>;
    void InitializeService(ServiceContainer& services, ServiceStart done) override;
    void Test() override;
};

class ServiceB final : public IServiceB, public IInitializableService {
public:
    using InQueue = InitQueueService<1, IServiceB>;
    ServiceB();
    void InitializeService(ServiceContainer& services, ServiceStart done) override;
    void Test() override;
};

class ServiceC final : public Engine::Component, public IServiceC, public IInitializableService {
public:
    using InQueue = InitQueueService<-1, IServiceC>;
    void InitializeService(ServiceContainer& services, ServiceStart done) override;
    std::string ObjectName() const override { return Object().Name(); }
    void Describe(Base::Fields&) override {}
};

/// Starts ServiceA, ServiceB and ServiceC when it is created, and calls them afterwards.
class TestInitializationQueue final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> serviceCPrefab;
    void Describe(Base::Fields& f) override { FIELDS(f, serviceCPrefab); }

protected:
    void Created() override;
};

} // namespace Modules::General::Sample
