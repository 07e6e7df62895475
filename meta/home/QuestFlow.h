#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "rooms/boxes/UnpackingAction.h"
#include "rooms/finaleffect/RoomObjectsFinalEffect.h"
#include "ui/frames/InputManager.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Dodi {

class Home;
class MainManager;
class RoomManager;
class RoomObjectSlot;
class TasksWindow;
enum class ShowingQueueType;
struct Quest;
struct QuestTaskData;
struct RewardInfo;

/// How the tasks window opens, which lists the current quests.
struct TasksOpening {
    bool isTutorial = false;                   // a hand points at the quest to choose, and the window can't be closed
    std::function<void()> onRoomFinished = {}; // set after the last quest: called when the bar is full
    std::function<void()> onClosed = {};
    ShowingQueueType queueType{}; // by default the window replaces the one that is open
};

/// Runs the quests of a room: the tasks window, the payment, the work itself, and the object that appears afterwards.
/// The last quest ends with a celebration of the finished room.
class QuestFlow final {
public:
    QuestFlow(MainManager& game, Home& home, RoomManager& rooms);
    QuestFlow(const QuestFlow&) = delete;
    ~QuestFlow();

    void ShowWindow(TasksOpening opening = {});
    /// Opens the window that sends the player to levels to earn stars. `isOpenedByPlayer` is false if it opens because
    /// a quest was too expensive.
    void ShowEarnStars(bool isOpenedByPlayer);
    /// Completes a quest and shows its objects in the room. Objects of several quests may appear at the same time.
    void Complete(const Quest& quest);

    /// True while an object is unpacked or appears, or the finished room is celebrated.
    bool IsBusy() const;
    /// True while an object appears, or its stars fly to the tasks button.
    bool IsObjectAppearing() const { return !completeQuestsSlots.empty() || areStarsFlying; }
    /// True if the reward for the finished room has been paid, but the player hasn't opened its chest yet. Counters
    /// leave the coins out until then.
    bool IsChestPending() const { return isChestPending; }
    /// True if the room was finished during this visit.
    bool IsRoomFinished() const { return isRoomFinished; }

private:
    /// Returns the offer of a video ad beside the quests, or null.
    const QuestTaskData* FilmAmongTasks() const;
    /// Shows the current quests, and how they replace those that the player saw last.
    void Fill(TasksWindow& window, const TasksOpening& opening);
    void Listen(TasksWindow& window);
    void Start(const Quest& quest);
    void StartWork(const Quest& quest);
    /// Plays the video ad that the tasks window offers beside the quests, and gives the player its reward.
    void WatchFilm();
    /// Lets the player unpack the objects of a quest from a box.
    void StartBox(const Quest& quest);
    void OnObjectAppeared(const RoomObjectSlot& slot);
    /// Lets stars fly from the last object of a quest to the tasks button.
    void PlayFinalEffect(const RoomObjectSlot& slot);
    /// Called when all objects of a quest have appeared. `seconds` is how long its stars still fly.
    void OnQuestFinished(float seconds);
    void OnStarsLanded();
    Engine::Routine FinishRoom(float seconds);
    std::vector<RewardInfo> RoomReward() const;

    MainManager& game;
    Home& home;
    RoomManager& rooms;
    std::vector<std::string> seenQuests;                    // ids of the quests that the player saw last
    std::vector<const RoomObjectSlot*> completeQuestsSlots; // slots whose objects are still appearing
    bool areStarsFlying = false, isChestPending = false, isRoomFinished = false;
    int starsOfLastTask = 0; // reward of the quest that has finished the room; 0 = none, or shown already
    std::unique_ptr<UnpackingAction> unpacking;
    std::optional<InputLock> swipeLock; // while the player unpacks a box
    RoomObjectsFinalEffectManager finalEffect;
    Engine::OwnRoutine advertising, finishing;
    Base::Connections events, windowEvents;
};

} // namespace Dodi
