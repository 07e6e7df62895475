/*
 * Picks a constructor for a class that lists several, looking only at which services are
 * registered. ConstructListed() hands the list to Choose() and calls the constructor it returns.
 * If none is usable, the error names a missing service of the shortest one.
 */
#include "spare/sdk/services/ServiceConstructors.h"

#include "base/Text.h"

#include <algorithm>
#include <functional>

namespace Modules::General::Detail {

// `implementation` also becomes the error's owner: Construct() falls back to a shorter constructor
// only for errors of its own class, and rethrows those of a dependency.
void ThrowCannotBeMade(Base::TypeKey implementation, Base::TypeKey missing) {
    throw CannotBeMade(Base::Format("No constructor for type '{0}' can be instantiated using services from the "
                                    "service container and default values.\n",
                                    implementation.Name()) +
                           Base::Format("There is no service of type '{0}'.", missing.Name()),
                       implementation);
}

const KnownConstructor& Choose(const ServiceScope& scope, Base::TypeKey implementation,
                               std::vector<KnownConstructor>& constructors) {
    using Parameter = KnownConstructor::Parameter;
    const auto isMissing = [&](const Parameter& parameter) {
        return (parameter.isNeeded || !scope.InjectsDefaults()) && !scope.HasService(parameter.service);
    };
    const auto toText = [&](const KnownConstructor& constructor) {
        std::string text;
        for (const Parameter& parameter : constructor.parameters)
            (text += text.empty() ? "" : ", ").append(parameter.service.Name());
        return Base::Format("{0}({1})", implementation.Name(), text);
    };
    // Longest first, so the first usable constructor below is the best. This reorders the caller's
    // vector, and the returned reference points into it.
    std::ranges::stable_sort(constructors, std::greater(),
                             [](auto& constructor) { return constructor.parameters.size(); });
    const KnownConstructor* best = nullptr;
    for (const KnownConstructor& constructor : constructors) {
        if (std::ranges::any_of(constructor.parameters, isMissing)) continue;
        if (!best) best = &constructor;
        // If the best takes `A&, B&`, a usable `A&` is fine, but a usable `C&` is ambiguous,
        // because the best doesn't cover C.
        for (const Parameter& parameter : constructor.parameters)
            if (std::ranges::find(best->parameters, parameter.service, &Parameter::service) == best->parameters.end())
                throw std::logic_error(Base::Format("Unable to activate type '{0}'. The following constructors are "
                                                    "ambiguous:\n{1}\n{2}",
                                                    implementation.Name(), toText(*best), toText(constructor)));
    }
    if (best) return *best;
    const auto& shortest = constructors.back().parameters;
    // The search always finds a parameter: a constructor with nothing missing would have been
    // returned above.
    ThrowCannotBeMade(implementation, std::ranges::find_if(shortest, isMissing)->service);
}

} // namespace Modules::General::Detail
