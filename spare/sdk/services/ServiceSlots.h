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

/// Fills the fields that a class lists: `void Inject(Ioc::Injector& inject) { inject(diary)(clock); }`. Providers are
/// made anew, and look again.
class Injector {
public:
    template <class Target>
    static void Inject(Target* target) {
        Injector injector;
        if (target) target->Inject(injector);
    }
    /// Of all services that list some.
    static void InjectAll() {
        for (auto& inject : Engine::App().The<Services>().injections) inject();
    }
    template <class T>
    Injector& operator()(T*& field);
    template <class T>
    Injector& operator()(IocProvider<T>& field) {
        field = {};
        return *this;
    }

    struct Services {
        std::vector<std::function<void()>> injections;
    };
};

} // namespace Dodi::Ioc

/// One object a type, from anywhere, for who cannot be handed it: `Service<IDiary>::Set(&diary)`. Services of the SDK
/// are found through Services, and what features need comes with the MainManager.
namespace Dodi {

template <class T>
class Service {
public:
    /// Throws when there must be one and is none.
    static T* Get(bool canBeNull) {
        T* const instance = Slot().instance;
        if (!instance && !canBeNull)
            throw std::logic_error("Instance \"" + std::string(Base::FullTypeName<T>()) + "\" not set");
        return instance;
    }
    /// It stays its owner's, who takes it out before its end. `InjectAll` fills the fields of the class that it is
    /// handed over as, also where T is only its interface.
    template <class Own>
    static void Set(Own* instance) {
        if (!Has())
            Engine::App().The<Ioc::Injector::Services>().injections.push_back([] {
                if (const auto inject = Slot().inject) inject();
            });
        Slot() = {instance, true, {}};
        if constexpr (requires(Own & service, Ioc::Injector & inject) { service.Inject(inject); })
            Slot().inject = [instance] { Ioc::Injector::Inject(instance); };
    }
    static void Set(std::nullptr_t) { Set(static_cast<T*>(nullptr)); }
    static bool Has() { return Slot().isSet; }

private:
    struct Entry {
        T* instance = nullptr;
        bool isSet = false;
        std::function<void()> inject; // none where its class lists no fields
    };
    static Entry& Slot() { return Engine::App().The<Entry>(); }
};

namespace Ioc {

/// Finds it when somebody first asks, and keeps it.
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
