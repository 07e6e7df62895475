#pragma once

#include "base/Curve.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"

namespace Minigames::Screws {

/// A screw or a nail. It belongs to a point of the thing, stands there on its tip, and goes in along the way down. Its
/// object is where the head is hit.
class InsertObject final : public Engine::Component {
public:
    /// How far it goes in; the head stays outside.
    float WorkingSize() const { return length - headLength; }

    /// Stands the fastener on its point, and lets what is seen of it drop there.
    void Fly(float seconds);
    /// From 0, standing on its tip, to 1, all the way in.
    void SetDepth(float share);
    void Turn(float turns);
    /// Hops out and in, without anybody's work.
    void OperateSelfInsert(const Base::Curve& curve, const Base::Curve& turning, float seconds);

    /// While somebody works on it.
    void PlayWork(bool on);
    /// A blow on its head: any, one that drove it in, and one that did harm.
    void PlayHit() { Start({successTopFx.Get()}); }
    void PlaySuccess() { Start({dustSuccessFx.Get()}); }
    void PlayFailure() { Start({dustFailureFx.Get(), failureTopFx.Get(), failureBottomFx.Get()}); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// A copy of each, since the last one may still be seen.
    static void Start(std::initializer_list<Engine::ParticleEffect*> effects);

    float length = 0.3f, headLength = 0.03f;
    Engine::Ref<Engine::SceneObject> visualTransform, shaft;
    Base::Vector3 restPosition, restAngles; // of what is seen, as designed
    /// As thick as the wood is: the shaft does not come out below.
    float reach = 0.12f;
    /// How often it turns when it goes in by itself.
    float selfInsertTurns = 0;
    /// Dust and what happens at the bottom stay on the surface; the others move with its head.
    Engine::Ref<Engine::ParticleEffect> dustSuccessFx, dustFailureFx, successTopFx, failureTopFx, failureBottomFx;
};

} // namespace Minigames::Screws
