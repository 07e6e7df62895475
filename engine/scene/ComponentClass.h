#pragma once

#include "base/TypeKey.h"

#include <cstdint>
#include <type_traits>
#include <vector>

namespace Engine {

class Component;
class SceneObject;

/// Runtime type of components: creates them, and finds their interfaces. There is one object for each class; see
/// ClassOf().
class ComponentClass {
public:
    using Make = Component* (*)();
    using AddNeeded = void (*)(SceneObject& object);

    explicit ComponentClass(Make make, AddNeeded addNeeded = nullptr) : make(make), addNeeded(addNeeded) {}
    ComponentClass(const ComponentClass&) = delete;

    /// Creates a component; null for an abstract class.
    const Make make;
    /// Adds the missing ones of the components that this class needs on the same object (see Components); may be null.
    const AddNeeded addNeeded;

    /// Returns the component as a T, or null if it is none. Only the first call for each T is slow.
    template <class T>
    T* Cast(Component* component) const;

private:
    static constexpr std::int32_t Unknown = INT32_MIN, Missing = INT32_MIN + 1;

    std::int32_t& Offset(int interfaceNumber) const;

    mutable std::vector<std::int32_t> offsets; // from the component to the interface in bytes, by interface number
};

/// Lists other components that a class needs on the same object: `using Needs = Engine::Components<Canvas, HitTester>;`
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
                       : Missing;
        return found;
    }
    return offset == Missing ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(component) + offset);
}

} // namespace Engine
