/*
 * Runs a level from the goals preview to the result, then starts the next one, repeats it or
 * leaves. Created builds once what the levels share: settings, sounds, window factories, the
 * copied view and the gestures. Start then builds a fresh game for the host's current level and
 * connects view, touch and reports to it. Gestures become commands that pass through Action to the
 * game, and its Win and Lose events end this input through Finish. Update waits for the board to
 * settle before ShowEnd offers the way on.
 */
#include "game/LevelScreen.h"

#include "engine/drawing/Camera.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "game/FirstPicture.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/screen/goals/GoalsView.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/SettingsItemView.h"
#include "match3/screen/windows/UIConfig.h"
#include "match3/screen/windows/WindowControls.h"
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

// Built once, at the first call; later screens share the same table.
const OrderedSerializer::DataClasses& LevelClasses() {
    static const auto classes = [] {
        OrderedSerializer::DataClasses all;
        AddMatch3Classes(all);
        return all;
    }();
    return classes;
}

// Has to run before Created loads from the content, since the loaded types are registered here.
void RegisterLevels(Content& content) {
    RegisterBoard(content);
    RegisterPieces(content);
    RegisterWindows(content);
    content.components.Add<GoalsPanel, GoalsView>();
    content.configs.Add<MetaGameSettings>();
}

} // namespace

void LevelScreen::Open() { App().scenes.Add("Level").Add<LevelScreen>().Start(); }

void LevelScreen::Created() {
    Content& content = App().content;
    RegisterLevels(content);
    levels.emplace(std::make_shared<FileBasedRepositoryBackend>(App().settings.contentFolder + "/levels", false),
                   Puzzle::DataSerializer(LevelClasses()));
    host.emplace(content.Load<MetaGameSettings>("match3/MetaGameSettings"));
    host->SetupLevelRepository(*levels, "main");
    sounds = std::make_unique<SoundManager>(content.Load<AudioSourceWrapper>("SoundSource").get(), 24, true);
    feedback = std::make_unique<LevelFeedback>(*sounds, content.Load<FeedbackTable>("match3/FeedbackTable"));
    // The host stores what is muted, the feedback wants what is on; only vibration is stored as on
    // already.
    feedback->SetEffectsOn(!host->IsSFXMuted());
    feedback->SetMusicOn(!host->IsMusicMuted());
    feedback->SetVibrationOn(host->IsHapticEnable());

    rules = ConstructRules(std::make_shared<RulesSettings>());
    pool = &Object().AddChild("Pool").Add<ObjectPool>();
    factory = std::make_unique<ViewFactory>(assets, *pool);
    const auto copy = [&]<class T>(T*& member, const char* address) {
        member = &Copy(*content.Load<T>(address), &Object());
    };
    copy(context, "match3/ViewContext");
    copy(camera, "match3/MainCamera");
    copy(view, "match3/Game");

    touch = &view->Object().AddChild("Touch").Add<GameplaySessionUserInput>();
    UserInputBroker& gestures = touch->Broker;
    // The handlers are registered once and reach the game through this object, so they keep
    // working when Start replaces the game.
    gestures.Tap.Register(0, [this](CellPosition cell, const HeldKeys&) { return Play<TapCommand>(cell); });
    gestures.Drag.Register(0, [this](CellPosition cell, const HeldKeys&) { return Play<DragCommand>(cell); });
    gestures.Swipe.Register(0, [this](CellPosition from, CellPosition to, Vector2 offset, const HeldKeys&) {
        return Play<SwipeCommand>(from, to, SwipeOffset{offset.x, offset.y});
    });

    SceneObject& canvas = camera->CanvasUI()->Object();
    ownWindows.emplace(canvas, *host, assets, texts);
    windows.emplace(*ownWindows);
    auto& settings = Copy(*content.Load<SettingsItemView>("match3/SettingsButton"), &canvas);
    settings.Init(content.Load<UIConfig>("match3/UIConfig")->CommonSkin, [this] { ShowSettings(); });
}

// After the end a gesture still returns true but sends no command, so a decided game can't be
// changed by touch.
template <class Command, class... Args>
bool LevelScreen::Play(Args... args) {
    if (end == End::None) Action(std::make_shared<Command>(args...));
    return true;
}

template <class Window>
Window& LevelScreen::GetWindow(std::string_view name) {
    IUIWindowFactory& all = *windows;
    return *all.Construct<Window>(name);
}

// Belongs to the current game: do not keep the reference beyond the next Start.
const ILevelObjectivesBoardComponent& LevelScreen::Objectives() const {
    return *game->Board().GetComponent<ILevelObjectivesBoardComponent>();
}

void LevelScreen::Start() {
    // The view and the reports let go of the old game before it is replaced below. Clearing the
    // events also drops the handler of an old goals preview, which could otherwise start play in
    // the new game.
    if (game) view->Destroy();
    reports.reset();
    events.Clear();
    end = End::None;
    untilEndIsShown = 1;
    // After a win the award has moved the current level on, so this is the next one; after a loss
    // it is the same level again.
    game = std::make_unique<Puzzle::Game>(rules, levels->TryFindLevel(host->CurrentLevelData().LevelUid)->Data());
    const auto& state = *game->Board().GetComponent<IGameStateBoardComponent>();
    // Subscribed before the game starts, so that no result can be missed.
    events += state.Win.Subscribe([this](auto) { Finish(true); });
    events += state.Lose.Subscribe([this](auto) { Finish(false); });

    reports.emplace(*host, *game);
    game->Start();
    // The view receives the context in its Init, so whatever its parts look up there has to be
    // added first.
    context->Init(false, *this, *factory, *pool, nullptr);
    context->AddCustomObject<IFeedback>(*feedback);
    context->AddCustomObject<IUIWindowFactory>(*windows);
    context->AddCustomObject<IObjectIconFactory>(icons);
    context->UiRootCanvas = camera->CanvasUI();
    view->Init(*game, *context);
    view->FinishInit();
    touch->Init(camera->Camera(), game->Board());
    ShowGoals();
}

/// Play begins when the player has seen them.
void LevelScreen::ShowGoals() {
    auto& preview = GetWindow<IGoalsPreviewWindowControl>(Match3UIWindowKeys::GoalsPreviewWindow);
    events += preview.ChangeState.Subscribe([this](UIWindowState state) {
        // The second condition keeps play from being started twice.
        if (state == UIWindowState::Destroyed && !game->Board().IsGameplayStarted()) game->Board().StartGameplay();
    });
    preview.Setup(*context, icons, Objectives());
    preview.Show();
}

// Only records and reports the result. Pieces may still be moving, so the window is left to
// Update.
void LevelScreen::Finish(bool isWon) {
    end = isWon ? End::Won : End::Lost;
    if (isWon)
        host->Notify(LevelWinEvent());
    else
        host->Notify(LevelLoseEvent());
}

void LevelScreen::Destroyed() {
    // Without a game the view was never initialised.
    if (game && !App().scenes.IsEnding()) view->Destroy();
}

void LevelScreen::Tick(Puzzle::DeltaTime dTime) { game->Tick(dTime); }

void LevelScreen::Action(std::shared_ptr<const Puzzle::ICommand> command) { game->Action(std::move(command)); }

void LevelScreen::Update() {
    const bool isOver = end != End::None && game->Board().GetComponent<IStabilityBoardComponent>()->IsStable();
    if (!isOver || untilEndIsShown < 0) return;
    // Counts only while the board is stable and pauses otherwise. With frames of 0.25 the value
    // goes from 1 through 0.75, 0.5 and 0.25 to 0; the fifth frame brings it to -0.25 and shows
    // the window, once.
    untilEndIsShown -= App().clock.Delta();
    if (untilEndIsShown < 0) ShowEnd();
}

void LevelScreen::ShowEnd() {
    if (end == End::Won) {
        feedback->Play("WinJingle");
        // Read before the award, which changes what the current level is.
        const LevelCompletionReward reward = host->GetCurrentLevelCompletionReward(0);
        host->AwardCurrentLevelCompletionReward(0, 0); // the next level is the current one from now on
        auto& victory = GetWindow<IVictoryWindowControl>(Match3UIWindowKeys::VictoryWindow);
        victory.Setup(reward.Money, reward.Energy, [this] { Leave(); }, [this] { Start(); });
        victory.Show();
    } else {
        feedback->Play("LoseJingle");
        auto& restart = GetWindow<IRestartLevelWindowControl>(Match3UIWindowKeys::RestartLevelWindow);
        restart.Setup(Objectives(), icons, [this] { Start(); }, [this] { Leave(); }, {});
        restart.Show();
    }
}

void LevelScreen::ShowSettings() {
    auto& settings = GetWindow<IVerticalSettingsWindowControl>(Match3UIWindowKeys::SettingsPanel);
    // The same button closes the panel again.
    if (settings.IsOpened()) return settings.Hide();
    const auto quit = [this] {
        auto& question = GetWindow<IQuitWindowControl>(Match3UIWindowKeys::QuitWindow);
        question.Setup(std::as_const(Objectives()).ObjectivesToWin(), icons,
                       [this] {
                           // Reported before Leave, which destroys this screen and the reports
                           // with it.
                           reports->FailLevel(true);
                           Leave();
                       },
                       {});
        question.Show();
    };
    settings.Setup(
        !host->IsSFXMuted(), !host->IsMusicMuted(), host->IsHapticAvailable(), host->IsHapticEnable(), quit,
        [this](bool isOn) {
            // The host is told for the next screen, which reads its flags in Created; the feedback
            // changes the music at once. The event carries the muted state, hence the negation.
            host->Notify(MuteMusicEvent(!isOn));
            feedback->SetMusicOn(isOn);
        },
        [this](bool isOn) {
            host->Notify(MuteSFXEvent(!isOn));
            feedback->SetEffectsOn(isOn);
        },
        [this](bool isOn) {
            host->Notify(MuteHapticEvent(!isOn));
            feedback->SetVibrationOn(isOn);
        });
    settings.Show();
}

void LevelScreen::Leave() {
    // No member is used after this.
    Object().Destroy();
    ShowFirstPicture();
}
