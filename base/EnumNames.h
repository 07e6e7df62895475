#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Base {

/// Names of an enum's values, for data and logs. Declared by one line below the enum; inside of a class with `friend`
/// before it:
///
///     enum class Mood { Calm, Wild = 7 };
///     ENUM_NAMES(Mood, Calm, Wild);
class EnumNames {
public:
    struct Entry {
        std::string_view name;
        std::int64_t value;
    };
    struct Value {
        template <class Enum>
        constexpr Value(Enum value) : number(static_cast<std::int64_t>(value)) {}
        std::int64_t number;
    };

    /// `names` is "Calm, Wild" and must outlive this object.
    EnumNames(std::string_view names, std::initializer_list<Value> values);

    /// In order of declaration.
    const std::vector<Entry>& Entries() const { return entries; }
    /// Returns the number as digits if it has no name.
    std::string NameOf(std::int64_t value) const;
    /// Accepts names in any case, and numbers as digits.
    std::optional<std::int64_t> ValueOf(std::string_view name) const;

private:
    std::vector<Entry> entries, byName;
};

template <class Enum>
std::string NameOf(Enum value) {
    return EnumNamesOf(value).NameOf(static_cast<std::int64_t>(value));
}

template <class Enum>
std::optional<Enum> ValueOf(std::string_view name) {
    const auto value = EnumNamesOf(Enum()).ValueOf(name);
    return value ? std::optional(static_cast<Enum>(*value)) : std::nullopt;
}

} // namespace Base

#define ENUM_NAMES(Enum, ...)                                                                                          \
    inline const ::Base::EnumNames& EnumNamesOf(Enum) {                                                                \
        using enum Enum;                                                                                               \
        static const ::Base::EnumNames names(#__VA_ARGS__, {__VA_ARGS__});                                             \
        return names;                                                                                                  \
    }
