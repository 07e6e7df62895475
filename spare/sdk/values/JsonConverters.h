/*
 * Reads and writes colours and vectors as JSON objects with one member per channel or coordinate.
 * Both converters read through ReadComplete(), which checks the members before it converts
 * anything. Byte colours take a detour through Base::Color in both directions.
 */
#pragma once

#include "engine/content/JsonFields.h"
#include "spare/sdk/utilities/ValueExtensions.h"

#include <algorithm>
#include <optional>

// Converts single colours and vectors to JSON and back. Reading returns nothing if a member is missing, and zeros for
// a missing value or null.
namespace Modules::Vorrel::Serialization::Json {

template <class T>
std::optional<T> ReadComplete(const Engine::Json& json, std::string_view members) {
    // A null is a valid value here, unlike an object that lacks a member.
    if (json.IsNone()) return T{};
    T value{};
    const auto hasNumber = [&](char name) { return json[std::string_view(&name, 1)].IsNumber(); };
    // The members are checked first, so a missing or non-numeric one gives nothing instead of a
    // half-filled value.
    return std::ranges::all_of(members, hasNumber) && Engine::FromJson(json, value) ? std::optional(value)
                                                                                    : std::nullopt;
}

class ColorConverter {
    using Color32 = General::HelperClasses::Color32;

public:
    static Engine::Json WriteJson(Base::Color color) { return Engine::ToJson(color); }
    /// Writes each byte as a number from 0 to 1.
    static Engine::Json WriteJson(Color32 color) { return WriteJson(color.ToColor()); }
    static std::optional<Base::Color> ReadJson(const Engine::Json& json) {
        // Null is handled here so that it gives Color::Clear by name.
        return json.IsNone() ? Base::Color::Clear : ReadComplete<Base::Color>(json, "rgba");
    }
    static std::optional<Color32> ReadJson32(const Engine::Json& json) {
        const auto color = ReadJson(json);
        // Clamping keeps the product within a byte, and adding 0.5 rounds, since the cast cuts off
        // decimals: 0.5 gives 127.5 + 0.5 = 128.
        const auto byte = [](float part) { return static_cast<std::uint8_t>(std::clamp(part, 0.f, 1.f) * 255 + 0.5f); };
        if (!color) return {};
        return Color32{byte(color->r), byte(color->g), byte(color->b), byte(color->a)};
    }
};

struct VectorConverter {
    bool EnableVector2 = true, EnableVector3 = true, EnableVector4 = true;

    /// Only this function checks the Enable fields.
    template <class T>
    bool CanConvert() const {
        return (std::is_same_v<T, Base::Vector2> && EnableVector2) ||
               (std::is_same_v<T, Base::Vector3> && EnableVector3) ||
               (std::is_same_v<T, Base::Vector4> && EnableVector4);
    }
    template <class T>
    static Engine::Json WriteJson(const T& vector) {
        // Asks a default converter, whose fields are all true, so this tests the type alone. Other
        // types give an empty Json.
        return VectorConverter().CanConvert<T>() ? Engine::ToJson(vector) : Engine::Json();
    }
    template <class T>
    static std::optional<T> ReadJson(const Engine::Json& json) {
        // Takes one name per float, so Vector2 with 8 / 4 = 2 reads "xy". This needs a T made of
        // nothing but floats.
        return ReadComplete<T>(json, std::string_view("xyzw").substr(0, sizeof(T) / sizeof(float)));
    }
};

} // namespace Modules::Vorrel::Serialization::Json
