#pragma once

#include "spare/sdk/services/ServiceScope.h"

#include <stdexcept>
#include <string>

// Dependency injection through constructors: the container makes a service by passing it the services that its
// constructor takes.
namespace Modules::General {

namespace Detail {

/// Thrown when a constructor takes a service that is not registered. `owner` is the class of the constructor.
struct CannotBeMade : std::logic_error {
    CannotBeMade(const std::string& what, Base::TypeKey owner) : std::logic_error(what), owner(owner) {}
    Base::TypeKey owner;
};
[[noreturn]] void ThrowCannotBeMade(Base::TypeKey implementation, Base::TypeKey missing);

template <class T>
inline constexpr bool isVector = false;
template <class T>
inline constexpr bool isVector<std::vector<T>> = true;

/// Passed as one argument to Owner's constructor. Converts itself to the service that the parameter asks for.
template <class Owner>
struct Injected {
    ServiceScope& scope;

    template <class T>
    requires(std::is_class_v<T> && !isVector<std::remove_cv_t<T>> && !std::is_same_v<std::remove_cv_t<T>, Owner>)
    operator T&() const {
        T* const service = scope.GetService<std::remove_cv_t<T>>();
        if (!service) ThrowCannotBeMade(Base::TypeKey::Of<Owner>(), Base::TypeKey::Of<std::remove_cv_t<T>>());
        return *service;
    }
    template <class T>
    operator T*() const {
        T* const service = scope.GetService<std::remove_cv_t<T>>();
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

/// Whether T has a constructor with this many injected parameters, or with fewer.
template <class T, std::size_t... n>
constexpr bool HasConstructor(std::index_sequence<n...>) {
    if constexpr (std::is_constructible_v<T, InjectedAt<T, n>...>)
        return true;
    else if constexpr (sizeof...(n) > 0)
        return HasConstructor<T>(std::make_index_sequence<sizeof...(n) - 1>());
    else
        return false;
}

/// Tries the constructors from the longest to the shortest, and uses the first whose services are all registered.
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
        } catch (const CannotBeMade& error) {
            if (!HasConstructor<T>(Shorter()) || error.owner != Base::TypeKey::Of<T>()) throw;
        }
        if constexpr (HasConstructor<T>(Shorter()))
            return Construct<T>(scope, Shorter());
        else
            return nullptr; // unreachable: the `catch` above has rethrown
    }
}

} // namespace Detail

/// Lists the constructors of a class that has several:
/// `using Constructors = ConstructorList<Takes<IClock&, IDiary&>, Takes<IClock&>>;`
template <class... Parameters>
struct Takes {};
template <class... Constructors>
struct ConstructorList {};

namespace Detail {

template <class Parameter>
struct ParameterTraits {
    using Service = std::remove_cvref_t<Parameter>;
    static constexpr bool isNeeded = true;
};
template <class T>
struct ParameterTraits<T*> {
    using Service = std::remove_cv_t<T>;
    static constexpr bool isNeeded = false;
};
template <class T>
struct ParameterTraits<std::vector<T*>> : ParameterTraits<T*> {};

/// Type that is passed for a parameter. Lists are passed by value, because the container makes them for this call only.
template <class Parameter>
using ArgumentFor =
    std::conditional_t<isVector<std::remove_cvref_t<Parameter>>, std::remove_cvref_t<Parameter>, Parameter>;

/// One listed constructor: its parameters, and the function that calls it.
struct KnownConstructor {
    struct Parameter {
        Base::TypeKey service;
        bool isNeeded; // false: null is passed if the service is not registered and InjectsDefaults()
    };
    std::vector<Parameter> parameters;
    ServiceObject (*call)(ServiceScope& scope);
};

template <class T, class... Parameters>
KnownConstructor ConstructorOf(Takes<Parameters...>) {
    static_assert(std::is_constructible_v<T, Parameters...>, "the class has no such constructor");
    return {{{Base::TypeKey::Of<typename ParameterTraits<ArgumentFor<Parameters>>::Service>(),
              ParameterTraits<ArgumentFor<Parameters>>::isNeeded}...},
            [](ServiceScope& scope) {
                return MakeServiceObject(
                    std::make_unique<T>([&scope]() -> ArgumentFor<Parameters> { return Injected<T>{scope}; }()...));
            }};
}

/// Returns the longest constructor whose services are all registered, without making any service. Throws if there is
/// none, or if another usable constructor takes a service that the longest one doesn't.
const KnownConstructor& Choose(const ServiceScope& scope, Base::TypeKey implementation,
                               std::vector<KnownConstructor>& constructors);

template <class T, class... Constructors>
ServiceObject ConstructListed(ServiceScope& scope, ConstructorList<Constructors...>) {
    std::vector<KnownConstructor> constructors{ConstructorOf<T>(Constructors())...};
    return Choose(scope, Base::TypeKey::Of<T>(), constructors).call(scope);
}

} // namespace Detail

/// Makes a T with the longest constructor whose parameters are all registered services. A parameter `IStorage&` is
/// required. `IStorage*` (one service) and `std::vector<IStorage*>` (all of them) may be missing if the container's
/// options allow it. A class with several constructors should list them as its `Constructors`: then ambiguous ones are
/// reported, and no service is made for a constructor that isn't used. Without the list, constructors of the same
/// length can't be told apart and are ignored.
template <class T>
ServiceObject ConstructService(ServiceScope& scope) {
    if constexpr (requires { typename T::Constructors; })
        return Detail::ConstructListed<T>(scope, typename T::Constructors());
    else
        return MakeServiceObject(
            Detail::Construct<T>(scope, std::make_index_sequence<(std::is_aggregate_v<T> ? 0 : 10)>()));
}

} // namespace Modules::General
