#pragma once

#include "base/Function.h"
#include "sdk/services/Services.h"
#include "spare/sdk/services/ServiceConstructors.h"

namespace Modules::General {

enum class ServiceLifetime { Singleton, Scoped, Transient };

/// Exclusive: the interface accepts no other binding.
enum class ServiceBindingOptions { None, Exclusive };

enum class ServiceContainerMode { RuntimeMultiThread };

struct ServiceContainerOptions {
    ServiceContainerMode Mode = ServiceContainerMode::RuntimeMultiThread; // the only mode there is
    /// Passes null for a pointer parameter whose service is not registered. If false, such a constructor can't be used.
    bool AllowToInjectDefaults = false;
    /// Scopes own the transient services that they make. If false, the caller owns them.
    bool CaptureDisposableTransientServices = false;

    /// Options of containers that are created without any. They are referred to, not copied: later changes apply to
    /// existing containers, too.
    static ServiceContainerOptions Default;
};
inline ServiceContainerOptions ServiceContainerOptions::Default;

/// Registration of a service: how it is made, and the interfaces it is bound to.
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
    void* instance = nullptr; // a service that exists already; not owned
    std::function<ServiceObject(ServiceScope&)> make;
    // Identifies `make` when descriptors are compared; copies share it. Null if ConstructService makes the service.
    std::shared_ptr<const void> origin;

    bool operator==(const ServiceDescriptor& other) const;
};

/// Entry in an interface's list: a service that is bound to the interface.
struct ServiceBound {
    std::shared_ptr<const ServiceDescriptor> service;
    void* (*cast)(void* implementation);
    ServiceBindingOptions options;
};

/// Builder for a registration. The last call, which sets the lifetime, registers the service:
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

/// Container that makes services on demand, when they are first requested. It is also the outermost scope: services
/// requested from it directly live as long as the provider. `ServiceRoot root(std::make_unique<ServiceProvider>());`
/// makes it the container of the whole application.
class ServiceProvider : public ServiceScope {
public:
    /// The options must outlive the provider.
    explicit ServiceProvider(const ServiceContainerOptions& options = ServiceContainerOptions::Default)
        : ServiceScope(Checked(options, *this)), options(options) {}
    explicit ServiceProvider(const ServiceContainerOptions&&) = delete;
    ~ServiceProvider() override { EndScope(); }

    /// Returns the container of the running application. Throws if that is not a ServiceProvider.
    static ServiceProvider& Instance() { return dynamic_cast<ServiceProvider&>(Services::Container()); }

    /// Returns the number of registered services.
    std::size_t Count() const;

    /// Registers a service that is made by its constructor, see ConstructService.
    template <class T>
    ServiceFluentDescriptor<T> CreateService() {
        return ServiceFluentDescriptor<T>(*this);
    }
    /// Registers a service that is made by `make(scope)`, which returns a std::unique_ptr or a ServiceObject.
    template <class T, class Make>
    requires std::is_invocable_v<Make, ServiceScope&> ServiceFluentDescriptor<T> CreateService(Make make) {
        if constexpr (std::is_invocable_r_v<ServiceObject, Make, ServiceScope&>)
            return {*this, std::move(make)};
        else
            return {*this, [make = std::move(make)](ServiceScope& scope) { return MakeServiceObject<T>(make(scope)); }};
    }
    /// Registers an existing object. The caller keeps the ownership and must remove the service before destroying the
    /// object.
    template <class T>
    ServiceFluentDescriptor<T> CreateService(T& instance) {
        return {*this, instance};
    }

    template <class Interface, class T, class... Source>
    void AddSingletonService(Source&&... source) {
        CreateService<T>(std::forward<Source>(source)...).template BindTo<Interface>().AsSingleton();
    }
    using ServiceContainer::AddSingletonService;
    /// Registers an existing object of which the caller knows only the interface. Does nothing if the object is not a
    /// T.
    template <class Interface, class T>
    requires(!std::is_same_v<Interface, T>) void AddSingletonService(Interface& instance) {
        if (auto* const service = dynamic_cast<T*>(&instance)) AddSingletonService<Interface>(*service);
    }
    template <class Interface, class T, class... Source>
    void AddScopedService(Source&&... source) {
        CreateService<T>(std::forward<Source>(source)...).template BindTo<Interface>().AsScoped();
    }
    template <class Interface, class T, class... Source>
    void AddTransientService(Source&&... source) {
        CreateService<T>(std::forward<Source>(source)...).template BindTo<Interface>().AsTransient();
    }

    /// Registers the service under all its interfaces, or throws and changes nothing.
    void AddService(ServiceDescriptor descriptor);

    using ServiceContainer::RemoveService;
    /// Removes the service only if its registration equals `descriptor`. Returns whether it was removed.
    bool RemoveService(const ServiceDescriptor& descriptor);

    std::unique_ptr<ServiceScope> CreateScope();

private:
    friend class ServiceScope;

    static ServiceProvider& Checked(const ServiceContainerOptions& options, ServiceProvider& provider) {
        if (options.Mode != ServiceContainerMode::RuntimeMultiThread) throw std::logic_error("Mode");
        return provider;
    }

    // Recursive, because it is held while a service is made, and its constructor may request others.
    mutable std::recursive_mutex mutex;
    std::unordered_map<Base::TypeKey, std::shared_ptr<const ServiceDescriptor>> services; // by implementation
    std::unordered_map<Base::TypeKey, std::vector<ServiceBound>> bindings;                // by interface, oldest first
    /// Receiver of a new service, which also owns the transient services made for it.
    struct Receiver {
        Base::TypeKey implementation; // empty if application code calls TakeService()
        OwnedServices& owned;
    };
    std::vector<Receiver> receivers; // stack: each one is being made as a dependency of the one before
    const ServiceContainerOptions& options;
};

template <class T>
void ServiceFluentDescriptor<T>::Add(ServiceLifetime lifetime) {
    descriptor.lifetime = lifetime;
    provider.AddService(descriptor);
}

/// Registers a singleton with the running application, see ServiceProvider::AddSingletonService.
template <class Interface, class... T, class... Source>
void CreateServiceSingleton(Source&&... source) {
    ServiceProvider::Instance().AddSingletonService<Interface, T...>(std::forward<Source>(source)...);
}
/// Registers a scoped service with the running application, see ServiceProvider::AddScopedService.
template <class Interface, class T, class... Source>
void CreateServiceScoped(Source&&... source) {
    ServiceProvider::Instance().AddScopedService<Interface, T>(std::forward<Source>(source)...);
}

} // namespace Modules::General
