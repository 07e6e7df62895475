#pragma once

#include "base/TypeName.h"
#include "engine/app/Application.h"

#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

namespace Dodi::Ioc {

template <class T>
class IocProvider;

/// Sets the fields that a class lists in its Inject(): `void Inject(Ioc::Injector& inject) { inject(diary)(clock); }`.
/// Fields of type IocProvider are reset, and look up their service again at the next use.
class Injector {
public:
    template <class Target>
    static void Inject(Target* target) {
        Injector injector;
        if (target) target->Inject(injector);
    }
    /// Injects again into all services that are set and have an Inject().
    static void InjectAll() {
        for (auto& inject : Engine::App().The<Injections>().functions) inject();
    }
    template <class T>
    Injector& operator()(T*& field);
    template <class T>
    Injector& operator()(IocProvider<T>& field) {
        field = {};
        return *this;
    }

    /// One function for each type of service, which injects again into the object that is set.
    struct Injections {
        std::vector<std::function<void()>> functions;
    };
};

} // namespace Dodi::Ioc

// Global registry of one object per type, for code that can't be passed the object: `Service<IDiary>::Set(&diary)`.
// Services of the SDK are found through Modules::General::Services instead, and those of features through the
// MainManager.
namespace Dodi {

template <class T>
class Service {
public:
    /// Returns null, or throws if `canBeNull` is false, if no object is set.
    static T* Get(bool canBeNull) {
        T* const instance = Slot().instance;
        if (!instance && !canBeNull)
            throw std::logic_error("Instance \"" + std::string(Base::FullTypeName<T>()) + "\" not set");
        return instance;
    }
    /// The caller keeps the ownership and must reset the entry before destroying the object. InjectAll() calls
    /// `Instance::Inject`, so pass the object as its own class, even if T is only its interface.
    template <class Instance>
    static void Set(Instance* instance) {
        if (!Has())
            Engine::App().The<Ioc::Injector::Injections>().functions.push_back([] {
                if (const auto inject = Slot().inject) inject();
            });
        Slot() = {instance, true, {}};
        if constexpr (requires(Instance & service, Ioc::Injector & inject) { service.Inject(inject); })
            Slot().inject = [instance] { Ioc::Injector::Inject(instance); };
    }
    static void Set(std::nullptr_t) { Set(static_cast<T*>(nullptr)); }
    /// Returns true after the first Set(), even if null was set.
    static bool Has() { return Slot().isSet; }

private:
    struct Entry {
        T* instance = nullptr;
        bool isSet = false;
        std::function<void()> inject; // empty if the class has no Inject()
    };
    static Entry& Slot() { return Engine::App().The<Entry>(); }
};

namespace Ioc {

/// Field that looks up its service at the first use, and keeps the pointer.
template <class T>
class IocProvider {
public:
    T& Get() {
        if (!instance) instance = Service<T>::Get(false);
        return *instance;
    }

private:
    T* instance = nullptr;
};

template <class T>
Injector& Injector::operator()(T*& field) {
    field = Service<T>::Get(false);
    return *this;
}

} // namespace Ioc

} // namespace Dodi
