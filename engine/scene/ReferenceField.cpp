/*
 * Finds the references in a described field, however deeply they are nested, by recursing
 * according to the kind of each type. Records, lists, maps and holders lead further down, a
 * reference is handed to `visit` in place, and other kinds end the search.
 */
#include "engine/scene/ReferenceField.h"

namespace Engine {

using Base::FieldKind;

void ForEachReference(const Base::FieldType& type, void* field,
                      const std::function<void(const ReferenceType& type, void* ref)>& visit) {
    switch (type.kind) {
    case FieldKind::Reference: visit(static_cast<const ReferenceType&>(type), field); break;
    case FieldKind::Record: {
        Base::FieldVisitor parts([&](const char*, void* part, const Base::FieldType& partType,
                                     const Base::FieldMarks&) { ForEachReference(partType, part, visit); });
        static_cast<const Base::RecordType&>(type).Describe(field, parts);
        break;
    }
    case FieldKind::List: {
        auto& list = static_cast<const Base::ListType&>(type);
        // Skips the whole list when its elements are of a kind before Record. This depends on the
        // order of FieldKind: a kind that is or contains a reference must not come before Record.
        if (list.Element().kind < FieldKind::Record) break;
        for (std::size_t i = 0; i < list.Size(field); ++i) ForEachReference(list.Element(), list.At(field, i), visit);
        break;
    }
    case FieldKind::Map: {
        auto& map = static_cast<const Base::MapType&>(type);
        if (map.Value().kind < FieldKind::Record) break;
        // The callback below is a plain function without captures, so both pointers travel through
        // its context argument. The pair only has to live until ForEach() returns.
        std::pair context{&map, &visit};
        map.ForEach(
            field,
            [](void* c, const std::string&, void* value) {
                auto& [of, call] = *static_cast<decltype(context)*>(c);
                ForEachReference(of->Value(), value, *call);
            },
            &context);
        break;
    }
    case FieldKind::Holder: {
        auto& holder = static_cast<const Base::HolderType&>(type);
        if (void* content = holder.Get(field)) ForEachReference(holder.Content(), content, visit);
        break;
    }
    default: break;
    }
}

} // namespace Engine
