#pragma once

#include "match3/view/pool/ObjectPool.h"

// Configs of hosts that load their elements in packs. The game lists what must be created in advance in a
// `PrewarmMap`.
namespace Puzzle::Match3 {

/// Views of a set of elements, and the objects to create for them in advance.
class FeaturePackConfig final : public Engine::Config {
public:
    struct FeatureObjectView {
        std::string FeatureId, Object; // Object: address of its template
        void Describe(Base::Fields& f) { FIELDS(f, FeatureId, Object); }
    };
    std::string FeaturePackName;
    std::vector<FeatureObjectView> Features;
    std::map<std::string, std::vector<PrewarmMap::ObjectData>> Map; // same format as in `PrewarmMap`

    void Describe(Base::Fields& f) override { FIELDS(f, FeaturePackName, Features, Map); }
};

/// Template that the owner of this field will copy, and the number of copies to create in advance.
struct PrewarmAttribute {
    Engine::Ref<Engine::SceneObject> Prefab;
    int PrewarmCount = 0, PrewarmPriority = 0;
    void Describe(Base::Fields& f);
};

/// Creates the copies for a field, if it is a PrewarmAttribute or contains some.
void PrewarmField(ObjectPool& pool, const Base::FieldType& type, void* field);

/// Creates the copies for all fields that an object describes.
template <class T>
void PrewarmForType(ObjectPool& pool, T& object) {
    Base::FieldVisitor fields([&pool](const char*, void* field, const Base::FieldType& type, const Base::FieldMarks&) {
        PrewarmField(pool, type, field);
    });
    object.Describe(fields);
}

} // namespace Puzzle::Match3
