#pragma once

#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/Color.h"
#include "match3/view/pieces/MeshAnimators.h"

namespace Puzzle::Match3 {

/// Stick of dynamite with its own art, for boxes whose sticks are separate objects.
class DynamiteView {
public:
    static inline const MeshAnimation Idle{"idle"}, Damaged{"damage", 0, true}, Dead{"death", 0, true};

    DynamiteView(Engine::SceneObject& root, int index);

    Engine::SceneObject* RootGO() const { return root.Get(); }
    int Index() const { return index; }
    bool Activated() const { return activated; }

    Engine::Ref<Engine::SceneObject> DamageVfx;
    Match3::Color Color;

    /// Plays the damage animation, and marks the stick as destroyed at its end.
    void Damage();
    /// Hides the stick, because it has left the box.
    void Activate();
    /// Plays `clip`, unless the stick is damaged or destroyed.
    void Tap(const MeshAnimation& clip);
    /// Marks the stick as destroyed, so that it ignores taps. Its object stays until Clear().
    void Destroy();
    /// Shows the stick again, and returns it to its pool.
    void Clear();

private:
    void OnAnimationFinished();

    Engine::Ref<Engine::SceneObject> root;
    Engine::Ref<IMeshAnimator> animator;
    const int index;
    bool activated = false, isDestroying = false, isDestroyed = false;
    Base::Connection finished;
};

/// Returns a point in a ring around the middle, at a random distance between the two radii. `angle` is in radians.
Base::Vector2 GetPointInRingByAngle(float inner, float outer, float angle);
/// Returns a point in the ring at a random whole degree, and sets `angle` to that, in radians.
Base::Vector2 GetRandomPointInRing(float& angle, float inner, float outer);

} // namespace Puzzle::Match3
