#pragma once

#include "base/Fields.h"
#include "engine/scene/ReferenceField.h"

#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace Engine {
class SceneObject;
}

namespace Modules::General {

/// What a SerializedValue holds.
enum class SerializedType { Boolean = 1, Integer, Float, String, ObjectReference, Vector2, Vector3 };

/// A named value whose type is chosen in the content.
struct SerializedValue {
    /// In the order of SerializedType.
    using Value = std::variant<std::monostate, bool, int, float, std::string, Engine::Ref<Engine::SceneObject>,
                               Base::Vector2, Base::Vector3>;

    std::string parameterName;
    Value value;

    SerializedType Type() const { return static_cast<SerializedType>(value.index()); }
    void Describe(Base::Fields& f);
};

/// A field of a described object, by name, and the value that it is to have.
struct SerializedField {
    std::string field;
    std::string jsonValue;

    /// An object without such a field, or whose field cannot take the value, stays as it is.
    template <class T>
    void ApplyValue(T& object) const {
        ApplyValue(Base::FoundField{&object, &Base::fieldType<T>});
    }
    void ApplyValue(Base::FoundField object) const;
    void Describe(Base::Fields& f) { f("field", field)("jsonValue", jsonValue); }
};

/// What has to be applied to the original to make it like this instance.
std::vector<SerializedField> DiffFields(Base::FoundField original, Base::FoundField instance);

template <class T>
std::vector<SerializedField> DiffFields(T& original, T& instance) {
    return DiffFields({&original, &Base::fieldType<T>}, {&instance, &Base::fieldType<T>});
}

} // namespace Modules::General
