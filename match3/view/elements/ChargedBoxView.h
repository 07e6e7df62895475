#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// A box with coloured things in it. Each hit takes one out, and the others rattle or the whole box jumps.
class ChargedBoxView final : public StateBasedCellObjectView, public IGoalSourceView {
public:
    void Tap() override;
    Base::Vector3 GoalPlace() const override { return takenFrom; }
    std::shared_ptr<Engine::Sprite> GoalLook() const override { return takenLook; }

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnDamaged(const Damage& damage) override;
    void FatalDamageReceived() override;

private:
    struct Look {
        std::shared_ptr<Engine::Sprite> sprite;
        Engine::Ref<Engine::SceneObject> taken;
        void Describe(Base::Fields& f);
    };
    struct Thing {
        Engine::SpriteRenderer* Picture;
        IMeshAnimator* Art; // of its place; may be null
        Color ItsColor;
        bool IsThere;
    };

    const Look& LookOf(Color color) const;
    std::vector<Thing>::iterator Find(Color color);
    void Fill();
    void TakeOut(Color color, int left);
    void Rattle();
    enum Charge { Small, Big, Last, None };
    void Burn(Charge charge);
    /// Jolts of other names go on beside it.
    void JumpAwayFrom(Base::Vector3 place, const PunchTransformAnimationFactory& jolt, const std::string& name);
    void Explode(DeltaTime delay);

    // --- what the designer sets
    /// A picture for each thing. Where an art stands above that, its clip "damage1" and so on, by the number of the
    /// place, is how the thing goes.
    Engine::Ref<Engine::SceneObject> content;
    std::vector<ColorEnum> places; // what stands in each place; none: what the level says
    bool takesAnyOfColor = false;  // or the first one
    std::vector<Look> looks;       // by colour
    Look uncolored;                // before the level gives it one
    std::vector<MeshAnimation> tapAnimations{
        {"tap1", 0, true}, {"tap2", 0, true}, {"tap3", 0, true}, {"tap4", 0, true}};
    /// A small one burns from the first hit on, a big one when few things are left, and the last one until it blows up.
    std::vector<Engine::Ref<Engine::SceneObject>> charges;
    int barrelsCountForChargeChange = 3;
    Engine::Ref<Engine::SceneObject> clock;       // is gone after the blast; may be empty
    Engine::Ref<Engine::SceneObject> blast, rest; // effects, the second one just after the first
    int explodeDelayOffsetMs = -100;              // against the moment in which the rules blow it up
    Engine::Ref<Engine::SceneObject> hit;         // an effect, with the last one and when there is nothing for one
    int delayBeforePunchMs = 150;                 // until it jumps aside from what was taken
    /// How it does, and away from a finger; without it the box stands still, or its things only rattle.
    std::optional<PunchTransformAnimationFactory> punch, tap;

    std::vector<Thing> things;
    Base::Vector3 takenFrom;
    std::shared_ptr<Engine::Sprite> takenLook;
};

} // namespace Puzzle::Match3
