#include "game/LevelScreen.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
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
#include "match3/session/Match3Events.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/board/RegisterBoard.h"
#include "match3/view/board/ViewFactory.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "match3/view/pieces/RegisterPieces.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/DataSerializer.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "sdk/sound/SoundManager.h"
#include "serializer/DataClasses.h"

using namespace Engine;
using namespace Puzzle::Match3;
using Base::Vector2;
using Modules::Sound::AudioSourceWrapper;
using Modules::Sound::SoundManager;
using Puzzle::CellPosition;

namespace {

const OrderedSerializer::DataClasses& LevelClasses() {
    static const auto classes = [] {
        OrderedSerializer::DataClasses all;
        AddMatch3Classes(all);
        return all;
    }();
    return classes;
}

} // namespace

void LevelScreen::Open() { App().scenes.Add("Level").Add<LevelScreen>().Start(); }

void LevelScreen::Created() {
    Content& content = App().content;
    RegisterBoard(content);
    RegisterPieces(content);
    content.configs.Add<MetaGameSettings>();

    levels.emplace(std::make_shared<FileBasedRepositoryBackend>(App().settings.contentFolder + "/levels", false),
                   Puzzle::DataSerializer(LevelClasses()));
    host.emplace(content.Load<MetaGameSettings>("match3/MetaGameSettings"));
    host->SetupLevelRepository(*levels, "main");
    sounds = std::make_unique<SoundManager>(content.Load<AudioSourceWrapper>("SoundSource").get(), 24, true);
    feedback = std::make_unique<LevelFeedback>(*sounds, content.Load<FeedbackTable>("match3/FeedbackTable"));
    feedback->SetEffectsOn(!host->IsSFXMuted());
    feedback->SetMusicOn(!host->IsMusicMuted());
    feedback->SetVibrationOn(host->IsHapticEnable());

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

void LevelScreen::Start() {
    if (game) view->Destroy();
    outcome.Clear();
    end = End::None;
    game = std::make_unique<Puzzle::Game>(rules, levels->TryFindLevel(host->CurrentLevelData().LevelUid)->Data());
    const auto& state = *game->Board().GetComponent<IGameStateBoardComponent>();
    outcome += state.Win.Subscribe([this](auto) { Finish(true); });
    outcome += state.Lose.Subscribe([this](auto) { Finish(false); });
    untilEndIsShown = 1;

    game->Start();
    context->Init(false, *this, *factory, *pool, nullptr);
    context->AddCustomObject<IFeedback>(*feedback);
    context->UiRootCanvas = camera->CanvasUI();
    view->Init(*game, *context);
    view->FinishInit();
    touch->Init(camera->Camera(), game->Board());
    game->Board().StartGameplay();
}

void LevelScreen::Finish(bool isWon) {
    end = isWon ? End::Won : End::Lost;
    if (isWon) {
        host->Notify(LevelWinEvent());
        host->AwardCurrentLevelCompletionReward(0, 0); // the next level is the current one from now on
    } else {
        host->Notify(LevelLoseEvent());
    }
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
    feedback->Play(isWon ? "WinJingle" : "LoseJingle");
    SceneObject& canvas = camera->CanvasUI()->Object();
    window = &AddPicture(canvas, "ui/Panel", {0, 100}, {900, 900}).Object();
    if (isWon) {
        AddPicture(*window, "ui/Glow", {0, 120}, {800, 800}).SetColor({1, 0.8f, 0.25f, 0.75f});
        AddPicture(*window, "ui/Star", {0, 120}, {330, 330});
    }
    AddLabel(*window, TextOf(isWon ? "Well done!" : "Out of moves"), 100, {0, isWon ? 340.0f : 150});
    AddGreenButton(*window, TextOf(isWon ? "Next" : "Try again"), {0, -280}, [this] {
        window->Destroy();
        Start();
    });
    window->SetLocalScale(Base::Vector3::Zero);
    ScaleTo(*window, Base::Vector3::One, 0.4f).SetEase(Ease::OutBack);
}
