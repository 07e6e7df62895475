/*
 * Runs four states of the game: the start, home, levels and crafts. The start runs short tasks and
 * preloads pictures when it ends; the other switchers set up their state in OnEnter() and clean up
 * in OnLeave(), and the payload selects variants such as a room preview or a replacement level.
 * Levels and crafts end through callbacks that start a routine, which finishes the remaining work
 * and then asks the state manager for the next state.
 */
#include "meta/home/StateSwitchers.h"

#include "app/analytics/Analytics.h"
#include "app/analytics/TutorialAnalytics.h"
#include "app/configs/GameConfigs.h"
#include "app/device/MemoryUsage.h"
#include "app/economy/MultiplierManager.h"
#include "app/features/InTurn.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/time/Ask.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/GameSounds.h"
#include "meta/MainManager.h"
#include "meta/analytics/PlayerAnalytics.h"
#include "meta/crafts/QuonManager.h"
#include "meta/crafts/SavedCrafts.h"
#include "meta/home/Home.h"
#include "meta/home/RoomPackages.h"
#include "meta/home/RoomPreview.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/EventWidgets.h"
#include "meta/screens/MetaScreen.h"
#include "puzzle/game/Game.h"
#include "rooms/config/RoomsData.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/transitions/Transitions.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Dodi {

using Engine::App;

// --- the start

/// Sets up screen and input. Phones with a high resolution draw at a lower one, which players can't tell apart.
static void SetupPlayer() {
    // The display width is divided by 900 and kept between 1 and 2: a width of 1440 gives 1.6, 720
    // gives 1 instead of 0.8, and 2160 gives 2 instead of 2.4.
    constexpr float defaultResolution = 900, maxDownScale = 2;
    if (App().device.platform == Engine::PlatformKind::Android)
        App().screen.SetDownScale(std::clamp(App().screen.DisplaySize().x / defaultResolution, 1.0f, maxDownScale));
    App().screen.frameRate = 60;
    App().input.multiTouch = false; // two fingers would press two buttons at once
}

Engine::Routine InitializeStateSwitcher::OnEnter(GameState, Payload, LoadingTask&) {
    const auto setupLifetimeVariables = [this] {
        auto& common = game.storage.GetOrCreateItem<CommonStorage>();
        // Zero means that no number has been drawn yet, so the range starts at 1, and a stored
        // number is kept on later starts.
        if (common.Random == 0) common.Random = App().random.Integer(1, 100); // saved by the last task
    };
    const auto updateStatistics = [this] {
        game.playerAnalytics.CountLaunch();
        game.playerAnalytics.StoreReferrer();
    };
    const std::pair<const char*, std::function<void()>> tasks[] = {{"SetupLifetimeVariables", setupLifetimeVariables},
                                                                   {"SetupPlayer", SetupPlayer},
                                                                   {"UpdateLaunchStatistics", updateStatistics}};
    for (auto& [name, run] : tasks) {
        const double start = App().clock.RealSinceStart();
        run();
        Engine::Log::Message(Base::Format("Initialization task: Dodi.Initialization.Tasks.{0} took {1:F0} ms", name,
                                          (App().clock.RealSinceStart() - start) * 1000));
    }
    return {};
}

/// Preloads the pictures of the rooms before and after the player's room.
Engine::Routine InitializeStateSwitcher::OnLeave(GameState) {
    // With 7 rooms and the player in room 5 (counted from 0), this loads rooms 2 to 6, since 5 + 3
    // is cut to 6. The count is a signed number so that an empty list gives an upper end of -1,
    // and the loop doesn't run.
    constexpr int range = 3;
    const BranchData& branch = game.meta.Rooms().branches.front();
    const int current = game.meta.CurrentRoomIndex(), count = static_cast<int>(branch.roomsSequence.size());
    const bool isDone = game.meta.Quests().Completed().size() == game.meta.Quests().All().size();
    for (int i = std::max(0, current - range); i <= std::min(current + range, count - 1); ++i) {
        const RoomPrefab* room = branch.Find(branch.roomsSequence[static_cast<std::size_t>(i)]);
        if (!room) continue;
        const bool isPassed = i < current || (i == current && isDone);
        App().content.StartLoading<Engine::Sprite>(
            (isPassed ? room->completedRoomTex : room->uncompletedRoomTex).Address());
    }
    return {};
}

// --- home

DesignStateSwitcher::DesignStateSwitcher(MainManager& game) : game(game) {}
// Defined here because the header only forward-declares the classes behind the unique_ptr members,
// and deleting them needs the full types.
DesignStateSwitcher::~DesignStateSwitcher() = default;

bool DesignStateSwitcher::IsNothingHappening() const {
    const auto* screen = game.ui.Screens->Served();
    return !IsNewcomer(game) && screen && screen->Type() == "MetaHudScreen" && IsSettledAtHome(game) && !home->IsBusy();
}

Engine::Routine DesignStateSwitcher::OnEnter(GameState, Payload payload, LoadingTask& loading) {
    const auto* previewPayload = dynamic_cast<const DesignStatePayload*>(payload.get());
    game.tutorialSteps.ResetMinigameAndMatch3();
    game.tutorialSteps.SetRoomType(std::string(Base::NameOf(game.meta.CurrentRoomType())));
    musicLowpass = std::make_unique<MetaLowpassManager>(
        App().content.Load<MetaLowpassSettings>("meta/MetaLowpassSettings"), game.ui, game.sounds);
    if (previewPayload) {
        preview = std::make_unique<RoomPreview>(game);
        // A result without a value counts as a failure. On success `home` stays null for the whole
        // visit, which OnAfterEnter(), OnFadeOutComplete() and OnLeave() test for.
        if ((co_await preview->Begin(previewPayload->PreviewRoomType, loading)).value_or(false)) co_return;
        preview.reset(); // if the other room can't be shown, the player goes home
    }
    home = std::make_unique<Home>(game);
    co_await home->Prepare(loading);
}

Engine::Routine DesignStateSwitcher::OnAfterEnter(GameState) {
    return home ? home->CompleteCraftedQuest() : Engine::Routine();
}

void DesignStateSwitcher::OnFadeOutComplete(GameState previous) {
    // During a preview there is no home to enter, so the UI isn't enabled here and the next room
    // isn't downloaded.
    if (!home) return;
    game.ui.EnableUi();
    home->Enter(previous);
    const RoomType next = game.meta.GetNextRoomType();
    if (next != RoomType::None) RoomPackages(game, next).Download(); // downloads the next room in the background
}

Engine::Routine DesignStateSwitcher::OnLeave(GameState) {
    if (const MetaScreen* screen = home ? home->Screen() : nullptr) // the screen stays loaded for the next visit
        for (auto* widget : screen->Object().GetAllBelow<EventWidgetController>())
            widget->Sounds.StopAllPlayingSounds();
    home.reset();
    preview.reset();
    musicLowpass.reset();
    game.multiplier.ResetLocalData(); // not done yet if a window has led the player away from home
    return {};
}

// --- levels

Engine::Routine Match3StateSwitcher::OnEnter(GameState previous, Payload payload, LoadingTask&) {
    // A Match3SwitchPayload names the state to return to. With a Match3EndContentSwitchPayload or
    // no payload, this cast gives null, and the player returns to the previous state.
    const auto* returnPayload = dynamic_cast<const Match3SwitchPayload*>(payload.get());
    ReturnGameState = returnPayload ? returnPayload->returnState : previous;
    const int level = game.progress.GetActiveBranchLevelNumber();
    const auto* levelPayload = dynamic_cast<const Match3EndContentSwitchPayload*>(payload.get());
    // The number stays that of the player's next level; only the uid is replaced. This has to come
    // before the uid is asked for below.
    if (levelPayload) game.campaign.ChosenLevel = {level, levelPayload->LevelUid};
    if (!game.levels.Levels().TryFindLevel(game.campaign.LevelUid(level)))
        throw std::runtime_error("Can't run level with number " + std::to_string(level));
    // The lambda holds copies of the number and the uid, since it is called again when the level
    // ends, and this routine may have finished by then. A replacement level sends neither event.
    const auto sendEvent = [this, isCounted = !levelPayload, level,
                            uid = game.campaign.LevelUid(level)](const char* event) {
        if (isCounted) game.analytics.SendEvent(event, Engine::Json::Object({{"level_id", level}, {"level_uid", uid}}));
    };
    if (!levelPayload) game.tutorialSteps.SetMatch3(level);
    sendEvent("m3_start");
    // Subscribed before Prepare(), so that the measured time includes the preparation.
    startMeasurement =
        game.match3.OnLevelStarted.Subscribe([name = wasEntered ? "WarmStart" : "ColdStart",
                                              startTime = App().clock.RealSinceStart(), isReported = false]() mutable {
            if (!std::exchange(isReported, true)) // only once, since the player may retry the level
                CustomDebug::LogFormat("{0} spend {1}", name, App().clock.RealSinceStart() - startTime);
        });
    co_await game.levels.Prepare(game.match3); // takes its time while the screen is covered
    game.levels.Play(game.match3, false, [this, sendEvent] {
        // A second call while Return() is running, or one after the state has changed, must not
        // send m3_finish again or move the player out of another state.
        if (returning.IsRunning() || game.states.State() != GameState::Match3) return;
        sendEvent("m3_finish");
        returning.Start([this] { return Return(); });
    });
    wasEntered = true;
}

Engine::Routine Match3StateSwitcher::Return() {
    co_await ShowExtraSteps(); // an error in these steps must not keep the player here
    // Read only now, because the state to return to may have been changed during the level or the
    // extra steps.
    game.states.SwitchToState(ReturnGameState);
}

Engine::Routine Match3StateSwitcher::ShowExtraSteps() {
    auto steps = ByPriority<IMatch3FinalExtraStepsHandler>(game.features);
    // A priority of 0 or less opts out: of the priorities 5, 0 and -1 only the first remains. If
    // no step is left, the board isn't removed either.
    std::erase_if(steps, [](auto* step) { return PriorityOf(*step) <= 0; });
    if (steps.empty()) co_return;
    co_await Engine::NextFrame();  // the touch on the last window hasn't ended yet
    game.levels.RemoveLastLevel(); // the board would be visible again after the last step
    co_await InTurn(steps, FeaturesConfig::LimitOf(&FeaturesConfig::M3ExtraStepsCountAtTime),
                    AsTurn(&IMatch3FinalExtraStepsHandler::CheckExtraStep));
}

Engine::Routine Match3StateSwitcher::OnLeave(GameState) {
    game.levels.Stop();
    // OnEnter() sets this only for a replacement level, so a leftover would still be set during
    // the next normal level.
    game.campaign.ChosenLevel = {};
    game.tutorialSteps.ResetMinigameAndMatch3();
    return {};
}

// --- crafts

QuonStateSwitchPayload::QuonStateSwitchPayload(QuestActionData newAction, std::function<void(bool)> done,
                                               std::string questId)
    : action(std::move(newAction)), done(std::move(done)), questId(std::move(questId)) {
    // Reads the member, because the parameter `newAction` has already been moved from.
    transition = QuonManager::CoverOf(action.MinigameType);
}

std::shared_ptr<QuonStateSwitchPayload> CraftFor(MainManager& game, const Quest& quest) {
    // The callback keeps a reference to the quest, so the quest has to outlive the craft. It only
    // marks the storage for saving; QuonStateSwitcher calls Flush() afterwards.
    return std::make_shared<QuonStateSwitchPayload>(
        quest.data->Action,
        [&game, &quest](bool) { // an aborted craft completes the quest, too; its object then has a default look
            game.storage.GetOrCreateItem<QuonStorage>().FinishedQuest = quest.Id();
            game.storage.MarkForSaving<QuonStorage>();
        },
        quest.Id());
}

Engine::Routine QuonStateSwitcher::OnEnter(GameState previous, Payload payload, LoadingTask&) {
    const auto* craftPayload = dynamic_cast<const QuonStateSwitchPayload*>(payload.get());
    if (!craftPayload) throw std::invalid_argument("Quon Game start payload is incorrect");
    const QuestActionData& action = craftPayload->action;
    Engine::Json eventValues = game.analytics.CommonValues();
    const std::string craft = QuonManager::MinigameId(action.MinigameType);
    eventValues.Append("minigame_id", craft);
    eventValues.Append("modification_id", action.EnvironmentId);
    eventValues.Append("sound_enabled", !App().device.mediaMuted);
    game.tutorialSteps.SetMinigame(craft, action.EnvironmentId);
    // Used when the craft wants to close. A fast device closes it at once, unless the craft was
    // the first thing after the start: then the animated logo is shown, however fast the device
    // is. Slower devices show the other logo after later crafts.
    const auto cover = [this, isFirstScreen = previous == GameState::Initializing](const std::function<void()>& close) {
        // Fast devices switch to the home screen without this cover.
        const bool isFast = game.features.IsHighQualityActive && !game.memory.IsNeedToCleanupResources;
        if (isFast && !isFirstScreen) return close();
        const char* logo = isFirstScreen ? "AnimatedLogo" : "QuonLogo";
        covering.Start([this, close, logo]() -> Engine::Routine {
            co_await game.transitions.Show(logo, -1, GameState::Quon, GameState::Design);
            close();
        });
    };
    const auto goHome = [this, done = craftPayload->done](bool isCompleted) {
        // Called first, so that the changes it makes to the storage are part of the flush below.
        // The switch comes last, when the crafts are no longer being saved.
        done(isCompleted);
        leaving.Start([this]() -> Engine::Routine {
            co_await Engine::While([this] { return game.crafts.IsSaving(); });
            game.storage.Flush(); // so that the craft isn't lost if the game ends now
            game.states.SwitchToState(GameState::Design);
        });
    };
    // Waits until the craft reports whether it has loaded. `cover` and `goHome` may be called
    // after this routine has ended, so they hold copies instead of references to its locals.
    const auto isLoaded = co_await Engine::Ask<bool>([&](auto onLoaded) {
        game.crafts.StartGame(action, eventValues,
                              {.onGameLoaded = onLoaded,
                               .onWantsToClose = cover,
                               .onGameClosed = goHome,
                               .isInCore = craftPayload->questId.empty(),
                               .isFirstPlay = previous == GameState::Initializing,
                               .isNewcomer = game.progress.GetMainBranchLevelNumber() == 1});
    });
    if (isLoaded == true) co_return;
    // With a payload from CraftFor() this records the quest as finished, so a craft that can't be
    // loaded doesn't hold it up. The flush has to come before the throw, which ends the routine.
    craftPayload->done(false);
    game.storage.Flush();
    throw std::runtime_error("There is no craft for " + action.EnvironmentId);
}

Engine::Routine QuonStateSwitcher::OnLeave(GameState to) {
    // On the way home the minigame isn't destroyed here; only a switch to another state does it.
    if (to != GameState::Design) game.crafts.DestroyLastMinigame();
    return {};
}

} // namespace Dodi
