#pragma once

#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/Color.h"
#include "match3/view/pieces/MeshAnimators.h"

namespace Puzzle::Match3 {

/// One stick of dynamite with an art of its own, for boxes that keep their sticks apart.
class DynamiteView {
public:
    static inline const MeshAnimation Idle{"idle"}, Damaged{"damage", 0, true}, Dead{"death", 0, true};

    DynamiteView(Engine::SceneObject& root, int index);

    Engine::SceneObject* RootGO() const { return root.Get(); }
    int Index() const { return index; }
    bool Activated() const { return activated; }

    Engine::Ref<Engine::SceneObject> DamageVfx;
    Match3::Color Color;

    /// It goes when that has been seen.
    void Damage();
    /// It is out of the box.
    void Activate();
    /// Not while it is hit, nor after that.
    void Tap(const MeshAnimation& clip);
    void Destroy();
    /// Back to its pool, as whole as it came.
    void Clear();

private:
    void OnAnimationFinished();

    Engine::Ref<Engine::SceneObject> root;
    Engine::Ref<IMeshAnimator> animator;
    const int index;
    bool activated = false, isDestroying = false, isDestroyed = false;
    Base::Connection finished;
};

/// In a ring around the middle: somewhere between its two radii, at an angle in radians.
Base::Vector2 GetPointInRingByAngle(float inner, float outer, float angle);
/// The same at any whole degree, which `angle` then has in radians.
Base::Vector2 GetRandomPointInRing(float& angle, float inner, float outer);

} // namespace Puzzle::Match3
