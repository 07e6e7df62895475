/*
 * Lets the player throw balls of paint at the canvases, and passes the painted images on to the
 * next step. A throw adds an entry to `balls`; when its time is up, the entry moves to `bursts`,
 * where UpdateSelf() draws its blots over one or more frames and then calls the ball's callback.
 * Skipping feeds the same two lists with random brushes, and the step ends only after both are
 * empty. Blots are counted at the throw, so targets and buttons react before the paint is visible.
 * The placeholder step at the end only restores and saves images.
 */
#include "minigames/painting/pendulum/PrepareState.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/time/Clock.h"
#include "minigames/painting/pendulum/GameplayState.h"
#include "widgets/Vibrations.h"

#include <algorithm>

namespace QuonMinigames::Pendulum {

using Base::Vector2;
using Base::Vector3;
using Type = MainPanelEvent::TypeOfEvent;

namespace {
// OnEntered() makes the pool and OnClose() clears it by this name, so both have to use the same
// one.
constexpr const char* PoolName = "PaintBalls";
}

void PrepareGameStateConfig::Describe(Base::Fields& f) {
    GameStateConfig::Describe(f);
    FIELDS(f, brushes, skipBurstThrowBallCount, skipBurstInterval, repeateThrowBallsCurve, paintBallFlyingDuration,
           paintBallFlyingCurve, startBallPosition, amplitudeBezier, offsetBezierPoint, delayPaintBallComprassingTime,
           delaySplashFXTime, delayDrawingTime, targetPositionOffset, rotationSpeedMin, rotationSpeedMax, throwSounds,
           smallBallHit, mediumBallHit, bigBallHit);
}

PaintingState& PrepareGameStateConfig::AddTo(Engine::SceneObject& object) const { return object.Add<PrepareState>(); }

void PrepareState::OnEntered() {
    pool = &Modules::General::PoolManager::Instance().MakePool(PoolName);
    // With three canvases, 4 balls and 12 splashes are preloaded for each brush; with four or more
    // canvases, 8 and 24.
    const int preloadCount = NotFloorCanvases().size() < 4 ? 4 : 8;
    for (const BlotBrush& brush : Settings().brushes) {
        auto& content = Engine::App().content;
        // Every brush adds an entry, even if nothing could be loaded for it, because `templates`
        // is read with the index of the brush.
        const auto& [ball, splash] =
            templates.emplace_back(Templates{content.Load<Engine::MeshRenderer>(brush.ball),
                                             content.Load<Engine::ParticleEffect>(brush.splashFXTemplate)});
        if (ball) pool->Preload(ball->Object(), preloadCount);
        if (splash) pool->Preload(splash->Object(), preloadCount * 3);
    }
    using Sounds = Modules::Sound::RandomSoundList;
    throwSounds = Sounds(Settings().throwSounds);
    hitSounds = {Sounds(Settings().smallBallHit), Sounds(Settings().mediumBallHit), Sounds(Settings().bigBallHit)};
    counter = AddOrRestoreStatistics<IngameStatisticsBlotsCounter>();
    if (IsRestored()) Data().RestoreImages(true);
    // The callback reads `touchPoint` when it runs, so balls thrown while the finger is held go to
    // the latest reported point. If nothing flies, only the first call of a touch has an effect.
    throwing = {[this](int number) {
                    if (number == 1 || !IsInstant()) PrepareThrowBall(touchPoint);
                },
                Settings().repeateThrowBallsCurve};
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    ActivateTargets(TargetID::First);
    if (TheMinigame().Targets().Shown()) settings.hint.clear(); // the target says what to do
    Panel().Group(1).SetContent(Settings().brushes);
    Panel().Group(1).SetSelection(0);
}

std::vector<Canvas*> PrepareState::NotFloorCanvases() const {
    auto canvases = Controller().Canvases();
    std::erase_if(canvases, [](const Canvas* canvas) { return canvas->isFloor; });
    return canvases;
}

void PrepareState::OnPlayable() {
    Panel().buttonClose->Show();
    Panel().ShowSkip(true);
    Panel().ShowGroup(1, Settings().brushes.size() > 1);
}

void PrepareState::OnPanelEvent(const MainPanelEvent& event) {
    // Stored before the switch, since a throw that starts in one of the cases already needs the
    // new point.
    touchPoint = event.TouchPoint;
    switch (event.EventType) {
    case Type::TutorialFadeTouchDown: Controller().Tutorial().CompleteStage("DrawWithBlots"); break;
    case Type::ButtonRevert_Click: ResetState(); break;
    case Type::ButtonApply_Click:
        TheMinigame().Analytics().SendEvent("pendulum_blots_finished");
        FinishState();
        break;
    // Affects later throws only: each ball keeps the index of the brush with which it was thrown.
    case Type::ButtonGroup_Click: brushIndex = event.ButtonIndex; break;
    case Type::TouchDown: throwing.StartCalling(); break;
    case Type::TouchUp:
        if (throwing.CallCount() == 0) throwing.Update(Engine::App().clock.Delta()); // a tap within one frame
        throwing.StopCalling();
        break;
    default: break;
    }
}

void PrepareState::UpdateSelf() {
    const float seconds = Engine::App().clock.Delta();
    throwing.Update(seconds);
    MoveBalls(seconds);
    auto& random = Engine::App().random;
    // Draw() returns true as long as the burst has to stay. Afterwards the rest of the ball goes
    // back to the pool, and the callback is moved out first because erasing the entry destroys it.
    for (auto burst = bursts.begin(); burst != bursts.end();) {
        if (burst->splash.Draw(random, blotTextures)) {
            ++burst;
            continue;
        }
        ReturnToPool(burst->ball);
        const auto onDrawn = std::move(burst->ball.onDrawn);
        burst = bursts.erase(burst);
        if (onDrawn) onDrawn();
    }
    // Balls and bursts above go on after the step has ended or was skipped, because FinishState()
    // waits for them. Only the tutorial and the buttons stop here.
    if (IsSkipped() || HasEnded() || CurrentStage() != Stage::Working) return;
    UpdateTutorial(seconds);
    const bool isDrawn = counter->BlotsTotal() > 0;
    Panel().ShowApply(isDrawn, PulsatesApply());
    Panel().ShowBack(isDrawn);
}

bool PrepareState::PulsatesApply() const {
    const IngameTargetController& targets = TheMinigame().Targets();
    return Controller().Tutorial().IsActive() || (targets.HasTargets() && targets.IsCompleted(TargetID::First));
}

void PrepareState::UpdateTutorial(float seconds) {
    MinigameTutorial& tutorial = Controller().Tutorial();
    if (!tutorial.IsActive()) return;
    const bool isDrawn = counter->BlotsTotal() > 0;
    // The hint points at the first canvas that is not a floor, so the tutorial needs at least one.
    if (tutorial.Start("DrawWithBlots")) PointHintAt(NotFloorCanvases().front()->Object().Position());
    if (isDrawn) {
        tutorial.CompleteStage("DrawWithBlots");
        tutorial.PutOffReminder();
    }
    tutorial.Start("PulsingNext");
    if (tutorial.IsStageActive("PulsingNext")) tutorial.Remind("DrawWithBlots", seconds);
}

// Casts a ray through the touched point and throws at the first canvas in the list that it hits.
// The sound comes before the test, so a touch beside the canvases is heard but adds no ball and no
// blot to the counter.
void PrepareState::PrepareThrowBall(Vector2 screenPoint) {
    TheMinigame().Services().PlayVaried(throwSounds.Get());
    const Engine::Ray ray = Controller().camera->CameraObject().ScreenRay(screenPoint);
    for (const Canvas* canvas : NotFloorCanvases())
        if (const auto hit = canvas->RaycastWorldRay(ray, true)) {
            Dodi::MakeVibro("Heavy");
            return ThrowBall(brushIndex, *hit);
        }
}

// `brush` has to be a valid index of both the brushes and the templates. Without a template, or if
// nothing flies, the ball has no body but still runs through its times, so its blots and `onDrawn`
// come as usual.
void PrepareState::ThrowBall(int brush, Vector3 target, std::function<void()> onDrawn) {
    counter->AddBlot(brush);
    TheMinigame().Targets().Refresh();
    TheMinigame().Analytics().SendEvent("pendulum_draw_tap");
    const auto& ball = templates[std::size_t(brush)].ball;
    Engine::MeshRenderer* body = nullptr;
    if (ball && !IsInstant()) {
        body = &pool->TakeObject(*ball);
        for (auto* part : body->Object().GetAllBelow<Engine::MeshRenderer>(Engine::Inactive::Too))
            part->OwnMaterial().SetColor("_Color", Settings().brushes[std::size_t(brush)].blotBallColor);
        body->Object().SetPosition(Settings().startBallPosition);
    }
    auto& random = Engine::App().random;
    balls.push_back({.body = body,
                     .brush = brush,
                     .target = target,
                     .onDrawn = std::move(onDrawn),
                     .axis = random.PointInSphere().Normalized(),
                     .rotationSpeed = random.Float(Settings().rotationSpeedMin, Settings().rotationSpeedMax)});
}

void PrepareState::MoveBalls(float seconds) {
    const auto& settings = Settings();
    // By default a flying ball bursts after 0.8 s and lands after 1 s; if nothing flies, the
    // splash comes at once and the blot after 0.8 s. For flying balls the minimum keeps the burst
    // from being later than the landing, at which the ball leaves the list.
    const float landingTime = IsInstant() ? settings.delayDrawingTime : settings.paintBallFlyingDuration;
    const float burstTime =
        IsInstant() ? settings.delaySplashFXTime : std::min(settings.delayPaintBallComprassingTime, landingTime);
    for (std::size_t i = 0; i < balls.size();) {
        Ball& ball = balls[i];
        ball.time += seconds;
        // Tested before the landing, so that a long frame which passes both times still shows the
        // splash.
        if (!ball.hasSplashed && ball.time >= burstTime) ShowSplash(ball);
        if (ball.time < landingTime) {
            if (ball.body) MoveBall(ball, seconds);
            ++i;
            continue;
        }
        // The ball is moved out before its entry is erased. The index stays the same, because the
        // next ball has taken this place.
        const Ball landed = std::move(ball);
        balls.erase(balls.begin() + std::ptrdiff_t(i));
        BeginBlots(landed);
    }
}

// Moves the body along a curve with one control point. Only balls with a body get here, and those
// exist only for a flying duration above 0, so the division by it is valid.
void PrepareState::MoveBall(const Ball& ball, float seconds) const {
    const auto& settings = Settings();
    const Vector3 from = settings.startBallPosition;
    const Vector3 target = ball.target + settings.targetPositionOffset;
    // `up` is the vertical without its part along the flight, so the amplitude bends the path at a
    // right angle to it. From (0, 50, -80) to (0, 50, 0), with both offsets 1, the control point
    // is (0, 51, -39).
    const Vector3 direction = (target - from).Normalized(), up = (Vector3::Up - direction * direction.y).Normalized();
    const Vector3 controlPoint =
        Base::Mix(from, target, 0.5f) + direction * settings.offsetBezierPoint + up * settings.amplitudeBezier;
    const float t = settings.paintBallFlyingCurve.At(std::min(ball.time / settings.paintBallFlyingDuration, 1.0f));
    Engine::SceneObject& body = ball.body->Object();
    body.SetPosition(Base::Bezier(from, controlPoint, target, t));
    if (!ball.hasSplashed)
        body.SetRotation(Base::Quaternion::About(ball.axis, ball.rotationSpeed * seconds) * body.Rotation());
}

void PrepareState::ReturnToPool(const Ball& ball) const {
    // Balls that never had a body are accepted, so callers need not tell the two kinds apart.
    if (ball.body) pool->Restore(*ball.body, true);
}

void PrepareState::ShowSplash(Ball& ball) {
    // MoveBalls() tests this flag to show one splash for each ball, and MoveBall() to stop the
    // rotation after the burst.
    ball.hasSplashed = true;
    const BlotBrush& brush = Settings().brushes[std::size_t(ball.brush)];
    const auto& settings = Settings();
    // The size of the brush serves as the index, so its values have to follow the order small,
    // medium, big in which OnEntered() fills the list.
    TheMinigame().Services().PlayVaried(hitSounds[std::size_t(brush.size)].Get());
    const auto& effect = templates[std::size_t(ball.brush)].splash;
    if (!effect) return;
    auto& splash = pool->TakeObject(*effect);
    for (auto* part : splash.Object().GetAllBelow<Engine::ParticleEffect>())
        part->colorFrom = part->colorTo = brush.particlesColor.value_or(brush.blotBallColor);
    splash.Object().SetPosition(ball.target + settings.targetPositionOffset);
    // The scale is taken from the template and not from the pooled object, which may have been
    // scaled before. With a size of 2 each use gives twice the template's scale, not twice the
    // previous one.
    splash.Object().SetLocalScale(effect->Object().LocalScale() * brush.splashFXSize);
    // Gives the splash back once it has died down. The reference is tested again after the wait,
    // because the object may be gone by then.
    StartRoutine([this, splash = Engine::Ref(&splash)]() -> Engine::Routine {
        co_await Engine::NextFrame();
        co_await Engine::Until([splash] { return !splash || !splash->IsAlive(); });
        if (splash) pool->Restore(*splash, true);
    });
}

void PrepareState::BeginBlots(const Ball& ball) {
    // The splash gets all canvases, the floor included, although balls are aimed only at the
    // others. The copy of the ball keeps its body and callback until the blots are drawn.
    bursts.push_back({Splash(Settings().brushes[std::size_t(ball.brush)], Controller().Canvases(), ball.target), ball});
}

void PrepareState::ResetState() {
    // Balls in flight are already counted, so they are undone as well; only without any throw does
    // the button lead back.
    if (counter->BlotsTotal() == 0) return GoBack();
    TheMinigame().Analytics().SendEvent("pendulum_clear_canvas");
    TheMinigame().Analytics().OnUserUndo();
    counter->Reset();
    TheMinigame().Targets().Refresh();
    // Bodies go back to the pool before the lists are emptied, since the lists hold the references
    // to them. Emptying the lists also keeps pending blots off the cleared canvases.
    for (const Ball& ball : balls) ReturnToPool(ball);
    for (const Burst& burst : bursts) ReturnToPool(burst.ball);
    balls.clear();
    bursts.clear();
    for (Canvas* canvas : Controller().Canvases()) canvas->Clear();
    // Has to follow Clear(), which would otherwise wipe the restored images.
    Data().RestoreImages();
}

void PrepareState::Skip() {
    throwing.StopCalling();
    StartRoutine([this]() -> Engine::Routine {
        std::vector<PaintingMinigames::CanvasSkipSettings> settings = TheCanvasAsset().skipSettings;
        // Entries without a canvas are dropped. If none is left, every canvas except the floor is
        // covered, without waiting for another.
        std::erase_if(settings, [](const auto& entry) { return !entry.canvas; });
        if (settings.empty())
            for (Canvas* canvas : NotFloorCanvases()) settings.push_back({.canvas = canvas});
        // The routines started below share this list by reference. It stays valid because this
        // routine waits until each of them has added its canvas.
        std::vector<const Canvas*> coveredCanvases;
        // Returns the canvas that must be covered before this one, or null.
        const auto awaitedBy = [&settings](const Canvas* canvas) -> const Canvas* {
            const auto find = [&settings](const Canvas* wanted) {
                return std::ranges::find(settings, wanted, [](const auto& entry) { return entry.canvas.Get(); });
            };
            const auto found = find(canvas);
            // A canvas waits only for one that is in the list itself; any other would never be
            // reported as covered. This also means that the returned canvas can be looked up
            // again.
            const bool mustWait = found->IsJoin() && find(found->joinCanvas.Get()) != settings.end();
            return mustWait ? found->joinCanvas.Get() : nullptr;
        };
        for (const auto& entry : settings) {
            // A canvas may have to wait for another one, but not if that one, directly or indirectly, waits for it.
            Canvas* canvas = entry.canvas.Get();
            const Canvas* awaited = awaitedBy(canvas);
            const Canvas* first = awaited;
            // Follows the chain of waiting canvases. If A and B wait for each other, the chain
            // from A leads back to A, so A starts at once, and so does B. If C waits for A, the
            // chain circles between A and B without meeting C; the limit on `i` ends the search,
            // and C keeps waiting for A.
            for (std::size_t i = 0; first && first != canvas && i < settings.size(); ++i) first = awaitedBy(first);
            if (first == canvas) awaited = nullptr;
            StartRoutine([this, &coveredCanvases, awaited, delay = entry.delay, canvas]() -> Engine::Routine {
                while (awaited && std::ranges::find(coveredCanvases, awaited) == coveredCanvases.end())
                    co_await Engine::NextFrame();
                if (delay > 0) co_await Engine::Seconds(delay);
                co_await CoverCanvas(canvas, [&coveredCanvases, canvas] { coveredCanvases.push_back(canvas); });
            });
        }
        while (coveredCanvases.size() < settings.size()) co_await Engine::NextFrame();
        co_await Engine::Seconds(0.5f);
        FinishState();
    });
}

Engine::Routine PrepareState::CoverCanvas(Canvas* canvas, std::function<void()> onCovered) {
    auto& random = Engine::App().random;
    const std::vector<Vector3> points = canvas->GetPointsOnCanvas(random);
    // At least 1, because a burst of 0 would never advance `next`, and the loop would not end.
    const auto burst = std::size_t(std::max(Settings().skipBurstThrowBallCount, 1));
    // The callbacks hold a reference to this counter, so the routine must not end before it is
    // back at 0. A ball counts until its blots are drawn, not just until it lands.
    int flyingCount = 0;
    for (std::size_t next = 0; next + burst < points.size(); next += burst) {
        for (std::size_t i = next; i < next + burst; ++i, ++flyingCount)
            ThrowBall(random.Integer(0, static_cast<int>(Settings().brushes.size())), points[i],
                      [&flyingCount] { --flyingCount; });
        co_await Engine::Seconds(Settings().skipBurstInterval);
    }
    while (flyingCount > 0) co_await Engine::NextFrame();
    onCovered();
}

void PrepareState::FinishState() {
    // Nothing below happens unless End() agrees, so the images are not saved and the next step is
    // not entered on a refused call.
    if (!End()) return;
    throwing.StopCalling();
    TheMinigame().Targets().DeactivateTargets();
    // Looks through the configured steps for one with the pendulum. Only if there is one, and the
    // player did not skip, does the panel keep its close button during the wait.
    const bool hasPendulum = std::ranges::any_of(Controller().Environment().states, [](const auto& step) {
        return dynamic_cast<const GameplayGameStateConfig*>(step.get());
    });
    const bool canLeave = hasPendulum && !IsSkipped();
    Panel().ApplyPreset(canLeave ? MainPanel::Preset::CloseNoSkip : MainPanel::Preset::HideAll);
    // The balls that are still flying have to land first.
    StartRoutine([this]() -> Engine::Routine {
        while (!balls.empty() || !bursts.empty()) co_await Engine::NextFrame();
        // Saved only after the wait, since blots drawn later would be missing from the images.
        Data().SaveImages();
        Controller().EnterNextState();
    });
}

void PrepareState::OnClose() {
    PaintingState::OnClose();
    Controller().Tutorial().CompleteStage("DrawWithBlots"); // the next step has other hints
    Modules::General::PoolManager::Instance().ClearPool(PoolName, true);
    Panel().ShowGroup(1, false);
}

PaintingState& PlaceholderPrepareStateConfig::AddTo(Engine::SceneObject& object) const {
    return object.Add<PlaceholderPrepareState>();
}

void PlaceholderPrepareState::OnEntered() {
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    TheMinigame().Targets().DeactivateTargets();
    // Restored images are loaded so that OnWorking() saves them again unchanged for the next step.
    if (IsRestored()) Data().RestoreImages(true);
    PassBack();
}

void PlaceholderPrepareState::OnWorking() {
    if (HasEnded()) return;
    Data().SaveImages();
    Controller().EnterNextState();
}

} // namespace QuonMinigames::Pendulum
