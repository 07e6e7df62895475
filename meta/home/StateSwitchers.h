#pragma once

#include "engine/time/OwnRoutine.h"
#include "meta/quests/QuestTaskData.h"
#include "rooms/config/RoomType.h"
#include "ui/states/GameState.h"

namespace Dodi {

class Home;
class MainManager;
class MetaLowpassManager;
class RoomPreview;
struct Quest;

/// First state of the game, behind the loading screen: sets up the device and counts the start. On leaving, it preloads
/// pictures for the list of rooms.
class InitializeStateSwitcher final : public GameStateSwitcher {
public:
    explicit InitializeStateSwitcher(MainManager& game) : game(game) {}
    Engine::Routine OnEnter(GameState previous, Payload payload, LoadingTask& loading) override;
    Engine::Routine OnLeave(GameState next) override;

private:
    MainManager& game;
};

/// Payload for the preview of another room.
struct DesignStatePayload final : StatePayload {
    explicit DesignStatePayload(RoomType previewRoom) : PreviewRoomType(previewRoom) {}
    RoomType PreviewRoomType;
};

/// State in which the player is at home, or previews another room. The home screen is created anew each time.
class DesignStateSwitcher final : public GameStateSwitcher {
public:
    explicit DesignStateSwitcher(MainManager& game);
    ~DesignStateSwitcher() override;

    /// Always false for newcomers.
    bool IsNothingHappening() const override;
    Engine::Routine OnEnter(GameState previous, Payload payload, LoadingTask& loading) override;
    Engine::Routine OnAfterEnter(GameState previous) override;
    void OnFadeOutComplete(GameState previous) override;
    Engine::Routine OnLeave(GameState next) override;

private:
    MainManager& game;
    std::unique_ptr<Home> home;
    std::unique_ptr<RoomPreview> preview;             // set instead of `home` during a preview
    std::unique_ptr<MetaLowpassManager> musicLowpass; // muffles the music in some tabs and windows
};

/// Payload that names the state after the level. Without it, the player returns to where they came from.
struct Match3SwitchPayload final : StatePayload {
    explicit Match3SwitchPayload(GameState returnState) : returnState(returnState) {}
    GameState returnState;
};

/// Payload that replaces the next level with another one. The player's progress counts it as the next level.
struct Match3EndContentSwitchPayload final : StatePayload {
    explicit Match3EndContentSwitchPayload(std::string levelUid) : LevelUid(std::move(levelUid)) {}
    std::string LevelUid;
};

/// State in which the player plays a level.
class Match3StateSwitcher final : public GameStateSwitcher {
public:
    explicit Match3StateSwitcher(MainManager& game) : game(game) {}

    /// State after the level. An event that ends during a level changes it if the player can't return there.
    GameState ReturnGameState = GameState::Design;

    /// True after the first level, whose start loads everything that levels need.
    bool IsPrepared() const override { return wasEntered; }
    Engine::Routine OnEnter(GameState previous, Payload payload, LoadingTask& loading) override;
    Engine::Routine OnLeave(GameState next) override;

private:
    /// Lets features show something, then leaves the level.
    Engine::Routine Return();
    Engine::Routine ShowExtraSteps();

    MainManager& game;
    bool wasEntered = false;
    Engine::OwnRoutine returning;
    Base::Connection startMeasurement; // measures how long the start of the level takes
};

/// Payload with the craft to play, and a callback for its end.
struct QuonStateSwitchPayload final : StatePayload {
    QuonStateSwitchPayload(QuestActionData action, std::function<void(bool isCompleted)> done,
                           std::string questId = {});
    QuestActionData action;
    std::function<void(bool isCompleted)> done;
    std::string questId; // empty if no quest needs the craft
};

/// Returns the payload for the craft of a quest. When the player is back home, the object appears in the room.
std::shared_ptr<QuonStateSwitchPayload> CraftFor(MainManager& game, const Quest& quest);

/// State in which the player makes something in a craft. It always leads home.
class QuonStateSwitcher final : public GameStateSwitcher {
public:
    explicit QuonStateSwitcher(MainManager& game) : game(game) {}

    Engine::Routine OnEnter(GameState previous, Payload payload, LoadingTask& loading) override;
    Engine::Routine OnLeave(GameState next) override;

private:
    MainManager& game;
    Engine::OwnRoutine covering, leaving;
};

} // namespace Dodi
