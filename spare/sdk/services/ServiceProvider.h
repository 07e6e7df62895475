#pragma once

#include "base/Function.h"
#include "sdk/services/Services.h"
#include "spare/sdk/services/ServiceConstructors.h"

namespace Modules::General {

enum class ServiceLifetime { Singleton, Scoped, Transient };

/// An exclusive binding is the only one that its interface ever has.
enum class ServiceBindingOptions { None, Exclusive };

enum class ServiceContainerMode { RuntimeMultiThread };

struct ServiceContainerOptions {
    ServiceContainerMode Mode = ServiceContainerMode::RuntimeMultiThread; // the only one
    /// A constructor counts also when a service that it takes by pointer is registered nowhere: it gets none.
    bool AllowToInjectDefaults = false;
    /// Scopes own transient services, too.
    bool CaptureDisposableTransientServices = false;

    /// Of containers that are made without options; what is changed here counts there from then on.
    static ServiceContainerOptions Default;
};
inline ServiceContainerOptions ServiceContainerOptions::Default;

/// What is registered of a service: how it is made and the interfaces under which it is found.
struct ServiceDescriptor {
    struct Binding {
        Base::TypeKey abstraction;
        void* (*cast)(void* implementation);
        ServiceBindingOptions options;
        bool operator==(const Binding&) const = default;
    };

    Base::TypeKey implementation;
    ServiceLifetime lifetime = ServiceLifetime::Singleton;
    std::vector<Binding> bindings;
    void* instance = nullptr; // belongs to somebody else
    std::function<ServiceObject(ServiceScope&)> make;
    std::shared_ptr<const void> origin; // of `make`, shared by its copies; none where the container finds the way

    bool operator==(const ServiceDescriptor& other) const;
};

/// What an interface knows of a service behind it.
struct ServiceBound {
    std::shared_ptr<const ServiceDescriptor> service;
    void* (*cast)(void* implementation);
    ServiceBindingOptions options;
};

/// Collects what there is to say of a service; the last call registers it:
/// `services.CreateService<Storage>().BindTo<IStorage>().BindTo<IBackup>().AsSingleton();`
template <class T>
class ServiceFluentDescriptor {
public:
    explicit ServiceFluentDescriptor(ServiceProvider& provider)
        : descriptor{Base::TypeKey::Of<T>(), {}, {}, nullptr, &ConstructService<T>, nullptr}, provider(provider) {}
    ServiceFluentDescriptor(ServiceProvider& provider, std::function<ServiceObject(ServiceScope&)> make)
        : descriptor{Base::TypeKey::Of<T>(), {}, {}, nullptr, std::move(make), std::make_shared<char>()},
          provider(provider) {}
    ServiceFluentDescriptor(ServiceProvider& provider, T& instance)
        : descriptor{Base::TypeKey::Of<T>(), {}, {}, &instance, nullptr, nullptr}, provider(provider) {}

    template <class Interface>
    requires std::is_convertible_v<T*, Interface*> ServiceFluentDescriptor&
    BindTo(ServiceBindingOptions options = ServiceBindingOptions::None) {
        descriptor.bindings.push_back(
            {Base::TypeKey::Of<Interface>(),
             [](void* service) -> void* { return static_cast<Interface*>(static_cast<T*>(service)); }, options});
        return *this;
    }

    void AsSingleton() { Add(ServiceLifetime::Singleton); }
    void AsScoped() { Add(ServiceLifetime::Scoped); }
    void AsTransient() { Add(ServiceLifetime::Transient); }

    operator const ServiceDescriptor&() const { return descriptor; }

protected:
    ServiceDescriptor descriptor;

private:
    void Add(ServiceLifetime lifetime);

    ServiceProvider& provider;
};

/// Finds services that were only described, too, and makes them for who asks first. It is its own outermost scope: what
/// is asked of it directly lives as long as the provider. `ServiceRoot root(std::make_unique<ServiceProvider>());` lets
/// a whole application have one.
class ServiceProvider : public ServiceScope {
public:
    /// It refers to these options.
    explicit ServiceProvider(const ServiceContainerOptions& options = ServiceContainerOptions::Default)
        : ServiceScope(Checked(options, *this)), options(options) {}
    explicit ServiceProvider(const ServiceContainerOptions&&) = delete;
    ~ServiceProvider() override { EndScope(); }

    /// That of the running application. Throws when it has a plain container.
    static ServiceProvider& Instance() { return dynamic_cast<ServiceProvider&>(Services::Container()); }

    /// How many services are registered.
    std::size_t Count() const;

    /// Made by the provider, with ConstructService.
    template <class T>
    ServiceFluentDescriptor<T> CreateService() {
        return ServiceFluentDescriptor<T>(*this);
    }
    /// Made by `make(scope)`, which answers a std::unique_ptr or a ServiceObject.
    template <class T, class Make>
    requires std::is_invocable_v<Make, ServiceScope&> ServiceFluentDescriptor<T> CreateService(Make make) {
        if constexpr (std::is_invocable_r_v<ServiceObject, Make, ServiceScope&>)
            return {*this, std::move(make)};
        else
            return {*this, [make = std::move(make)](ServiceScope& scope) { return MakeServiceObject<T>(make(scope)); }};
    }
    /// Exists already and belongs to somebody else, who takes it out before its end.
    template <class T>
    ServiceFluentDescriptor<T> CreateService(T& instance) {
        return {*this, instance};
    }

    template <class Interface, class T, class... Source>
    void AddSingletonService(Source&&... source) {
        CreateService<T>(std::forward<Source>(source)...).template BindTo<Interface>().AsSingleton();
    }
    using ServiceContainer::AddSingletonService;
    /// For who knows only its interface. Nothing happens where it is no T.
    template <class Interface, class T>
    requires(!std::is_same_v<Interface, T>) void AddSingletonService(Interface& instance) {
        if (auto* const own = dynamic_cast<T*>(&instance)) AddSingletonService<Interface>(*own);
    }
    template <class Interface, class T, class... Source>
    void AddScopedService(Source&&... source) {
        CreateService<T>(std::forward<Source>(source)...).template BindTo<Interface>().AsScoped();
    }
    template <class Interface, class T, class... Source>
    void AddTransientService(Source&&... source) {
        CreateService<T>(std::forward<Source>(source)...).template BindTo<Interface>().AsTransient();
    }

    /// Either registers the service under all its interfaces or throws and changes nothing.
    void AddService(ServiceDescriptor descriptor);

    using ServiceContainer::RemoveService;
    /// Only if it was registered in this way.
    bool RemoveService(const ServiceDescriptor& descriptor);

    std::unique_ptr<ServiceScope> CreateScope();

private:
    friend class ServiceScope;

    static ServiceProvider& Checked(const ServiceContainerOptions& options, ServiceProvider& provider) {
        if (options.Mode != ServiceContainerMode::RuntimeMultiThread) throw std::logic_error("Mode");
        return provider;
    }

    // Held while a service is made, which may ask for others.
    mutable std::recursive_mutex mutex;
    std::unordered_map<Base::TypeKey, std::shared_ptr<const ServiceDescriptor>> services; // by implementation
    std::unordered_map<Base::TypeKey, std::vector<ServiceBound>> bindings;                // by interface, oldest first
    struct Asker {
        Base::TypeKey implementation; // none for who takes a service
        OwnedServices& owned;         // by him
    };
    std::vector<Asker> askers; // each is being made for the one before
    const ServiceContainerOptions& options;
};

template <class T>
void ServiceFluentDescriptor<T>::Add(ServiceLifetime lifetime) {
    descriptor.lifetime = lifetime;
    provider.AddService(descriptor);
}

/// Describes a service to the running application, as the provider's AddSingletonService does.
template <class Interface, class... T, class... Source>
void CreateServiceSingleton(Source&&... source) {
    ServiceProvider::Instance().AddSingletonService<Interface, T...>(std::forward<Source>(source)...);
}
/// The same as AddScopedService does.
template <class Interface, class T, class... Source>
void CreateServiceScoped(Source&&... source) {
    ServiceProvider::Instance().AddScopedService<Interface, T>(std::forward<Source>(source)...);
}

} // namespace Modules::General
