#pragma once

#include "base/Curve.h"
#include "engine/content/AssetField.h"
#include "engine/scene/Actions.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Component;
class SceneObject;

/// One value that a clip changes: a property of an object ("position.x", "rotation.z", "scale", "active"), or a
/// described field of one of its components ("color.a"). If several components have the field, it is the first one's.
struct ClipTrack {
    std::string object; // path from the animated object; empty = the object itself
    std::string field;
    Base::Curve curve; // for numbers and flags; "scale" without ".x" sets all parts of the vector

    /// For texts, which change from one value to the next without a transition.
    struct Step {
        float time = 0;
        std::string text;
        void Describe(Base::Fields& f) { FIELDS(f, time, text); }
    };
    std::vector<Step> steps;

    void Describe(Base::Fields& f) { FIELDS(f, object, field, curve, steps); }
};

/// Action of a component on the animated object, which the clip calls at `time`.
struct ClipEvent {
    float time = 0;
    std::string action, text;
    double number = 0;

    void Describe(Base::Fields& f) { FIELDS(f, time, action, text, number); }
};

/// Animation made by designers: fields that change over time, and actions that are called on the way. Times are in
/// seconds.
struct Clip {
    std::string name;
    float length = 0;
    bool loop = false;
    std::vector<ClipTrack> tracks;
    std::vector<ClipEvent> events; // sorted by time

    void Describe(Base::Fields& f);
};

/// A clip together with the fields of one object that it changes.
class BoundClip {
public:
    /// Fields that the object does not have are left out. Logs a warning for these, and for missing actions.
    BoundClip(std::shared_ptr<const Clip> clip, SceneObject& object);

    const Clip& GetClip() const { return *clip; }

    /// Sets the fields to their values at a time, which may be beyond the length if the clip loops. With a weight below
    /// 1, the values are mixed with the present ones.
    void ApplyFields(float time, float weight = 1);
    /// Gives all fields the values that they had in the constructor.
    void Restore();
    /// Calls the events after `from` and up to `to`, in every loop between them.
    void CallEvents(float from, float to) const;

private:
    enum class Property : unsigned char { None, Position, Rotation, Scale, Active };

    struct Target {
        const ClipTrack* track;
        Ref<SceneObject> object;
        Ref<Component> component; // null: a property of the object itself
        Property property = Property::None;
        int part = -1;            // index in a vector; -1 = all parts
        std::size_t rotation = 0; // index in `rotations`
        Base::FoundField field;
        float original[4] = {};
        std::string originalText;
    };

    bool Resolve(Target& target);
    static int PartsOf(const Target& target);
    float Read(const Target& target, int part) const;
    void Write(Target& target, int part, float value);
    std::size_t RotationOf(SceneObject& object);
    static void WriteText(Target& target, const std::string& text);

    /// Euler angles of an object. They cannot be read back from its rotation axis by axis.
    struct Rotation {
        const SceneObject* object;
        Base::Vector3 euler;
    };

    std::shared_ptr<const Clip> clip;
    Ref<SceneObject> root;
    std::vector<Rotation> rotations;
    std::vector<Target> targets;
};

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::Clip>> : Engine::AssetField<Engine::Clip> {};
template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<const Engine::Clip>> : Engine::AssetField<const Engine::Clip> {};
