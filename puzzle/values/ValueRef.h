#pragma once

#include "base/Function.h"

#include <concepts>
#include <type_traits>
#include <utility>

namespace Puzzle {

/// A tuning value of the rules: a constant, or read live from the settings each time it is used. Stored, it is what it
/// gave at that moment; read back, it is a constant.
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
