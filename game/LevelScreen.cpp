#include "game/LevelScreen.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/files/Files.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "game/GoalsBar.h"
#include "game/Ui.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/board/RegisterBoard.h"
#include "match3/view/board/ViewFactory.h"
#include "match3/view/pieces/RegisterPieces.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"

using namespace Engine;
using namespace Puzzle::Match3;
using Base::Vector2;
using Puzzle::CellPosition;

namespace {

std::shared_ptr<void> ReadLevel(const std::string&, const std::string& path) {
    static const auto classes = [] {
        OrderedSerializer::DataClasses all;
        AddMatch3Classes(all);
        return all;
    }();
    const std::string bytes = Files::Read(path).value_or("");
    return Puzzle::DataSerializer(classes).Deserialize<Puzzle::LevelData>(
        {reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
}

} // namespace

void LevelScreen::Open(std::size_t index) { App().scenes.Add("Level").Add<LevelScreen>().Start(index); }

void LevelScreen::Created() {
    RegisterBoard(App().content);
    RegisterPieces(App().content);
    App().content.AddKind<Puzzle::LevelData>({"levels", ".bytes", ReadLevel});
    levels = App().content.LoadAll<Puzzle::LevelData>("main");
    rules = ConstructRules(std::make_shared<RulesSettings>());
    pool = &Object().AddChild("Pool").Add<ObjectPool>();
    factory = std::make_unique<ViewFactory>(*this, *pool);
    context = &Copy(*App().content.Load<ViewContext>("match3/ViewContext"));
    camera = &Copy(*App().content.Load<MainCamera>("match3/MainCamera"));
    view = &Copy(*App().content.Load<GameView>("match3/Game"));
    touch = &view->Object().AddChild("Touch").Add<GameplaySessionUserInput>();
    UserInputBroker& gestures = touch->Broker;
    gestures.Tap.Register(0, [this](CellPosition cell, const HeldKeys&) { return Play<TapCommand>(cell); });
    gestures.Drag.Register(0, [this](CellPosition cell, const HeldKeys&) { return Play<DragCommand>(cell); });
    gestures.Swipe.Register(0, [this](CellPosition from, CellPosition to, Vector2 offset, const HeldKeys&) {
        return Play<SwipeCommand>(from, to, SwipeOffset{offset.x, offset.y});
    });
}

template <class Command, class... Args>
bool LevelScreen::Play(Args... args) {
    if (end == End::None) Action(std::make_shared<Command>(args...));
    return true;
}

void LevelScreen::Start(std::size_t newIndex) {
    if (game) view->Destroy();
    outcome.Clear();
    end = End::None;
    index = newIndex % levels.size();
    game = std::make_unique<Puzzle::Game>(rules, levels[index]);
    const auto& state = *game->Board().GetComponent<IGameStateBoardComponent>();
    outcome += state.Win.Subscribe([this](auto) { end = End::Won; });
    outcome += state.Lose.Subscribe([this](auto) { end = End::Lost; });
    untilEndIsShown = 1;

    game->Start();
    context->Init(false, *this, *factory, *pool, nullptr);
    context->UiRootCanvas = camera->CanvasUI();
    view->Init(*game, *context);
    view->FinishInit();
    touch->Init(camera->Camera(), game->Board());
    game->Board().StartGameplay();
}

void LevelScreen::Destroyed() {
    if (game && !App().scenes.IsEnding()) view->Destroy();
}

void LevelScreen::Tick(Puzzle::DeltaTime dTime) { game->Tick(dTime); }

void LevelScreen::Action(std::shared_ptr<const Puzzle::ICommand> command) { game->Action(std::move(command)); }

std::shared_ptr<void> LevelScreen::Find(Base::TypeKey kind, const AssetBundleId&, const AssetId& id) {
    if (id.Id == "BoardComponentLevelObjectives") {
        std::shared_ptr<SceneObject> goals = Scenes::MakeTemplate(id.Id);
        goals->Add<GoalsBar>();
        return goals;
    }
    return App().content.Load(kind, "match3/" + id.Id);
}

void LevelScreen::Update() {
    if (end == End::None || window || !game->Board().GetComponent<IStabilityBoardComponent>()->IsStable()) return;
    untilEndIsShown -= App().clock.Delta();
    if (untilEndIsShown <= 0) ShowEnd();
}

void LevelScreen::ShowEnd() {
    const bool isWon = end == End::Won;
    SceneObject& canvas = camera->CanvasUI()->Object();
    window = &AddPicture(canvas, "ui/Panel", {0, 100}, {900, 900}).Object();
    if (isWon) {
        AddPicture(*window, "ui/Glow", {0, 120}, {800, 800}).SetColor({1, 0.8f, 0.25f, 0.75f});
        AddPicture(*window, "ui/Star", {0, 120}, {330, 330});
    }
    AddLabel(*window, TextOf(isWon ? "Well done!" : "Out of moves"), 100, {0, isWon ? 340.0f : 150});
    AddGreenButton(*window, TextOf(isWon ? "Next" : "Try again"), {0, -280}, [this, isWon] {
        window->Destroy();
        Start(isWon ? index + 1 : index);
    });
    window->SetLocalScale(Base::Vector3::Zero);
    ScaleTo(*window, Base::Vector3::One, 0.4f).SetEase(Ease::OutBack);
}
