/*
 * Walks through the described fields of an object and asks the pool for copies wherever it meets a
 * PrewarmAttribute. Records and lists are entered recursively, so attributes may be nested at any
 * depth.
 */
#include "spare/match3/view/pool/FeaturePack.h"

#include "engine/scene/SceneObject.h"

namespace Puzzle::Match3 {

void PrewarmAttribute::Describe(Base::Fields& f) { FIELDS(f, Prefab, PrewarmCount, PrewarmPriority); }

void PrewarmField(ObjectPool& pool, const Base::FieldType& type, void* field) {
    // Must be tested before the record case: an attribute describes fields too, and would
    // otherwise be split into its parts without creating a copy.
    if (&type == &Base::fieldType<PrewarmAttribute>) {
        const auto& attribute = *static_cast<const PrewarmAttribute*>(field);
        if (attribute.Prefab) pool.PrewarmObject(*attribute.Prefab, attribute.PrewarmCount, attribute.PrewarmPriority);
    } else if (type.kind == Base::FieldKind::Record) {
        Base::FieldVisitor parts([&](const char*, void* part, const Base::FieldType& partType,
                                     const Base::FieldMarks&) { PrewarmField(pool, partType, part); });
        static_cast<const Base::RecordType&>(type).Describe(field, parts);
    } else if (type.kind == Base::FieldKind::List) {
        const auto& list = static_cast<const Base::ListType&>(type);
        for (std::size_t i = 0; i < list.Size(field); ++i) PrewarmField(pool, list.Element(), list.At(field, i));
    }
}

} // namespace Puzzle::Match3
