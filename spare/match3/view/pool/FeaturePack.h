#pragma once

#include "match3/view/pool/ObjectPool.h"

/// For hosts that bring their elements in packs. What the game's levels need ahead is listed in a `PrewarmMap`.
namespace Puzzle::Match3 {

/// The views of a set of elements, and what comes along with them.
class FeaturePackConfig final : public Engine::Config {
public:
    struct FeatureObjectView {
        std::string FeatureId, Object; // the address of its template
        void Describe(Base::Fields& f) { FIELDS(f, FeatureId, Object); }
    };
    std::string FeaturePackName;
    std::vector<FeatureObjectView> Features;
    std::map<std::string, std::vector<PrewarmMap::ObjectData>> Map; // as `PrewarmMap` has it

    void Describe(Base::Fields& f) override { FIELDS(f, FeaturePackName, Features, Map); }
};

/// A template that its owner will copy, and how many copies are to wait for that.
struct PrewarmAttribute {
    Engine::Ref<Engine::SceneObject> Prefab;
    int PrewarmCount = 0, PrewarmPriority = 0;
    void Describe(Base::Fields& f);
};

/// Whatever a field asks for in this way, also in its parts.
void PrewarmField(ObjectPool& pool, const Base::FieldType& type, void* field);

/// The same for all that an object says of itself.
template <class T>
void PrewarmForType(ObjectPool& pool, T& object) {
    Base::FieldVisitor fields([&pool](const char*, void* field, const Base::FieldType& type, const Base::FieldMarks&) {
        PrewarmField(pool, type, field);
    });
    object.Describe(fields);
}

} // namespace Puzzle::Match3
