#include "minigames/pottery/MinigameController.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Material.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/pottery/MinigameRestorableData.h"
#include "minigames/pottery/states/BrushesGameplayState.h"
#include "minigames/pottery/states/FinalGameplayState.h"
#include "minigames/pottery/states/FiringGameplayState.h"
#include "minigames/pottery/states/GlassStates.h"
#include "minigames/pottery/states/OrnamentStates.h"
#include "minigames/pottery/states/PaintingGameplayState.h"
#include "minigames/pottery/states/SculptingGameplayState.h"
#include "minigames/pottery/states/SegmentStates.h"
#include "minigames/pottery/states/TurningGameplayState.h"
#include "minigames/pottery/states/WoodBurningGameplayState.h"
#include "minigames/pottery/tournament/ClayStates.h"
#include "minigames/pottery/tournament/Tournament.h"

#include <algorithm>
#include <stdexcept>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void MinigameController::Describe(Base::Fields& f) {
    f("camera", camera)("turntable", turntable)("pot", pot)("wheel", wheel)("shadow", shadow);
    f("leftHand", leftHand)("rightHand", rightHand)("brush", brush)("iron", iron)("chisel", chisel)("torch", torch);
    f("fire", fire)("burner", burner)("shavings", shavings)("sparkles", sparkles)("glint", glint);
    f("wheelRadius", wheelRadius)("wheelHeight", wheelHeight);
}

const MinigameConfig& MinigameController::Config() const {
    return static_cast<const MinigameConfig&>(GetMinigame().Config());
}

const MinigameEnvironment& MinigameController::Environment() const {
    return static_cast<const MinigameEnvironment&>(GetMinigame().Environment());
}

void MinigameController::OnEntered() {
    if (!dynamic_cast<const MinigameConfig*>(&GetMinigame().Config()) ||
        !dynamic_cast<const MinigameEnvironment*>(&GetMinigame().Environment()))
        throw std::invalid_argument("This is no environment for pottery");
    Wheel = Rotor(Config().rotorConfig);
    order = Environment().StateOrder();
    cameraHome = camera->Object().Position();
    flow = std::make_unique<GameFlow>(GetMinigame().Panel());
    if (Environment().isTournament) {
        tournament = std::make_shared<PotterPvP::Tournament>(*this);
        std::erase_if(order, [this](StateType type) { return !tournament->Manager().IsPlayed(type); });
    }

    // The wheel is turned from the same clay, so to speak.
    MinigameGameplaySettings plain;
    plain.potStartingUnevenness = 0;
    plain.potHeightPrecission = 8;
    TurningObjectParameters disc(plain, wheelHeight);
    for (int row = 1; row <= disc.Rows(); ++row)
        disc.SetRadius(row, wheelRadius - (row == 1 || row == disc.Rows() ? 0.02f : 0));
    wheel->mesh = std::make_shared<Engine::Mesh>();
    CylinderConstructorVariant(plain, MeshType::Turning).Generate(disc, *wheel->mesh);
    for (auto& corner : wheel->mesh->ChangeCorners()) corner.color = Base::Color::White;
    for (auto* hand : {leftHand.Get(), rightHand.Get()}) hand->Object().SetActive(false);
    for (HandTool* tool : {brush.Get(), iron.Get(), chisel.Get(), torch.Get()}) tool->PutAway();
}

void MinigameController::OnMinigameReady() {
    StartTutorial();
    music = GetMinigame().Services().Play("minigames/Music", true);
    if (!tournament || !tournament->Resume()) Reset();
}

void MinigameController::StartTutorial() {
    if (!GetMinigame().Params().TutorialEnabled) return;
    const auto& all = Config().tutorials;
    auto found = all.find(GetMinigame().Result().EnvironmentID);
    if (found == all.end()) {
        const MinigameType type = Environment().minigameType;
        found = all.find(type == MinigameType::Turning   ? "woodturning"
                         : type == MinigameType::Blowing ? "glassblower"
                                                         : "pottery");
    }
    if (found == all.end()) return Engine::Log::Error("Tutorial not found!");
    tutorial = std::make_unique<PotteryTutorial>(GetMinigame().Panel(), found->second);
}

void MinigameController::OnBeforeClose() {
    PlayAmbient("");
    GetMinigame().Services().Stop(music);
    if (tournament) tournament->Save();
    if (GameplayStateBase* state = CurrentState()) state->CloseImmediately();
}

void MinigameController::PlayAmbient(std::string_view sound) {
    GetMinigame().Services().Stop(ambient);
    ambient = GetMinigame().Services().Play(sound, true);
}

void MinigameController::ShowWholePiece(float nearest) {
    constexpr float highest = 0.8f, furthest = 4; // in shares of the screen; in units
    const float top = Engine::BoundsOfTree(pot->Object()).max.y;
    const Base::Vector3 back = camera->Object().LocalToWorldDirection(-Base::Vector3::Forward);
    Engine::View view = camera->GetView();
    float way = -nearest;
    for (; way < furthest; way += 0.1f) {
        view.position = cameraHome + back * way;
        if (view.WorldToViewport({0, top, 0}).y <= highest) break;
    }
    cameraWay.Kill();
    cameraWay = Engine::MoveTo(camera->Object(), cameraHome + back * way, 1.2f).SetEase(Engine::Ease::InOutSine);
}

StateType MinigameController::GetStateType(int index) const {
    return index >= 0 && std::size_t(index) < order.size() ? order[std::size_t(index)] : StateType::None;
}

void MinigameController::Reset() {
    if (flow->IsSwitching()) return;
    GameplayInfo = {};
    for (auto& worn : pot->Object().Children()) worn->Destroy();
    cameraWay.Kill();
    camera->Object().SetPosition(cameraHome);
    GoTo(0);
}

std::shared_ptr<MinigameRestorableData> MinigameController::Record() const {
    auto data = std::make_shared<MinigameRestorableData>(pot->Shape());
    data->ClayID = GameplayInfo.clay;
    data->MaterialID = GameplayInfo.paintingMaterialIndex;
    if (GameplayInfo.paint) data->Painting = GameplayInfo.paint->Picture();
    data->uvStart = GameplayInfo.uvStart;
    data->Worn = GameplayInfo.Worn;
    // As it was seen last, or with its handle to the side.
    data->MainRotation = data->Worn.Handles.empty() ? pot->Object().Euler().y : data->Worn.Handles[0].Angle;
    return data;
}

void MinigameController::GoOnWith(const MinigameRestorableData& begun, StateType state) {
    GameplayInfo = {.isShapeKept = true,
                    .clay = begun.ClayID,
                    .paintingMaterialIndex = begun.MaterialID,
                    .paint = begun.Painting ? std::make_shared<PaintLayer>(begun.Painting) : nullptr,
                    .uvStart = begun.uvStart,
                    .Worn = begun.Worn,
                    .ornament = Config().Restore(*pot, Environment(), begun)};
    LoadChosenState(state);
}

void MinigameController::Complete() {
    auto data = Record();
    if (tournament && tournament->TakeVase(data)) return Reset();
    GetMinigame().Complete(std::move(data));
}

void MinigameController::SetClay(int index) {
    GameplayInfo.clay = index;
    pot->SetMaterial(Environment().Clay(index));
}

void MinigameController::LoadChosenState(StateType type) {
    const auto found = std::ranges::find(order, type);
    GoTo(found == order.end() ? 0 : static_cast<int>(found - order.begin()));
}

void MinigameController::GoTo(int index) {
    const StateType type = GetStateType(index);
    if (type == StateType::None || flow->IsSwitching()) return;
    const std::string from = CurrentState() ? CurrentState()->StateName() : "";
    const auto found = Config().states.find(type);
    const GameplayStateSettings settings = GetMinigame().ForExperiment(
        Base::NameOf(type), found == Config().states.end() ? GameplayStateSettings() : found->second);
    flow->LoadState(
        [this, index, type, settings]() -> GameplayStateBase& {
            currentStateIndex = index;
            Wheel.SetConfig(settings.customRotorConfig.value_or(Config().rotorConfig), 0.3f);
            Wheel.Apply(settings.rotation);
            AllowUserRotation = IsRotorActive = true;
            return MakeState(type);
        },
        settings,
        [this, from] {
            if (!from.empty()) GetMinigame().Analytics().OnSceneChanged(from, CurrentState()->StateName());
            if (tournament) tournament->StageEntered(GetStateType(currentStateIndex));
        });
}

GameplayStateBase& MinigameController::MakeState(StateType type) {
    Engine::SceneObject& place = Object().AddChild(Base::NameOf(type));
    GameplayState* state = nullptr;
    switch (type) {
    case StateType::Sculpting: state = &place.Add<SculptingGameplayState>(); break;
    case StateType::RawSelection: state = &place.Add<PotterPvP::ClaySelectionGameplayState>(); break;
    case StateType::SculptingRawSelection: state = &place.Add<PotterPvP::SculptingClaySelectionGameplayState>(); break;
    case StateType::Firing: state = &place.Add<FiringGameplayState>(); break;
    case StateType::Turning: state = &place.Add<TurningGameplayState>(); break;
    case StateType::MovingBlank: state = &place.Add<MovingBlankGameplayState>(); break;
    case StateType::Painting: state = &place.Add<PaintingGameplayState>(); break;
    case StateType::Brushes: state = &place.Add<BrushesGameplayState>(); break;
    case StateType::Colouring: state = &place.Add<ColouringGameplayState>(); break;
    case StateType::Stencils: state = &place.Add<StencilsGameplayState>(); break;
    case StateType::PropsDecoration: state = &place.Add<PropsDecorationGameplayState>(); break;
    case StateType::HandleDecoration: state = &place.Add<HandleDecorationState>(); break;
    case StateType::Decoration: state = &place.Add<DecorationGameplayState>(); break;
    case StateType::GlassHeating: state = &place.Add<GlassHeatingGameplayState>(); break;
    case StateType::GlassBlowing: state = &place.Add<GlassBlowingGameplayState>(); break;
    case StateType::WoodBurning: state = &place.Add<WoodBurningGameplayState>(); break;
    case StateType::Final: state = &place.Add<FinalGameplayState>(); break;
    case StateType::None: break;
    }
    if (!state) throw std::invalid_argument("State wasn't found");
    state->controller = this;
    return *state;
}

PaintLayer& MinigameController::Paint() {
    if (!GameplayInfo.paint) {
        const auto& sculpting = Environment().Sculpting;
        GameplayInfo.paint = std::make_shared<PaintLayer>();
        GameplayInfo.uvStart =
            Surface().CalculateMinUV(pot->Shape().Height(), sculpting.PotMinHeight, sculpting.PotMaxHeight);
        pot->SetPaint(GameplayInfo.paint->Picture(), GameplayInfo.uvStart);
    }
    return *GameplayInfo.paint;
}

bool MinigameController::BeginPainting(StateType step) {
    Paint().Keep();
    return !GameplayInfo.paintBefore.try_emplace(step, Paint().Kept()).second;
}

void MinigameController::TakePaintBack(StateType step) {
    const auto before = GameplayInfo.paintBefore.extract(step);
    if (before) Paint().Keep(std::move(before.mapped()));
    Paint().Restore();
}

void MinigameController::OnMainPanelEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonClose_Click) GetMinigame().Close();
    if (AllowUserRotation && event.EventType == Type::TouchMove)
        Wheel.OnUserTouchMove(event.TouchDelta, Engine::App().clock.Delta());
    if (event.EventType == Type::TouchUp) Wheel.OnUserTouchUp();
    if (tutorial) tutorial->CheckInput(GetStateType(currentStateIndex), event);
    if (tournament && !tournament->Allow(event)) return;
    if (GameplayStateBase* state = CurrentState()) state->OnUIEvent(event);
}

void MinigameController::Update() {
    if (!flow) return;
    if (IsRotorActive) Wheel.UpdateSelf(Engine::App().clock.UnscaledDelta());
    if (tutorial)
        tutorial->UpdateSelf(GetStateType(currentStateIndex),
                             CurrentState() && CurrentState()->CurrentStage() == GameplayStateBase::Stage::Working,
                             Engine::App().clock.Delta());
    if (tournament) tournament->Update(Engine::App().clock.Delta());
    turntable->SetLocalEuler({0, Wheel.Angle(), 0});
    // Under the foot, a little larger than it.
    if (CurrentState()) shadow->Object().SetLocalScale(Base::Vector3::One * pot->Shape().Contour()[1] * 3.1f);
}

} // namespace QuonMinigames::Potter
