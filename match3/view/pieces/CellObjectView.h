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

/// Base of the views of pieces and other objects in cells. The view follows the position that the rules give, and plays
/// animations on top of it. Each layer of animations has a node of its own inside the view, so that a piece can fall,
/// be squashed and rotate at the same time.
class CellObjectView : public CellObjectViewBinding {
public:
    /// Layers of Animator. Higher ones are nodes inside the lower ones.
    static constexpr int RootLayer = 0, TranslateSquashLayer = 1, RotateLayer = 3;

    TransformAnimator Animator;
    /// Animations of the shadow, if there is one.
    TransformAnimator ShadowAnimator;
    PieceColors Colors;
    ZSorter Sorter;
    Puzzle::ActionScheduler ActionScheduler; // cleared when the view is destroyed

    bool Updatable() const override { return true; }

    void Swap(Direction direction, bool isUpper, bool isReverse) override;
    void FailSwap(Direction direction) override;
    DeltaTime PlayHint(const MatchHint& hint) override;
    void StopHint() override;
    void ReshufflePlay(Puzzle::CellPosition from, Puzzle::CellPosition to, DeltaTime duration) override;
    void ReshuffleFinish() override;

    /// Called for a special piece while the pieces of its match fly together: MergePrepare() hides it, and Merge() lets
    /// it appear.
    virtual void MergePrepare() {}
    virtual void Merge() {}

    /// Lets a new piece grow while it moves out of its spawner.
    void Spawn();
    /// Lets a piece appear that the game has put on the board, such as a booster from before the level.
    virtual void PreGameSpawn();
    /// Lets the piece fly in an arc from another point of the board to its cell, and bounce there. See
    /// HasFlightTrail().
    void FlyIn(Base::Vector3 from, const ArchedFlight& flight, DeltaTime duration);
    /// Called when a lightning has put this piece in the place of another one.
    virtual void Appear() {}
    /// Called when the wave after a fall passes the piece; see GravityBoardComponentView.
    virtual void WindShake() {}
    /// Plays a bounce on the spot, such as on landing.
    void PlayBounce(const TransformAnimator::Animation& bounce, const AnimationOptions& options = {});
    /// Plays an animation on the piece and on its shadow.
    void AddAnimation(std::string_view name, int layer, const TransformAnimator::Animation& animation);
    /// Plays a short push in a direction. Vector3::Zero ends it.
    void Bounce(Base::Vector3 direction);

    /// If true, the flight to the goal doesn't start when the piece dies: the view starts it later.
    virtual bool BlockDeath() const { return false; }

    /// Draws the piece in front of the whole board during a flight, and with `coversPanels` in front of the panels,
    /// too.
    void RaiseUpToLayer(bool coversPanels = true);
    void ResetToInitialLayer();

    /// Plays an effect as a child of `host`, or of the view if that is null. Of a template it plays a copy from the
    /// pool, which returns there when it is over; with `isAutoDestroy` false the caller must call Release(). An effect
    /// that is a part of the view is only activated. Returns the effect that plays, or null if `vfx` is empty.
    Engine::SceneObject* PlayVFX(const Engine::Ref<Engine::SceneObject>& vfx, Engine::SceneObject* host = nullptr,
                                 bool isAutoDestroy = true);
    /// Plays an effect as a sibling of the view, so that it goes on after the view is destroyed. The position is that
    /// of the piece, or `position` in coordinates of the board. An effect that is a part of the view stays in its
    /// place.
    Engine::SceneObject* PlayBeside(const Engine::Ref<Engine::SceneObject>& vfx);
    Engine::SceneObject* PlayBeside(const Engine::Ref<Engine::SceneObject>& vfx, Base::Vector3 position);
    /// Like PlayBeside(), with a position in world coordinates.
    Engine::SceneObject* PlayAt(const Engine::Ref<Engine::SceneObject>& vfx, Base::Vector3 point);
    /// Play an effect after a delay, unless the view is destroyed before. Several calls for the same effect in one
    /// frame play it only once.
    void PlayVFXLater(DeltaTime delay, const Engine::Ref<Engine::SceneObject>& vfx, Engine::SceneObject* host = nullptr,
                      Base::Vector3 positionOnHost = {});
    void PlayBesideLater(DeltaTime delay, const Engine::Ref<Engine::SceneObject>& vfx, Base::Vector3 position);
    /// Ends an effect that was played with `isAutoDestroy` false, and clears the reference. Particles that exist
    /// already stay visible, even if the view is destroyed.
    void Release(Engine::Ref<Engine::SceneObject>& effect) const;

    /// Plays the glow of a cell. Returns null if the cell has enough glows already.
    Engine::SceneObject* GlowCell(Puzzle::CellPosition cell) const;
    void ShakeBoard(const BoardShakeData& data) const;
    /// Shakes only this piece. Does nothing while the whole board shakes.
    void ShakeInPlace(const BoardShakeData& data);

    /// Play sounds and vibration of a moment: those of this kind of piece, or those that all pieces share.
    void PlayOwn(std::string_view moment) const;
    void PlayShared(std::string_view moment) const;
    void PlayOwnOrShared(std::string_view ownMoment, std::string_view sharedMoment) const;

    /// Whether explosions nearby shake the piece.
    virtual bool CanBeShaken() const { return true; }
    void StopShakeAnimations();
    /// Returns true while the view has running animations, effects or scheduled actions.
    bool HasDynamics();

    void Describe(Base::Fields& f) override;

protected:
    void OnFirstInit() override;
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    void OnChangedCell() override;

    /// Whether the view is hidden while another object covers the piece.
    virtual bool CanHideView() const { return false; }
    /// Called when the piece comes out of its spawner.
    virtual void OnSpawn() {}
    /// Called when the piece has landed after a fall.
    virtual void GravityFallFinish() {}
    /// Third factor of `depth`, for kinds that use it.
    virtual int DepthPriority() const { return 0; }
    /// Forces a new calculation of the position in the next update, although the piece is at rest.
    void InvalidatePose() { isResting = false; }
    virtual void CancelSwapAnimation();
    /// Whether the sprites keep the masks of the template. Otherwise they ignore masks, except while the piece falls
    /// out of a spawner, or on a board where pieces cross gaps.
    virtual bool IgnoreBoardMask() const { return false; }

    const DefaultAnimations& Defaults() const;
    const IMoveCellObjectComponent* Movement() const { return movement; }
    /// Applies the current pose of all layers at once.
    void ApplyPose();
    virtual bool HasFlightTrail() const { return true; } // during FlyIn()
    /// Called when the piece has landed after FlyIn().
    virtual void Landed() {}
    void ShowWhenFewMovesAreLeft(Engine::SceneObject& light);
    /// Hides everything but the particles, and calls FadedOut() when these have gone.
    void FadeOut();
    virtual void FadedOut() { Finish(); }

    Base::Connections events; // cleared when the view is destroyed

private:
    void OnMoveStateChanged(bool isMoving, const MoveCause& cause);
    void OnTeleported();
    void OnShaked(const ShakeInfo& shake);
    void UpdateSpawnAnimation();
    void UpdateShakeAnimations();
    bool MayCrossVoids() const;
    void SetMasks(Engine::SpriteMasks masks) const;
    void ApplyShadowPose();

    void FollowCell(const Cell* cell);
    void UpdateCover();
    void ForgetCover();
    void UpdateVisibility();

    std::vector<Engine::Ref<Engine::SceneObject>> transformNodes; // by layer, 0 is the root; some may be empty
    std::vector<Engine::Renderer*> renderers;                     // of the view and its children
    Engine::Ref<Engine::SceneObject> shadow;                      // may be empty
    Base::Vector3 shadowPosition, shadowScale;                    // as in the template
    /// How far back the piece is drawn, in units of ViewContext::CellOffset: x per column, y per row, and z per column
    /// multiplied by DepthPriority().
    Base::Vector3 depth{1, 1, 0};

    const IMoveCellObjectComponent* movement = nullptr;
    bool isResting = false; // true: the pose at rest has been applied

    std::shared_ptr<ConstTransformAnimation> spawnPose; // of Spawn(), until the piece has grown
    float spawnProgress = 0;
    Engine::Ref<Engine::SceneObject> flyTrail; // of FlyIn()
    std::vector<std::string> shakeKeys;
    VFXAwaiter innerEffects;
    PausedEffects pausedEffects; // while the piece is covered

    const ICellObject* hiddenBy = nullptr;
    Base::Connection arrivals, coverDeath;
    bool isShown = true;
    bool isFading = false, hasFaded = false;
};

} // namespace Puzzle::Match3
