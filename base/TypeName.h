#pragma once

#include <string_view>

namespace Base {

/// The name of a class as its header has it, without namespaces: "Button".
template <class T>
constexpr std::string_view TypeName() {
    std::string_view name = __PRETTY_FUNCTION__; // "std::string_view Base::TypeName() [T = Engine::Button]"
    name = name.substr(name.find("T = ") + 4);
    name.remove_suffix(1);
    const auto scope = name.substr(0, name.find('<')).rfind("::");
    return scope == name.npos ? name : name.substr(scope + 2);
}

} // namespace Base
