#pragma once

#include "base/Function.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace Puzzle {

/// Kind of a feature. `Value` is compared and stored; `Name` is only for messages.
struct AnyFeatureType {
    std::uint8_t Value = 0;
    std::string_view Name; // string literal

    static const AnyFeatureType Unknown;

    constexpr AnyFeatureType() = default;
    constexpr AnyFeatureType(std::uint8_t value, std::string_view name) : Value(value), Name(name) {}
    constexpr explicit AnyFeatureType(std::uint8_t value) : Value(value), Name(value ? "" : "Unknown") {}

    std::string ToString() const { return std::string(Name.empty() ? "<UNKNOWN>" : Name); }

    friend constexpr bool operator==(AnyFeatureType a, AnyFeatureType b) { return a.Value == b.Value; }

    void Serialize(auto& serializer) {
        serializer.Add(Value);
        if (!serializer.IsWriter()) *this = AnyFeatureType(Value);
    }
};

inline constexpr AnyFeatureType AnyFeatureType::Unknown{0};

/// Identifies a feature within the rules of a game.
struct FeatureId {
    AnyFeatureType Type;
    std::string Name;

    std::string ToString() const { return Type.ToString() + ":" + Name; }

    friend bool operator==(const FeatureId&, const FeatureId&) = default;

    void Serialize(auto& serializer) { serializer.AddAny(Type, Name); }
};

/// Identifies one of the tools with which the level editor places and changes what a feature creates.
struct FeatureControlId {
    Puzzle::FeatureId FeatureId;
    int ControlId = 0;

    static FeatureControlId Empty() { return {{AnyFeatureType::Unknown, "Empty"}, 0}; }

    bool IsValid() const { return FeatureId.Type != AnyFeatureType::Unknown; }
    std::string ToString() const { return FeatureId.ToString() + "." + std::to_string(ControlId); }

    friend bool operator==(const FeatureControlId&, const FeatureControlId&) = default;

    void Serialize(auto& serializer) { serializer.AddAny(FeatureId, ControlId); }
};

} // namespace Puzzle

template <>
struct std::hash<Puzzle::FeatureId> {
    std::size_t operator()(const Puzzle::FeatureId& id) const {
        return id.Type.Value * std::size_t{397} ^ std::hash<std::string>()(id.Name);
    }
};

template <>
struct std::hash<Puzzle::FeatureControlId> {
    std::size_t operator()(const Puzzle::FeatureControlId& id) const {
        return std::hash<Puzzle::FeatureId>()(id.FeatureId) * 397 ^ static_cast<std::size_t>(id.ControlId);
    }
};
