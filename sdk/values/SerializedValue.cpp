#include "sdk/values/SerializedValue.h"

#include "engine/content/JsonFields.h"
#include "engine/scene/SceneObject.h"

namespace Modules::General {
namespace {

template <std::size_t... n>
SerializedValue::Value MakeValue(std::size_t index, std::index_sequence<n...>) {
    SerializedValue::Value value;
    ((n == index ? void(value.emplace<n>()) : void()), ...);
    return value;
}

} // namespace

void SerializedValue::Describe(Base::Fields& f) {
    auto type = value.index();
    f("parameterName", parameterName)("parameterType", type);
    if (type != value.index()) value = MakeValue(type, std::make_index_sequence<std::variant_size_v<Value>>());
    std::visit(
        [&](auto& held) {
            if constexpr (!std::is_same_v<decltype(held), std::monostate&>) f("value", held);
        },
        value);
}

void SerializedField::ApplyValue(Base::FoundField object) const {
    const auto found = Base::FindField(object, field);
    const auto json = Engine::Json::Parse(jsonValue);
    if (found && json) (void)Engine::ReadJson(*json, *found.type, found.field);
}

std::vector<SerializedField> DiffFields(Base::FoundField original, Base::FoundField instance) {
    std::vector<SerializedField> different;
    Base::FieldVisitor visitor([&](const char* name, void* field, const Base::FieldType& type, const auto&) {
        const auto before = Base::FindField(original, name);
        if (!before || before.type != &type) return;
        const auto now = Engine::WriteJson(type, field);
        if (now != Engine::WriteJson(type, before.field)) different.push_back({name, now.ToText()});
    });
    static_cast<const Base::RecordType&>(*instance.type).Describe(instance.field, visitor);
    return different;
}

} // namespace Modules::General
