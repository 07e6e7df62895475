#pragma once

#include "base/TypeName.h"
#include "engine/scene/ComponentClass.h"

#include <map>
#include <string>

namespace Engine {

class ReferenceType;

/// Registry of the component classes that templates may name. Each folder of the game has a function that registers its
/// own:
///
///     void RegisterShop(Engine::ComponentClasses& classes) { classes.Add<ShopWindow, ShopShelf>(); }
class ComponentClasses {
public:
    template <class... T>
    void Add() {
        (Add(Base::TypeName<T>(), ClassOf<T>()), ...);
    }
    /// Registers a class under a name. A class may have several: its first name counts, the others are old ones that
    /// templates may still contain.
    void Add(std::string_view name, const ComponentClass& componentClass);

    /// Returns null if no class has this name.
    const ComponentClass* Find(std::string_view name) const;
    std::string_view NameOf(const ComponentClass& componentClass) const;

    /// Returns a class to which the field can refer: the field's own class, or the first one that has its interface.
    const ComponentClass* FindFor(const ReferenceType& type) const;

private:
    std::map<std::string, const ComponentClass*, std::less<>> byName;
    std::vector<std::pair<const ComponentClass*, std::string>> inOrder;
    mutable std::map<const ReferenceType*, const ComponentClass*> classForReference;
};

} // namespace Engine
