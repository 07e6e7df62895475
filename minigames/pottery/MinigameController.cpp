/*
 * Leads a run through its steps and keeps the piece, the workshop and the camera in line with
 * them. OnEntered() builds the table of steps and the objects that the steps share, and
 * OnMinigameReady() starts the table, so the first must have run before the second. On a change of
 * step, MakeState() prepares the piece for the new step and OnStepEntered() adapts paint, wheel
 * and camera. A tournament, if there is one, decides which steps are open, which input gets
 * through and whether another vase follows. GameplayState gives the steps their default reactions.
 */
#include "minigames/pottery/MinigameController.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/pottery/MinigameRestorableData.h"
#include "minigames/pottery/states/Steps.h"
#include "minigames/pottery/tournament/Tournament.h"

#include <algorithm>
#include <stdexcept>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void MinigameController::Describe(Base::Fields& f) {
    TableController::Describe(f);
    workshop.Describe(f);
}

const MinigameConfig& MinigameController::Config() const {
    return static_cast<const MinigameConfig&>(GetMinigame().Config());
}

const MinigameEnvironment& MinigameController::Environment() const {
    return static_cast<const MinigameEnvironment&>(GetMinigame().Environment());
}

static void LogLoadedSettings(const MinigameEnvironment& environment) {
    const OrnamentSettings& ornaments = environment.Ornaments;
    const std::pair<const char*, bool> settings[] = {
        {"RawSelectionSettings", !environment.RawSelection.empty()},
        {"SculptingSettings", true},
        {"GlassBlowingSettings", environment.TypeOfMinigame() == MinigameType::Blowing},
        {"WoodBurningSettings", environment.WoodBurning.has_value()},
        {"PaintingSettings", environment.Painting != nullptr},
        {"BrushesSettings", environment.Brushes != nullptr},
        {"StencilsSettings", environment.Stencils.has_value()},
        {"PropsDecorationSettings", !ornaments.Props.empty()},
        {"HandleDecorationSettings", !ornaments.Handles.empty()},
        {"ColouringGameplaySettings", environment.Colouring.has_value()},
        {"DecorSettings", !ornaments.FinalDecors.empty() || !ornaments.FinalLamps.empty()},
        {"FinalSettings", true},
    };
    for (const auto& [name, isLoaded] : settings)
        if (isLoaded) Engine::Log::Message(std::string(name) + " is loaded");
}

void MinigameController::OnEntered() {
    // Config() and Environment() cast without a check, so the types are tested here before either
    // is called.
    if (!dynamic_cast<const MinigameConfig*>(&GetMinigame().Config()) ||
        !dynamic_cast<const MinigameEnvironment*>(&GetMinigame().Environment()))
        throw std::invalid_argument("This is no environment for pottery");
    LogLoadedSettings(Environment());
    if (Environment().isTournament) tournament = std::make_shared<PotterPvP::Tournament>(*this);
    // If the tournament goes on with another vase, a cover before the finale hides the moment in which pictures are
    // taken.
    table = Config().Table(Environment(), tournament && !tournament->Manager().IsDefaultFinalGameplayStateClosing());
    // Only steps that shape the piece can get other settings from ForExperiment(). The names in
    // the table were made by NameOf(), so they can be converted back without a test.
    for (CraftStep& step : table.states)
        if (Step::Of(*Base::ValueOf<StateType>(step.state)).isShaping)
            step.settings = GetMinigame().ForExperiment(step.state, std::move(step.settings));
    workshop.SetUp(Environment());
    piece.emplace(*workshop.pot, Environment(), Settings());
    pieceCamera.emplace(*this, *workshop.pot);
}

void MinigameController::OnMinigameReady() {
    Begin(table);
    Table.changeCurve = workshop.changeCurve;
    // Tutorial and tournament exclude each other, so code that has one of them needn't consider
    // the other.
    if (!tournament && GetMinigame().Params().TutorialEnabled) tutorial.emplace(*this);
    if (!tournament || !tournament->Resume()) Reset();
}

void MinigameController::OnClosing() {
    if (tournament) tournament->Leave();
    TableController::OnClosing();
}

void MinigameController::OnBeforeClose() {
    if (tournament) tournament->Save();
    TableController::OnBeforeClose();
}

StateType MinigameController::GetStateType(int index) const {
    const bool isValid = index >= 0 && std::size_t(index) < table.states.size();
    return isValid ? *Base::ValueOf<StateType>(table.states[std::size_t(index)].state) : StateType::None;
}

void MinigameController::EnterPrevState() {
    if (tournament) return;
    if (BackBeginsAnew())
        Reset();
    else
        PreviousState();
}

// Below 0 means that no step comes before the current one, so going back from the first step also
// begins anew.
bool MinigameController::BackBeginsAnew() const {
    const int previousStep = StepBefore(CurrentIndex());
    return !tournament && (previousStep < 0 || Step::Of(GetStateType(previousStep)).isRaw);
}

bool MinigameController::IsLeftOut(const std::string& state) const {
    return tournament && !tournament->IsOpen(*Base::ValueOf<StateType>(state));
}

// The lamp step goes on by itself only if the environment has a lamp for the chosen glaze, so the
// answer can change with the glaze during a run. LampFor() returns an index, below 0 for none.
bool MinigameController::GoesOnByItself(const std::string& state) const {
    const Step& step = Step::Of(*Base::ValueOf<StateType>(state));
    const bool hasLamp = Environment().LampFor(piece->Glaze()) >= 0;
    return step.goesOnByItself || (step.ornament == OrnamentKind::Lamp && hasLamp);
}

// Only notes that a new piece is due; MakeState() carries it out, so the old piece stays as it is
// while its step ends. The test for a running switch comes before the flag is set, or that switch
// could use up the flag for the wrong step.
void MinigameController::Reset() {
    if (IsSwitching()) return;
    beginsAnew = true;
    GoTo(StepAfter(-1));
}

void MinigameController::GoOnWith(const MinigameRestorableData& begun, StateType state) {
    // The piece is restored before the jump, so that the step finds it when it's made. The jump
    // doesn't set `beginsAnew`, so MakeState() has no new reason to replace the piece.
    piece->GoOnWith(begun, !Step::Of(state).isRaw);
    LoadChosenState(state);
}

std::shared_ptr<IMinigameRestorableData> MinigameController::CurrentWork() const { return piece->Record(); }

Finale::Settings MinigameController::FinaleSettings() const {
    Finale::Settings finale = TableController::FinaleSettings();
    if (!tournament) return finale;
    // In a tournament the player turns the vase, so the clip doesn't play.
    if (finale.clip) finale.seconds = finale.clip->length;
    // May be cleared only now, as the clip's length has just become the duration of the finale.
    finale.clip = nullptr;
    // Asks the tournament anew at each call. It captures the controller, so these settings must
    // not be used after the controller is gone.
    finale.isCompletionAvailable = [this] { return tournament->Manager().IsCompletionAvailable(); };
    return finale;
}

// EndVase() returns true if the tournament goes on with another vase. Then the result is filled in
// here and the craft begins anew, instead of the minigame being completed.
void MinigameController::Complete() {
    if (!tournament || !tournament->EndVase()) return GetMinigame().Complete(CurrentWork());
    // The run counts as completed even if the player leaves during the next vase.
    MinigameResult& result = GetMinigame().Result();
    result.ResultType = TypeOfMinigameResult::Completed;
    result.RestorableData = CurrentWork();
    // Comes last, because the step it leads to replaces the piece that CurrentWork() has just
    // recorded.
    Reset();
}

void MinigameController::StepCompleted() {
    if (tutorial) tutorial->StepCompleted();
}

void MinigameController::LoadChosenState(StateType type) {
    const auto found = std::ranges::find(table.states, Base::NameOf(type), &CraftStep::state);
    const int index = found == table.states.end() ? StepAfter(-1) : static_cast<int>(found - table.states.begin());
    const bool isCovered = CurrentState() != nullptr; // the first step of a run has nothing to cover
    GoTo(index, isCovered);
}

void MinigameController::Applied(const std::string& id) {
    if (tournament) tournament->Applied(id);
}

void MinigameController::OnStepEntered(const std::string& from) {
    TableController::OnStepEntered(from);
    const Step& step = Step::Of(CurrentType());
    piece->FinishPaint(step.paint);
    // A step that names no material leaves the wheel with the one from before.
    if (const auto material = step.wheel ? step.wheel(Environment()) : nullptr) workshop.wheel->SetMaterial(material);
    if (!tournament && from == Base::NameOf(StateType::Final)) pieceCamera->ShowWholePiece(); // back from the finale
    if (tournament) tournament->StageEntered(step.type);
}

TableState* MinigameController::MakeState(const std::string& state, Engine::SceneObject& object) {
    // A name that is no StateType counts as None. A step without `make` returns before the flag
    // below is read, so a pending new piece isn't lost.
    const Step& step = Step::Of(Base::ValueOf<StateType>(state).value_or(StateType::None));
    if (!step.make) return nullptr;
    // Reads and clears the flag at once, so only one step gets a new piece.
    if (std::exchange(beginsAnew, false)) { // delayed until the previous step has ended
        piece->BeginAnew();
        pieceCamera->Reset();
    }
    piece->SetBare(step.isRaw);
    // Set for every step, so the flowers also vanish again when the player goes back from
    // Painting.
    piece->ShowFlowers(step.type == StateType::Painting || step.type == StateType::Final);
    return &step.make(object);
}

// The workshop gets a touch even if the tournament keeps the event to itself. HandleEvent()
// returns true if the event shall also go to the table.
void MinigameController::OnMainPanelEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::TouchDown) workshop.Touch(event.TouchPoint);
    if (tutorial) tutorial->CheckInput(event);
    if (!tournament || tournament->HandleEvent(event)) TableController::OnMainPanelEvent(event);
}

void MinigameController::Update() {
    TableController::Update();
    const float seconds = Engine::App().clock.Delta();
    if (tutorial) tutorial->Update(seconds);
    if (tournament) tournament->Update(seconds);
    if (CurrentState()) workshop.Update(seconds);
}

// The default RevertProgress() comes through here as well. In a tournament EnterPrevState() does
// nothing, so a step that has something to undo there must override one of the two.
void GameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonApply_Click) MoveToNextState();
    if (event.EventType == Type::ButtonRevert_Click) Controller().EnterPrevState();
}

void GameplayState::MoveToNextState() {
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Controller().EnterNextState();
}

bool GameplayState::ReceivesEarly(MainPanelEvent::TypeOfEvent type) const {
    const bool isTouch = type == Type::TouchDown || type == Type::TouchMove || type == Type::TouchUp;
    return (isTouch && !Environment().isTournament) || StateOf::ReceivesEarly(type);
}

PaintKind GameplayState::Kind() const { return Step::Of(Type()).paint.value(); }

Base::Vector3 GameplayState::ScreenToWorld(Base::Vector2 point) const {
    const Engine::Ray ray = Controller().camera->ScreenRay(point);
    // Follows the ray until it reaches the z of the pot. From z = -10 to a pot at 0, a direction
    // with z = 0.5 needs 20 lengths. The ray must not run parallel to that plane, or this divides
    // by 0.
    return ray.At((ThePot().Object().Position().z - ray.origin.z) / ray.direction.z);
}

} // namespace QuonMinigames::Potter
