#include "puzzle/game/GameRules.h"

#include <stdexcept>

namespace Puzzle {

template <class TFeature>
void FeatureSet<TFeature>::Add(std::shared_ptr<TFeature> feature) {
    if (!feature) throw std::invalid_argument("feature");
    if (!byName.emplace(feature->Id().Name, feature.get()).second)
        throw std::logic_error("There is a feature " + feature->Id().ToString() + " already");
    features.push_back(std::move(feature));
}

template <class TFeature>
void FeatureSet<TFeature>::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    auto count = static_cast<std::int32_t>(features.size());
    s.AddAny(count);
    for (int i = 0; i < count; ++i) {
        std::shared_ptr<TFeature> feature;
        if (s.IsWriter()) feature = features[static_cast<std::size_t>(i)];
        FeatureId id = feature ? feature->Id() : FeatureId();
        s.AddAny(id, feature);
        if (!s.IsWriter()) Add(std::move(feature));
    }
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

template class FeatureSet<ICommandFeature>;
template class FeatureSet<IBoardComponentFeature>;
template class FeatureSet<ICellComponentFeature>;
template class FeatureSet<ICellObjectFeature>;
template class FeatureSet<ICellObjectComponentFeature>;
template class FeatureSet<IBorderComponentFeature>;
template class FeatureSet<IBorderObjectFeature>;
template class FeatureSet<IBorderObjectComponentFeature>;

} // namespace Puzzle
