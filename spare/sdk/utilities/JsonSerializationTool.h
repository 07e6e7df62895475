#pragma once

#include "base/DateTime.h"
#include "engine/content/JsonFields.h"

#include <optional>
#include <vector>

// JSON for web services of the game's company and for tools of developers. Saves and configs are read and written
// elsewhere.
namespace Dodi {

class JsonSerializationTool {
public:
    /// Whether the JSON contains the class name of each object. Read only trusted texts with TypeNameHandlingAll,
    /// because the names decide which classes are created.
    enum class SerializationSettings { TypeNameHandlingAll, TypeNameHandlingNone };
    using enum SerializationSettings;

    template <class T>
    static std::string SerializeObject(const T& value, SerializationSettings settings) {
        return Engine::ToJson(value, {.types = TypesOf(settings)}).ToText();
    }
    /// Lists and maps that a new T already fills are replaced, not extended.
    template <class T>
    static Base::Result<T> DeserializeObject(std::string_view text, SerializationSettings settings) {
        T value{};
        if (const auto read = Engine::FromJsonText(text, value, {.replace = true, .types = TypesOf(settings)}); !read)
            return read.GetError();
        return value;
    }

    /// Class names in JSON, including those of older versions.
    static const Engine::JsonTypes& Types();
    static const Engine::JsonTypes* TypesOf(SerializationSettings settings) {
        return settings == TypeNameHandlingAll ? &Types() : nullptr;
    }
};

/// Converts dates to seconds since 1970 and back. Whole seconds are written without a fraction.
class SecondEpochConverter {
public:
    static Engine::Json WriteJson(Base::DateTime date);
    static std::optional<Base::DateTime> ReadJson(const Engine::Json& json);
};

/// Finds values in a JSON file by searching its text. Finds them also in JSON that is stored inside of a string. Throws
/// if the file can't be read.
class FieldsValuesCollector {
public:
    /// Returns the names of all classes in the file, in alphabetical order; old names are replaced by the present ones.
    /// With `isAdditionalCheckNeeded`, throws if a "$type" is not followed by a text.
    static std::vector<std::string> GetTypes(const std::string& pathToFile, bool isAdditionalCheckNeeded = false);
    /// Returns an empty text if there is no such field.
    static std::string GetFirstValue(const std::string& pathToFile, std::string_view fieldName);
    static std::string GetUserId(const std::string& pathToFile) { return GetFirstValue(pathToFile, "user_id"); }
    static std::string GetDeviceId(const std::string& pathToFile) { return GetFirstValue(pathToFile, "device_id"); }
};

} // namespace Dodi
