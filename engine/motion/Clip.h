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

/// One value that a clip moves. The field is one of the object's own ("position.x", "rotation.z", "scale", "active") or
/// a described field of one of its components ("color.a"), whichever component has it first.
struct ClipTrack {
    std::string object; // the path from the animated object; empty for itself
    std::string field;
    Base::Curve curve; // numbers and flags; a vector or colour without a ".x" gets it in all its parts

    /// Texts and the like jump from one value to the next.
    struct Step {
        float time = 0;
        std::string text;
        void Describe(Base::Fields& f) { FIELDS(f, time, text); }
    };
    std::vector<Step> steps;

    void Describe(Base::Fields& f) { FIELDS(f, object, field, curve, steps); }
};

/// Calls an action of a component on the animated object.
struct ClipEvent {
    float time = 0;
    std::string action, text;
    double number = 0;

    void Describe(Base::Fields& f) { FIELDS(f, time, action, text, number); }
};

/// A movement that a designer made: fields that change over time, and what is called on the way.
struct Clip {
    std::string name;
    float length = 0;
    bool loop = false;
    std::vector<ClipTrack> tracks;
    std::vector<ClipEvent> events; // in order of time

    void Describe(Base::Fields& f);
};

/// A clip that has found its fields on an object.
class BoundClip {
public:
    /// What the object does not have is left out and reported.
    BoundClip(std::shared_ptr<const Clip> clip, SceneObject& object);

    const Clip& GetClip() const { return *clip; }

    /// Shows a moment of the clip; times go on through its loops. With a weight below 1 the fields keep a part of what
    /// they are.
    void Show(float time, float weight = 1);
    /// Puts all fields back to what they were when the clip was bound.
    void Restore();
    /// Calls the events after `from` and up to `to`, in every loop between them.
    void CallEvents(float from, float to) const;

private:
    enum class Placement : unsigned char { None, Position, Rotation, Scale, Active };

    struct Target {
        const ClipTrack* track;
        Ref<SceneObject> object;
        Ref<Component> component; // none: a value of the object itself
        Placement placement = Placement::None;
        int part = -1;          // of a vector; -1: all
        std::size_t turned = 0; // its place in the list of those
        Base::FoundField field;
        float before[4] = {};
        std::string textBefore;
    };

    bool Find(Target& target);
    static int PartsOf(const Target& target);
    float Read(const Target& target, int part) const;
    void Write(Target& target, int part, float value);
    std::size_t TurnedObject(SceneObject& object);
    static void WriteText(Target& target, const std::string& text);

    /// Angles cannot be read back from a rotation axis by axis, so they are kept.
    struct Turned {
        const SceneObject* object;
        Base::Vector3 euler;
    };

    std::shared_ptr<const Clip> clip;
    Ref<SceneObject> root;
    std::vector<Turned> turned;
    std::vector<Target> targets;
};

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::Clip>> : Engine::AssetField<Engine::Clip> {};
template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<const Engine::Clip>> : Engine::AssetField<const Engine::Clip> {};
