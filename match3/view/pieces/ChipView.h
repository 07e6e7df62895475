#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/rules/elements/Damage.h"
#include "match3/view/animation/AnimationFactories.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshAnimators.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

class CollectViewComponent;
class MatchDamageCustomData;

/// Piece that a colour lightning or a tesla coil can hold for a while. The lightning then destroys or replaces the
/// piece, the coil changes its colour.
class IColorLightingSupportedObject {
public:
    virtual Match3::Color Color() const = 0;
    /// Lets the piece tremble and glow after a delay. `isFusionBonus`: the lightning turns pieces into special ones,
    /// and they glow only if their template says so. Returns false if the piece is held already.
    virtual bool LightningVibrateStart(DeltaTime delay, bool isFusionBonus) = 0;
    /// Called when another piece has replaced this one on the board. LightningVibrateEnd() then destroys the view.
    virtual void LightningVibrateReplace() = 0;
    virtual void LightningVibrateEnd() = 0;

protected:
    ~IColorLightingSupportedObject() = default;
};

/// View of a plain coloured piece. When the piece dies, the view first plays its end: it bursts, merges into the
/// special piece that the match makes, or flies to a goal.
class ChipView : public CellObjectView, public IColorLightingSupportedObject {
public:
    void Tap() override;
    void WindShake() override;
    void Swap(Direction direction, bool isUpper, bool isReverse) override;
    DeltaTime PlayHint(const MatchHint& hint) override;
    void StopHint() override;
    void ReshufflePlay(Puzzle::CellPosition from, Puzzle::CellPosition to, DeltaTime duration) override;

    Match3::Color Color() const override;
    bool LightningVibrateStart(DeltaTime delay, bool isFusionBonus) override;
    void LightningVibrateReplace() override { isReplaced = true; }
    void LightningVibrateEnd() override;

    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override;
    void BuildViewComponents(ViewComponents& components) override;
    void OnFirstInit() override;
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    void CancelSwapAnimation() override;
    void OnSpawn() override;
    bool CanHideView() const override { return true; }
    virtual void OnDied();

private:
    using Effect = Engine::Ref<Engine::SceneObject>;

    /// Sprites and effects of one colour. Any effect may be empty.
    struct Skin {
        std::shared_ptr<Engine::Sprite> sprite, shadow;
        Effect removed, swap, hint, collectTrail, mergeTrail;
        Effect held, struck; // while a lightning holds the piece; when it strikes
        void Describe(Base::Fields& f);
    };

    void SetColor();
    void FollowTicket();
    void Burst() { PlayBeside(skin->removed); }
    const std::optional<Damage>& LastHit() const;
    void DieInPlace();
    void DieOfLightning();
    /// Plays the last clip of the piece. Sets isClipOver when it has ended.
    void PlayLastClip(const char* clip);
    void FlyToBonus(const MatchDamageCustomData& match);
    void OnCollectBefore();
    void OnCollectAfter();
    void Play(AnimationMode mode, const char* clip) { art->LaunchAnimation(mode, {clip, 0, true}); }

    // --- fields of the template
    std::vector<Skin> skins; // by Color::ColorId()
    Skin uncoloredSkin;
    Engine::Ref<IMeshAnimator> art;
    Engine::Ref<Engine::SpriteRenderer> sprite, shadowSprite;
    Engine::Ref<Engine::SceneObject> lastMovesGlow; // shown when few moves are left; may be empty
    Engine::Ref<Engine::SceneObject> ticket;        // ticket of a tournament; may be empty
    std::string spawnClip;                          // played when the piece comes out of its spawner; may be empty
    int removedVfxDelayMs = 100;
    int mergingTimeMs = 150, delayBonusMergeForCollectMs = 50;
    /// The piece plays its complete end while it flies to the special piece of its match, which appears at once.
    bool diesWhileMerging = false;
    bool shinesForFusion = false; // glows for lightnings that make special pieces, too
    bool mergesOnItsWay = true;   // collected pieces join the merge before they fly to their goal
    std::optional<CollectTransformAnimationFactory> flight; // flight to a goal; empty: the default one

    CollectViewComponent* collecting = nullptr;
    const Skin* skin = nullptr;

    // --- the view ends when isClipOver and isMoveOver are true and no action is scheduled
    bool isClipOver = false, isMoveOver = false;
    const MatchDamageCustomData* matchAwaitingBonus = nullptr; // until its special piece exists
    DeltaTime bonusWait;                                       // how long matchAwaitingBonus has been set
    Base::Connection lastClipEvents;
    Effect swapTrail, hintEffect, collectTrail, lightning;
    bool isHeld = false, isReplaced = false; // by a lightning
    /// True if the lightning turns the piece into a special one, and the template has no `shinesForFusion`.
    bool skipsGlowAndBurst = false;
};

} // namespace Puzzle::Match3
