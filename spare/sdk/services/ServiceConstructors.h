#pragma once

#include "spare/sdk/services/ServiceScope.h"

#include <stdexcept>
#include <string>

/// How a service is made whose class says in its constructors what it needs.
namespace Modules::General {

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

} // namespace Modules::General
