#pragma once

#include "base/Curve.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"

namespace Minigames::Screws {

/// Screw or nail. It stands with its tip on a point of the repaired object, and is driven in downwards from there. The
/// position of its own object is the head.
class InsertObject final : public Engine::Component {
public:
    /// Returns how far the fastener goes in. Its head stays outside.
    float WorkingSize() const { return length - headLength; }

    /// Stands the fastener on its point, and lets the visible part drop there within `seconds`.
    void Fly(float seconds);
    /// 0 = the fastener stands on its tip, 1 = it is completely in.
    void SetDepth(float depth);
    void Turn(float turns);
    /// Lets the fastener jump in without a tool.
    void OperateSelfInsert(const Base::Curve& curve, const Base::Curve& turning, float seconds);

    /// Turns the effects of work on the fastener on or off.
    void PlayWork(bool isOn);
    /// Effects of a hit: of any hit, of one that has driven the nail in, and of one that has done damage.
    void PlayHit() { PlayCopies({successTopFx.Get()}); }
    void PlaySuccess() { PlayCopies({dustSuccessFx.Get()}); }
    void PlayFailure() { PlayCopies({dustFailureFx.Get(), failureTopFx.Get(), failureBottomFx.Get()}); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// Plays copies of the effects, as those of the last hit may still be visible.
    static void PlayCopies(std::initializer_list<Engine::ParticleEffect*> effects);
    /// Sets the size of a fastener that appears in the air and flies to its place.
    void Grow(float progress);

    float length = 0.3f, headLength = 0.03f;
    Engine::Ref<Engine::SceneObject> visualTransform, shaft;
    Base::Vector3 restPosition, restAngles, fullSize; // of visualTransform in the template
    /// Thickness of the wood. The visible shaft gets shorter, so that it doesn't come out below.
    float reach = 0.12f;
    /// Number of turns when the fastener goes in without a tool.
    float selfInsertTurns = 0;
    /// Dust and `failureBottomFx` stay on the surface, the others move with the head.
    Engine::Ref<Engine::ParticleEffect> dustSuccessFx, dustFailureFx, successTopFx, failureTopFx, failureBottomFx;
};

} // namespace Minigames::Screws
