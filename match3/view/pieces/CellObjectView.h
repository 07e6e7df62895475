#pragma once

#include "engine/drawing/Painter.h"
#include "engine/drawing/Renderer.h"
#include "match3/view/animation/TransformAnimator.h"
#include "match3/view/binding/CellObjectViewBinding.h"
#include "match3/view/pieces/PieceColors.h"
#include "match3/view/pieces/ZSorter.h"
#include "match3/view/pool/EffectAwaiter.h"
#include "puzzle/events/ActionScheduler.h"

namespace Puzzle::Match3 {

class ConstTransformAnimation;
struct ArchedFlight;
struct BoardShakeData;
class DefaultAnimations;
class IMoveCellObjectComponent;
struct MoveCause;
struct ShakeInfo;

/// Shows a piece. It stands where the rules say, and on top of that plays animations by name, each on a layer: a node
/// of its own inside the view, so that a piece can fall, be squashed and turn at the same time.
class CellObjectView : public CellObjectViewBinding {
public:
    static constexpr int RootLayer = 0, TranslateSquashLayer = 1, RotateLayer = 3;

    TransformAnimator Animator;
    /// Moves the shadow, if there is one, on a way of its own.
    TransformAnimator ShadowAnimator;
    PieceColors Colors;
    ZSorter Sorter;
    Puzzle::ActionScheduler ActionScheduler; // ends with the piece

    bool Updatable() const override { return true; }

    void Swap(Direction direction, bool isUpper, bool isReverse) override;
    void FailSwap(Direction direction) override;
    DeltaTime PlayHint(const MatchHint& hint) override;
    void StopHint() override;
    void ReshufflePlay(Puzzle::CellPosition from, Puzzle::CellPosition to, DeltaTime duration) override;
    void ReshuffleFinish() override;

    /// What a special piece does when others fly together to make it: it hides before and appears then.
    virtual void MergePrepare() {}
    virtual void Merge() {}

    /// Lets it grow while it moves away from where it was made.
    void Spawn();
    /// It has been given out, and appears in its cell.
    virtual void PreGameSpawn();
    /// Lets it fly in an arc from another point of the board to its place, mostly with a trail, and bounce there.
    void FlyIn(Base::Vector3 from, const ArchedFlight& flight, DeltaTime duration);
    /// A lightning has made it in place of another piece.
    virtual void Appear() {}
    /// The wave after a fall passes.
    virtual void WindShake() {}
    /// Where it stands, as when it comes or goes.
    void PlayBounce(const TransformAnimator::Animation& bounce, const AnimationOptions& options = {});
    /// Its shadow plays it, too.
    void AddAnimation(std::string_view name, int layer, const TransformAnimator::Animation& animation);
    /// Bumps it; no direction ends that.
    void Bounce(Base::Vector3 direction);

    /// It cannot be collected yet, though it is dead.
    virtual bool BlockDeath() const { return false; }

    /// Raises it above the board and its masks for the flight to a goal, mostly above the panels, too.
    void RaiseUpToLayer(bool coversPanels = true);
    void ResetToInitialLayer();

    /// Plays an effect on the view or, given a parent, there. A template is copied from the pool, and the copy goes
    /// back when it is over unless the caller keeps it. Answers what plays; null for no effect.
    Engine::SceneObject* PlayVFX(const Engine::Ref<Engine::SceneObject>& vfx, Engine::SceneObject* host = nullptr,
                                 bool isAutoDestroy = true);
    /// Plays it beside the view, which may go before the effect is over: where the piece is, or at another point of
    /// the board.
    Engine::SceneObject* PlayBeside(const Engine::Ref<Engine::SceneObject>& vfx);
    Engine::SceneObject* PlayBeside(const Engine::Ref<Engine::SceneObject>& vfx, Base::Vector3 place);
    /// The same at a point of the world, such as that of a part of the view.
    Engine::SceneObject* PlayAt(const Engine::Ref<Engine::SceneObject>& vfx, Base::Vector3 point);
    /// One of these a little later, if the view is still there. Of the same effect in one frame it is one.
    void PlayVFXLater(DeltaTime delay, const Engine::Ref<Engine::SceneObject>& vfx, Engine::SceneObject* host = nullptr,
                      Base::Vector3 placeOnHost = {});
    void PlayBesideLater(DeltaTime delay, const Engine::Ref<Engine::SceneObject>& vfx, Base::Vector3 place);
    /// Lets an effect that the view has kept run out, wherever the view goes. Then the view has none.
    void Release(Engine::Ref<Engine::SceneObject>& effect) const;

    /// Answers what shines; null: enough does there.
    Engine::SceneObject* GlowCell(Puzzle::CellPosition cell) const;
    void ShakeBoard(const BoardShakeData& data) const;
    /// Only the piece, unless the board does already.
    void ShakeInPlace(const BoardShakeData& data);

    /// Sounds and vibration: of this kind of piece, or those that all share.
    void PlayOwn(std::string_view moment) const;
    void PlayShared(std::string_view moment) const;
    void PlayOwnOrShared(std::string_view own, std::string_view shared) const;

    /// A strike nearby throws it about, unless it stands firm.
    virtual bool CanBeShaken() const { return true; }
    void StopShakeAnimations();
    /// Something on it still moves or shines.
    bool HasDynamics();

    void Describe(Base::Fields& f) override;

protected:
    void OnFirstInit() override;
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    void OnChangedCell() override;

    /// While something covers it, the piece is not drawn.
    virtual bool CanHideView() const { return false; }
    /// It has come onto the board.
    virtual void OnSpawn() {}
    /// It is at rest again after a fall.
    virtual void GravityFallFinish() {}
    /// Counts for what lies in front, where its kind has a use for it.
    virtual int DepthPriority() const { return 0; }
    /// What its place depends on has changed, though it does not move.
    void Replace() { isResting = false; }
    virtual void CancelSwapAnimation();
    /// It is drawn where the spawners' covers are, too.
    virtual bool IgnoreBoardMask() const { return false; }

    const DefaultAnimations& Defaults() const;
    const IMoveCellObjectComponent* Movement() const { return movement; }
    /// Shows the present moment of all layers now.
    void Compose();
    virtual bool HasFlightTrail() const { return true; } // as it flies in
    /// It has flown in.
    virtual void Landed() {}
    void ShowWhenFewMovesAreLeft(Engine::SceneObject& light);
    /// Hides all but its particles, until these have run out.
    void FadeOut();
    virtual void FadedOut() { Finish(); }

    Base::Connections events; // while it shows this piece

private:
    void OnMoveStateChanged(bool isMoving, const MoveCause& cause);
    void OnTeleported();
    void OnShaked(const ShakeInfo& shake);
    void UpdateSpawnAnimation();
    void UpdateShakeAnimations();
    bool MayCrossVoids() const;
    void SetMasks(Engine::SpriteMasks masks) const;
    void ComposeShadow();

    void FollowCell(const Cell* cell);
    void UpdateHideSpot();
    void ClearHideSpot();
    void UpdateVisibility();

    std::vector<Engine::Ref<Engine::SceneObject>> transformNodes; // by layer, the first is the root; some may be empty
    std::vector<Engine::Renderer*> renderers;                     // of its own tree
    Engine::Ref<Engine::SceneObject> shadow;                      // may be empty
    Base::Vector3 shadowPlace, shadowSize;                        // as in the template
    /// Of its like, those lie farther back for which this is more: so much for each column and each row, and for the
    /// column times its priority.
    Base::Vector3 depth{1, 1, 0};

    const IMoveCellObjectComponent* movement = nullptr;
    bool isResting = false; // the pose of a piece at rest is shown

    std::shared_ptr<ConstTransformAnimation> spawnPose; // while it grows
    float spawnProgress = 0;
    Engine::Ref<Engine::SceneObject> flyTrail; // while it flies in
    std::vector<std::string> shakeKeys;
    VFXAwaiter innerEffects;
    HushedEffects hushed; // while it is covered

    const ICellObject* hiddenBy = nullptr;
    Base::Connection arrivals, hiderDeath;
    bool isShown = true;
    bool isFading = false, hasFaded = false;
};

} // namespace Puzzle::Match3
