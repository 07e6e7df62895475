#pragma once

#include "base/Fields.h"
#include "engine/content/Json.h"

#include <map>

namespace Engine {

/// The names that classes have in the form of JSON that says "$type" with every object. Objects that are held by their
/// base class need no entry: they know their names.
class JsonTypes {
public:
    /// For a record or a list; a list then stands in an object, as "$values".
    template <class T>
    JsonTypes& Add(std::string name) {
        names.emplace(&Base::fieldType<T>, std::move(name));
        return *this;
    }
    /// Also what has no entry: records by their classes, lists as "List", and "Map" for what has keys.
    JsonTypes& NameAll() {
        areAllNamed = true;
        return *this;
    }
    /// Texts that have this in a name mean the other.
    JsonTypes& Rename(std::string old, std::string now) {
        renamed.emplace_back(std::move(old), std::move(now));
        return *this;
    }
    /// Follows each name behind a comma.
    std::string assembly;

    /// For files that were shipped with the game: all classes by their own names.
    static const JsonTypes& OfContent();

    std::string NameFor(const Base::FieldType& type, std::string_view className) const;
    std::string ClassName(std::string_view name) const;
    /// Up to its assembly.
    static std::size_t LengthOfName(std::string_view name);

private:
    std::map<const Base::FieldType*, std::string> names;
    std::vector<std::pair<std::string, std::string>> renamed;
    bool areAllNamed = false;
};

struct JsonReading {
    /// Names match whatever their case.
    bool ignoreCase = false;
    /// Maps and held objects are made anew. Otherwise they keep what the text does not name. Lists are always replaced.
    bool replace = false;
    /// From a server: only the fields that belong to the remote form, under the names that they have there, and enums
    /// only with values that they know, unless the field has a range.
    bool remote = false;
    /// A member that is no field is an error.
    bool strict = false;
    /// What the record has had before comes back, whether it accepts that or not.
    bool unchecked = false;
    /// How long the outermost list may be, where a server sets it. Inner ones have their marks.
    double mostEntries = 1000;
    /// Lets "$type" choose the class of held objects. Not for text from the network.
    const JsonTypes* types = nullptr;
};

struct JsonWriting {
    bool remote = false;
    const JsonTypes* types = nullptr;
};

/// Fills a described field, most often a record. What the JSON does not name keeps its value, and so does what cannot
/// be read; the rest is filled all the same. The answer is the first error.
Base::Result<> ReadJson(const Json& json, const Base::FieldType& type, void* field, const JsonReading& how = {});
Json WriteJson(const Base::FieldType& type, const void* field, const JsonWriting& how = {});

template <class T>
Base::Result<> FromJson(const Json& json, T& value, const JsonReading& how = {}) {
    return ReadJson(json, Base::fieldType<T>, &value, how);
}

/// A text that is no JSON changes nothing.
template <class T>
Base::Result<> FromJsonText(std::string_view text, T& value, const JsonReading& how = {}) {
    auto json = Json::Parse(text);
    return json ? FromJson(*json, value, how) : Base::Result<>(json.GetError());
}

template <class T>
Json ToJson(const T& value, const JsonWriting& how = {}) {
    return WriteJson(Base::fieldType<T>, &value, how);
}

} // namespace Engine
