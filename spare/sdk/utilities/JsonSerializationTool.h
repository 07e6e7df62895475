#pragma once

#include "base/DateTime.h"
#include "engine/content/JsonFields.h"

#include <optional>
#include <vector>

/// Texts for the maker's web services, and what developers read in them. Saves and configs have their own ways.
namespace Dodi {

class JsonSerializationTool {
public:
    /// Whether classes are named with each object. Only in texts of our own may a name choose the class.
    enum class SerializationSettings { TypeNameHandlingAll, TypeNameHandlingNone };
    using enum SerializationSettings;

    template <class T>
    static std::string SerializeObject(const T& value, SerializationSettings settings) {
        return Engine::ToJson(value, {.types = TypesOf(settings)}).ToText();
    }
    /// What the T holds from the beginning is replaced, never filled up.
    template <class T>
    static Base::Result<T> DeserializeObject(std::string_view text, SerializationSettings settings) {
        T value{};
        if (const auto read = Engine::FromJsonText(text, value, {.replace = true, .types = TypesOf(settings)}); !read)
            return read.GetError();
        return value;
    }

    /// Knows the names that classes had in older versions.
    static const Engine::JsonTypes& Types();
    static const Engine::JsonTypes* TypesOf(SerializationSettings settings) {
        return settings == TypeNameHandlingAll ? &Types() : nullptr;
    }
};

/// Dates as seconds since 1970, with a fraction where they have one.
class SecondEpochConverter {
public:
    static Engine::Json WriteJson(Base::DateTime date);
    static std::optional<Base::DateTime> ReadJson(const Engine::Json& json);
};

/// Looks into a saved file without reading it as one. What stands as a text inside of another JSON is found, too.
/// Throws when there is no such file.
class FieldsValuesCollector {
public:
    /// All classes that it names, by their present names, in alphabetical order. The additional check throws where a
    /// name is no plain text.
    static std::vector<std::string> GetTypes(const std::string& pathToFile, bool isAdditionalCheckNeeded = false);
    /// Empty when there is none.
    static std::string GetFirstValue(const std::string& pathToFile, std::string_view fieldName);
    static std::string GetUserId(const std::string& pathToFile) { return GetFirstValue(pathToFile, "user_id"); }
    static std::string GetDeviceId(const std::string& pathToFile) { return GetFirstValue(pathToFile, "device_id"); }
};

} // namespace Dodi
