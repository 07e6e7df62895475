#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// View of a box with coloured objects in it. Each hit removes one. Then the others rattle, or the whole box jumps.
class ChargedBoxView final : public StateBasedCellObjectView, public IGoalSourceView {
public:
    void Tap() override;
    Base::Vector3 NextPieceOffset() const override { return takenFrom; }
    std::shared_ptr<Engine::Sprite> NextPieceSprite() const override { return takenSprite; }

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnDamaged(const Damage& damage) override;
    void FatalDamageReceived() override;

private:
    struct Skin {
        std::shared_ptr<Engine::Sprite> sprite;
        Engine::Ref<Engine::SceneObject> taken;
        void Describe(Base::Fields& f);
    };
    struct BoxedObject {
        Engine::SpriteRenderer* Picture;
        IMeshAnimator* Art; // animates its place; may be null
        Color ItsColor;
        bool IsInBox;
    };

    const Skin& SkinOf(Color color) const;
    /// Returns the object that a hit of this colour removes. Null if the box has none.
    BoxedObject* ChooseToTakeOut(Color color);
    void Fill();
    void TakeOut(Color color, int remaining);
    void Rattle();
    enum Charge { Small, Big, Last, None };
    void Burn(Charge charge);
    /// Pushes the box away from a point. Pushes with different names add up.
    void JumpAwayFrom(Base::Vector3 position, const PunchTransformAnimationFactory& jolt, const std::string& name);
    void Explode(DeltaTime delay);

    // --- fields of the template
    /// Has a sprite for each object in the box. If the parent of a sprite has an IMeshAnimator, its clip "damage1",
    /// "damage2" and so on, by the number of the place, removes the object.
    Engine::Ref<Engine::SceneObject> content;
    std::vector<ColorEnum> places; // colour in each place; empty: those of the level
    bool takesAnyOfColor = false;  // a random object of the colour; false: the first one
    std::vector<Skin> looks;       // by colour
    Skin uncolored;                // for colours without a look
    std::vector<MeshAnimation> tapAnimations{
        {"tap1", 0, true}, {"tap2", 0, true}, {"tap3", 0, true}, {"tap4", 0, true}};
    /// Fuses: a small one burns from the first hit on, a big one when few objects are left
    /// (barrelsCountForChargeChange), and the last one until the explosion.
    std::vector<Engine::Ref<Engine::SceneObject>> charges;
    int barrelsCountForChargeChange = 3;
    Engine::Ref<Engine::SceneObject> clock;       // hidden after the explosion; may be empty
    Engine::Ref<Engine::SceneObject> blast, rest; // effects: the explosion, and what remains
    /// When `blast` begins, counted from the explosion in the rules; negative = before it. `rest` begins half as long
    /// after the explosion.
    int explodeDelayOffsetMs = -100;
    Engine::Ref<Engine::SceneObject> hit; // effect of the last hit, and of hits that remove nothing
    int delayBeforePunchMs = 150;         // from the removal of an object to `punch`
    /// Pushes of the box: away from a removed object, and away from the player's finger. If empty, the objects rattle
    /// instead.
    std::optional<PunchTransformAnimationFactory> punch, tap;

    std::vector<BoxedObject> objects;
    Base::Vector3 takenFrom;
    std::shared_ptr<Engine::Sprite> takenSprite;
};

} // namespace Puzzle::Match3
