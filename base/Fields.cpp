#include "base/Fields.h"

#include "base/EnumNames.h"
#include "base/Text.h"

namespace Base {

namespace Detail {

std::string MapKeyToText(const FieldType& type, const void* key) {
    if (type.kind == FieldKind::Text) return *static_cast<const std::string*>(key);
    const auto& number = static_cast<const NumberType&>(type);
    const EnumNames* names = number.Names();
    return names ? names->NameOf(number.Integer(key)) : std::to_string(number.Integer(key));
}

bool MapKeyFromText(const FieldType& type, std::string_view text, void* key) {
    if (type.kind == FieldKind::Text) {
        *static_cast<std::string*>(key) = text;
        return true;
    }
    const auto& number = static_cast<const NumberType&>(type);
    const EnumNames* names = number.Names();
    const auto value = names ? names->ValueOf(text) : ParseNumber<std::int64_t>(text);
    if (value) number.SetInteger(key, *value);
    return value.has_value();
}

} // namespace Detail

namespace {

FoundField Member(FoundField of, std::string_view name) {
    FoundField found;
    switch (of.type->kind) {
    case FieldKind::Record: {
        FieldVisitor visitor([&](const char* fieldName, void* field, const FieldType& type, const FieldMarks& marks) {
            if (!found && (name == fieldName || (marks.was && name == marks.was))) found = {field, &type};
        });
        static_cast<const RecordType*>(of.type)->Describe(of.field, visitor);
        break;
    }
    case FieldKind::List: {
        const auto& list = static_cast<const ListType&>(*of.type);
        std::size_t index = 0;
        if (Detail::MapKeyFromText(fieldType<std::size_t>, name, &index) && index < list.Size(of.field))
            found = {list.At(of.field, index), &list.Element()};
        break;
    }
    case FieldKind::Vector2:
    case FieldKind::Vector3:
    case FieldKind::Vector4:
    case FieldKind::Quaternion:
    case FieldKind::Color: {
        const std::size_t count = of.type->kind == FieldKind::Vector2 ? 2 : of.type->kind == FieldKind::Vector3 ? 3 : 4;
        const std::string_view names = of.type->kind == FieldKind::Color ? "rgba" : "xyzw";
        const std::size_t index = name.size() == 1 ? names.find(name[0]) : names.npos;
        if (index < count) found = {static_cast<float*>(of.field) + index, &fieldType<float>};
        break;
    }
    default: break;
    }
    return found;
}

} // namespace

FoundField FindField(FoundField from, std::string_view path) {
    while (from) {
        const auto dot = path.find('.');
        from = Member(from, path.substr(0, dot));
        if (dot == path.npos) break;
        path.remove_prefix(dot + 1);
    }
    return from;
}

} // namespace Base
