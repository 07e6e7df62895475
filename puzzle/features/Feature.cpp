#include "puzzle/features/Feature.h"

#include "serializer/DataClasses.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle {

bool Feature::RemoveParameter(const FeatureParameter& parameter) {
    const auto found = std::find_if(parameters.begin(), parameters.end(),
                                    [&](const auto& candidate) { return candidate.get() == &parameter; });
    if (found == parameters.end()) return false;
    parameters.erase(found);
    return true;
}

void ThrowAmbiguousFeature(const std::type_info& type) {
    throw std::logic_error("Ambiguous feature type " + std::string(type.name()));
}

} // namespace Puzzle
