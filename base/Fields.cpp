#include "base/Fields.h"

#include "base/EnumNames.h"
#include "base/Text.h"

#include <stdexcept>
#include <vector>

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

FoundField Member(FoundField container, std::string_view name) {
    FoundField found;
    switch (container.type->kind) {
    case FieldKind::Record: {
        FieldVisitor visitor([&](const char* fieldName, void* field, const FieldType& type, const FieldMarks& marks) {
            if (!found && (name == fieldName || (marks.was && name == marks.was))) found = {field, &type};
        });
        static_cast<const RecordType*>(container.type)->Describe(container.field, visitor);
        break;
    }
    case FieldKind::List: {
        const auto& list = static_cast<const ListType&>(*container.type);
        std::size_t index = 0;
        if (Detail::MapKeyFromText(fieldType<std::size_t>, name, &index) && index < list.Size(container.field))
            found = {list.At(container.field, index), &list.Element()};
        break;
    }
    case FieldKind::Holder: {
        const auto& holder = static_cast<const HolderType&>(*container.type);
        if (void* content = holder.Get(container.field)) found = Member({content, &holder.Content()}, name);
        break;
    }
    case FieldKind::Vector2:
    case FieldKind::Vector3:
    case FieldKind::Vector4:
    case FieldKind::Quaternion:
    case FieldKind::Color: {
        const std::size_t count = container.type->kind == FieldKind::Vector2   ? 2
                                  : container.type->kind == FieldKind::Vector3 ? 3
                                                                               : 4;
        const std::string_view names = container.type->kind == FieldKind::Color ? "rgba" : "xyzw";
        const std::size_t index = name.size() == 1 ? names.find(name[0]) : names.npos;
        if (index < count) found = {static_cast<float*>(container.field) + index, &fieldType<float>};
        break;
    }
    default: break;
    }
    return found;
}

} // namespace

void ForEachPart(const FieldType& type, void* field, void (*visit)(void*, const FieldType&, void*), void* context) {
    switch (type.kind) {
    case FieldKind::Record: {
        FieldVisitor parts([&](const char*, void* part, const FieldType& partType, const FieldMarks&) {
            ForEachPart(partType, part, visit, context);
        });
        return static_cast<const RecordType&>(type).Describe(field, parts);
    }
    case FieldKind::List: {
        auto& list = static_cast<const ListType&>(type);
        for (std::size_t i = 0; i < list.Size(field); ++i)
            ForEachPart(list.Element(), list.At(field, i), visit, context);
        return;
    }
    case FieldKind::Map: {
        struct Entries {
            const FieldType& type;
            decltype(visit) call;
            void* context;
        } entries{static_cast<const MapType&>(type).Value(), visit, context};
        const auto visitValue = [](void* c, const std::string&, void* value) {
            auto& [valueType, call, outer] = *static_cast<Entries*>(c);
            ForEachPart(valueType, value, call, outer);
        };
        return static_cast<const MapType&>(type).ForEach(field, visitValue, &entries);
    }
    case FieldKind::Holder: {
        auto& holder = static_cast<const HolderType&>(type);
        if (void* content = holder.Get(field)) ForEachPart(holder.Content(), content, visit, context);
        return;
    }
    default: visit(context, type, field);
    }
}

void CopyFields(const RecordType& type, const void* from, void* to) {
    // Fields of all records that are being copied: CopyFields() calls itself for nested records.
    thread_local std::vector<FoundField> sources;
    const std::size_t first = sources.size();
    FieldVisitor collect([&](const char*, void* field, const FieldType& fieldType, const FieldMarks&) {
        sources.push_back({field, &fieldType});
    });
    type.Describe(const_cast<void*>(from), collect);

    const std::size_t end = sources.size();
    std::size_t next = first;
    FieldVisitor copy([&](const char*, void* field, const FieldType& fieldType, const FieldMarks&) {
        if (next == end || sources[next].type != &fieldType)
            throw std::logic_error("Describe() of a class must name the same fields at each call");
        fieldType.Copy(sources[next++].field, field);
    });
    type.Describe(to, copy);
    sources.resize(first);
    type.Loaded(to);
}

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
