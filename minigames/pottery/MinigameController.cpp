#include "minigames/pottery/MinigameController.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Material.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/CameraHelper.h"
#include "minigames/framework/CopyOfTemplate.h"
#include "minigames/pottery/MinigameRestorableData.h"
#include "minigames/pottery/states/Steps.h"
#include "minigames/pottery/tournament/Tournament.h"

#include <algorithm>
#include <stdexcept>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void MinigameController::Describe(Base::Fields& f) {
    TableController::Describe(f);
    FIELDS(f, pot, wheel, shadow, hands, brush, iron, chisel, torch);
    f("fire", fire)("burner", burner)("coolingVfx", coolingVfx)("shavings", shavings)("sawdust", sawdust)(
        "glint", glint)("blowpipe", blowpipe)("firelight", firelight)("kiln", kiln)("background", background);
    FIELDS(f, chiselHidePos, burnerStartPos, suspensionOutPos, transitionTime, transitionFromTurning, startStopTime,
           changeCurve);
}

const MinigameConfig& MinigameController::Config() const {
    return static_cast<const MinigameConfig&>(GetMinigame().Config());
}

const MinigameEnvironment& MinigameController::Environment() const {
    return static_cast<const MinigameEnvironment&>(GetMinigame().Environment());
}

static void TellWhatIsLoaded(const MinigameEnvironment& environment) {
    const OrnamentSettings& ornaments = environment.Ornaments;
    const std::pair<const char*, bool> all[] = {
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
    for (const auto& [name, isThere] : all)
        if (isThere) Engine::Log::Message(std::string(name) + " is loaded");
}

void MinigameController::OnEntered() {
    if (!dynamic_cast<const MinigameConfig*>(&GetMinigame().Config()) ||
        !dynamic_cast<const MinigameEnvironment*>(&GetMinigame().Environment()))
        throw std::invalid_argument("This is no environment for pottery");
    TellWhatIsLoaded(Environment());
    if (Environment().isTournament) tournament = std::make_shared<PotterPvP::Tournament>(*this);
    // Where the player makes one vase after the other, pictures are taken on the way to the finale.
    table = Config().Table(Environment(), tournament && !tournament->Manager().IsDefaultFinalGameplayStateClosing());
    for (CraftStep& step : table.states)
        if (Step::Of(*Base::ValueOf<StateType>(step.state)).isShaping)
            step.settings = GetMinigame().ForExperiment(step.state, std::move(step.settings));
    piece.emplace(*pot, Environment(), Settings());
    cameraHome = {camera->Object().LocalPosition(), camera->Object().LocalEuler().x};
    pot->previewSpeed = Environment().previewSpeed;
    pot->previewChangeType = Environment().previewChangeType;
    if (Environment().TypeOfMinigame() == MinigameType::Blowing) // light comes through
        pot->Object().Get<Engine::MeshRenderer>()->castsShadows = Engine::ShadowCasting::Off;

    // The wheel is turned from the same clay, so to speak.
    MinigameGameplaySettings plain;
    plain.potStartingUnevenness = 0;
    plain.potHeightPrecission = 8;
    plain.generateMeshForWoodTurningOldWay = false;
    constexpr float wheelRadius = 0.78f, wheelHeight = 0.1f;
    TurningObjectParameters disc(plain, wheelHeight);
    for (int row = 1; row <= disc.Rows(); ++row)
        disc.SetRadius(row, wheelRadius - (row == 1 || row == disc.Rows() ? 0.02f : 0));
    if (const auto& material = Environment().Sculpting.PotteryWheelMaterial) wheel->SetMaterial(material);
    wheel->mesh = std::make_shared<Engine::Mesh>();
    CylinderConstructorVariant(plain, MeshType::Turning).Generate(disc, *wheel->mesh);
    for (auto& corner : wheel->mesh->ChangeCorners()) corner.color = Base::Color::White;
    const auto bring = [](Engine::Ref<HandTool>& tool, const std::string& own) {
        HandTool* copy = CopyOfTemplate<HandTool>(own, *tool->Object().Parent());
        if (!copy) return;
        tool->Object().Destroy();
        tool = copy;
    };
    bring(Environment().TypeOfMinigame() == MinigameType::Blowing ? torch : chisel, Environment().toolPrefab);
    bring(brush, Environment().BrushPrefab);
    bring(iron, Environment().BurnerPrefab);
    for (HandTool* tool : {brush.Get(), iron.Get(), chisel.Get(), torch.Get()}) tool->PutAway();
}

void MinigameController::OnMinigameReady() {
    Begin(table);
    Table.changeCurve = changeCurve;
    if (!tournament) StartTutorial();
    if (!tournament || !tournament->Resume()) Reset();
}

void MinigameController::StartTutorial() {
    if (!GetMinigame().Params().TutorialEnabled) return;
    const auto& all = Config().tutorials;
    auto found = all.find(GetMinigame().Result().EnvironmentID);
    if (found == all.end()) {
        const MinigameType type = Environment().TypeOfMinigame();
        found = all.find(type == MinigameType::Turning   ? "woodturning"
                         : type == MinigameType::Blowing ? "glassblower"
                                                         : "pottery");
    }
    if (found == all.end()) return Engine::Log::Error("Tutorial not found!");
    tutorial = std::make_unique<PotteryTutorial>(GetMinigame(), found->second, Environment().StateOrder());
}

void MinigameController::OnBeforeClose() {
    if (tournament) tournament->Save();
    TableController::OnBeforeClose();
}

std::optional<CameraPlace> MinigameController::PlacedCamera() const {
    for (int i = CurrentIndex(); i >= 0; --i)
        if (const CraftStep& step = table.states[std::size_t(i)]; step.camera)
            return CameraPlace{*step.camera, step.cameraPitch, step.cameraYaw};
    return std::nullopt;
}

CameraPlace MinigameController::CameraPlaceFor(float top, float nearest) const {
    constexpr float highest = 0.8f, furthest = 4; // in shares of the screen; in units
    const auto placed = PlacedCamera();
    CameraPlace place = placed.value_or(cameraHome);
    Engine::View view = camera->GetView();
    view.rotation = place.Rotation();
    view.position = place.position + view.rotation * Base::Vector3::Forward * (placed ? 0 : nearest);
    const Base::Vector3 way =
        CameraHelper::RecalculatePosition(view, {0, top, 0}, CameraHelper::MovingType::StraightParallel, highest) -
        place.position;
    place.position += way * std::min(furthest / std::max(way.Length(), 0.001f), 1.0f);
    return place;
}

void MinigameController::ShowWholePiece(float nearest) {
    const Engine::Mesh::Bounds all = Engine::BoundsOfTree(pot->Object());
    const Base::Vector3 axis = pot->Object().Position(), left = axis - all.min, right = all.max - axis;
    // A handle is seen all the way round.
    const float widest = 1.05f * std::max({left.x, right.x, left.z, right.z});
    const Base::Vector2 size = camera->TargetSize();
    const float slope = camera->GetView().halfHeight * size.x / size.y;
    const float room = (axis - cameraHome.position).Length() - widest / slope;
    MoveCamera(CameraPlaceFor(all.max.y, std::clamp(room, 0.0f, nearest)));
}

void MinigameController::ReturnCamera() { MoveCamera(PlacedCamera().value_or(cameraHome)); }

void MinigameController::ShowRoomAbove(float height) {
    constexpr float little = 0.1f;
    const CameraPlace usual = PlacedCamera().value_or(cameraHome),
                      place = CameraPlaceFor(pot->Object().Position().y + pot->Shape().Height() + height, 0);
    MoveCamera(place.position.y - usual.position.y > little ? place : usual);
}

void MinigameController::RaiseWheel() {
    constexpr float below = 2, seconds = 0.36f;
    if (wheel->Object().IsActive()) return;
    for (Engine::SceneObject* part : {&wheel->Object(), &shadow->Object()}) {
        part->SetActive(true);
        const Base::Vector3 place = part->LocalPosition();
        part->SetLocalPosition(place - Base::Vector3::Up * below);
        Engine::MoveLocalTo(*part, place, seconds).SetEase(Engine::Ease::OutCubic);
    }
}

void MinigameController::HangOnBlowpipe() {
    blowpipe->SetActive(true);
    wheel->Object().SetActive(false);
    shadow->Object().SetActive(false);
}

void MinigameController::StartWheel() {
    Table.Stop(0);
    ReturnTable(startStopTime);
}

void MinigameController::ShowWheel(bool value) {
    if (wheel) wheel->SetEnabled(value);
    if (shadow) shadow->SetEnabled(value);
}

StateType MinigameController::GetStateType(int index) const {
    const bool isOne = index >= 0 && std::size_t(index) < table.states.size();
    return isOne ? *Base::ValueOf<StateType>(table.states[std::size_t(index)].state) : StateType::None;
}

void MinigameController::EnterPrevState() {
    if (tournament) return;
    BackBeginsAnew() ? Reset() : PreviousState();
}

bool MinigameController::BackBeginsAnew() const {
    const int last = PlaceBefore(CurrentIndex());
    return !tournament && (last < 0 || Step::Of(GetStateType(last)).isRaw);
}

bool MinigameController::IsPassed(const std::string& state) const {
    return tournament && !tournament->IsOpen(*Base::ValueOf<StateType>(state));
}

bool MinigameController::GoesOnByItself(const std::string& state) const {
    const Step& step = Step::Of(*Base::ValueOf<StateType>(state));
    const bool hasLamp = Environment().LampFor(piece->Glaze()) >= 0;
    return step.goesOnByItself || (step.ornament == OrnamentKind::Lamp && hasLamp);
}

void MinigameController::Reset() {
    if (IsSwitching()) return;
    beginsAnew = true;
    GoTo(PlaceAfter(-1));
}

void MinigameController::GoOnWith(const MinigameRestorableData& begun, StateType state) {
    piece->GoOnWith(begun, !Step::Of(state).isRaw);
    LoadChosenState(state);
}

std::shared_ptr<IMinigameRestorableData> MinigameController::Made() const { return piece->Record(); }

Finale::Show MinigameController::FinalShow() const {
    Finale::Show show = TableController::FinalShow();
    if (!tournament) return show;
    // There the player turns it himself meanwhile.
    if (show.clip) show.seconds = std::exchange(show.clip, nullptr)->length;
    show.isCompletionAvailable = [this] { return tournament->Manager().IsCompletionAvailable(); };
    return show;
}

void MinigameController::Complete() {
    if (!tournament || !tournament->BeginsAnother()) return GetMinigame().Complete(Made());
    // Whoever leaves the next vase has finished this one.
    MinigameResult& result = GetMinigame().Result();
    result.ResultType = TypeOfMinigameResult::Completed;
    result.RestorableData = Made();
    Reset();
}

void MinigameController::StepCompleted() {
    if (tutorial) tutorial->StepCompleted(GetStateType(CurrentIndex()));
}

void MinigameController::LoadChosenState(StateType type) {
    const auto found = std::ranges::find(table.states, Base::NameOf(type), &CraftStep::state);
    GoTo(found == table.states.end() ? PlaceAfter(-1) : static_cast<int>(found - table.states.begin()));
}

void MinigameController::Applied(const std::string& id) {
    if (tournament) tournament->Applied(id);
}

void MinigameController::OnStepEntered(const std::string& from) {
    TableController::OnStepEntered(from);
    const Step& step = Step::Of(GetStateType(CurrentIndex()));
    piece->FinishPaint(step.paint);
    if (const auto material = step.wheel ? step.wheel(Environment()) : nullptr) wheel->SetMaterial(material);
    if (!tournament && from == Base::NameOf(StateType::Final)) ShowWholePiece(); // he changes it once more
    if (tournament) tournament->StageEntered(step.type);
}

TableState* MinigameController::MakeState(const std::string& state, Engine::SceneObject& place) {
    const Step& step = Step::Of(Base::ValueOf<StateType>(state).value_or(StateType::None));
    if (!step.make) return nullptr;
    if (std::exchange(beginsAnew, false)) { // the last piece is not seen any more
        piece->BeginAnew();
        MoveCamera(cameraHome.position, cameraHome.Rotation(), Base::Curve());
    }
    piece->SetBare(step.isRaw);
    piece->ShowFlowers(step.type == StateType::Painting || step.type == StateType::Final);
    return &step.make(place);
}

bool MinigameController::HasWork(StateType step) const {
    const Step& known = Step::Of(step);
    return (known.paint && piece->IsPainted(*known.paint)) || (known.ornament && piece->Wears(*known.ornament));
}

void MinigameController::TakeLastBack(StateType step) {
    if (const auto& ornament = Step::Of(step).ornament) piece->TakeLastOff(*ornament);
}

void MinigameController::OnMainPanelEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::TouchDown && background)
        for (auto* decor : background->Object().GetAllBelow<BackgroundMovableDecor>())
            decor->Touch(camera->ScreenRay(event.TouchPoint));
    if (tutorial) tutorial->CheckInput(GetStateType(CurrentIndex()), event);
    if (!tournament || tournament->Allow(event)) TableController::OnMainPanelEvent(event);
}

void MinigameController::UpdateHint(float seconds) {
    if (!tutorial) return;
    auto* step = dynamic_cast<GameplayState*>(CurrentState());
    const bool isWorking = step && step->CurrentStage() == GameplayStateBase::Stage::Working;
    tutorial->UpdateSelf(GetStateType(CurrentIndex()), isWorking ? &step->Statistics : nullptr, seconds);
    // Hands show on the piece what to do with it.
    const Base::Vector3 middle = pot->Object().LocalToWorld(Base::Vector3::Up * (pot->Shape().Height() / 2));
    for (const char* widget : {"Drag", "Paint"})
        GetMinigame().Panel().PlaceTutorialWidget(widget, camera->WorldToScreen(middle).XY());
}

void MinigameController::ShowFirelight(float seconds) {
    if (!firelight) return;
    constexpr float changeSeconds = 0.7f, darkestFrom = 0.75f;
    const Base::Color glow = pot->Glow();
    const auto time = static_cast<float>(Engine::App().clock.Now());
    const float flicker =
        fire && fire->IsEmitting() ? 1 + 0.06f * std::sin(time * 23) + 0.04f * std::sin(time * 41) : 1;
    const float wanted = std::max(Base::Clamp01(flicker * std::max({glow.r, glow.g, glow.b}) / darkestFrom), Twilight);
    const float now = firelight->color.a, most = seconds / changeSeconds;
    firelight->color.a = now + std::clamp(wanted - now, -most, most);
}

void MinigameController::Update() {
    ShowFirelight(Engine::App().clock.Delta());
    TableController::Update();
    if (tournament) tournament->Update(Engine::App().clock.Delta());
    if (!CurrentState()) return;
    // Larger than the foot, but that is seen less below a wide one.
    constexpr float narrow = 0.075f, wide = 0.85f, perUnit = 2.6f;
    const float foot = pot->Shape().Contour()[1];
    const float larger = Base::Mix(1.2f, 1.0f, (foot - narrow) / (wide - narrow));
    shadow->Object().SetLocalScale(Base::Vector3::One * foot * larger * perUnit);
}

void GameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonApply_Click) MoveToNextState();
    if (event.EventType == Type::ButtonRevert_Click) Controller().EnterPrevState();
}

void GameplayState::MoveToNextState() {
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Controller().EnterNextState();
}

bool GameplayState::HearsEarly(MainPanelEvent::TypeOfEvent type) const {
    const bool isTouch = type == Type::TouchDown || type == Type::TouchMove || type == Type::TouchUp;
    return (isTouch && !Environment().isTournament) || StateOf::HearsEarly(type);
}

PaintKind GameplayState::Kind() const { return Step::Of(Type()).paint.value(); }

Base::Vector3 GameplayState::PlaceOf(Base::Vector2 point) const {
    const Engine::Ray ray = Controller().camera->ScreenRay(point);
    return ray.At((ThePot().Object().Position().z - ray.origin.z) / ray.direction.z);
}

} // namespace QuonMinigames::Potter
