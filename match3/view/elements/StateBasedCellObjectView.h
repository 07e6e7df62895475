#pragma once

#include "match3/rules/elements/Damage.h"
#include "match3/view/animation/AnimationFactories.h"
#include "match3/view/board/Inaction.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshAnimators.h"

#include <optional>

namespace Engine {
class Sprite;
class SpriteRenderer;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class CollectViewComponent;
class IHealthCellObjectComponent;

/// How an element looks, and moves, with so much health left.
struct GradeData {
    std::shared_ptr<Engine::Sprite> sprite;       // of the body; none: it has no look of its own
    std::shared_ptr<Engine::Sprite> editorSprite; // in the level editor; none: the same
    std::shared_ptr<Engine::Sprite> back, shadow; // behind the body; none: there is nothing
    Engine::Ref<Engine::SceneObject> damageFx;
    Engine::Ref<Engine::SceneObject> aura; // an effect that stays around it
    Engine::Ref<Engine::SceneObject> tapFx;
    MeshAnimation idle{"idle"}, damage{"damage"}, wind{"shake"}, hidden{"hidden"}, appear{"appear"};
    MeshAnimation tap{"tap"};   // may be empty
    MeshAnimation spawned{""};  // as it comes out of a spawner; may be empty, too
    MeshAnimation sway{"sway"}; // of curtains, when a piece falls through
    /// One of its kind shows it when the player has done nothing for a while; either may be empty.
    Engine::Ref<Engine::SceneObject> glint;
    MeshAnimation highlight{""};
    MeshAnimation glow{"glow"}; // of tiles
    MeshAnimation die{""};      // of vaults, as this look ends
    /// Others that may stand in its place: chance says which one for each health.
    std::vector<GradeData> variants;

    bool Glints() const;
    void Describe(Base::Fields& f);
};

/// What becomes of a hit while an earlier one is shown.
enum class HitsShown : std::uint8_t {
    Each,   // it is shown after that
    Newest, // it begins at once
    First,  // it is only heard, as its end is
};
ENUM_NAMES(HitsShown, Each, Newest, First);

/// The view of an element that is worn away hit by hit. It shows each hit, though the rules may have removed the
/// element already, and then flies to its goal or goes. Most blockers need a template with this and no class of their
/// own.
class StateBasedCellObjectView : public CellObjectView, private IInactionListener {
public:
    void Tap() override;
    void WindShake() override;
    void FailSwap(Direction direction) override;
    bool CanBeShaken() const override { return !standsFirm; }
    bool SmartDestroy() override;
    bool BlockDeath() const override { return true; }

    void Describe(Base::Fields& f) override;

protected:
    bool GoesLater() const override { return IsEnding(); }
    void BuildViewComponents(ViewComponents& components) override;
    void OnFirstInit() override;
    void OnInit() override;
    void OnBeforeDestroy() override;
    void OnSpawn() override;
    bool CanHideView() const override { return canHide; }
    bool IgnoreBoardMask() const override { return ignoresBoardMask; }

    /// What is left of it by the rules. Elements that do not count in health say something else, and tell of hits
    /// themselves where that is late.
    virtual int Health() const;
    void ShowHit(const Damage& damage);
    /// It looks already as the hit leaves it that it still shows, unless that is the last one.
    void SkipHit();
    /// The rules have hit it. Some answer something else.
    virtual void OnDamaged(const Damage& damage) { ShowHit(damage); }
    /// It shows its last hit, or will.
    bool IsEnding() const;
    /// Looks as the rules have it now, unless it still shows a hit.
    void CatchUp();
    /// Whatever it shows, that was its last moment on the board.
    void Leave();
    void LeaveUnheard();
    virtual void PlayEndSound();
    /// Those that still have more to show call `Leave` after that.
    virtual void LastHitShown() { Leave(); }

    /// By health. Some have others for each colour, or kind.
    virtual const std::vector<GradeData>& Grades() const { return grades; }
    /// What stands for its health now; the last grade is the best one.
    const GradeData& CurrentGrade() const;
    /// The last hit has been shown: it flies off to be counted, or goes.
    virtual void FatalDamageReceived();
    /// Its goal has it, which is heard.
    virtual void CountArrival();
    /// Any other one has been shown.
    virtual void DamageApplyFinished() {}
    virtual void PlayHitSound(int healthLeft) const { PlayOwn("Damage " + std::to_string(healthLeft)); }
    /// In the middle of the element, however large that is. It outlasts the view.
    Engine::SceneObject* PlayInMiddle(const Engine::Ref<Engine::SceneObject>& effect);
    virtual MeshAnimation DamageAnimation() const { return GradeOfHit().damage; }

    void ShowGrade();
    void ShowLook(const GradeData& grade);
    /// The look with so much health left; the last hit is shown with that of 1.
    const GradeData& GradeOf(int ofHealth) const;
    /// Which one that is. Some look alike until a certain hit.
    virtual int GradeNumber(int ofHealth) const { return ofHealth; }
    bool IsAtRest() const { return state == State::Resting; }
    bool IsShowingHit() const { return state == State::Damaged; }
    /// Whatever it still shows of touches and hits is over.
    void ComeToRest();
    /// Between all others.
    virtual const MeshAnimation& RestingAnimation() const;
    void Play(const MeshAnimation& animation) { art->LaunchAnimation(AnimationMode::SetTrack, animation); }
    /// As it flies to a goal, and as it is seen there.
    void ShowCollected();
    void ShowArrived();
    /// Moves it while nothing happens to it; what a touch has begun gives way.
    void Stir(const MeshAnimation& animation);
    /// As it is before any movement.
    void StandStill() { art->CleanState(); }
    Engine::SpriteRenderer& Picture() const { return *sprite; }
    bool HasPicture() const { return static_cast<bool>(sprite); }
    IMeshAnimator& Art() const { return *art; }
    int ShownHealth() const { return health; }
    int DepthPriority() const override { return health; }
    const std::optional<Damage>& LastDamage() const { return lastDamage; }
    CollectViewComponent& Collecting() const { return *collecting; }

private:
    enum class State { Hidden, Appearing, Resting, Tapped, Damaged, Leaving };

    bool CanSelect() const override;
    void Activate() override;
    bool Glints() const;
    void StopGlinting();
    void WaitToAppear();
    bool AcceptsTap();
    void ShowHealth();
    void ChooseVariant();
    void ShowAura(const GradeData* grade);
    void ShowFlightFx();
    void SetOff();
    const GradeData& VariantOf(const GradeData& grade) const;
    const std::shared_ptr<Engine::Sprite>& LookOf(const GradeData& grade) const;
    const GradeData& GradeOfHit() const;
    bool ShowsLastHit() const;
    void Rest();
    void Continue();
    void OnAnimationFinished();
    void OnDied();
    void OnCollected();

    // --- what the designer sets
    /// By health; the last one serves all above. Only the last hit is shown as the first one says.
    std::vector<GradeData> grades;
    int firstHealth = 1; // of the first grade; 0: it is only for that hit
    /// What it does in any order while nothing happens to it, in place of its grade's idle movement.
    std::vector<MeshAnimation> pastimes;
    Engine::Ref<IMeshAnimator> art;
    Engine::Ref<Engine::SpriteRenderer> sprite;
    Engine::Ref<Engine::SpriteRenderer> back, shadowPart;   // may be empty
    Engine::Ref<Engine::SpriteRenderer> below, shadowBelow; // show what the next hit will leave; may be empty
    Engine::Ref<Engine::Text> healthText;                   // how many more hits it takes; may be empty
    /// Where not each of them is shown, the element looks at the end of the movement as the rules have it by then.
    HitsShown hits = HitsShown::Each;
    bool changesAtOnce = false; // it looks worse as soon as a hit begins to be shown, and not after that
    bool canHide = false, ignoresBoardMask = false;
    /// Neither strikes nearby nor attempts to swap it move it.
    bool standsFirm = false;
    bool swaysAfterFalls = true;
    /// Or it just goes, though a goal counts it.
    bool fliesToGoal = true;
    /// With its death, whatever it still shows; or, if no goal wants it, so many milliseconds later. Below 0 it goes
    /// when the last hit has been shown.
    bool fliesAtOnce = false;
    int goesAfterMs = -1;
    /// What flies to the goal; none: the element as it was when it was whole.
    std::shared_ptr<Engine::Sprite> collected;
    std::optional<CollectTransformAnimationFactory> flight; // its own way there
    bool flightIsSilent = false;                            // as it sets off
    /// How it moves on that way: at first, and then until it is there. Clips that its art lacks are left out.
    MeshAnimation flightStart{"collectStart"}, flightLoop{"collect"};
    bool waitsForOthers = true;                // that the same blast has hit
    Engine::Ref<Engine::SceneObject> flightFx; // around it on that way
    MeshAnimation arrival{""};                 // what it does at the goal before it goes
    std::shared_ptr<Engine::Sprite> arrived;   // how it looks meanwhile
    /// The goal counts it as soon as it is broken.
    bool countsAtOnce = false;
    Engine::Ref<Engine::SceneObject> burst; // an effect, a little after its death; may be empty
    int tapPauseMs = 0;                     // after a tap it does not answer for so long
    bool pausesAtRest = false;              // or rather after any movement
    bool risesWhenTouched = true;           // above its neighbours, as long as it moves

    CollectViewComponent* collecting = nullptr;
    const IHealthCellObjectComponent* healthComponent = nullptr;
    State state = State::Resting;
    int health = 0;                // as it is shown
    std::vector<int> healthsAhead; // after each hit that is still to be shown
    std::optional<Damage> lastDamage;
    Time nextTap;
    bool endIsHeard = false;
    std::size_t variant = 0;
    Engine::Ref<Engine::SceneObject> shownFlightFx, shownAura;
    const GradeData* auraOf = nullptr;
};

} // namespace Puzzle::Match3
