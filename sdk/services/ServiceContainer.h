#pragma once

#include "base/Function.h"
#include "sdk/services/Services.h"

#include <memory>
#include <mutex>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Modules::General {

class ServiceContainer;
class ServiceScope;

enum class ServiceLifetime { Singleton, Scoped, Transient };

/// An exclusive binding is the only one that its interface ever has.
enum class ServiceBindingOptions { None, Exclusive };

/// A service that was made, and what has to go when it goes.
struct ServiceObject {
    void* service = nullptr;
    std::unique_ptr<void, void (*)(void*)> owner{nullptr, nullptr};
};

template <class T>
ServiceObject MakeServiceObject(std::unique_ptr<T> object) {
    T* const service = object.release();
    return {service, {service, [](void* owned) { delete static_cast<T*>(owned); }}};
}

/// A service that belongs to who has asked for it, with what was made for it alone. The last one made goes first.
class OwnedServices {
public:
    OwnedServices() = default;
    OwnedServices(OwnedServices&&) = default;
    OwnedServices& operator=(OwnedServices&&) = default;
    ~OwnedServices() { (*this)(nullptr); }

    /// As the deleter of a pointer to it.
    void operator()(void*) {
        while (!owners.empty()) owners.pop_back();
    }

private:
    friend class ServiceScope;
    std::vector<decltype(ServiceObject::owner)> owners;
};

struct ServiceContainerOptions {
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

/// Answers requests for services and owns what it makes for them, until it ends; the last one made goes first. Scoped
/// services are made once a scope, singletons once a container. Transient ones are made for each request, and belong to
/// who asks: to the service whose constructor takes one, or to who calls TakeService().
class ServiceScope {
public:
    ServiceScope(const ServiceScope&) = delete;
    ServiceScope& operator=(const ServiceScope&) = delete;
    ~ServiceScope() {
        if (!ending) DestroyAll();
    }

    /// The service that was last bound to T, or none.
    template <class T>
    T* GetService() {
        return static_cast<T*>(Find(Base::TypeKey::Of<std::remove_cv_t<T>>()));
    }
    template <class T>
    T& GetRequiredService() {
        return *static_cast<T*>(FindRequired(Base::TypeKey::Of<std::remove_cv_t<T>>()));
    }
    /// The same service as GetService() would answer. A transient one goes with the pointer.
    template <class T>
    std::unique_ptr<T, OwnedServices> TakeService() {
        OwnedServices owned;
        T* const service = static_cast<T*>(Take(Base::TypeKey::Of<std::remove_cv_t<T>>(), owned));
        return {service, std::move(owned)};
    }

    template <class T>
    std::vector<std::unique_ptr<T, OwnedServices>> TakeServices() {
        std::vector<std::unique_ptr<T, OwnedServices>> services;
        for (auto& [service, owned] : TakeAll(Base::TypeKey::Of<std::remove_cv_t<T>>()))
            services.emplace_back(static_cast<T*>(service), std::move(owned));
        return services;
    }

    /// All services bound to T, in the order in which they were registered.
    template <class T>
    std::vector<T*> GetServices() {
        std::vector<T*> services;
        for (void* service : FindAll(Base::TypeKey::Of<std::remove_cv_t<T>>()))
            services.push_back(static_cast<T*>(service));
        return services;
    }
    template <class T>
    std::vector<T*> GetRequiredServices() {
        auto services = GetServices<T>();
        if (services.empty()) ThrowMissing(Base::TypeKey::Of<std::remove_cv_t<T>>());
        return services;
    }

    /// Owns an object as if it had been made here.
    template <class T>
    T& Keep(std::unique_ptr<T> object) {
        T& kept = *object;
        Keep(MakeServiceObject(std::move(object)));
        return kept;
    }
    /// If it is a registered service, tells which: it is not found any more once it has gone.
    void Keep(ServiceObject object, Base::TypeKey implementation = {});

    void* Find(Base::TypeKey abstraction);
    /// Whether Find would find or make one.
    bool Knows(Base::TypeKey abstraction) const;
    /// Whether constructors get none for a pointer to a service that nobody has registered.
    bool InjectsDefaults() const;
    void* FindRequired(Base::TypeKey abstraction);
    std::vector<void*> FindAll(Base::TypeKey abstraction);

private:
    friend class ServiceContainer;
    explicit ServiceScope(ServiceContainer& container) : container(container) {}

    void* Take(Base::TypeKey abstraction, OwnedServices& owned);
    std::vector<std::pair<void*, OwnedServices>> TakeAll(Base::TypeKey abstraction);
    /// Calls `visit(bound)` for each service that is bound to it.
    template <class Visit>
    void ForEachBound(Base::TypeKey abstraction, Visit visit);
    void* Resolve(const ServiceBound& bound);
    void* Make(std::shared_ptr<const ServiceDescriptor> service);
    void DestroyAll();
    [[noreturn]] static void ThrowMissing(Base::TypeKey type);

    struct Kept {
        Base::TypeKey implementation; // none for what cannot be asked for again
        decltype(ServiceObject::owner) owner{nullptr, nullptr};
    };
    bool TakeLast(Kept& last);

    ServiceContainer& container;
    std::unordered_map<Base::TypeKey, void*> made; // by implementation
    std::vector<Kept> kept;                        // in the order in which they were made
    bool ending = false;
};

namespace Detail {

/// A constructor asks for a service that nobody has registered.
struct CannotBeMade : std::logic_error {
    CannotBeMade(const std::string& what, Base::TypeKey owner) : std::logic_error(what), owner(owner) {}
    Base::TypeKey owner;
};
[[noreturn]] void ThrowCannotBeMade(Base::TypeKey implementation, Base::TypeKey missing);

template <class T>
inline constexpr bool isVector = false;
template <class T>
inline constexpr bool isVector<std::vector<T>> = true;

/// Stands for one argument of Owner's constructor and turns into the service that the parameter asks for.
template <class Owner>
struct Injected {
    ServiceScope& scope;

    template <class T>
    requires(std::is_class_v<T> && !isVector<std::remove_cv_t<T>> && !std::is_same_v<std::remove_cv_t<T>, Owner>)
    operator T&() const {
        T* const service = scope.GetService<T>();
        if (!service) ThrowCannotBeMade(Base::TypeKey::Of<Owner>(), Base::TypeKey::Of<std::remove_cv_t<T>>());
        return *service;
    }
    template <class T>
    operator T*() const {
        T* const service = scope.GetService<T>();
        if (!service && !scope.InjectsDefaults())
            ThrowCannotBeMade(Base::TypeKey::Of<Owner>(), Base::TypeKey::Of<std::remove_cv_t<T>>());
        return service;
    }
    template <class T>
    operator std::vector<T*>() const {
        auto services = scope.GetServices<T>();
        if (services.empty() && !scope.InjectsDefaults())
            ThrowCannotBeMade(Base::TypeKey::Of<Owner>(), Base::TypeKey::Of<std::remove_cv_t<T>>());
        return services;
    }
};

template <class Owner, std::size_t>
using InjectedAt = Injected<Owner>;

/// Of so many arguments or fewer.
template <class T, std::size_t... n>
constexpr bool HasConstructor(std::index_sequence<n...>) {
    if constexpr (std::is_constructible_v<T, InjectedAt<T, n>...>)
        return true;
    else if constexpr (sizeof...(n) > 0)
        return HasConstructor<T>(std::make_index_sequence<sizeof...(n) - 1>());
    else
        return false;
}

/// From the longest to the shortest: the first whose services are all there.
template <class T, std::size_t... n>
std::unique_ptr<T> Construct(ServiceScope& scope, std::index_sequence<n...>) {
    static_assert(HasConstructor<T>(std::index_sequence<n...>()),
                  "the class needs a public constructor that takes nothing but services");
    if constexpr (sizeof...(n) == 0) {
        return std::make_unique<T>();
    } else {
        using Shorter = std::make_index_sequence<sizeof...(n) - 1>;
        if constexpr (!std::is_constructible_v<T, InjectedAt<T, n>...>) return Construct<T>(scope, Shorter());
        try {
            if constexpr (std::is_constructible_v<T, InjectedAt<T, n>...>)
                return std::make_unique<T>(InjectedAt<T, n>{scope}...);
        } catch (const CannotBeMade& fault) {
            if (!HasConstructor<T>(Shorter()) || fault.owner != Base::TypeKey::Of<T>()) throw;
        }
        if constexpr (HasConstructor<T>(Shorter()))
            return Construct<T>(scope, Shorter());
        else
            return nullptr; // never: it has thrown
    }
}

} // namespace Detail

/// What the constructors of a class take, for one that has several:
/// `using Constructors = ConstructorList<Takes<IClock&, IDiary&>, Takes<IClock&>>;`
template <class... Parameters>
struct Takes {};
template <class... Constructors>
struct ConstructorList {};

namespace Detail {

template <class Parameter>
struct Wanted {
    using Service = std::remove_cvref_t<Parameter>;
    static constexpr bool isNeeded = true;
};
template <class T>
struct Wanted<T*> {
    using Service = std::remove_cv_t<T>;
    static constexpr bool isNeeded = false;
};
template <class T>
struct Wanted<std::vector<T*>> : Wanted<T*> {};

/// What a parameter gets: a list lasts no longer than the call.
template <class Parameter>
using Given = std::conditional_t<isVector<std::remove_cvref_t<Parameter>>, std::remove_cvref_t<Parameter>, Parameter>;

/// A constructor, and how it is called.
struct KnownConstructor {
    struct Parameter {
        Base::TypeKey service;
        bool isNeeded; // else it may be missing where the container allows that
    };
    std::vector<Parameter> parameters;
    ServiceObject (*call)(ServiceScope& scope);
};

template <class T, class... Parameters>
KnownConstructor ConstructorOf(Takes<Parameters...>) {
    static_assert(std::is_constructible_v<T, Parameters...>, "the class has no such constructor");
    return {
        {{Base::TypeKey::Of<typename Wanted<Given<Parameters>>::Service>(), Wanted<Given<Parameters>>::isNeeded}...},
        [](ServiceScope& scope) {
            return MakeServiceObject(
                std::make_unique<T>([&scope]() -> Given<Parameters> { return Injected<T>{scope}; }()...));
        }};
}

/// The longest whose services are there, without making any of them. Throws when there is none, or when another one
/// takes something that this one doesn't.
const KnownConstructor& Choose(const ServiceScope& scope, Base::TypeKey implementation,
                               std::vector<KnownConstructor>& constructors);

template <class T, class... Constructors>
ServiceObject ConstructListed(ServiceScope& scope, ConstructorList<Constructors...>) {
    std::vector<KnownConstructor> all{ConstructorOf<T>(Constructors())...};
    return Choose(scope, Base::TypeKey::Of<T>(), all).call(scope);
}

} // namespace Detail

/// Makes a T with the longest constructor that takes nothing but services which are there. Its parameters say what the
/// class needs: `IStorage&` one that must be there, `IStorage*` one and `std::vector<IStorage*>` all of them, which may
/// be missing where the container's options say so. A class with several constructors lists them as its
/// `Constructors`: only then is one refused that could be made in two ways, and nothing made for a constructor that
/// isn't taken. Without the list, those of the same length can't be told apart, and don't count.
template <class T>
ServiceObject ConstructService(ServiceScope& scope) {
    if constexpr (requires { typename T::Constructors; })
        return Detail::ConstructListed<T>(scope, typename T::Constructors());
    else
        return MakeServiceObject(
            Detail::Construct<T>(scope, std::make_index_sequence<(std::is_aggregate_v<T> ? 0 : 10)>()));
}

/// Collects what there is to say of a service; the last call registers it:
/// `services.CreateService<Storage>().BindTo<IStorage>().BindTo<IBackup>().AsSingleton();`
template <class T>
class ServiceFluentDescriptor {
public:
    explicit ServiceFluentDescriptor(ServiceContainer& container)
        : descriptor{Base::TypeKey::Of<T>(), {}, {}, nullptr, &ConstructService<T>, nullptr}, container(container) {}
    ServiceFluentDescriptor(ServiceContainer& container, std::function<ServiceObject(ServiceScope&)> make)
        : descriptor{Base::TypeKey::Of<T>(), {}, {}, nullptr, std::move(make), std::make_shared<char>()},
          container(container) {}
    ServiceFluentDescriptor(ServiceContainer& container, T& instance)
        : descriptor{Base::TypeKey::Of<T>(), {}, {}, &instance, nullptr, nullptr}, container(container) {}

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

    ServiceContainer& container;
};

/// The services of an application, by interface. It is its own outermost scope: what is asked of it directly lives as
/// long as the container. May be used from any thread; a service is made by the thread that asks first.
class ServiceContainer : public ServiceScope {
public:
    /// It refers to these options.
    explicit ServiceContainer(const ServiceContainerOptions& options = ServiceContainerOptions::Default)
        : ServiceScope(*this), options(options) {}
    explicit ServiceContainer(const ServiceContainerOptions&&) = delete;
    ~ServiceContainer() { DestroyAll(); }

    /// How many services are registered.
    std::size_t Count() const;
    /// Under whatever interface.
    bool IsRegistered(Base::TypeKey implementation) const;

    /// Made by the container, with ConstructService.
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
    template <class Interface, class T>
    void AddSingletonService(T& instance) {
        CreateService(instance).template BindTo<Interface>().AsSingleton();
    }
    template <class Interface, class T>
    void AddSingletonService(std::unique_ptr<T> instance) {
        AddSingletonService<Interface>(*instance);
        Keep(MakeServiceObject(std::move(instance)), Base::TypeKey::Of<T>());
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

    /// Nobody finds the service any more; who has it may go on using it for as long as its scope lasts.
    template <class T>
    bool RemoveService() {
        return RemoveService(Base::TypeKey::Of<T>());
    }
    bool RemoveService(Base::TypeKey implementation);
    /// Only if it was registered in this way.
    bool RemoveService(const ServiceDescriptor& descriptor);

    std::unique_ptr<ServiceScope> CreateScope();

private:
    friend class ServiceScope;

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
    container.AddService(descriptor);
}

template <class Interface, class... T, class... Source>
void Services::CreateServiceSingleton(Source&&... source) {
    Container().AddSingletonService<Interface, T...>(std::forward<Source>(source)...);
}

template <class Interface, class T, class... Source>
void Services::CreateServiceScoped(Source&&... source) {
    Container().AddScopedService<Interface, T>(std::forward<Source>(source)...);
}

template <class T>
T& Services::GetOrCreateService() {
    if (!GetService<T>()) CreateServiceSingleton<T>(std::make_unique<T>());
    return GetRequiredService<T>();
}

} // namespace Modules::General
