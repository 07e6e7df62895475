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

/// Before anything can be seen: the device is set up for the game, and the start is counted. What the player may soon
/// look at is loaded from then on.
class InitializeStateSwitcher final : public GameStateSwitcher {
public:
    explicit InitializeStateSwitcher(MainManager& game) : game(game) {}
    Engine::Routine OnEnter(GameState previous, Payload payload, LoadingTask& loading) override;
    Engine::Routine OnLeave(GameState next) override;

private:
    MainManager& game;
};

/// To look at another room, as it was renovated.
struct DesignStatePayload final : StatePayload {
    explicit DesignStatePayload(RoomType previewRoom) : PreviewRoomType(previewRoom) {}
    RoomType PreviewRoomType;
};

/// The player's house. It is built anew each time that he comes.
class DesignStateSwitcher final : public GameStateSwitcher {
public:
    explicit DesignStateSwitcher(MainManager& game);
    ~DesignStateSwitcher() override;

    /// Not while he learns to play.
    bool IsNothingHappening() const override;
    Engine::Routine OnEnter(GameState previous, Payload payload, LoadingTask& loading) override;
    Engine::Routine OnAfterEnter(GameState previous) override;
    void OnFadeOutComplete(GameState previous) override;
    Engine::Routine OnLeave(GameState next) override;

private:
    MainManager& game;
    std::unique_ptr<Home> home;
    std::unique_ptr<RoomPreview> preview;           // in place of it
    std::unique_ptr<MetaLowpassManager> musicSteps; // a level has its own
};

/// Where to go after the level; else it is where the player came from.
struct Match3SwitchPayload final : StatePayload {
    explicit Match3SwitchPayload(GameState returnState) : returnState(returnState) {}
    GameState returnState;
};

/// Plays this level in place of the next one, which then counts as played.
struct Match3EndContentSwitchPayload final : StatePayload {
    explicit Match3EndContentSwitchPayload(std::string levelUid) : LevelUid(std::move(levelUid)) {}
    std::string LevelUid;
};

class Match3StateSwitcher final : public GameStateSwitcher {
public:
    explicit Match3StateSwitcher(MainManager& game) : game(game) {}

    /// Events may end while a level is played that was begun from them.
    GameState ReturnGameState = GameState::Design;

    /// What levels are made of is loaded with the first one.
    bool IsPrepared() const override { return wasEntered; }
    Engine::Routine OnEnter(GameState previous, Payload payload, LoadingTask& loading) override;
    Engine::Routine OnLeave(GameState next) override;

private:
    /// Features may have something to show first.
    Engine::Routine Return();
    Engine::Routine ShowExtraSteps();

    MainManager& game;
    bool wasEntered = false;
    Engine::OwnRoutine returning;
    Base::Connection firstStart; // of the level
};

/// What is to be made, and who wants to know whether it was.
struct QuonStateSwitchPayload final : StatePayload {
    QuonStateSwitchPayload(QuestActionData action, std::function<void(bool isCompleted)> done,
                           std::string questId = {});
    QuestActionData action;
    std::function<void(bool isCompleted)> done;
    std::string questId; // if it is for one
};

/// For a quest. What is made comes into the room when the player is at home.
std::shared_ptr<QuonStateSwitchPayload> CraftFor(MainManager& game, const Quest& quest);

/// In a craft. It leads home, and what was made comes into the room there.
class QuonStateSwitcher final : public GameStateSwitcher {
public:
    explicit QuonStateSwitcher(MainManager& game) : game(game) {}

    Engine::Routine OnEnter(GameState previous, Payload payload, LoadingTask& loading) override;
    Engine::Routine OnLeave(GameState next) override;

private:
    MainManager& game;
    Engine::OwnRoutine covering;
};

} // namespace Dodi
