#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Base {

/// The names of an enum's values. An enum gets them by one line below it, or, with `friend` before it, inside its
/// class:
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

    /// `names` is "Calm, Wild" and stays where it is.
    EnumNames(std::string_view names, std::initializer_list<Value> values);

    /// In order of declaration.
    const std::vector<Entry>& Entries() const { return entries; }
    /// The digits of a number that has no name.
    std::string NameOf(std::int64_t value) const;
    /// Takes digits too; the case of the letters does not matter.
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
