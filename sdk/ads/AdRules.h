#pragma once

#include "sdk/ads/AdPlacements.h"

#include <map>

namespace Modules::General {

/// Placements of ads with their conditions.
class AdRules {
public:
    /// Adds a condition. One of the same name is replaced, but only for placements that are added later.
    void Add(AdAvailabilityParameter condition);
    /// Throws if the placement names a condition or placement that does not exist.
    void Add(const AdPlacementModel& placement);

    /// Unknown placements have the conditions of the default one.
    bool IsAvailable(AdModule module, const std::string& placement) const;
    /// Checks only the conditions, not the placement's own function. False for placements that were neither added nor
    /// used before.
    bool IsAvailableByConfig(AdModule module, const std::string& placement) const;

private:
    using Name = std::pair<AdModule, std::string>;
    struct Placement {
        std::vector<AdAvailabilityParameter> conditions; // in the order in which they are checked
        std::vector<std::function<bool(const std::string&)>> checkers;
    };
    /// Adds an unknown placement with the conditions of the default one. Returns null if there is no default one.
    const Placement* FindOrAdd(AdModule module, const std::string& placement) const;
    static bool AreConditionsMet(const Placement& placement, const std::string& name);

    std::map<Name, AdAvailabilityParameter> conditions;
    mutable std::map<Name, Placement> placements; // IsAvailable() adds unknown placements
};

} // namespace Modules::General
