/*
 * Shows one object of a cell and follows its events with animations, effects, sounds and sorting.
 * OnInit resets the state and subscribes, OnUpdate advances the view, and OnBeforeDestroy clears
 * it so that its parts can serve another piece. Methods such as Swap or OnShaked add named
 * animations to a layer of Animator; ApplyPose then writes the pose of a layer to the node with
 * the same index in transformNodes. Delayed work goes through ActionScheduler. Pending actions and
 * running animations also count as dynamics, which keep a piece visible although another object
 * covers it.
 */
#include "match3/view/pieces/CellObjectView.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "match3/rules/elements/Appear.h"
#include "match3/rules/elements/HideContent.h"
#include "match3/rules/elements/Shake.h"
#include "match3/rules/matching/MatchHint.h"
#include "match3/rules/movement/Gravity.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/MigratoryVoid.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/animation/TransformAnimations.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/board/GravityView.h"
#include "match3/view/feedback/Feedback.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector3;
using Engine::SceneObject;
using Engine::SpriteMasks;

namespace {

// Renderers of other types have no particles. An effect whose object isn't live doesn't count
// either, so it can't hold up the end of a fade-out.
bool HasParticles(const Engine::Renderer* renderer) {
    const auto* particles = dynamic_cast<const Engine::ParticleEffect*>(renderer);
    return particles && particles->Object().IsLive() && particles->IsAlive(false);
}

} // namespace

void CellObjectView::Describe(Base::Fields& f) { FIELDS(f, transformNodes, shadow, depth); }

// Context().Animations must be set, since it is dereferenced without a check.
const DefaultAnimations& CellObjectView::Defaults() const { return *Context().Animations; }

// --- life of the view

void CellObjectView::OnFirstInit() {
    // Without nodes of its own, the view moves as a whole with the first layer; animations on the
    // other layers then have no node to move.
    if (transformNodes.empty()) transformNodes.emplace_back(&Object());
    // Collected once, with inactive ones. Masks, colors, fading and visibility work on this list,
    // so renderers added later are not reached.
    renderers = Object().GetAllBelow<Engine::Renderer>(Engine::Inactive::Too);
    Sorter.RefreshHierarchy(Object());
    if (!shadow) return;
    // Kept before the first ApplyShadowPose overwrites them, because each later pose is calculated
    // from these values.
    shadowPosition = shadow->LocalPosition();
    shadowScale = shadow->LocalScale();
}

void CellObjectView::OnInit() {
    CellObjectViewBinding::OnInit();
    // Makes the next ApplyPose write the nodes even if the piece is at rest, since they may still
    // have the pose of an earlier use.
    isResting = false;
    innerEffects.Clear();
    ActionScheduler.Clear();
    Colors.Begin(renderers);
    shakeKeys.clear();
    spawnPose = nullptr;
    Sorter.Reset();
    if (!IgnoreBoardMask()) SetMasks(SpriteMasks::Ignored);

    movement = Observer().GetComponent<IMoveCellObjectComponent>();
    if (movement) {
        events += movement->MoveStateChanged.Subscribe(
            [this](bool isMoving, MoveCause cause) { OnMoveStateChanged(isMoving, cause); });
        // OnTeleported dereferences `movement`, so this subscription must stay inside the check.
        events += Observer().Teleported.Subscribe([this] { OnTeleported(); });
    }
    if (const auto* shakable = Observer().GetComponent<IShakableCellObjectComponent>(); shakable && CanBeShaken())
        events += shakable->Shaked.Subscribe([this](const ShakeInfo& shake) { OnShaked(shake); });
    events += Observer().OwnerChanged.Subscribe([this](const Cell*, const Cell* cell) { FollowCell(cell); });
    // The subscription covers later changes; this call covers the cell that the object has now.
    FollowCell(Observer().Owner());
}

void CellObjectView::OnBeforeDestroy() {
    // Comes first, so that the clean-up below doesn't call handlers of a view that is half
    // cleared.
    events.Clear();
    FollowCell(nullptr);
    ForgetCover();
    // The trail is handed over to run out by itself instead of ending with the piece.
    Release(flyTrail);
    if (isFading || !isShown) // parts from the pool may go to another view, which doesn't know that they are hidden
        for (Engine::Renderer* renderer : renderers) renderer->SetEnabled(true);
    // OnInit doesn't reset these flags, so they must be back at their initial values here.
    isShown = true;
    isFading = hasFaded = false;
    ActionScheduler.Clear();
    Animator.CancelAllAnimations(); // at once, so that the next piece doesn't start with them
    ShadowAnimator.CancelAllAnimations();
    Colors.End();
    CellObjectViewBinding::OnBeforeDestroy();
}

void CellObjectView::OnChangedCell() {
    CancelSwapAnimation();
    UpdateCover();
}

// Shakes and spawning come before ApplyPose, so that their changes are visible in this frame.
// Visibility comes after the animators and the scheduler, because it depends on what is still
// running.
void CellObjectView::OnUpdate(DeltaTime dTime) {
    UpdateShakeAnimations();
    UpdateSpawnAnimation();
    ApplyPose();
    Animator.Update(dTime);
    ShadowAnimator.Update(dTime);
    Colors.Update(dTime);
    ActionScheduler.Update(dTime);
    if (CanHideView()) UpdateVisibility();
    if (isFading && !hasFaded && std::ranges::none_of(renderers, HasParticles)) {
        // Set before the call, so that FadedOut is called once per fade. If no renderer has
        // particles, that happens in the first update after FadeOut.
        hasFaded = true;
        FadedOut();
    }
}

// The light stays off in the editor and in levels without an objective for user actions. It is
// captured by reference, so it must live as long as the subscription in `events`.
void CellObjectView::ShowWhenFewMovesAreLeft(SceneObject& light) {
    light.SetActive(false);
    const auto* objectives = Game().Observer().Board().GetComponent<ILevelObjectivesBoardComponent>();
    const ILevelObjective* moves = objectives && !Context().IsEditor() ? objectives->UserActionObjective() : nullptr;
    if (!moves) return;
    const auto show = [this, &light](const ILevelObjective& current, auto&&...) {
        // The limit itself counts: with HighlightUserActionCount 5, the light is off at a progress
        // of 6 and on at 5.
        light.SetActive(current.Progress() <= Context().HighlightUserActionCount);
    };
    // Sets the light for the current progress, without waiting for the next update of the
    // objective.
    show(*moves);
    events += moves->Updated.Subscribe(show);
}

// Other renderers vanish at once, while particle effects are only stopped. OnUpdate waits for
// their last particles before it calls FadedOut.
void CellObjectView::FadeOut() {
    isFading = true;
    for (Engine::Renderer* renderer : renderers)
        if (auto* particles = dynamic_cast<Engine::ParticleEffect*>(renderer))
            particles->Stop(false);
        else
            renderer->SetEnabled(false);
}

// --- position, rotation and scale

void CellObjectView::ApplyPose() {
    constexpr float Epsilon = 1e-10f;
    const Vector3 offset = movement ? Vector3(ToVector(movement->Offset())) : Vector3::Zero;
    // The squared length of the offset is compared, so lengths below about 0.00001 count as no
    // offset.
    const bool rests =
        Dot(offset, offset) < Epsilon && !Animator.HasActiveLayers() && !ShadowAnimator.HasActiveLayers();
    // Skips the work only from the second resting call on. The first one must still write the
    // final pose, or the piece would keep the last pose of its animation.
    if (rests && isResting) return;
    isResting = rests;

    const float scale = Context().CellObjectScale;
    Vector3 squashTurn; // gives the direction of the squash; the next layer cancels it, so that the art stays upright
    for (std::size_t layer = 0; layer < transformNodes.size(); ++layer) {
        // An empty entry is skipped but keeps its place, because the index is the number of the
        // layer.
        if (!transformNodes[layer]) continue;
        SceneObject& node = *transformNodes[layer];
        TransformPose pose;
        Animator.TryGetTransform(pose, static_cast<int>(layer));
        if (layer == RootLayer) {
            pose.translate += CellViewPosition() + offset;
            const auto x = static_cast<float>(CellPosition().X), y = static_cast<float>(CellPosition().Y);
            const float depthSteps = depth.x * x + depth.y * y + depth.z * x * static_cast<float>(DepthPriority());
            // Replaces the z of the animation, so that animations don't change which piece is in
            // front. With depth (0.1, 1, 0), cell (2, 3) and CellOffset 0.01, the steps are 0.2 +
            // 3 = 3.2 and z is 0.032.
            pose.translate.z = Context().CellOffset * depthSteps;
            pose.scale = pose.scale * scale;
        } else {
            // With a scale of 0.5, a shift by 1 becomes 2 here and is 1 again on the board.
            pose.translate = pose.translate / scale; // the root has this scale already
            if (layer == TranslateSquashLayer) squashTurn = pose.rotate;
            if (layer == TranslateSquashLayer + 1) pose.rotate = pose.rotate - squashTurn;
        }
        node.SetLocalPosition(pose.translate);
        node.SetLocalEuler(pose.rotate);
        node.SetLocalScale(pose.scale);
    }
    if (shadow) ApplyShadowPose();
}

/// Keeps the shadow below the piece on the board, however the piece is rotated.
void CellObjectView::ApplyShadowPose() {
    TransformPose pose;
    // Only the root layer is read, so animations on other layers of ShadowAnimator would have no
    // effect.
    ShadowAnimator.TryGetTransform(pose, RootLayer);
    const SceneObject& board = *Object().Parent();
    // The distance is turned with the board and added to the place of the shadow's parent. A
    // rotation of the piece therefore doesn't swing the shadow around it.
    shadow->SetPosition(shadow->Parent()->Position() +
                        board.WorldMatrix().Direction(shadowPosition * Context().CellObjectScale + pose.translate));
    shadow->SetRotation(board.Rotation() * Base::Quaternion::Euler(pose.rotate));
    shadow->SetLocalScale(shadowScale * pose.scale);
}

void CellObjectView::Swap(Direction direction, bool isUpper, bool isReverse) {
    // Also removes a failed swap that is still running, since both use the same layer.
    CancelSwapAnimation();
    Animator.AddAnimation("Swap", RotateLayer, Defaults().BuildSwap(direction, isUpper, isReverse));
    Sorter.SetSwapOn(isUpper);
    // Two pieces take part in a swap; only the upper one plays the sound, so that it isn't heard
    // twice.
    if (isUpper) PlayShared("SwapSuccess");
}

void CellObjectView::FailSwap(Direction direction) {
    // Repeated attempts neither restart the animation nor repeat the sound while it runs.
    if (Animator.IsPlayingAnimation("FailSwap", RotateLayer)) return;
    // Without a direction, or with a diagonal one, only the sound is played.
    if (direction != Direction::None && !IsDiagonal(direction))
        Animator.AddAnimation("FailSwap", RotateLayer, Defaults().FailSwap(direction));
    PlayShared("SwapFail");
}

void CellObjectView::CancelSwapAnimation() {
    Animator.CancelAnimation("Swap", RotateLayer);
    Animator.CancelAnimation("FailSwap", RotateLayer);
    Sorter.SetSwapOff();
    // Applied at once, so that the piece doesn't show the cancelled pose until the next update.
    ApplyPose();
}

// Returns the length of one round, although the hint repeats until StopHint.
DeltaTime CellObjectView::PlayHint(const MatchHint& hint) {
    const Animation animation = Defaults().moveHint.Construct(CellPosition(), hint);
    Animator.AddAnimation("hint", RootLayer, std::make_shared<RepeatedAnimation>(animation));
    return animation->Duration();
}

void CellObjectView::StopHint() { Animator.CancelAnimation("hint", RootLayer); }

// A zero vector has no direction to bounce in and cancels a running bounce instead.
void CellObjectView::Bounce(Vector3 direction) {
    if (direction == Vector3::Zero)
        Animator.CancelAnimation("Bounce", RootLayer);
    else
        Animator.AddAnimation("Bounce", RootLayer, Defaults().punch.Construct(direction));
}

void CellObjectView::OnMoveStateChanged(bool isMoving, const MoveCause& cause) {
    const Cell* cell = Observer().Owner();
    // Only falling is handled here. Moves with another cause leave animations, sounds and masks as
    // they are.
    if (!cell || cause != GravityBoardComponentFeature::MoveCause) return;
    const Direction flow = GetFlowDirection(*cell);
    const Vector3 direction = ToVector(flow);
    const auto* shaker = cell->GetComponent<IShakerCellComponent>();
    if (!shaker || !shaker->HasMaster()) {
        // Start and stop replace each other. The start animation is endless, so it needs this
        // cancellation on landing.
        Animator.CancelAnimation(isMoving ? "gravityStop" : "gravityStart", RootLayer);
        Animator.AddAnimation(isMoving ? "gravityStart" : "gravityStop", RootLayer,
                              Defaults().ConstructGravity(isMoving, {direction.x, direction.y}), {.endless = isMoving});
    } else if (!isMoving) { // pieces in ice are not stretched: they only bounce on landing
        Bounce(direction);
    }
    if (!isMoving) {
        PlayOwn("GravityFallFinish");
        GravityFallFinish();
        if (auto* wave = Game().Board().GetBoardComponent<GravityBoardComponentView>()) wave->AddLanded(*cell);
    }
    // Masks hide only pieces that come out of a spawner or cross a gap, because other pieces may pass the same cell.
    SetMasks(isMoving && (spawnPose || MayCrossVoids()) ? SpriteMasks::ShowOutside : SpriteMasks::Ignored);
}

void CellObjectView::OnTeleported() {
    Animator.AddAnimation("Teleport", RootLayer, Defaults().ConstructPortal(*movement));
    PlayShared("Portal");
}

// The piece starts with no size and fully transparent. UpdateSpawnAnimation changes the pose
// through the shared pointer while Animator plays it, and cancels the endless animation when the
// piece is out.
void CellObjectView::Spawn() {
    spawnProgress = 0;
    spawnPose = std::make_shared<ConstTransformAnimation>(TransformPose{.scale = Vector3::Zero});
    Animator.AddAnimation("OnSpawn", RootLayer, spawnPose, {.endless = true});
    Colors.SetAlpha(0);
    OnSpawn();
}

void CellObjectView::PreGameSpawn() { Animator.AddAnimation("appear", RootLayer, Defaults().boosterSpawn); }

void CellObjectView::FlyIn(Vector3 from, const ArchedFlight& flight, DeltaTime duration) {
    // The flight is animated as a distance from the piece's own cell: from (3, 5) to a cell at (1,
    // 1) it starts at (2, 4) and ends at zero.
    const Vector3 offset = from - CellViewPosition();
    RaiseUpToLayer();
    // Not destroyed automatically, because the trail has to last for the whole flight; the landing
    // or OnBeforeDestroy releases it.
    if (!flyTrail && HasFlightTrail()) flyTrail = PlayVFX(Context().MoveSpawnVfx, nullptr, false);
    Animator.AddAnimation("flyIn", RootLayer, flight.Construct({offset.x, offset.y}, {}, duration));
    // Copies what it needs of `flight`, because the reference may be gone when the piece lands.
    // With staysAbove, the piece keeps its raised layer until the landing animation has ended.
    ActionScheduler.AddAction("flyIn", duration, [this, landing = flight.landing, staysAbove = flight.staysAbove] {
        Release(flyTrail);
        if (staysAbove)
            ActionScheduler.AddAction("landed", landing->Duration(), [this] { ResetToInitialLayer(); });
        else
            ResetToInitialLayer();
        PlayBounce(landing);
        Landed();
    });
}

void CellObjectView::PlayBounce(const Animation& bounce, const AnimationOptions& options) {
    Animator.AddAnimation("bounce", RootLayer, bounce, options);
    Animator.AddAnimation("bounceRotate", RotateLayer,
                          std::make_shared<RestrictLayersAnimation>(bounce, RestrictLayersAnimation::Parts::Rotate),
                          options);
}

void CellObjectView::AddAnimation(std::string_view name, int layer, const Animation& animation) {
    Animator.AddAnimation(name, layer, animation);
    // Goes to the root layer whatever `layer` is, because ApplyShadowPose reads no other.
    ShadowAnimator.AddAnimation(name, RootLayer, animation);
}

void CellObjectView::UpdateSpawnAnimation() {
    if (!spawnPose) return;
    const float progress = movement && movement->IsMoving() ? movement->Progress().ToFloat() : 1;
    // Progress that falls back means that the next step of the movement has begun, so the piece is
    // out. Progress 0.2 gives scale 0.7 and alpha 0.2; from 0.5 on the scale is 1. If 0.9 is
    // followed by 0.1, spawning ends with full alpha.
    if (progress >= spawnProgress && progress < 1) {
        spawnProgress = progress;
        spawnPose->pose.scale = Vector3::One * std::min(progress + 0.5f, 1.0f);
        Colors.SetAlpha(progress);
    } else {
        spawnPose = nullptr;
        if (!MayCrossVoids()) SetMasks(SpriteMasks::Ignored);
        Colors.SetAlpha(1);
        Animator.CancelAnimation("OnSpawn", RootLayer);
    }
}

void CellObjectView::OnShaked(const ShakeInfo& shake) {
    if (Observer().IsDead()) return;
    // The component exists, because OnInit subscribes to shakes only if it has found it.
    const int type = Observer().GetComponent<IShakableCellObjectComponent>()->ShakeType();
    const Animation push = Defaults().ConstructTranslateSquashShake(type, CellPosition(), shake);
    if (!push) return;
    // Cause and center identify a shake, so the same one is listed once, however often it is
    // repeated.
    const std::string key = std::string(shake.Cause.Value) + shake.Center.ToString();
    if (std::ranges::find(shakeKeys, key) == shakeKeys.end()) shakeKeys.push_back(key);
    const auto others = static_cast<float>(shakeKeys.size() - 1); // so that many shakes don't add up
    // With a factor of 0.5, the first shake has weight 1, a second one during it 0.5 and a third
    // one 0.25.
    const AnimationOptions options{.weight = std::pow(Context().ShakeWeightFactor, others)};
    Animator.AddAnimation(key, TranslateSquashLayer, push, options);
    if (const Animation rotation = Defaults().ConstructRotationShake(CellPosition(), shake))
        Animator.AddAnimation(key, RotateLayer, rotation, options);
    const CellOffset offset = CellPosition() - shake.Center;
    // Distance in cells, with diagonal steps counted as one: an offset of (2, -3) gives 3.
    Sorter.SetShakeOn(key, std::max(std::abs(offset.X), std::abs(offset.Y)));
}

void CellObjectView::UpdateShakeAnimations() {
    // A shake ends when neither of its layers plays any more. Only then is its sorting undone and
    // its key no longer counted in the weight of new shakes.
    std::erase_if(shakeKeys, [&](const std::string& key) {
        if (Animator.IsPlayingAnimation(key, RotateLayer) || Animator.IsPlayingAnimation(key, TranslateSquashLayer))
            return false;
        Sorter.SetShakeOff(key);
        return true;
    });
}

// Leaves the keys and the sorting to the next UpdateShakeAnimations, which finds that the
// animations have stopped.
void CellObjectView::StopShakeAnimations() {
    for (const std::string& key : shakeKeys)
        for (const int layer : {TranslateSquashLayer, RotateLayer}) Animator.CancelAnimation(key, layer);
}

void CellObjectView::ReshufflePlay(Puzzle::CellPosition from, Puzzle::CellPosition to, DeltaTime duration) {
    Animator.CancelAllAnimations();
    // Endless, so that the piece holds its final pose until ReshuffleFinish, even if that comes
    // later than `duration`.
    Animator.AddAnimation("ReshufflePlay", RootLayer, Defaults().ConstructReshuffle(from, to, duration),
                          {.endless = true});
    Sorter.SetActiveOn();
}

void CellObjectView::ReshuffleFinish() {
    Sorter.SetActiveOff();
    Animator.CancelAllAnimations();
    ApplyPose();
}

// --- effects

SceneObject* CellObjectView::PlayVFX(const Engine::Ref<SceneObject>& vfx, SceneObject* host, bool isAutoDestroy) {
    // Returns null without an effect, the effect itself if it is a part of the view, and otherwise
    // an instance from the pool. Callers compare the result with `vfx` to tell the last two apart.
    if (!vfx) return nullptr;
    if (vfx->GetScene()) { // part of the view, no template
        vfx->SetActive(true);
        innerEffects.Add(*vfx);
        return vfx.Get();
    }
    SceneObject& effect = Context().ObjectPool().GetObject(*vfx, host ? *host : Object());
    // An instance from the pool may still have the position, rotation and scale of its last use.
    effect.SetLocalPosition({});
    effect.SetLocalRotation({});
    effect.SetLocalScale(Vector3::One);
    // Without isAutoDestroy, the caller has to end the effect, for example with Release.
    if (isAutoDestroy) Context().FXDestroyAwaiter().PutFx(effect);
    return &effect;
}

SceneObject* CellObjectView::PlayBeside(const Engine::Ref<SceneObject>& vfx) {
    return PlayBeside(vfx, Object().LocalPosition());
}

SceneObject* CellObjectView::PlayBeside(const Engine::Ref<SceneObject>& vfx, Vector3 position) {
    // Hangs on the parent of the piece, so the effect doesn't follow its movement. It also misses
    // the scale of the piece, which is set below.
    SceneObject* played = PlayVFX(vfx, Object().Parent());
    if (!played || played == vfx.Get()) return played; // parts stay in place
    played->SetLocalPosition(position);
    played->SetLocalScale(Vector3::One * Context().CellObjectScale);
    return played;
}

SceneObject* CellObjectView::PlayAt(const Engine::Ref<SceneObject>& vfx, Vector3 point) {
    // Turns a point in the world into one relative to the parent, as PlayBeside expects.
    return PlayBeside(vfx, Object().Parent()->WorldToLocal(point));
}

void CellObjectView::PlayVFXLater(DeltaTime delay, const Engine::Ref<SceneObject>& vfx, SceneObject* host,
                                  Vector3 positionOnHost) {
    if (!vfx) return;
    ActionScheduler.AddAction(
        "PlayVFX_" + vfx->Name() + "_" + std::to_string(Engine::App().clock.FrameNumber()), delay,
        [this, vfx, isAtHost = host != nullptr, host = Engine::Ref<SceneObject>(host), positionOnHost] {
            // Without this check, a destroyed host would look like no host, and PlayVFX would
            // attach the effect to the piece.
            if (isAtHost && !host) return; // destroyed during the delay
            SceneObject* played = PlayVFX(vfx, host.Get());
            if (played && played != vfx.Get()) played->SetLocalPosition(positionOnHost); // parts stay in place
        });
}

void CellObjectView::PlayBesideLater(DeltaTime delay, const Engine::Ref<SceneObject>& vfx, Vector3 position) {
    PlayVFXLater(delay, vfx, Object().Parent(), position);
}

void CellObjectView::Release(Engine::Ref<SceneObject>& effect) const {
    // Empties the caller's reference first, so that releasing the same effect again does nothing.
    const Engine::Ref<SceneObject> released = std::exchange(effect, nullptr);
    if (!released) return;
    // Moves the effect away from the piece without a visible jump, so that it can outlast the
    // piece.
    released->SetParent(Object().Parent(), Engine::Keep::World);
    Context().FXDestroyAwaiter().LetRunOut(*released);
}

SceneObject* CellObjectView::GlowCell(Puzzle::CellPosition cell) const {
    auto* glow = Game().Board().GetBoardComponent<GlowCellView>();
    return glow ? glow->GlowCell(cell) : nullptr;
}

void CellObjectView::ShakeBoard(const BoardShakeData& data) const {
    if (auto* shake = Game().Board().GetBoardComponent<BoardShakeView>()) shake->Shake(data);
}

void CellObjectView::ShakeInPlace(const BoardShakeData& data) {
    const auto* board = Game().Board().GetBoardComponent<BoardShakeView>();
    // A shake of the whole board already moves this piece, so the two don't add up.
    if (board && board->IsShaking()) return;
    if (data.isDoNotChange && Animator.IsPlayingAnimation("tapShake", TranslateSquashLayer)) return;
    // The seed is chosen once per shake, so that OffsetAt gets the same one in all frames. The
    // animation copies `data`, because it outlasts this call.
    const float seconds = data.Seconds(), seed = Engine::App().random.Float(0, 1000);
    Animator.AddAnimation("tapShake", TranslateSquashLayer,
                          MakeAnimation(DeltaTime::FromSeconds(seconds),
                                        [=](float t) { return TransformPose{data.OffsetAt(t * seconds, seed)}; }));
}

void CellObjectView::PlayOwn(std::string_view moment) const {
    if (auto* feedback = Context().GetCustomObject<IFeedback>()) feedback->Play(Observer().TypeId(), moment);
}

void CellObjectView::PlayShared(std::string_view moment) const { Context().Play(moment); }

// The shared moment is also used if there is no feedback object to ask.
void CellObjectView::PlayOwnOrShared(std::string_view ownMoment, std::string_view sharedMoment) const {
    const auto* feedback = Context().GetCustomObject<IFeedback>();
    if (feedback && feedback->HasMoment(Observer().TypeId(), ownMoment))
        PlayOwn(ownMoment);
    else
        PlayShared(sharedMoment);
}

bool CellObjectView::MayCrossVoids() const {
    const auto* voids = Game().Observer().Board().GetComponent<IMigratoryVoidBoardComponent>();
    return voids && voids->HasRoutes();
}

void CellObjectView::SetMasks(SpriteMasks masks) const {
    for (Engine::Renderer* renderer : renderers)
        if (auto* sprite = dynamic_cast<Engine::SpriteRenderer*>(renderer)) sprite->masks = masks;
}

void CellObjectView::RaiseUpToLayer(bool coversPanels) {
    Sorter.SetCollect(coversPanels);
    SetMasks(SpriteMasks::Ignored);
}

void CellObjectView::ResetToInitialLayer() { Sorter.SetCollectOff(); }

// UpdateVisibility keeps a covered piece visible while this is true, so a pending action is enough
// to show it.
bool CellObjectView::HasDynamics() {
    return ActionScheduler.HasActions() || Animator.HasActiveLayers() || innerEffects.IsAlive();
}

// --- pieces covered by other objects

void CellObjectView::FollowCell(const Cell* cell) {
    // Ends the subscription to the previous cell, so that one cell at most is followed. With null,
    // this is all that happens.
    arrivals.Disconnect();
    if (!cell) return;
    arrivals = cell->ObjectAttached.Subscribe([this](const ICellObject& object) {
        if (object.GetComponent<IHideContentCellObjectComponent>()) UpdateCover();
    });
}

void CellObjectView::UpdateCover() {
    constexpr DeltaTime LeaveTime(500), GrowTime(250);
    const Cell* cell = Observer().Owner();
    if (!cell) return;
    const ICellObject* cover = nullptr;
    for (const ICellObject* object : cell->Objects())
        if (!cover && object->GetComponent<IHideContentCellObjectComponent>()) cover = object;
    // The cover is among the objects of the cell itself. Since its priority isn't lower than its
    // own, it doesn't hide itself.
    if (cover && Observer().Priority() < cover->Priority() && !cover->IsDead()) {
        // A new cover may come while the removal of the old one is pending; that action would
        // otherwise uncover the piece again.
        ActionScheduler.RemoveAction("removeHideout");
        hiddenBy = cover;
        const auto* appearing = cover->GetComponent<IAppearCellObjectComponent>();
        // A scheduled action keeps the view visible: here until the cover has grown over it.
        if (appearing && appearing->IsNeedAppear() && !Observer().IsDead())
            ActionScheduler.AddAction("covered", GrowTime, [] {});
        const ICellObject& master = cover->Master() ? *cover->Master() : *cover; // only the master can die
        coverDeath = master.Died.Subscribe([this] { ForgetCover(); });
        Sorter.SetBlockLifting(true);
    } else if (hiddenBy) {
        // The pending action already makes the piece visible through HasDynamics. What waits for
        // 500 ms is the end of the block on lifting, and a new cover can still cancel it.
        ActionScheduler.AddAction("removeHideout", LeaveTime, [this] { ForgetCover(); });
    }
}

void CellObjectView::ForgetCover() {
    ActionScheduler.RemoveAction("removeHideout");
    // May be called without a cover, for example by OnBeforeDestroy; then the sorting isn't
    // touched.
    if (!std::exchange(hiddenBy, nullptr)) return;
    coverDeath.Disconnect();
    Sorter.SetBlockLifting(false);
}

void CellObjectView::UpdateVisibility() {
    const bool isVisible = !hiddenBy || Context().IsEditor() || HasDynamics();
    // Renderers are touched only when the visibility changes, not in each frame.
    if (std::exchange(isShown, isVisible) == isVisible) return;
    for (Engine::Renderer* renderer : renderers) {
        auto* particles = dynamic_cast<Engine::ParticleEffect*>(renderer);
        if (!particles)
            renderer->SetEnabled(isVisible);
        else if (!isVisible)
            pausedEffects.Pause(*particles);
    }
    if (isVisible) pausedEffects.Resume();
}

} // namespace Puzzle::Match3
