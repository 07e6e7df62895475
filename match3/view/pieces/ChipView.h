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

/// A piece that a lightning or a tesla coil can hold before it strikes.
class IColorLightingSupportedObject {
public:
    virtual Match3::Color Color() const = 0;
    /// After the delay it trembles, in a light of its own unless the lightning makes special pieces. False: something
    /// holds it already.
    virtual bool LightningVibrateStart(DeltaTime delay, bool isFusionBonus) = 0;
    /// Another piece has taken its place. It goes as soon as it is let go.
    virtual void LightningVibrateReplace() = 0;
    virtual void LightningVibrateEnd() = 0;

protected:
    ~IColorLightingSupportedObject() = default;
};

/// The plain coloured piece. When it dies it bursts, or flies together with others to the special piece that their
/// match makes, or to the goal that it counts for; only then it goes.
class ChipView : public CellObjectView, public IColorLightingSupportedObject {
public:
    void Tap() override;
    void WindShake() override;
    void Swap(Direction direction, bool isUpper, bool isReverse) override;
    DeltaTime PlayHint(const MatchHint& hint) override;
    void StopHint() override;
    void ReshufflePlay(Puzzle::CellPosition from, Puzzle::CellPosition to, DeltaTime duration) override;

    Match3::Color Color() const override;
    bool LightningVibrateStart(DeltaTime delay, bool newIsFusionBonus) override;
    void LightningVibrateReplace() override { isReplaced = true; }
    void LightningVibrateEnd() override;

    void Describe(Base::Fields& f) override;

protected:
    bool GoesLater() const override;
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

    /// How a colour looks. Any of the effects may be empty.
    struct Skin {
        std::shared_ptr<Engine::Sprite> sprite, shadow;
        Effect removed, swap, hint, collectTrail, mergeTrail;
        Effect held, struck; // by a lightning
        void Describe(Base::Fields& f);
    };

    void SetColor();
    void FollowTicket();
    void Burst() { PlayBeside(skin->removed); }
    const std::optional<Damage>& LastHit() const;
    void DieInPlace();
    void DieOfLightning();
    /// Its death has been played when this clip is over.
    void PlayLast(const char* clip);
    void FlyToBonus(const MatchDamageCustomData& match);
    void OnCollectBefore();
    void OnCollectAfter();
    void Play(AnimationMode mode, const char* clip) { art->LaunchAnimation(mode, {clip, 0, true}); }

    // --- what the designer sets
    std::vector<Skin> skins; // by colour
    Skin uncoloredSkin;
    Engine::Ref<IMeshAnimator> art;
    Engine::Ref<Engine::SpriteRenderer> sprite, shadowSprite;
    Engine::Ref<Engine::SceneObject> lastMovesGlow; // shown when few moves are left; may be empty
    Engine::Ref<Engine::SceneObject> ticket;        // of the tournament; may be empty
    std::string spawnClip;                          // when it comes onto the board; may be empty
    int removedVfxDelayMs = 100;
    int mergingTimeMs = 150, delayBonusMergeForCollectMs = 50;
    /// It always plays its whole death: also on the way to the special piece, which is there at once.
    bool diesWhileMerging = false;
    bool shinesForFusion = false; // while a lightning holds it that makes special pieces
    bool mergesOnItsWay = true;   // to a goal that collects it; or it flies there at once
    std::optional<CollectTransformAnimationFactory> flight; // its own way there

    CollectViewComponent* collecting = nullptr;
    const Skin* skin = nullptr;

    // --- how it ends: it goes when it has played its death, has arrived, and its effects are over
    bool diePlayed = false, dieMoved = false;
    const MatchDamageCustomData* waitsForBonus = nullptr;
    DeltaTime waited;
    Base::Connection lastClip;
    Effect swapTrail, hintEffect, collectTrail, lightning;
    bool isHeld = false, isReplaced = false, isFusionBonus = false; // by a lightning
};

} // namespace Puzzle::Match3
