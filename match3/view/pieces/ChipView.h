#pragma once

#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshClipAnimator.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

class CollectViewComponent;
class MatchDamageCustomData;

/// The plain coloured piece. When it dies it bursts, or flies together with others to the special piece that their
/// match makes, or to the goal that it counts for; only then it goes.
class ChipView : public CellObjectView {
public:
    void Tap() override;
    void WindShake() override;
    void Swap(Direction direction, bool isUpper, bool isReverse) override;
    DeltaTime PlayHint(const MatchHint& hint) override;
    void StopHint() override;
    void ReshufflePlay(Puzzle::CellPosition from, Puzzle::CellPosition to) override;
    void ReshuffleFinish() override;
    bool SmartDestroy() override;

    void Describe(Base::Fields& f) override;

protected:
    void BuildViewComponents(ViewComponents& components) override;
    void OnFirstInit() override;
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    void CancelSwapAnimation() override;
    bool CanHideView() const override { return true; }
    virtual void OnDied();

    Base::Connections events;

private:
    using Effect = Engine::Ref<Engine::SceneObject>;

    /// How a colour looks. Any of the effects may be empty.
    struct Skin {
        std::shared_ptr<Engine::Sprite> sprite;
        Effect removed, swap, hint, collectTrail, mergeTrail;
        void Describe(Base::Fields& f);
    };

    void SetColor();
    void FollowMoves();
    void FollowTicket();
    void Burst();
    void DieInPlace();
    void FlyToBonus(const MatchDamageCustomData& match);
    void OnCollectBefore();
    void OnCollectAfter();
    void Play(AnimationMode mode, const char* clip) { art->LaunchAnimation(mode, {clip, 0, true}); }
    static void Release(Effect& effect);

    // --- what the designer sets
    std::vector<Skin> skins; // by colour
    Skin uncoloredSkin;
    Engine::Ref<MeshClipAnimator> art;
    Engine::Ref<Engine::SpriteRenderer> sprite;
    Engine::Ref<Engine::SceneObject> lastMovesGlow; // shown when few moves are left; may be empty
    Engine::Ref<Engine::SceneObject> ticket;        // of the tournament; may be empty
    int removedVfxDelayMs = 100;
    int mergingTimeMs = 150, delayBonusMergeForCollectMs = 50;

    CollectViewComponent* collecting = nullptr;
    const Skin* skin = nullptr;

    // --- how it ends: it goes when it has played its death, has arrived, and its effects are over
    bool diePlayed = false, dieMoved = false;
    const MatchDamageCustomData* waitsForBonus = nullptr;
    DeltaTime waited;
    Effect swapTrail, hintEffect, collectTrail;
};

} // namespace Puzzle::Match3
