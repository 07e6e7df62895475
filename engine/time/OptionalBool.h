#pragma once

#include <optional>
#include <type_traits>

namespace Engine {

/// Result of a yes-or-no question: true, false, or empty if there was no answer. It can't be used as a condition, which
/// would also be met by the answer "no". Compare it instead (`== true`), or call value_or().
class OptionalBool {
public:
    OptionalBool(std::optional<bool> value) : value(value) {}

    bool has_value() const { return value.has_value(); }
    bool value_or(bool defaultValue) const { return value.value_or(defaultValue); }
    bool operator==(bool other) const { return value == other; }

private:
    std::optional<bool> value;
};

/// Type of a result that may be missing.
template <class T>
using Optional = std::conditional_t<std::is_same_v<T, bool>, OptionalBool, std::optional<T>>;

} // namespace Engine
