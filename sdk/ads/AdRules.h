#pragma once

#include "sdk/ads/AdPlacements.h"

#include <map>

namespace Modules::General {

/// Where in the game there may be ads, and under which conditions.
class AdRules {
public:
    /// Replaces one of the same name, for the placements that come after it.
    void Add(AdAvailabilityParameter condition);
    /// Throws when it names something that isn't there.
    void Add(const AdPlacementModel& placement);

    /// A place that nobody has described is like the default one of its kind.
    bool IsAvailable(AdModule module, const std::string& placement) const;
    /// Its conditions only, without its own checker. False for a place that nobody has described or asked for yet.
    bool IsAvailableByConfig(AdModule module, const std::string& placement) const;

private:
    using Name = std::pair<AdModule, std::string>;
    struct Placement {
        std::vector<AdAvailabilityParameter> conditions; // in the order in which they are asked
        std::vector<std::function<bool(const std::string&)>> checkers;
    };
    const Placement* Find(AdModule module, const std::string& placement) const;
    static bool AreConditionsMet(const Placement& placement, const std::string& name);

    std::map<Name, AdAvailabilityParameter> conditions;
    mutable std::map<Name, Placement> placements; // the first who asks for an unknown one adds it
};

} // namespace Modules::General
