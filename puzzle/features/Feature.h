#pragma once

#include "puzzle/features/FeatureId.h"
#include "serializer/Serializer.h"

#include <memory>
#include <typeinfo>
#include <utility>
#include <vector>

namespace Puzzle {

class Game;
class ProblemList;

/// A trait that a feature carries for others to ask about: its group, its layer, what may stand beside it.
class FeatureParameter : public OrderedSerializer::IVersionedData {};

/// A trait that decides with which others a piece may share a cell.
class IGroupParameter : public FeatureParameter {
public:
    virtual bool CanAttachSibling(const IGroupParameter& targetGroupParameter) const = 0;
};

/// One named piece of the rules. Several games use it at once, so it keeps no state of a game.
class Feature : public OrderedSerializer::IVersionedData {
public:
    const FeatureId& Id() const { return id; }

    void AddParameter(std::shared_ptr<FeatureParameter> parameter) { parameters.push_back(std::move(parameter)); }

    template <class List>
    void AddParameters(const List& list) {
        parameters.insert(parameters.end(), std::begin(list), std::end(list));
    }

    bool RemoveParameter(const FeatureParameter& parameter);

    /// The first parameter that is a T, or null.
    template <class T>
    const T* TryGetParameter() const {
        for (auto& parameter : parameters)
            if (const auto* found = dynamic_cast<const T*>(parameter.get())) return found;
        return nullptr;
    }

    template <class T>
    std::vector<const T*> GetAllParameters() const {
        std::vector<const T*> result;
        for (auto& parameter : parameters)
            if (const auto* found = dynamic_cast<const T*>(parameter.get())) result.push_back(found);
        return result;
    }

    /// Features store their parameters first, then what they add.
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(parameters); }

    /// The feature as what the level editor works with, or null.
    template <class T>
    const T* QueryEditorController() const {
        return dynamic_cast<const T*>(this);
    }

    /// Reports what is wrong with the level in `game`, also when the check itself fails. `registered` is what the rules
    /// of that game have under this feature's id; anything but this very feature is a problem of its own.
    void Validate(const Game& game, const Feature* registered, ProblemList& reporter) const;

    /// Reports what is wrong with the feature itself.
    virtual void CheckForErrors(ProblemList& /*report*/) const {}

protected:
    /// Adds to `reporter` what is wrong with the level in `game`.
    virtual void CheckGameState(const Game& game, ProblemList& reporter) const = 0;

    Feature(AnyFeatureType type, std::string_view name) : id{type, std::string(name)} {}

private:
    const FeatureId id;
    std::vector<std::shared_ptr<FeatureParameter>> parameters;
};

[[noreturn]] void ThrowAmbiguousFeature(const std::type_info& type);

/// The only one of a list of features that is a T, or null.
template <class T, class Features>
const T* FindFeature(const Features& features) {
    const T* result = nullptr;
    for (auto& feature : features)
        if (const auto* found = dynamic_cast<const T*>(&*feature)) {
            if (result) ThrowAmbiguousFeature(typeid(T));
            result = found;
        }
    return result;
}

/// The feature of that name, or null. Throws when it is no T.
template <class T, class Features>
const T* FindFeature(const Features& features, const FeatureId& id) {
    for (auto& feature : features)
        if (feature->Id() == id) return &dynamic_cast<const T&>(*feature);
    return nullptr;
}

} // namespace Puzzle
