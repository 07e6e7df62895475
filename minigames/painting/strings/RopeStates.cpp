/*
 * Leads the player through three states: a pen draws the contour, the string is laid along it, and
 * the string is pulled off again. The states share objects through the level: a later one looks up
 * the contour or the string that an earlier one has added, which is why CheckAfter() insists on
 * their order. OnEntered() prepares the objects while the panel is hidden, and OnPlayable() brings
 * up the buttons. After that, touches move the string through panel events, or UpdateSelf() moves
 * it once the player has skipped.
 */
#include "minigames/painting/strings/RopeStates.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"
#include "minigames/framework/CopyOfTemplate.h"

#include <algorithm>

namespace QuonMinigames::StringPull {

using Base::Vector2;
using Base::Vector3;
using Type = MainPanelEvent::TypeOfEvent;

namespace {

Vector2 OnScreen(Vector2 point) {
    // Clamping both ends of a movement drops the part beyond the edge: from 990 to 1020 on a width
    // of 1000 counts as 10.
    const Vector2 screen = Engine::App().screen.Size();
    return {std::clamp(point.x, 0.0f, screen.x), std::clamp(point.y, 0.0f, screen.y)};
}

/// Returns how a finger that moves on the screen moves over a horizontal plane in the world.
Vector3 MoveOnPlane(const Engine::Camera& camera, Vector2 from, Vector2 to, float height) {
    const auto hit = [&](Vector2 point) {
        const Engine::Ray ray = camera.ScreenRay(point);
        // Solves origin.y + t * direction.y = height: from 50 down to 0 with a direction.y of
        // -0.5, t is 100. A level ray yields its own origin, which avoids a division by zero.
        return ray.At(ray.direction.y != 0 ? (height - ray.origin.y) / ray.direction.y : 0);
    };
    return hit(to) - hit(from);
}

template <class Step>
bool Has(PaintingMinigames::GameStateConfig::Steps steps) {
    return std::ranges::any_of(steps, [](auto& step) { return dynamic_cast<const Step*>(step.get()); });
}

} // namespace

void PrepareStateConfig::Describe(Base::Fields& f) {
    GameStateConfig::Describe(f);
    FIELDS(f, contourAsset, contourTemplate, penAsset, contourDrawingDelay, pencilSoundKey);
}

PaintingState& PrepareStateConfig::AddTo(Engine::SceneObject& object) const { return object.Add<PrepareState>(); }

void PrepareState::OnEntered() {
    const auto& config = Config<PrepareStateConfig>();
    const auto& canvas = *TheCanvasAsset().Canvases().front();
    Engine::SceneObject& level = *Controller().level;
    auto* contourLine = CopyOfTemplate<Engine::Line>(config.contourTemplate, level);
    Engine::SceneObject& contourObject = contourLine ? contourLine->Object() : level.AddChild("Contour");
    contourObject.SetPosition(canvas.Object().Position() + Vector3::Up * (canvas.UpperPlaneY() + 0.05f));
    contour = &contourObject.Add<Contour>();
    auto* pencil = CopyOfTemplate<Engine::SceneObject>(config.penAsset, contourObject);
    Engine::SceneObject& pen = pencil ? *pencil : contourObject.AddChild("Pencil");
    pen.SetRotation(Controller().camera->Object().Rotation());
    contour->Init(config.contourAsset, pen, Engine::App().random);
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
}

void PrepareState::OnPlayable() {
    Panel().ApplyPreset(MainPanel::Preset::Close);
    // Both callbacks test their reference to this state before they use it, because they can run
    // after it is gone.
    contour->Draw(
        Config<PrepareStateConfig>().contourDrawingDelay,
        [self = Engine::Ref(this)] {
            if (self) self->PlayLoopedSound(self->Config<PrepareStateConfig>().pencilSoundKey);
        },
        [self = Engine::Ref(this)] { // the player may have left
            if (self) self->Controller().EnterNextState();
        });
}

void PrepareState::Skip() {
    contour->DrawImmediately();
    Controller().EnterNextState();
}

void PlaceRopeStateConfig::Describe(Base::Fields& f) {
    GameStateConfig::Describe(f);
    FIELDS(f, ropeConfig, ropeTemplate, drawingConfig, skipSpeed, dragAwayDistance, ropePlaceSoundKey);
}

PaintingState& PlaceRopeStateConfig::AddTo(Engine::SceneObject& object) const { return object.Add<PlaceRopeState>(); }

// OnEntered() uses the contour of the level without testing for it, so a wrong order has to be
// found here.
Base::Result<> PlaceRopeStateConfig::CheckAfter(Steps before) const {
    return Has<PrepareStateConfig>(before) ? Base::Result<>() : Base::Error{"a string needs a contour before it", ""};
}

void PlaceRopeState::OnEntered() {
    Engine::SceneObject& level = *Controller().level;
    rope = CopyOfTemplate<RopeController>(Settings().ropeTemplate, level);
    if (!rope) rope = &level.AddChild("Rope").Add<RopeController>();
    rope->Init(Settings().ropeConfig, *Controller().level->GetBelow<Contour>(), *TheCanvasAsset().Canvases().front());
    // The string is let down from above the screen.
    constexpr float height = 70, seconds = 0.35f;
    // Read after Init(), which has put the string at its final height; the movement leads back
    // there.
    const Vector3 position = rope->Object().Position();
    rope->Object().SetPosition(position + Vector3::Up * height);
    Engine::MoveTo(rope->Object(), position, seconds).SetEase(Engine::Ease::OutQuad);
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Panel().Group(1).SetContent(Settings().ropeConfig.gradientVariants);
    Panel().Group(1).SetSelection(0);
}

void PlaceRopeState::OnPlayable() {
    const bool hasChoice = Settings().ropeConfig.HasChoice();
    Panel().ApplyPreset(hasChoice ? MainPanel::Preset::CloseApplyContent1 : MainPanel::Preset::Close);
    Panel().ShowSkip(true);
    if (!hasChoice) BeginLaying();
}

void PlaceRopeState::BeginLaying() {
    // OnPlayable(), the apply button and Skip() all lead here, but a second StartDrawing() would
    // replace the painting that has begun.
    if (std::exchange(started, true)) return;
    rope->StartDrawing(Settings().drawingConfig);
    if (IsSkipped()) return;
    Panel().ApplyPreset(MainPanel::Preset::Close);
    Panel().ShowHint("string_place");
}

void PlaceRopeState::OnPanelEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonApply_Click: BeginLaying(); break;
    case Type::ButtonGroup_Click:
        // Once StartDrawing() has taken the colours, another choice would make the string differ
        // from its paint.
        if (!started)
            rope->UpdateGradient(Settings().ropeConfig.gradientVariants[std::size_t(event.ButtonIndex)].gradient);
        break;
    case Type::TouchDown: PlayLoopedSound(Settings().ropePlaceSoundKey); break;
    case Type::TouchUp: StopLoopedAudio(); break;
    case Type::TouchMoveBegin: PauseLoopedAudio(false); break;
    case Type::TouchMoveEnd: PauseLoopedAudio(true); break;
    case Type::TouchMove:
        if (!started) break;
        hasMoved = true;
        rope->Lay(
            MoveOnPlane(Controller().camera->CameraObject(), event.TouchPoint - event.TouchDelta, event.TouchPoint, 0),
            Settings().dragAwayDistance);
        break;
    default: break;
    }
}

void PlaceRopeState::UpdateSelf() {
    if (CurrentStage() != Stage::Working) return;
    const float seconds = Engine::App().clock.Delta();
    if (IsSkipped()) {
        // Changes the string directly, so Refresh() has to follow. The step grows with the frame
        // time: at a speed of 20, a frame of 0.05 seconds lays 1 unit.
        rope->Rope().PlaceAuto(seconds * Settings().skipSpeed);
        rope->Refresh();
    }
    MinigameTutorial& tutorial = Controller().Tutorial();
    tutorial.Start("PlaceString");
    tutorial.Follow("PlaceString", std::exchange(hasMoved, false), seconds);
    if (tutorial.IsStageActive("PlaceString")) LeadHint();
    if (rope->Rope().IsCompletelyPlaced()) Controller().EnterNextState();
}

void PlaceRopeState::LeadHint() const {
    const Base::Vector2 applyPosition = Panel().buttonApply->Object().Position().XY();
    // Until the laying has begun, the hint rests on the apply button: start and end are the same
    // point.
    if (!started) return Controller().Tutorial().Lead(applyPosition, applyPosition);
    constexpr float hintLength = 4; // units of the line
    // Both points are in the string's own space, so they pass through the world to reach the
    // screen.
    const auto [from, to] = rope->Rope().NextMove(hintLength);
    const auto onScreen = [this](Vector3 point) {
        return Controller().camera->CameraObject().WorldToScreen(rope->Object().LocalToWorld(point)).XY();
    };
    Controller().Tutorial().Lead(onScreen(from), onScreen(to));
}

void PlaceRopeState::Skip() {
    // Starts the painting even if no colour was confirmed; the string keeps the one it shows.
    // UpdateSelf() then does the laying.
    BeginLaying();
    PlayLoopedSound(Settings().ropePlaceSoundKey);
}

void DragRopeStateConfig::Describe(Base::Fields& f) {
    GameStateConfig::Describe(f);
    FIELDS(f, skipSpeed, dragTimeToApply, ropeDragSoundKey);
}

PaintingState& DragRopeStateConfig::AddTo(Engine::SceneObject& object) const { return object.Add<DragRopeState>(); }

// The contour that OnEntered() hides needs no check here, as PlaceRopeStateConfig demands one
// itself.
Base::Result<> DragRopeStateConfig::CheckAfter(Steps before) const {
    return Has<PlaceRopeStateConfig>(before) ? Base::Result<>() : Base::Error{"there is no string to be pulled", ""};
}

void DragRopeState::OnEntered() {
    // Complete() switches the string off, so the search has to include inactive objects when this
    // state is entered again.
    rope = Controller().level->GetAllBelow<RopeController>(Engine::Inactive::Too).back(); // the latest one
    rope->Object().SetActive(true);
    wasPulledOff = rope->Rope().IsCompletelyDragged();
    Controller().level->GetAllBelow<Contour>(Engine::Inactive::Too).back()->Object().SetActive(false);
    if (IsRestored()) Data().RestoreImages(true);
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
}

void DragRopeState::OnPlayable() {
    Panel().ApplyPreset(MainPanel::Preset::Close);
    Panel().ShowApply(IsRestored());
}

void DragRopeState::OnPanelEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonApply_Click: Complete(); break;
    case Type::TouchDown:
        // Another touch doesn't change the point while one is held.
        if (isHeld) break;
        PlayLoopedSound(Settings().ropeDragSoundKey);
        if (const auto point = rope->FindPointNear(event.TouchPoint, Controller().camera->CameraObject())) {
            rope->Rope().Hold(*point);
            isHeld = true;
        }
        break;
    case Type::TouchUp:
        isHeld = false;
        StopLoopedAudio();
        break;
    case Type::TouchMoveBegin: PauseLoopedAudio(false); break;
    case Type::TouchMoveEnd: PauseLoopedAudio(true); break;
    case Type::TouchMove: {
        if (!isHeld) break;
        hasMoved = true;
        // The plane goes through the held point, so that this point keeps pace with the finger.
        // Seen from a camera at height 50, the same finger movement covers at height 10 just 0.8
        // of the distance that it covers at height 0.
        const float height = rope->PointAt(rope->Rope().CurrentIndex()).y;
        rope->Pull(MoveOnPlane(Controller().camera->CameraObject(), OnScreen(event.TouchPoint - event.TouchDelta),
                               OnScreen(event.TouchPoint), height));
        break;
    }
    default: break;
    }
}

void DragRopeState::UpdateSelf() {
    if (HasEnded() || CurrentStage() != Stage::Working) return;
    const float seconds = Engine::App().clock.Delta();
    // Moves the point that Skip() has chosen with HoldHighest().
    if (IsSkipped()) rope->Pull(Vector3(0, 0, -1) * (Settings().skipSpeed * seconds)); // towards the player
    MinigameTutorial& tutorial = Controller().Tutorial();
    tutorial.CompleteStage("PlaceString");
    tutorial.Start("PullString");
    if (tutorial.IsStageActive("PullString")) PointHintAt(rope->PointAt(rope->Rope().LastLyingIndex()));
    tutorial.Follow("PullString", std::exchange(hasMoved, false), seconds);
    if (isHeld) dragTime += seconds;
    // The time adds up over several touches: holding for 1 second and later for 2 counts as 3.
    if (isHeld && dragTime >= Settings().dragTimeToApply) Panel().ShowApply(true);
    // A string that was already off the canvas on entry would otherwise end the state in the first
    // frame. It waits for the apply button or for a skip instead.
    if (rope->Rope().IsCompletelyDragged() && (!wasPulledOff || IsSkipped())) Complete();
}

void DragRopeState::Skip() {
    // From now on UpdateSelf() pulls, and a finger that is still down must not pull as well.
    isHeld = false;
    rope->Rope().HoldHighest();
    PlayLoopedSound(Settings().ropeDragSoundKey);
}

void DragRopeState::Complete() {
    // The apply button and UpdateSelf() can both lead here, but the images are to be saved and the
    // next state entered just once.
    if (!End()) return;
    StopLoopedAudio();
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    rope->Object().SetActive(false);
    Engine::CallAfter(0.5f, *this, [this] {
        // Saved before the change of state, so that the images hold the canvas as this string has
        // left it.
        Data().SaveImages();
        Controller().EnterNextState();
    });
}

} // namespace QuonMinigames::StringPull
