#include "puzzle/game/GameRules.h"

#include <stdexcept>

namespace Puzzle {

void ThrowDuplicateFeature(const FeatureId& id) {
    throw std::logic_error("There is a feature " + id.ToString() + " already");
}

std::vector<const Feature*> GameRules::AllFeatures() const {
    std::vector<const Feature*> all;
    const auto add = [&](const auto&... sets) {
        (
            [&] {
                for (auto& feature : sets) all.push_back(feature.get());
            }(),
            ...);
    };
    add(CommandFeatures, BoardComponentFeatures, CellComponentFeatures, CellObjectFeatures, CellObjectComponentFeatures,
        BorderComponentFeatures, BorderObjectFeatures, BorderObjectComponentFeatures);
    return all;
}

void GameRules::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(CommandFeatures, BoardComponentFeatures, CellComponentFeatures, CellObjectFeatures,
             CellObjectComponentFeatures, BorderComponentFeatures, BorderObjectComponentFeatures, BorderObjectFeatures);
}

} // namespace Puzzle
