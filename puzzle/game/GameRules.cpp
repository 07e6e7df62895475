/*
 * Keeps the features of a game's rules in one set for each kind and stores or loads these sets.
 * Register() sorts a feature into its sets by its dynamic type, and each set hands it to a
 * FeatureList, which refuses null and duplicate names. Loading adds through the same path, so
 * stored features have to pass the same checks.
 */
#include "puzzle/game/GameRules.h"

#include <stdexcept>

namespace Puzzle {

void FeatureList::Add(std::shared_ptr<Feature> feature) {
    if (!feature) throw std::invalid_argument("feature");
    // The map holds a view of the name and a plain pointer, so the name must stay alive and
    // unchanged while the feature is listed. The vector owns the feature.
    if (!byName.emplace(feature->Id().Name, feature.get()).second)
        throw std::logic_error("There is a feature " + feature->Id().ToString() + " already");
    features.push_back(std::move(feature));
}

Feature* FeatureList::Find(std::string_view name) const {
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

namespace {

template <class TFeature>
void SerializeSet(OrderedSerializer::IOrderedSerializer& s, FeatureSet<TFeature>& features) {
    auto count = static_cast<std::int32_t>(features.size());
    s.AddAny(count);
    if (s.IsWriter()) {
        for (const TFeature* feature : features) {
            FeatureId id = feature->Id();
            // The serializer takes a mutable shared_ptr, but iteration gives only plain const
            // pointers. This pointer shares ownership with an empty one, so it never deletes the
            // feature.
            std::shared_ptr<TFeature> unowned(std::shared_ptr<void>(), const_cast<TFeature*>(feature));
            s.AddAny(id, unowned);
        }
        return;
    }
    for (std::int32_t i = 0; i < count; ++i) {
        FeatureId id;
        std::shared_ptr<TFeature> feature;
        // The id is read only to keep step with the writer; the set takes the name from the
        // feature itself.
        s.AddAny(id, feature);
        features.Add(std::move(feature));
    }
}

} // namespace

void GameRules::Register(std::shared_ptr<Feature> feature) {
    if (!feature) throw std::invalid_argument("feature");
    bool isKnown = false;
    // Tries all kinds without stopping at the first match, so a feature that derives from two of
    // them lands in both sets.
    ForEachKind([&]<class TFeature>(FeatureSet<TFeature> GameRules::*kind) {
        auto typedFeature = std::dynamic_pointer_cast<TFeature>(feature);
        if (!typedFeature) return;
        isKnown = true;
        (this->*kind).Add(std::move(typedFeature));
    });
    if (!isKnown) throw std::logic_error("Rules have no features of the kind " + feature->Id().ToString());
}

std::vector<const Feature*> GameRules::AllFeatures() const {
    std::vector<const Feature*> features;
    ForEachKind([&](auto kind) {
        for (const Feature* feature : this->*kind) features.push_back(feature);
    });
    return features;
}

void GameRules::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    // Stored rules have the kinds in this order, which is not that of `ForEachKind`.
    const auto add = [&](auto&... sets) { (SerializeSet(s, sets), ...); };
    // The fold runs from left to right, so the order of these arguments is the order in the stored
    // data.
    add(CommandFeatures, BoardComponentFeatures, CellComponentFeatures, CellObjectFeatures, CellObjectComponentFeatures,
        BorderComponentFeatures, BorderObjectComponentFeatures, BorderObjectFeatures);
}

} // namespace Puzzle
