/*
 * Decides whether an ad may be shown at a placement. Conditions are registered first, then
 * placements, which copy the conditions they name and those of the placement they inherit from. A
 * query then reads only the placement's own sorted list. Unknown placements are created from the
 * default one when IsAvailable() first asks for them.
 */
#include "sdk/ads/AdRules.h"

#include "base/Text.h"
#include "engine/app/Log.h"

#include <algorithm>
#include <stdexcept>

namespace Modules::General {

void AdRules::Add(AdAvailabilityParameter condition) {
    Name name{condition.ParameterModule, condition.ParameterName};
    if (conditions.contains(name))
        Engine::Log::Warning(Base::Format("Update {0} placement {1} availability", name.first, name.second));
    // The name is a separate copy of the condition's strings, so moving both in one call is fine.
    conditions.insert_or_assign(std::move(name), std::move(condition));
}

// Everything is collected in a local placement and stored at the end, so an exception leaves the
// existing placements unchanged.
void AdRules::Add(const AdPlacementModel& model) {
    Placement added;
    for (const std::string& key : model.AvailabilityParametersKeys) {
        const auto condition = conditions.find({model.PlacementModule, key});
        if (condition == conditions.end())
            throw std::invalid_argument("There is no condition " + key + " for the ads at " + model.PlacementName);
        added.conditions.push_back(condition->second);
    }
    if (model.PlacementAvailabilityChecker) added.checkers.push_back(model.PlacementAvailabilityChecker);
    if (!model.ExistedPlacementName.empty()) {
        // The base must have been added before, for the same kind of ad. A placement can even name
        // itself to extend its earlier version, because the old lists are copied before they are
        // replaced.
        const auto base = placements.find({model.PlacementModule, model.ExistedPlacementName});
        if (base == placements.end())
            throw std::invalid_argument(
                Base::Format("{0} placement with name {1} doesn't exist", model.PlacementModule, model.PlacementName));
        std::ranges::copy(base->second.conditions, std::back_inserter(added.conditions));
        std::ranges::copy(base->second.checkers, std::back_inserter(added.checkers));
    }
    // The sort is stable, so at equal priority a placement's own conditions come before inherited
    // ones. Own priorities 2 and 0 with inherited 0 and 1 give: own 0, inherited 0, inherited 1,
    // own 2.
    std::ranges::stable_sort(added.conditions, {}, &AdAvailabilityParameter::Priority);
    placements.insert_or_assign({model.PlacementModule, model.PlacementName}, std::move(added));
}

const AdRules::Placement* AdRules::FindOrAdd(AdModule module, const std::string& name) const {
    if (const auto found = placements.find({module, name}); found != placements.end()) return &found->second;
    const std::string missing = Base::Format("Can't find {0} placement for {1}", module, name);
    const auto standard = placements.find({module, AdPlacementType::DefaultPlacement});
    if (standard == placements.end()) {
        Engine::Log::Error(missing);
        return nullptr;
    }
    if (module == AdModule::Interstitial)
        Engine::Log::Warning(missing + ". Default placements configuration will be used");
    // The copy is stored under the new name, so the warning comes once per placement, and a
    // default placement that is replaced later does not change it. The pointer stays valid when
    // more placements are added, as std::map does not move its elements.
    return &placements.emplace(Name(module, name), standard->second).first->second;
}

// Stops at the first condition that fails; an empty list counts as met. The conditions get the
// name that was asked for, even if they were copied from the default placement. Each IsAvailable
// must hold a function, since calling an empty std::function throws.
bool AdRules::AreConditionsMet(const Placement& placement, const std::string& name) {
    return std::ranges::all_of(placement.conditions, [&](auto& condition) { return condition.IsAvailable(name); });
}

bool AdRules::IsAvailableByConfig(AdModule module, const std::string& name) const {
    const auto found = placements.find({module, name});
    return found != placements.end() && AreConditionsMet(found->second, name);
}

bool AdRules::IsAvailable(AdModule module, const std::string& name) const {
    const Placement* placement = FindOrAdd(module, name);
    // The placement's own functions run last, and only if all conditions are met.
    return placement && AreConditionsMet(*placement, name) &&
           std::ranges::all_of(placement->checkers, [&](auto& check) { return check(name); });
}

} // namespace Modules::General
