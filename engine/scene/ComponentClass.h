#pragma once

#include "base/TypeKey.h"

#include <cstdint>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Engine {

class Component;
class SceneObject;

/// What is known of a class of components: how to make one and which interfaces it has. There is one for each class
/// and run of the program; see ClassOf.
class ComponentClass {
public:
    using Make = Component* (*)();
    using AddNeeded = void (*)(SceneObject& object);

    explicit ComponentClass(Make make, AddNeeded addNeeded = nullptr) : make(make), addNeeded(addNeeded) {}
    ComponentClass(const ComponentClass&) = delete;

    /// None for an abstract class.
    const Make make;
    /// Adds the components that one of this class cannot be without, where they are missing.
    const AddNeeded addNeeded;

    /// The component as a T, or none. Costs a look into a table, but for the first time.
    template <class T>
    T* Cast(Component* component) const;

private:
    static constexpr std::int32_t Unknown = INT32_MIN, NotOne = INT32_MIN + 1;

    std::int32_t& Offset(int interfaceNumber) const;

    mutable std::vector<std::int32_t> offsets; // from the component to the interface, by interface number
};

/// Other components that a class needs beside it: `using Needs = Engine::Components<Canvas, HitTester>;`
template <class... T>
struct Components {
    static void AddMissing(SceneObject& object);
};

template <class T>
const ComponentClass& ClassOf() {
    static const ComponentClass theClass(
        [] {
            if constexpr (std::is_abstract_v<T>)
                return static_cast<ComponentClass::Make>(nullptr);
            else
                return static_cast<ComponentClass::Make>([]() -> Component* { return new T(); });
        }(),
        [] {
            if constexpr (requires { typename T::Needs; })
                return &T::Needs::AddMissing;
            else
                return static_cast<ComponentClass::AddNeeded>(nullptr);
        }());
    return theClass;
}

template <class T>
T* ComponentClass::Cast(Component* component) const {
    auto& offset = Offset(Base::InterfaceNumber<T>());
    if (offset == Unknown) {
        T* found = dynamic_cast<T*>(component);
        offset = found ? static_cast<std::int32_t>(reinterpret_cast<char*>(found) - reinterpret_cast<char*>(component))
                       : NotOne;
        return found;
    }
    return offset == NotOne ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(component) + offset);
}

} // namespace Engine
