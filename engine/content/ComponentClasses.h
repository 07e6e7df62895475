#pragma once

#include "base/TypeName.h"
#include "engine/scene/ComponentClass.h"

#include <map>
#include <string>

namespace Engine {

class ReferenceType;

/// The classes of components that templates may name. Each folder of the game has a function that lists its own:
///
///     void RegisterShop(Engine::ComponentClasses& classes) { classes.Add<ShopWindow, ShopShelf>(); }
class ComponentClasses {
public:
    template <class... T>
    void Add() {
        (Add(Base::TypeName<T>(), ClassOf<T>()), ...);
    }
    /// Under a name of its own. The first name counts; further ones are old ones that are still read.
    void Add(std::string_view name, const ComponentClass& componentClass);

    /// None when no class has this name.
    const ComponentClass* Find(std::string_view name) const;
    std::string_view NameOf(const ComponentClass& componentClass) const;

    /// A class that the field can refer to: its own, or, for an interface, the first one that has it.
    const ComponentClass* FindFor(const ReferenceType& type) const;

private:
    std::map<std::string, const ComponentClass*, std::less<>> byName;
    std::vector<std::pair<const ComponentClass*, std::string>> inOrder;
    mutable std::map<const ReferenceType*, const ComponentClass*> fitting;
};

} // namespace Engine
