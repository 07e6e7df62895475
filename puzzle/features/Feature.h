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

/// Property of a feature that others can query, such as its group or its layer.
class FeatureParameter : public OrderedSerializer::IVersionedData {};

/// Parameter that decides with which other objects an object may share a cell.
class IGroupParameter : public FeatureParameter {
public:
    virtual bool CanAttachSibling(const IGroupParameter& targetGroupParameter) const = 0;
};

/// Named part of the rules. Several games use it at once, so it holds no state of a game.
class Feature : public OrderedSerializer::IVersionedData {
public:
    const FeatureId& Id() const { return id; }

    void AddParameter(std::shared_ptr<FeatureParameter> parameter) { parameters.push_back(std::move(parameter)); }

    template <class List>
    void AddParameters(const List& list) {
        parameters.insert(parameters.end(), std::begin(list), std::end(list));
    }

    bool RemoveParameter(const FeatureParameter& parameter);

    /// Returns the first parameter that is a T, or null.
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

    /// Serializes the parameters. Overrides must call this first, and then add their own fields. Fields that
    /// settings define need not be stored: replays store the settings, too.
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(parameters); }

    /// Returns this feature as an interface of the level editor, or null if it does not implement that.
    template <class T>
    const T* QueryEditorController() const {
        return dynamic_cast<const T*>(this);
    }

    /// Reports problems of the level in `game`. Exceptions of the check are reported as problems, too. `registered` is
    /// the feature that the rules of `game` have under this id; if it is not this one, only that is reported.
    void Validate(const Game& game, const Feature* registered, ProblemList& reporter) const;

    /// Reports problems of the feature itself.
    virtual void CheckForErrors(ProblemList& /*report*/) const {}

protected:
    /// Adds the problems of the level in `game` to `reporter`.
    virtual void CheckGameState(const Game& game, ProblemList& reporter) const = 0;

    Feature(AnyFeatureType type, std::string_view name) : id{type, std::string(name)} {}

private:
    const FeatureId id;
    std::vector<std::shared_ptr<FeatureParameter>> parameters;
};

[[noreturn]] void ThrowAmbiguousFeature(const std::type_info& type);

/// Returns the only feature of a list that is a T, or null. Throws if there are several.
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

/// Returns the feature with this id, or null. Throws if it is no T.
template <class T, class Features>
const T* FindFeature(const Features& features, const FeatureId& id) {
    for (auto& feature : features)
        if (feature->Id() == id) return &dynamic_cast<const T&>(*feature);
    return nullptr;
}

} // namespace Puzzle
