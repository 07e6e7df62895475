#pragma once

#include "match3/rules/elements/Damage.h"
#include "match3/view/board/Inaction.h"
#include "match3/view/elements/WayToGoal.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshAnimators.h"

#include <optional>

namespace Engine {
class Sprite;
class SpriteRenderer;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class IHealthCellObjectComponent;

/// Look and animations of an element at one level of health.
struct GradeData {
    std::shared_ptr<Engine::Sprite> sprite;       // of the body; empty: the sprite doesn't change
    std::shared_ptr<Engine::Sprite> editorSprite; // in the level editor; empty: `sprite`
    std::shared_ptr<Engine::Sprite> back, shadow; // behind the body; may be empty
    Engine::Ref<Engine::SceneObject> damageFx;
    Engine::Ref<Engine::SceneObject> aura; // effect that plays all the time
    Engine::Ref<Engine::SceneObject> tapFx;
    MeshAnimation idle{"idle"}, damage{"damage"}, wind{"shake"}, hidden{"hidden"}, appear{"appear"};
    MeshAnimation tap{"tap"};   // may be empty
    MeshAnimation spawned{""};  // when it comes out of a spawner; may be empty
    MeshAnimation sway{"sway"}; // of curtains, when a piece falls through
    /// Effect and clip with which one element of each kind draws attention when the player has done nothing for a
    /// while. Both may be empty.
    Engine::Ref<Engine::SceneObject> glint;
    MeshAnimation highlight{""};
    MeshAnimation glow{"glow"}; // of tiles
    MeshAnimation die{""};      // of vaults, when this look ends
    /// Alternatives to this look. At the start and after each hit, this look or one of them is chosen at random.
    std::vector<GradeData> variants;

    bool Glints() const;
    void Describe(Base::Fields& f);
};

/// What happens to a hit while the view still shows an earlier one.
enum class HitsShown : std::uint8_t {
    Each,   // is shown after the earlier one
    Newest, // is shown at once, instead of the earlier one
    First,  // is not shown, only its sound is played
};
ENUM_NAMES(HitsShown, Each, Newest, First);

/// View of an element that takes several hits, such as a box. Shows the hits even if the rules have removed the element
/// already. After the last one the view is destroyed, or flies to a goal: see WayToGoal. Simple blockers need only a
/// template with this component, and no class of their own.
class StateBasedCellObjectView : public CellObjectView, private IInactionListener {
public:
    void Tap() override;
    void WindShake() override;
    void FailSwap(Direction direction) override;
    bool CanBeShaken() const override { return !standsFirm; }
    bool SmartDestroy() override;
    bool BlockDeath() const override { return true; }

    IMeshAnimator& Art() const { return *art; }
    /// Changes the sprite of the body. Does nothing if `newSprite` is null, or if the element has no sprite.
    void ShowBody(const std::shared_ptr<Engine::Sprite>& newSprite);
    /// Ends all clips and the aura, and shows nothing but the body, with the sprite of the last grade.
    void ShowOnlyBody();

    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override { return IsEnding(); }
    void BuildViewComponents(ViewComponents& components) override;
    void OnFirstInit() override;
    void OnInit() override;
    void OnBeforeDestroy() override;
    void OnSpawn() override;
    bool CanHideView() const override { return canHide; }
    bool IgnoreBoardMask() const override { return ignoresBoardMask; }

    /// Returns the health that the element has in the rules now. Elements that have no health override it with another
    /// value. If that value changes later than the damage arrives, they call ShowHit() themselves.
    virtual int Health() const;
    void ShowHit(const Damage& damage);
    /// Switches to the look after the hit that is being shown, unless it is the last one.
    void SkipHit();
    /// Called when the rules have damaged the element.
    virtual void OnDamaged(const Damage& damage) { ShowHit(damage); }
    /// Returns true if the last hit is being shown or waits to be shown.
    bool IsEnding() const;
    /// Switches to the look for the current health, unless a hit is being shown.
    void UpdateLook();
    /// Both end the view, whatever it still shows: it flies to its goal or is destroyed. Leave() plays the end sound
    /// before.
    void Leave();
    void LeaveSilently();
    virtual void PlayEndSound();
    /// Called when the last hit has been shown. Views that have more to show override it, and call Leave() afterwards.
    virtual void LastHitShown() { Leave(); }

    /// Looks by health. Overridden by views that have several sets of them, such as one for each colour.
    virtual const std::vector<GradeData>& Grades() const { return grades; }
    /// Returns the look that is shown now.
    const GradeData& CurrentGrade() const;
    /// Called at the end of the view. Starts the flight to the goal, or destroys the view if no goal wants the element.
    virtual void FatalDamageReceived();
    /// Called when a hit has been shown that was not the last one.
    virtual void DamageApplyFinished() {}
    virtual void PlayHitSound(int healthLeft) const { PlayOwn("Damage " + std::to_string(healthLeft)); }
    /// Plays an effect at the centre of the element, which may cover several cells. The effect goes on after the view
    /// is destroyed.
    Engine::SceneObject* PlayInMiddle(const Engine::Ref<Engine::SceneObject>& effect);
    virtual MeshAnimation DamageAnimation() const { return GradeOfHit().damage; }

    void ShowGrade();
    void ShowLook(const GradeData& grade);
    /// Returns the look for a health. For health below that of the first look, returns the first one.
    const GradeData& GradeOf(int ofHealth) const;
    /// Returns the number of the look for a health. Overridden by elements that look the same until a certain hit.
    virtual int GradeNumber(int ofHealth) const { return ofHealth; }
    bool IsAtRest() const { return state == State::Resting; }
    bool IsShowingHit() const { return state == State::Damaged; }
    /// Ends all animations of touches and hits at once.
    void SkipAnimations();
    /// Returns the animation for the time in which nothing happens to the element.
    virtual const MeshAnimation& RestingAnimation() const;
    void Play(const MeshAnimation& animation) { art->LaunchAnimation(AnimationMode::SetTrack, animation); }
    /// Plays an animation unless a hit is being shown. It replaces the animation of a touch.
    void PlayUnlessHit(const MeshAnimation& animation);
    /// Ends all clips and restores the initial state of the art.
    void ResetArt() { art->CleanState(); }
    Engine::SpriteRenderer& Body() const { return *sprite; }
    bool HasBody() const { return static_cast<bool>(sprite); }
    int ShownHealth() const { return health; }
    int DepthPriority() const override { return health; }
    const std::optional<Damage>& LastDamage() const { return lastDamage; }
    WayToGoal& ToGoal() { return toGoal; }

private:
    enum class State {
        Hidden,
        Appearing,
        Resting,
        Reacting, // plays a clip once: after a tap, a fall or its arrival, or to draw attention
        Damaged,
        Leaving,
    };

    bool CanSelect() const override;
    void Activate() override;
    bool Glints() const;
    void StopGlinting();
    void WaitToAppear();
    /// Returns true if the element reacts to a tap now. Further taps are then ignored for `tapPauseMs`.
    bool TryBeginTap();
    void ShowHealth();
    void ChooseVariant();
    void ShowAura(const GradeData* grade);
    const GradeData& VariantOf(const GradeData& grade) const;
    const std::shared_ptr<Engine::Sprite>& LookOf(const GradeData& grade) const;
    const GradeData& GradeOfHit() const;
    bool ShowsLastHit() const;
    void Rest();
    void Continue();
    void ShowLookAfterHit();
    void OnAnimationFinished();
    void OnDied();

    // --- fields of the template
    /// By health, from `firstHealth` on; the last one is used for all higher values. The first one is also used for the
    /// last hit.
    std::vector<GradeData> grades;
    int firstHealth = 1; // of the first grade; 0: that is only for the last hit
    /// Animations that play in random order while nothing happens to the element, instead of the grade's `idle`.
    std::vector<MeshAnimation> pastimes;
    Engine::Ref<IMeshAnimator> art;
    Engine::Ref<Engine::SpriteRenderer> sprite;
    Engine::Ref<Engine::SpriteRenderer> back, shadowPart;   // may be empty
    Engine::Ref<Engine::SpriteRenderer> below, shadowBelow; // show the look after the next hit; may be empty
    Engine::Ref<Engine::Text> healthText;                   // shows the health; may be empty
    /// With Newest and First, the element has the look of its current health after a hit.
    HitsShown hits = HitsShown::Each;
    bool changesAtOnce = false; // the look changes at the start of a hit, not at its end
    bool canHide = false, ignoresBoardMask = false;
    /// Explosions nearby and refused swaps don't move the element.
    bool standsFirm = false;
    bool swaysAfterFalls = true;
    /// Milliseconds from the death of the element to the end of the view, whatever that still shows; below 0: the view
    /// ends when the last hit has been shown.
    int goesAfterMs = -1;
    Engine::Ref<Engine::SceneObject> burst; // effect shortly after its death; may be empty
    Engine::Ref<Engine::SceneObject> dust;  // effect of the last hit, besides that of its grade; may be empty
    int tapPauseMs = 0;                     // milliseconds after a tap in which others are ignored
    bool pausesAtRest = false;              // the same pause after any animation
    bool risesWhenTouched = true;           // in front of its neighbours during the animation
    WayToGoal toGoal{*this};

    const IHealthCellObjectComponent* healthComponent = nullptr;
    State state = State::Resting;
    int health = 0;                  // health that is shown
    std::vector<int> pendingHealths; // after each hit that is being shown or waits
    std::optional<Damage> lastDamage;
    Time nextTap;
    bool isEndSoundPlayed = false;
    std::size_t variant = 0;
    Engine::Ref<Engine::SceneObject> shownAura;
    const GradeData* auraOf = nullptr;
};

} // namespace Puzzle::Match3
