#pragma once

#include "base/EnumNames.h"
#include "base/OrderedMap.h"
#include "base/TypeName.h"
#include "engine/content/JsonFields.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <exception>
#include <functional>
#include <optional>
#include <variant>
#include <vector>

// Values that store their own type, for records that can hold values of any type. The game's own records have typed
// fields.
namespace Serialization {

enum class SerializedType {
    Boolean = 1,
    Integer,
    Float,
    String,
    ObjectReference,
    Vector2,
    Vector3,
    Vector4,
    Rect,
    AnimationCurve,
    Bounds,
    Gradient,
    Quaternion,
    Generic,
};
ENUM_NAMES(SerializedType, Boolean, Integer, Float, String, ObjectReference, Vector2, Vector3, Vector4, Rect,
           AnimationCurve, Bounds, Gradient, Quaternion, Generic);

/// Value with a name, of one of the first seven types.
class SerializedValue {
public:
    using Object = Engine::Ref<Engine::SceneObject>;
    /// Has its types in the order of SerializedType, after std::monostate for "none".
    using Any =
        std::variant<std::monostate, bool, std::int32_t, float, std::string, Object, Base::Vector2, Base::Vector3>;

    SerializedValue() = default;
    SerializedValue(SerializedType type, std::string name) : parameterType(type), parameterName(std::move(name)) {}
    SerializedValue(Any value, std::string name);

    SerializedType ParameterType() const { return parameterType; }
    const std::string& ParameterName() const { return parameterName; }
    void SetParameterType(SerializedType type) { parameterType = type; }

    /// Returns std::monostate for the other types.
    Any Value() const;
    /// Throws std::bad_variant_access if the value is not of the parameter's type.
    void SetValue(const Any& value);

    void Describe(Base::Fields& f) {
        FIELDS(f, boolValue, intValue, floatValue, stringValue, objectValue, vector2Value, vector3Value);
        FIELDS(f, parameterType, parameterName);
    }

private:
    bool boolValue = false;
    std::int32_t intValue = 0;
    float floatValue = 0;
    std::string stringValue;
    Object objectValue;
    Base::Vector2 vector2Value;
    Base::Vector3 vector3Value;
    SerializedType parameterType{};
    std::string parameterName;
};

/// Value of any described type, stored as JSON.
class JSONSerializedValue {
public:
    template <class T>
    void SetValue(const T& value) {
        type = Base::FullTypeName<T>();
        json = Engine::ToJson(value).ToText();
    }
    /// Returns nothing if it is empty, or not a T.
    template <class T>
    std::optional<T> Value() const {
        T value{};
        if (json.empty() || type != Base::FullTypeName<T>() || !Engine::FromJsonText(json, value)) return {};
        return value;
    }
    void Describe(Base::Fields& f) { FIELDS(f, json, type); }

private:
    std::string json, type;
};

/// Field in which one object differs from another, with the value of the second.
struct SerializedField {
    std::string field, jsonValue;

    /// Sets the field in `object`. Does nothing if the object has no such field, or one of another type.
    template <class Object>
    void ApplyValue(Object& object) const {
        Base::FieldVisitor visit([&](const char* name, void* value, const Base::FieldType& type, auto&) {
            if (name != field) return;
            const auto json = Engine::Json::Parse(jsonValue);
            if (!json) return;
            const Engine::JsonReading options{.replace = true, .unchecked = true};
            const auto old = Engine::WriteJson(type, value);
            if (!Engine::ReadJson(*json, type, value, options)) (void)Engine::ReadJson(old, type, value, options);
        });
        object.Describe(visit);
    }
    void Describe(Base::Fields& f) { FIELDS(f, field, jsonValue); }
};

class SerializeUtility {
public:
    using FieldTexts = Base::OrderedMap<std::string, std::string>; // name -> value as JSON
    /// Selects fields by the marks in their description.
    using Attribute = std::function<bool(const Base::FieldMarks&)>;

    template <class Object>
    static FieldTexts FindFields(Object& object, const Attribute& attribute) {
        FieldTexts found;
        Base::FieldVisitor visit(
            [&](const char* name, void* value, const Base::FieldType& type, const Base::FieldMarks& marks) {
                if (attribute(marks)) found.try_emplace(name, Engine::WriteJson(type, value).ToText());
            });
        if (attribute) object.Describe(visit);
        return found;
    }
    template <class Object>
    static std::vector<SerializedField> DiffFields(Object& original, Object& instance, const Attribute& attribute) {
        return Diff(FindFields(original, [](auto&) { return true; }), FindFields(instance, attribute));
    }

private:
    static std::vector<SerializedField> Diff(const FieldTexts& original, const FieldTexts& instance);
};

} // namespace Serialization

namespace Modules::General {

/// Map that is stored as a list of keys and a list of values. Changes of the map are not written to these lists, so
/// they are not saved.
template <class Key, class Value>
class SerializableDictionary : public Base::OrderedMap<Key, Value> {
public:
    using Map = Base::OrderedMap<Key, Value>;

    Value Get(const Key& key, Value defaultValue) const {
        const auto found = this->find(key);
        return found == this->end() ? std::move(defaultValue) : found->second;
    }

    void Describe(Base::Fields& f) { FIELDS(f, keysList, valuesList); }
    void Loaded() {
        Map map;
        for (std::size_t i = 0; i < std::min(keysList.size(), valuesList.size()); ++i) map[keysList[i]] = valuesList[i];
        Map::swap(map);
    }

private:
    std::vector<Key> keysList;
    std::vector<Value> valuesList;
};

} // namespace Modules::General

namespace Assertions {

/// Exception with the call stack of its origin. `hiddenCalls` innermost functions are left out, for checks that throw
/// on behalf of their callers.
class AssertionException : public std::exception {
public:
    explicit AssertionException(std::string message, int hiddenCalls = 0);

    const char* what() const noexcept override { return message.c_str(); }
    /// Returns one line per call, the innermost first.
    const std::string& StackTrace() const;

private:
    std::string message;
    std::vector<void*> frames;
    mutable std::string stackTrace;
};

} // namespace Assertions
