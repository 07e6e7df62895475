/*
 * Removes parameters by identity and runs a feature's level check in such a way that its
 * exceptions become reported problems.
 */
#include "puzzle/features/Feature.h"

#include "base/ClassName.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "serializer/DataClasses.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle {

bool Feature::RemoveParameter(const FeatureParameter& parameter) {
    // Compares addresses, so an equal parameter that is a different object stays.
    const auto found = std::find_if(parameters.begin(), parameters.end(),
                                    [&](const auto& candidate) { return candidate.get() == &parameter; });
    if (found == parameters.end()) return false;
    parameters.erase(found);
    return true;
}

void Feature::Validate(const Game& game, const Feature* registered, ProblemList& reporter) const {
    // A null `registered` is reported here, too, and the level check is skipped.
    if (registered != this) {
        reporter.Error(id.ToString() + " is not present in specified game");
        return;
    }
    try {
        CheckGameState(game, reporter);
    } catch (const std::exception& error) {
        reporter.Exception(error);
    }
}

void ThrowAmbiguousFeature(const std::type_info& type) {
    throw std::logic_error("Ambiguous feature type " + Base::ClassName(type));
}

} // namespace Puzzle
