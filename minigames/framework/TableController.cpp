/*
 * Runs a craft on a turning table as a list of steps, each with its own state object, camera place
 * and table settings. GoTo() builds the new state in a function passed to LoadState(), and
 * `current` changes only there. Helpers such as TurnTable() read the step at `current`, so a step
 * must have been entered before. Panel events steer the rotor before the base class gets them, and
 * Update() copies the rotor's angle to the turntable. The final state starts the finale and clears
 * up after it when the player goes back.
 */
#include "minigames/framework/TableController.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/DrawingMoves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/CopyOfTemplate.h"
#include "minigames/framework/rendering/MultistateItem.h"

#include <algorithm>
#include <stdexcept>

namespace QuonMinigames {

using Type = MainPanelEvent::TypeOfEvent;

void TableSettings::Describe(Base::Fields& f) {
    FIELDS(f, states, rotorConfig, tutorialStages, music, ambient, ambientTableRotateSound, finalAnimationClip,
           targetObjectRotationAngleCurve);
}

void TableController::Begin(const TableSettings& newSettings) {
    // Only the address is kept, so newSettings must outlive the use of this controller.
    settings = &newSettings;
    Table = Rotor(settings->rotorConfig);
    Table.turningCurve = settings->targetObjectRotationAngleCurve;
    CraftController::Begin(settings->music);
}

void TableController::NextState() { GoTo(StepAfter(current)); }

// The last step is never left out. With four steps and step 2 left out, 1 leads to 3. From 3 the
// result is 4, one past the end, which GoTo() answers with Abort().
int TableController::StepAfter(int index) const {
    const int lastIndex = static_cast<int>(settings->states.size()) - 1;
    do ++index;
    while (index < lastIndex && IsLeftOut(settings->states[std::size_t(index)].state));
    return index;
}

// Gives -1 when no earlier step remains. The callers that go there raise this to 0, so the first
// step can be entered even if it is left out on the way back.
int TableController::StepBefore(int index) const {
    do --index;
    while (index >= 0 && IsLeftOutOnWayBack(settings->states[std::size_t(index)].state));
    return index;
}

void TableController::PreviousState() {
    if (current > 0) GoTo(std::max(StepBefore(current), 0));
}

void TableController::PreviousStateUnderCover() { GoTo(std::max(StepBefore(current), 0), true); }

bool TableController::IsTherePreviewState() const { return StepBefore(current) > 0; }

void TableController::GoTo(int index, bool inTheDark) {
    if (index < 0 || IsSwitching()) return;
    if (std::size_t(index) >= settings->states.size()) return GetMinigame().Abort(); // the config has no final step
    const CraftStep& step = settings->states[std::size_t(index)];
    if (CurrentState() && ReportsLeaving())
        GetMinigame().Analytics().OnSceneChanged(CurrentState()->StateName(), step.state);
    const bool jumps = inTheDark || (!CurrentState() && !GlidesToFirstStep());
    // `step` can be captured by reference because it lives in the settings, not on the stack. This
    // holds even if the function runs after GoTo() has returned.
    const auto make = [this, index, jumps, &step]() -> GameplayStateBase& {
        Engine::SceneObject& stateObject = Object().AddChild(step.state);
        TableState* state = MakeState(step.state, stateObject);
        if (!state) throw std::invalid_argument("State wasn't found: " + step.state);
        state->controller = this;
        state->name = step.state;
        // Needs the old `current`, so it comes before the assignment. If the old step keeps its
        // reservation on the way back, Set() refuses the new step's rotation, and an angle limit
        // stays in force.
        if (current >= 0 && (index >= current || !KeepsTable(settings->states[std::size_t(current)])))
            Table.Free(settings->states[std::size_t(current)].state);
        current = index;
        // Must come before ApplyRotation(): SetConfig() drops a custom speed and the config to
        // restore, which the new rotation may set.
        RestoreTableConfig();
        SetRotorActivity(true);
        if (const auto rotation = RotationOf(step)) ApplyRotation(*rotation);
        AllowUserRotation = step.settings.isUserRotationAvailable;
        ShowSunlight(step.sunlightVFX);
        // Has to precede the move to the target, or it would overwrite a camera that jumped there.
        if (const auto& start = step.startPosition) PlaceCamera(*start);
        if (const auto position = CameraOf(step)) {
            const CameraPlace target{*position, step.cameraPitch, step.cameraYaw, step.cameraFieldOfView};
            if (jumps)
                PlaceCamera(target);
            else
                cameraWay.Fly(*camera, target, step.movingTransitionToThisState, step.rotatingTransitionToThisState);
        }
        return *state;
    };
    GameplayStateSettings stateSettings = step.settings;
    stateSettings.needStartingFade |= inTheDark;
    LoadState(make, std::move(stateSettings));
}

// Set() refuses even the step that holds the table, so that step is freed first. The result is
// false while another step holds it.
bool TableController::TurnTable(const RotationSettings& rotation) {
    const std::string& step = settings->states[std::size_t(current)].state;
    Table.Free(step);
    return Table.Set(step, rotation);
}

// A turn to a fixed angle goes without the table's sound; Update() chooses the sound again when
// the turn ends.
void TableController::ApplyRotation(const RotationSettings& rotation) {
    if (TurnTable(rotation)) PlayAmbientWithTable(!rotation.FixAngle);
}

void TableController::SetRotorActivity(bool value) {
    IsRotorActive = value;
    PlayAmbientWithTable(value && !Table.IsAngleRestricted());
}

// The ambient of the step wins over the sound of the table, and that one over the ambient of the
// craft.
void TableController::PlayAmbientWithTable(bool isTurning) {
    const std::string& stepAmbient = settings->states[std::size_t(current)].settings.ambient;
    const bool hasTurningSound = isTurning && !settings->ambientTableRotateSound.empty();
    PlayAmbient(!stepAmbient.empty() ? stepAmbient
                : hasTurningSound    ? settings->ambientTableRotateSound
                                     : settings->ambient);
}

void TableController::RestoreTableConfig(std::optional<float> seconds) {
    const auto& step = settings->states[std::size_t(current)].settings;
    Table.SetConfig(RotorOfState(), seconds.value_or(step.rotorSetConfigDuration));
}

// A light that is already there stays, even if the step names another effect; an empty name
// removes it.
void TableController::ShowSunlight(const std::string& effect) {
    if (effect.empty() && sunlight) sunlight->Destroy();
    if (!sunlight) sunlight = CopyOfTemplate<Engine::SceneObject>(effect, Object());
}

const Rotor::Config& TableController::RotorOfState() const {
    const auto& stepConfig = settings->states[std::size_t(current)].settings.customRotorConfig;
    return stepConfig ? *stepConfig : settings->rotorConfig;
}

void TableController::OnStepEntered(const std::string& from) {
    if (!ReportsLeaving()) CraftController::OnStepEntered(from);
}

// Goes back to the nearest step with a camera position: if steps 4 and 3 have none, the place of
// step 2 is used. Empty if no step so far has one.
std::optional<CameraPlace> TableController::PlacedCamera() const {
    for (int i = current; i >= 0; --i) {
        const CraftStep& step = settings->states[std::size_t(i)];
        const float fieldOfView = i == current ? step.cameraFieldOfView : 0; // 0 keeps the current one
        if (const auto position = CameraOf(step))
            return CameraPlace{*position, step.cameraPitch, step.cameraYaw, fieldOfView};
    }
    return std::nullopt;
}

void TableController::MoveCamera(const CameraPlace& place) {
    const CraftStep& step = settings->states[std::size_t(current)];
    cameraWay.Fly(*camera, place, step.movingTransitionToThisState, step.rotatingTransitionToThisState, true);
}

void TableController::ShowSpotlight(bool value) {
    if (!spotlight) return;
    constexpr float seconds = 0.6f;
    Engine::FadeTo(*spotlight, value ? 1.0f : 0.0f, seconds);
}

void TableController::OnMainPanelEvent(const MainPanelEvent& event) {
    const bool isReceived = CurrentState() && CurrentState()->Receives(event.EventType);
    if (isReceived && event.EventType == Type::ButtonRevert_Click) GetMinigame().Analytics().OnUserUndo();
    // Other events release the table too, so a drag ends with the next event once turning is
    // forbidden or the state doesn't receive that event.
    if (event.EventType == Type::TouchUp || !AllowUserRotation || !isReceived)
        Table.OnUserTouchUp();
    else if (event.EventType == Type::TouchMove)
        Table.OnUserTouchMove(event.TouchDelta, Engine::App().clock.Delta());
    CraftController::OnMainPanelEvent(event);
}

void TableController::Update() {
    if (!settings) return;
    if (IsRotorActive) {
        const bool wasTurning = Table.IsTurning();
        Table.UpdateSelf(Engine::App().clock.UnscaledDelta());
        if (wasTurning && !Table.IsTurning()) SetRotorActivity(true); // starts the sound of the turning table again
    }
    // Also runs while the rotor is inactive; the angle then just stays as it is, unless it is set
    // directly.
    turntable->SetLocalEuler({0, Table.Angle(), 0});
}

void TableState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonApply_Click) Controller().NextState();
    if (event.EventType == Type::ButtonRevert_Click) Controller().PreviousState();
}

void FinalState::OnEntered() {
    // Complete() can be reached through this callback or through the Apply button in OnUIEvent().
    Object().Add<Finale>().Begin(Controller(), Controller().FinaleSettings(), [this] { Controller().Complete(); });
    Controller().ShowSpotlight(true);
}

void FinalState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonApply_Click) return Controller().Complete();
    if (event.EventType == Type::TouchDown) TheMinigame().Services().Play(TheMinigame().Config().rotateSound);
    if (event.EventType != Type::ButtonRevert_Click) return;
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    if (GoesBackUnderCover())
        Controller().PreviousStateUnderCover();
    else
        Controller().PreviousState();
}

void FinalState::OnClose() {
    if (TheMinigame().IsGoingToClose()) return; // the finale stays visible until the scene is gone
    Panel().HideComplete();
    Controller().ShowSpotlight(false);
    Controller().sparkles->StopAndClear();
    // Puts the clip back to its start and the object to its main state, so that an earlier step
    // doesn't begin with what the finale left behind.
    if (auto* object = Controller().FinaleSettings().object) {
        RewindClip(*object);
        MultistateItemBase::SwitchToMain(*object);
    }
}

} // namespace QuonMinigames
