/*
 * Ties the tracks of a clip to places in one object's hierarchy, then writes values there and
 * calls the clip's events. The constructor resolves each track to a target and notes its original
 * value; tracks that find no place are dropped, so the later methods walk only resolved targets.
 * ApplyFields() and Restore() both go through Write(), which keeps the Euler angles in `rotations`
 * in step with the object. Events run separately through CallEvents(), so setting a pose doesn't
 * call actions.
 */
#include "engine/motion/Clip.h"

#include "engine/app/Log.h"

#include <algorithm>
#include <cmath>

namespace Engine {

using Base::FieldKind;

namespace {

float& Part(Base::Vector3& v, int part) { return part == 0 ? v.x : part == 1 ? v.y : v.z; }

// Number of floats that a curve can drive in a field of this kind. Text gives 0, so the loops over
// parts skip it and it takes its own path.
int PartsIn(FieldKind kind) {
    switch (kind) {
    case FieldKind::Bool:
    case FieldKind::Integer:
    case FieldKind::Real: return 1;
    case FieldKind::Vector2: return 2;
    case FieldKind::Vector3: return 3;
    case FieldKind::Vector4:
    case FieldKind::Color: return 4;
    default: return 0;
    }
}

} // namespace

void Clip::Describe(Base::Fields& f) { FIELDS(f, name, length, loop, tracks, events); }

// Targets point into the tracks of the clip, so the shared pointer must stay as long as they do.
BoundClip::BoundClip(std::shared_ptr<const Clip> bound, SceneObject& object) : clip(std::move(bound)), root(&object) {
    for (const ClipTrack& track : clip->tracks) {
        Target target{&track};
        target.object = track.object.empty() ? &object : object.FindChild(track.object);
        if (!target.object || !Resolve(target)) {
            Log::Warning("The clip '" + clip->name + "' moves '" + track.object + "/" + track.field + "', which '" +
                         object.Name() + "' does not have");
            continue;
        }
        // Must come before the originals are read, because Read() takes the angles from this
        // entry.
        if (target.property == Property::Rotation) target.rotation = RotationOf(*target.object);
        for (int part = 0; part < PartsOf(target); ++part) target.original[part] = Read(target, part);
        if (target.field && target.field.type->kind == FieldKind::Text)
            target.originalText = *static_cast<std::string*>(target.field.field);
        targets.push_back(std::move(target));
    }
    for (const ClipEvent& event : clip->events)
        if (!HasAction(object, event.action))
            Log::Warning("The clip '" + clip->name + "' calls '" + event.action + "', which no component of '" +
                         object.Name() + "' has");
}

// Tracks such as "rotation.x" and "rotation.z" of one object share an entry, so each sees the
// angle that the other wrote. An index is returned since the vector may move its entries when it
// grows.
std::size_t BoundClip::RotationOf(SceneObject& object) {
    const auto known =
        std::find_if(rotations.begin(), rotations.end(), [&](auto& entry) { return entry.object == &object; });
    const auto index = static_cast<std::size_t>(known - rotations.begin());
    if (index == rotations.size()) rotations.push_back({&object, object.LocalEuler()});
    return index;
}

// Object properties are tried first, so a component field called "position" or "scale" can't be
// reached by that name.
bool BoundClip::Resolve(Target& target) {
    constexpr std::pair<std::string_view, Property> properties[] = {{"position", Property::Position},
                                                                    {"rotation", Property::Rotation},
                                                                    {"scale", Property::Scale},
                                                                    {"active", Property::Active}};
    const std::string_view path = target.track->field;
    const auto dot = path.find('.');
    for (auto& [name, property] : properties)
        if (path.substr(0, dot) == name) {
            target.property = property;
            // "position.y" gives part 1, and plain "position" gives -1 for all three.
            target.part = dot == path.npos ? -1 : static_cast<int>(std::string_view("xyz").find(path.substr(dot + 1)));
            return target.part < 3;
        }
    for (auto& component : target.object->AllComponents())
        if (const auto field = Base::FindField(*component, path)) {
            target.component = component.get();
            target.field = field;
            // The first component with the field decides: if its kind can't be animated, the
            // search ends here without trying later components.
            return PartsIn(field.type->kind) > 0 || field.type->kind == FieldKind::Text;
        }
    return false;
}

// Number of values to read or write: 3 for "scale", 1 for "scale.x" or "active", 4 for a whole
// color and 0 for text.
int BoundClip::PartsOf(const Target& target) {
    if (target.property == Property::None) return PartsIn(target.field.type->kind);
    return target.property == Property::Active || target.part >= 0 ? 1 : 3;
}

float BoundClip::Read(const Target& target, int part) const {
    // For a single axis the caller's loop counts only part 0, which is replaced by the real axis
    // here.
    if (target.part >= 0) part = target.part;
    const SceneObject& object = *target.object;
    Base::Vector3 vector;
    switch (target.property) {
    case Property::Position: vector = object.LocalPosition(); break;
    case Property::Rotation: vector = rotations[target.rotation].euler; break;
    case Property::Scale: vector = object.LocalScale(); break;
    case Property::Active: return object.IsActive();
    case Property::None:
        // Relies on the order of FieldKind: kinds after Real are read as consecutive floats, while
        // the others convert through their number type.
        if (target.field.type->kind > FieldKind::Real) return static_cast<const float*>(target.field.field)[part];
        return static_cast<float>(static_cast<const Base::NumberType*>(target.field.type)->Real(target.field.field));
    }
    return Part(vector, part);
}

void BoundClip::Write(Target& target, int part, float value) {
    if (target.part >= 0) part = target.part;
    SceneObject& object = *target.object;
    // Takes the whole vector and exchanges one part, so the other axes keep what they have.
    const auto replaced = [&](Base::Vector3 vector) {
        Part(vector, part) = value;
        return vector;
    };
    switch (target.property) {
    case Property::Position: return object.SetLocalPosition(replaced(object.LocalPosition()));
    case Property::Rotation:
        // The stored angles change together with the object, because the next Read() uses them and
        // not the object.
        return object.SetLocalEuler(rotations[target.rotation].euler = replaced(rotations[target.rotation].euler));
    case Property::Scale: return object.SetLocalScale(replaced(object.LocalScale()));
    case Property::Active: return object.SetActive(value >= 0.5f);
    case Property::None: break;
    }
    if (target.field.type->kind > FieldKind::Real)
        static_cast<float*>(target.field.field)[part] = value;
    else
        static_cast<const Base::NumberType*>(target.field.type)->SetReal(target.field.field, value);
}

void BoundClip::WriteText(Target& target, const std::string& text) {
    *static_cast<std::string*>(target.field.field) = text;
}

void BoundClip::ApplyFields(float time, float weight) {
    // With a length of 2, time 5 becomes 1 in a loop and 2 otherwise. A loop at exactly 4 shows
    // its start again.
    time = clip->loop && clip->length > 0 ? std::fmod(time, clip->length) : std::min(time, clip->length);
    for (Target& target : targets) {
        // Objects and components may be gone since the constructor ran. A null component is normal
        // for a property of the object itself.
        if (!target.object || (target.property == Property::None && !target.component)) continue;
        const ClipTrack& track = *target.track;
        if (target.field && target.field.type->kind == FieldKind::Text) {
            // Finds the last step that isn't later than `time`, which needs steps sorted by time.
            // Before the first step the text stays as it is. Weight has no influence on texts.
            const auto after = std::find_if(track.steps.begin(), track.steps.end(),
                                            [&](const ClipTrack::Step& step) { return step.time > time; });
            if (after != track.steps.begin()) WriteText(target, std::prev(after)->text);
        } else {
            const float value = track.curve.At(time);
            // Mixes with what is there now: 10 with a curve value of 20 and weight 0.25 becomes
            // 12.5. Repeated calls thus come closer to the curve each time, and the order of clips
            // matters.
            for (int part = 0; part < PartsOf(target); ++part)
                Write(target, part, weight >= 1 ? value : Base::Mix(Read(target, part), value, weight));
        }
        // The values were written straight into the component's memory, so it has to be told.
        if (target.component) target.component->FieldsChanged();
    }
}

void BoundClip::Restore() {
    for (Target& target : targets) {
        if (!target.object || (target.property == Property::None && !target.component)) continue;
        if (target.field && target.field.type->kind == FieldKind::Text) WriteText(target, target.originalText);
        for (int part = 0; part < PartsOf(target); ++part) Write(target, part, target.original[part]);
        if (target.component) target.component->FieldsChanged();
    }
}

// `from` itself is excluded, so events at time 0 need a `from` below 0. In a loop of length 2,
// going from 3 to 5 calls an event at 0.5 once, at 4.5: the search starts with the loop at 2,
// where 2.5 is already past.
void BoundClip::CallEvents(float from, float to) const {
    const auto playedClip = clip; // an event may destroy this object
    const auto object = root;
    const bool loops = playedClip->loop && playedClip->length > 0;
    const float firstLoop = loops ? std::max(0.0f, std::floor(from / playedClip->length)) * playedClip->length : 0;
    for (float loopStart = firstLoop; loopStart <= to; loopStart += playedClip->length) {
        for (const ClipEvent& event : playedClip->events) {
            const float time = loopStart + event.time;
            // `object` is tested for each event, since the action before it may have destroyed the
            // object.
            if (time > from && time <= to && object)
                CallAction(*object, event.action, {.text = event.text, .number = event.number});
        }
        if (!loops) break;
    }
}

} // namespace Engine
