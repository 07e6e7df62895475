#pragma once

#include "puzzle/game/Features.h"

#include <algorithm>
#include <functional>
#include <vector>

namespace Puzzle::Match3 {

class ParametersComponentData : public CellComponentData<ParametersComponentData> {
public:
    static constexpr std::string_view Name = "Tap", Guid = "43A6463C-2329-4F2B-A0FC-25C0DECCBD13";
};

/// Finds objects of a cell by the parameters of their features. Parts of large objects are judged by their own feature,
/// not by their master's.
class IParametersComponent : public CellComponent<ParametersComponentData> {
public:
    using CellComponent::CellComponent;

    /// Whether any object has a parameter of type T that passes the test.
    template <class T, class Test>
    bool Exist(Test&& test) const {
        for (const ICellObject* object : Owner()->Objects())
            if (const T* parameter = object->TryGetOwnParameter<T>(); parameter && test(*parameter)) return true;
        return false;
    }
    template <class T>
    bool Exist() const {
        return Exist<T>([](const T&) { return true; });
    }

    /// Returns all objects that have a T, in the order in which the cell holds them.
    template <class T>
    std::vector<ICellObject*> GetAll() {
        std::vector<ICellObject*> found;
        for (ICellObject* object : Owner()->Objects())
            if (object->TryGetOwnParameter<T>()) found.push_back(object);
        return found;
    }

    /// Returns all objects that have a T, from the top down.
    template <class T>
    std::vector<ICellObject*> GetAllPrioritized() {
        auto found = GetAll<T>();
        std::ranges::stable_sort(found, std::greater(), &ICellObject::Priority);
        return found;
    }

    /// Returns the topmost object that has a T, or null. Also returns null if any object in the cell has one of the
    /// `Blocking` parameters:
    ///
    ///     FindTopObject<SwappableFeatureParameter, SwapBlockerFeatureParameter>()
    template <class T, class... Blocking>
    ICellObject* FindTopObject() {
        ICellObject* top = nullptr;
        for (ICellObject* object : Owner()->Objects()) {
            if ((object->TryGetOwnParameter<Blocking>() || ...)) return nullptr;
            if (object->TryGetOwnParameter<T>() && (!top || object->Priority() > top->Priority())) top = object;
        }
        return top;
    }
    template <class T, class... Blocking>
    const ICellObject* FindTopObject() const {
        return const_cast<IParametersComponent*>(this)->FindTopObject<T, Blocking...>();
    }
};

class ParametersComponentFeature : public CellComponentFeature<ParametersComponentFeature, IParametersComponent> {
public:
    static constexpr std::string_view Guid = "5AA77FDE-16D0-4486-921D-DD4AC742092C";
};

} // namespace Puzzle::Match3
