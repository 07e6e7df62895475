#pragma once

#include <string_view>
#include <type_traits>

namespace Puzzle {

namespace Detail {
template <class T>
constexpr bool IsNamedObserver() {
    constexpr std::string_view Function = __PRETTY_FUNCTION__; // "… [T = Puzzle::ICellObserver]"
    constexpr std::string_view Type = Function.substr(0, Function.find_first_of("<]", Function.find("[T = ")));
    return Type.ends_with("Observer");
}
} // namespace Detail

/// The read-only side of a model class, known by its name. What binds views to the model asks for it, so that a view
/// never gets hold of more.
template <class T>
concept Observer = std::is_abstract_v<T> && Detail::IsNamedObserver<T>();

} // namespace Puzzle
