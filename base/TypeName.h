#pragma once

#include <string_view>

namespace Base {

/// Returns the name of a type with its namespaces: "Engine::Button". The type may be incomplete.
template <class T>
constexpr std::string_view FullTypeName() {
    std::string_view name = __PRETTY_FUNCTION__; // "std::string_view Base::FullTypeName() [T = Engine::Button]"
    name = name.substr(name.find("T = ") + 4);
    name.remove_suffix(1);
    return name;
}

/// Returns the name of a class without namespaces: "Button".
template <class T>
constexpr std::string_view TypeName() {
    constexpr auto name = FullTypeName<T>();
    const auto scope = name.substr(0, name.find('<')).rfind("::");
    return scope == name.npos ? name : name.substr(scope + 2);
}

} // namespace Base
