#pragma once

#include "base/Function.h"

#include <concepts>
#include <type_traits>
#include <utility>

namespace Puzzle {

/// Tuning value of the rules: a constant, or a function that is called each time the value is used. Storing writes the
/// current value; reading it back gives a constant.
template <class T>
class ValueRef {
public:
    ValueRef() = default;
    ValueRef(T value) : value(std::move(value)) {}

    template <class Provider>
        requires std::is_invocable_r_v<T, const Provider&>
    ValueRef(Provider provider) : provider(std::move(provider)) {}

    T Value() const { return provider ? provider() : value; }

    void Serialize(auto& serializer) {
        T stored = serializer.IsWriter() ? Value() : T();
        serializer.AddAny(stored);
        if (!serializer.IsWriter()) *this = ValueRef(std::move(stored));
    }

private:
    T value{};
    std::function<T()> provider;
};

} // namespace Puzzle
