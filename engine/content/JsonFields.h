#pragma once

#include "base/Fields.h"
#include "engine/content/Json.h"

#include <map>

namespace Engine {

/// Names of types, for JSON that says "$type" with every object. Objects that are held by a pointer to their base class
/// need no entry here.
class JsonTypes {
public:
    /// Names a record or a list. A list with a name is written as an object that has the entries in "$values".
    template <class T>
    JsonTypes& Add(std::string name) {
        names.emplace(&Base::fieldType<T>, std::move(name));
        return *this;
    }
    /// Also names types without an entry: records by their classes, lists "List", and maps "Map".
    JsonTypes& NameAll() {
        areAllNamed = true;
        return *this;
    }
    /// When class names are read, replaces `old` in them by `now`.
    JsonTypes& Rename(std::string old, std::string now) {
        renamed.emplace_back(std::move(old), std::move(now));
        return *this;
    }
    /// Written after each name, behind a comma.
    std::string assembly;

    /// For files that were shipped with the game: all classes have their own names.
    static const JsonTypes& OfContent();

    std::string NameFor(const Base::FieldType& type, std::string_view className) const;
    std::string ClassName(std::string_view name) const;
    /// Returns the length of a name without its assembly.
    static std::size_t LengthOfName(std::string_view name);

private:
    std::map<const Base::FieldType*, std::string> names;
    std::vector<std::pair<std::string, std::string>> renamed;
    bool areAllNamed = false;
};

struct JsonReading {
    /// Ignores the case of names.
    bool ignoreCase = false;
    /// Makes maps and objects behind pointers anew. Otherwise these keep what the JSON does not mention. Lists are
    /// always replaced.
    bool replace = false;
    /// For JSON from a server: of the outermost record, reads only fields that have a remote name, by that name. Enums
    /// accept only known values, unless the field has a range, and the length of lists and maps is limited.
    bool remote = false;
    /// Members that are no fields are errors.
    bool strict = false;
    /// Ignores the ranges of fields, the checks of records and the limits of lists. For JSON that the game itself has
    /// written from such a record.
    bool unchecked = false;
    /// Maximum length of the outermost list, if `remote`. Lists inside have a limit from the marks of their field, or
    /// the usual one.
    double maxEntries = 1000;
    /// Lets "$type" choose the class of objects behind pointers. Not for JSON from the network.
    const JsonTypes* types = nullptr;
};

struct JsonWriting {
    bool remote = false;
    const JsonTypes* types = nullptr;
};

/// Fills a described field, usually a record. What the JSON does not mention, or what is wrong in it, keeps its value;
/// all else is filled. Returns the first error.
Base::Result<> ReadJson(const Json& json, const Base::FieldType& type, void* field, const JsonReading& options = {});
Json WriteJson(const Base::FieldType& type, const void* field, const JsonWriting& options = {});

template <class T>
Base::Result<> FromJson(const Json& json, T& value, const JsonReading& options = {}) {
    return ReadJson(json, Base::fieldType<T>, &value, options);
}

/// Like FromJson(), from a text. If that is no valid JSON, nothing is changed.
template <class T>
Base::Result<> FromJsonText(std::string_view text, T& value, const JsonReading& options = {}) {
    auto json = Json::Parse(text);
    return json ? FromJson(*json, value, options) : Base::Result<>(json.GetError());
}

template <class T>
Json ToJson(const T& value, const JsonWriting& options = {}) {
    return WriteJson(Base::fieldType<T>, &value, options);
}

} // namespace Engine
