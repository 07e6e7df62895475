/*
 * Makes tweens that move, scale, turn, punch and shake scene objects. The functions pick a getter
 * and a setter of SceneObject and pass them to Animate(), or wrap them in a motion for
 * StartTween(). Most motions note their start in Begin(), which must therefore run before Apply();
 * Apply() then sets the object for a given progress. Swings also share a list of those now
 * running, through which they agree on the value to return to.
 */
#include "engine/motion/Moves.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace Engine {

using Base::Quaternion;
using Base::Vector3;

namespace {

/// Base of movements of one object. The tween ends when the object is destroyed.
class ObjectMotion : public Motion {
public:
    explicit ObjectMotion(SceneObject& object) : object(&object) {}
    bool IsTargetGone() const override { return !object; }

protected:
    // Becomes null when the object is destroyed. Apply() uses it without a test, so IsTargetGone()
    // has to be asked first.
    Ref<SceneObject> object;
};

using Read = Vector3 (SceneObject::*)() const;
using Write = void (SceneObject::*)(Vector3);

float& Axis(Vector3& v, int axis) { return axis == 0 ? v.x : axis == 1 ? v.y : v.z; }

/// Changes only one axis, so that other code may change the others meanwhile.
class AxisMotion final : public ObjectMotion {
public:
    AxisMotion(SceneObject& object, int axis, float to, Read read, Write write)
        : ObjectMotion(object), axis(axis), to(to), read(read), write(write) {}
    void Begin() override {
        // Read here and not in the constructor, so the movement sets out from the value at its
        // actual start.
        Vector3 value = ((*object).*read)();
        from = Axis(value, axis);
    }
    void Apply(float progress) override {
        // The vector is read anew each time, so only this axis is overwritten.
        Vector3 value = ((*object).*read)();
        Axis(value, axis) = from + (to - from) * progress;
        ((*object).*write)(value);
    }

private:
    const int axis;
    float from = 0, to;
    const Read read;
    const Write write;
};

// Adds only the difference to the last progress, so several offsets and other movements can add up
// on one object. With an offset of 10, progress 0.3 adds 3 and 0.5 then adds 2. Progress that runs
// back takes the distance away again.
class OffsetMotion final : public ObjectMotion {
public:
    OffsetMotion(SceneObject& object, Vector3 offset) : ObjectMotion(object), offset(offset) {}
    void Apply(float progress) override {
        object->SetLocalPosition(object->LocalPosition() + offset * (progress - lastProgress));
        lastProgress = progress;
    }

private:
    const Vector3 offset;
    float lastProgress = 0;
};

// Moves along a curve at a speed that doesn't depend on how far apart the points are. Begin()
// breaks the curve into short straight pieces and sums up their lengths; Apply() looks for the
// piece at the wanted distance.
class PathMotion final : public ObjectMotion {
public:
    PathMotion(SceneObject& object, std::vector<Vector3> points) : ObjectMotion(object), points(std::move(points)) {}

    void Begin() override {
        constexpr int StepsPerSegment = 10;
        // The present position becomes the first point, so callers give only the points that
        // follow. Two given points make two segments, and thus 21 points in `line`.
        points.insert(points.begin(), object->Position());
        line = {points.front()};
        for (std::size_t i = 0; i + 1 < points.size(); ++i)
            for (int step = 1; step <= StepsPerSegment; ++step)
                line.push_back(
                    Base::PointOnLine(points, static_cast<float>(i) + static_cast<float>(step) / StepsPerSegment));
        lengths = {0};
        for (std::size_t i = 1; i < line.size(); ++i)
            lengths.push_back(lengths.back() + (line[i] - line[i - 1]).Length());
    }

    void Apply(float progress) override {
        const float distance = lengths.back() * progress;
        // With lengths 0, 2 and 6, progress 0.5 means distance 3: the first greater length is 6,
        // so the object is a quarter of the way along the second piece. At the full distance
        // nothing is greater, and the last piece is taken.
        const auto after = std::upper_bound(lengths.begin() + 1, lengths.end(), distance);
        const auto end = static_cast<std::size_t>(std::min(after, lengths.end() - 1) - lengths.begin());
        // Happens only if no points were given, as `line` then holds just the start.
        if (end == 0) return object->SetPosition(line[0]);
        const float length = lengths[end] - lengths[end - 1];
        // Equal neighbouring points make a piece without length, which must not be divided by.
        const float fraction = length > 0 ? (distance - lengths[end - 1]) / length : 1;
        object->SetPosition(Base::Mix(line[end - 1], line[end], fraction));
    }

private:
    std::vector<Vector3> points, line;
    std::vector<float> lengths; // distance from the start to each point of `line`
};

/// Swings around the value found at the start, and ends there, even if other tweens swing the same value at the same
/// time.
class SwingMotion final : public ObjectMotion {
public:
    using Offset = std::function<Vector3(float progress)>;

    SwingMotion(SceneObject& object, Read read, Write write, Offset offset)
        : ObjectMotion(object), read(read), write(write), offset(std::move(offset)) {}
    // A tween may go away before its end, and the list holds plain pointers. If the swing has
    // already left the list, this does nothing.
    ~SwingMotion() override { std::erase(Running(), this); }
    void Begin() override {
        rest = ((*object).*read)();
        // A running swing has displaced the value, so its rest value is taken over instead. If an
        // object resting at 5 is now at 5.3, a second swing also returns to 5. The getter is
        // compared too, which keeps swings of scale and position apart.
        for (const SwingMotion* running : Running())
            if (running->object.Get() == object.Get() && running->read == read) rest = running->rest;
        Running().push_back(this);
    }
    void Apply(float progress) override {
        if (progress < 1) return ((*object).*write)(rest + offset(progress));
        ((*object).*write)(rest);
        // Leaves the list at once, so a swing that begins later reads the object itself, which
        // other code may have moved by then.
        std::erase(Running(), this);
    }

private:
    static std::vector<SwingMotion*>& Running() { return App().The<std::vector<SwingMotion*>>(); }

    const Read read;
    const Write write;
    const Offset offset;
    Vector3 rest;
};

// The ease is linear because PunchAt() already shapes the movement and counts its swings in even
// time.
Tween Punch(SceneObject& object, Vector3 strength, float seconds, int vibrato, float elasticity, Read read,
            Write write) {
    const auto offset = [=](float progress) { return strength * PunchAt(progress, seconds, vibrato, elasticity); };
    return StartTween(std::make_unique<SwingMotion>(object, read, write, offset), seconds).SetEase(Ease::Linear);
}

/// Returns a pseudo-random number from -1 to 1; the same one for the same arguments.
float PseudoRandom(std::uint32_t a, std::uint32_t b) {
    // The 1 added to `b` keeps the second product from vanishing when `b` is 0.
    std::uint32_t hash = a * 0x9E3779B1u ^ (b + 1) * 0x85EBCA77u;
    hash = (hash ^ hash >> 15) * 0xC2B2AE3Du;
    // Uses the low 16 bits: 0 becomes -1 and 65535 becomes 1.
    return static_cast<float>((hash ^ hash >> 13) & 0xFFFF) / 32767.5f - 1;
}

} // namespace

Tween MoveTo(SceneObject& object, Vector3 position, float seconds) {
    return Animate(object, &SceneObject::Position, &SceneObject::SetPosition, position, seconds);
}

Tween MoveLocalTo(SceneObject& object, Vector3 position, float seconds) {
    return Animate(object, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, position, seconds);
}

Tween MoveLocalBy(SceneObject& object, Vector3 offset, float seconds) {
    return StartTween(std::make_unique<OffsetMotion>(object, offset), seconds);
}

Tween ScaleTo(SceneObject& object, Vector3 scale, float seconds) {
    return Animate(object, &SceneObject::LocalScale, &SceneObject::SetLocalScale, scale, seconds);
}

Tween TurnLocalTo(SceneObject& object, Quaternion rotation, float seconds) {
    return Animate(object, &SceneObject::LocalRotation, &SceneObject::SetLocalRotation, rotation, seconds);
}

// The scale is set to zero right away, not only when the tween first applies. `size` is the final
// scale on every axis, whatever the object had before; the ease goes beyond it and comes back.
Tween PopIn(SceneObject& object, float seconds, float size) {
    object.SetLocalScale(Vector3::Zero);
    return ScaleTo(object, Vector3::One * size, seconds).SetEase(Ease::OutBack);
}

// Completes the object's tweens before the new one starts, so quick repeats don't pile up. The new
// tween is tagged with the same object. Only x and y get the strength.
void Pulse(SceneObject& object, float strength, float seconds, int vibrato) {
    App().tweens.CompleteAll(object);
    PunchScale(object, Vector3(strength, strength), seconds, vibrato).SetTag(object);
}

Tween MoveLocalAxisTo(SceneObject& object, int axis, float value, float seconds) {
    return StartTween(
        std::make_unique<AxisMotion>(object, axis, value, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition),
        seconds);
}

Tween ScaleAxisTo(SceneObject& object, int axis, float value, float seconds) {
    return StartTween(
        std::make_unique<AxisMotion>(object, axis, value, &SceneObject::LocalScale, &SceneObject::SetLocalScale),
        seconds);
}

Tween MoveAlong(SceneObject& object, std::vector<Vector3> points, float seconds) {
    return StartTween(std::make_unique<PathMotion>(object, std::move(points)), seconds);
}

// Returns a factor for the strength, as a row of half sine waves that get lower and change sides.
// Vibrato 10 over 0.5 seconds gives 5 swings: progress 0.1 is the top of the first, with 1, and
// 0.3 the top of the second, with -0.8 times the elasticity. With elasticity 0 there is no
// movement to the other side.
float PunchAt(float progress, float seconds, int vibrato, float elasticity) {
    const float swings = std::max(2.0f, std::nearbyint(static_cast<float>(vibrato) * seconds));
    // At progress 1 the floor would give one swing too many, so it is held at the last.
    const float swing = std::min(std::floor(progress * swings), swings - 1);
    const float height = (swings - swing) / swings * std::abs(std::sin(Base::Pi * swings * progress));
    return std::fmod(swing, 2.0f) == 1 ? -elasticity * height : height;
}

Tween PunchScale(SceneObject& object, Vector3 strength, float seconds, int vibrato, float elasticity) {
    return Punch(object, strength, seconds, vibrato, elasticity, &SceneObject::LocalScale, &SceneObject::SetLocalScale);
}

Tween PunchPosition(SceneObject& object, Vector3 strength, float seconds, int vibrato, float elasticity) {
    return Punch(object, strength, seconds, vibrato, elasticity, &SceneObject::LocalPosition,
                 &SceneObject::SetLocalPosition);
}

// The angles are read once, at the start, and each step adds to these, so they aren't derived from
// a turned object on the way.
Tween PunchRotation(SceneObject& object, Vector3 degrees, float seconds, int vibrato, float elasticity) {
    return Punch(object, degrees, seconds, vibrato, elasticity, &SceneObject::LocalEuler, &SceneObject::SetLocalEuler);
}

Tween ShakePosition(SceneObject& object, Vector3 strength, float seconds, int vibrato, bool fadeOut) {
    const float count = std::max(1.0f, std::nearbyint(static_cast<float>(vibrato) * seconds));
    // The id feeds the random numbers: an object repeats its own shake, while others get different
    // ones.
    const auto id = static_cast<std::uint32_t>(object.Id());
    // Target 0 is the start, and so is the one after the last.
    const auto target = [=](float i) -> Vector3 {
        if (i <= 0 || i > count) return {};
        // Each target takes three numbers of its own: target 1 uses 3 to 5, target 2 uses 6 to 8.
        const auto n = static_cast<std::uint32_t>(i) * 3;
        // With a count of 4, the targets have strengths 1, 0.75, 0.5 and 0.25.
        const float remainingStrength = fadeOut ? 1 - (i - 1) / count : 1;
        return strength * Vector3{PseudoRandom(id, n), PseudoRandom(id, n + 1), PseudoRandom(id, n + 2)} *
               remainingStrength;
    };
    const auto offset = [=](float progress) {
        // A count of 4 makes 5 stretches, including the way out and the way back. Progress 0.5 is
        // position 2.5, halfway between targets 2 and 3.
        const float position = std::min(progress, 1.0f) * (count + 1), index = std::floor(position);
        return Base::Mix(target(index), target(index + 1), position - index);
    };
    return StartTween(std::make_unique<SwingMotion>(object, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition,
                                                    offset),
                      seconds)
        .SetEase(Ease::Linear);
}

} // namespace Engine
