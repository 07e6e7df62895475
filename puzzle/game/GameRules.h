#pragma once

#include "puzzle/game/FeatureContracts.h"

#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Puzzle {

/// Features by name, in the order in which they were added.
class FeatureList {
public:
    /// Throws if there is a feature with the same name already.
    void Add(std::shared_ptr<Feature> feature);
    Feature* Find(std::string_view name) const;
    const std::vector<std::shared_ptr<Feature>>& All() const { return features; }

private:
    std::vector<std::shared_ptr<Feature>> features;
    std::unordered_map<std::string_view, Feature*> byName;
};

/// The features of one kind.
template <class TFeature>
class FeatureSet {
public:
    struct Iterator {
        const std::shared_ptr<Feature>* position;

        const TFeature* operator*() const { return static_cast<const TFeature*>(position->get()); }
        Iterator& operator++() {
            ++position;
            return *this;
        }
        bool operator==(const Iterator&) const = default;
    };

    void Add(std::shared_ptr<TFeature> feature) { list.Add(std::move(feature)); }
    const TFeature* Find(std::string_view name) const { return static_cast<const TFeature*>(list.Find(name)); }

    std::vector<std::shared_ptr<TFeature>> All() const {
        std::vector<std::shared_ptr<TFeature>> features;
        for (auto& feature : list.All()) features.push_back(std::static_pointer_cast<TFeature>(feature));
        return features;
    }

    std::size_t size() const { return list.All().size(); }
    Iterator begin() const { return {list.All().data()}; }
    Iterator end() const { return {list.All().data() + size()}; }

private:
    FeatureList list;
};

/// Rules of a game: all commands, components and objects that it knows. Several games share them, and only read them.
class GameRules : public OrderedSerializer::DataClass<GameRules> {
public:
    static constexpr std::string_view Guid = "4B42DFC7-6EC5-4F9B-B656-416BC2AB2842";

    FeatureSet<ICommandFeature> CommandFeatures;
    FeatureSet<IBoardComponentFeature> BoardComponentFeatures;
    FeatureSet<ICellComponentFeature> CellComponentFeatures;
    FeatureSet<ICellObjectFeature> CellObjectFeatures;
    FeatureSet<ICellObjectComponentFeature> CellObjectComponentFeatures;
    FeatureSet<IBorderComponentFeature> BorderComponentFeatures;
    FeatureSet<IBorderObjectFeature> BorderObjectFeatures;
    FeatureSet<IBorderObjectComponentFeature> BorderObjectComponentFeatures;

    /// Calls `act(&GameRules::CommandFeatures)`, and so on with each other kind.
    template <class Act>
    static void ForEachKind(Act&& act) {
        act(&GameRules::CommandFeatures);
        act(&GameRules::BoardComponentFeatures);
        act(&GameRules::CellComponentFeatures);
        act(&GameRules::CellObjectFeatures);
        act(&GameRules::CellObjectComponentFeatures);
        act(&GameRules::BorderComponentFeatures);
        act(&GameRules::BorderObjectFeatures);
        act(&GameRules::BorderObjectComponentFeatures);
    }

    /// Adds a feature to the set of its kind.
    void Register(std::shared_ptr<Feature> feature);

    /// Creates and adds a feature: `rules.Add<ChipFeature>().DeathDuration = DeltaTime(250);`
    template <class T, class... Args>
    T& Add(Args&&... args) {
        auto feature = std::make_shared<T>(std::forward<Args>(args)...);
        T& result = *feature;
        Register(std::move(feature));
        return result;
    }

    /// Returns the features kind by kind, in the order of the members above.
    std::vector<const Feature*> AllFeatures() const;

    /// Returns the only feature that is a T, or null. Throws if there are several.
    template <class T>
    const T* FindFeature() const {
        return Puzzle::FindFeature<T>(AllFeatures());
    }

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

} // namespace Puzzle
