#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "rooms/boxes/UnpackingAction.h"
#include "rooms/finaleffect/RoomObjectsFinalEffect.h"

#include <functional>
#include <memory>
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
struct RewardInfo;

/// How the player comes to his tasks.
struct TasksOpening {
    bool isTutorial = false;                 // he is shown which to touch, and cannot leave
    std::function<void()> roomFinished = {}; // all is done: the chest opens, and then it is called
    std::function<void()> closed = {};
    bool hasAdsChest = false; // he also sees the one that films fill
    ShowingQueueType way{};   // at once, in place of what is shown
};

/// What the player does in his room: he looks at his tasks, pays for one, works on it, and its thing comes. With the
/// last one the room is finished, which is celebrated.
class QuestFlow final {
public:
    QuestFlow(MainManager& game, Home& home, RoomManager& rooms);
    QuestFlow(const QuestFlow&) = delete;
    ~QuestFlow();

    void ShowWindow(TasksOpening opening = {});
    /// He has asked, or has too few stars for a task. Levels bring them.
    void ShowEarnStars(bool hasAsked);
    /// Brings its things into the room. Several may be on their way.
    void Complete(const Quest& quest);

    /// He has all of the screen for it.
    bool IsUnpacking() const;
    /// A thing is unpacked or on its way into the room, or the room is being finished.
    bool IsBusy() const;
    /// It can be seen on its way into the room, and then its stars on theirs to the button of the tasks.
    bool IsThingComing() const { return !completeQuestsSlots.empty() || areStarsFlying; }
    /// The player has its coins, and sees them when he opens it.
    bool IsChestToCome() const { return isChestToCome; }
    /// It was celebrated just now.
    bool IsRoomFinished() const { return isRoomFinished; }

private:
    /// With what there is to do now, and what the player has seen there last.
    void Fill(TasksWindow& window, const TasksOpening& opening);
    void Listen(TasksWindow& window);
    void Start(const Quest& quest);
    void Begin(const Quest& quest);
    /// The task that a film does.
    void WatchFilm();
    /// The player unpacks the things of a quest himself.
    void StartBox(const Quest& quest);
    void ThingIsThere(const RoomObjectSlot& slot);
    /// Stars fly from the last thing to the tasks.
    void PlayFinalEffect(const RoomObjectSlot& slot);
    /// The last stars need so many seconds.
    void QuestIsOver(float seconds);
    void StarsHaveLanded();
    Engine::Routine FinishRoom(float seconds);
    std::vector<RewardInfo> RoomReward() const;

    MainManager& game;
    Home& home;
    RoomManager& rooms;
    std::vector<std::string> seenQuests;                    // when the player last looked at his tasks
    std::vector<const RoomObjectSlot*> completeQuestsSlots; // that are still to come, the last one of each quest
    bool areStarsFlying = false, isChestToCome = false, isRoomFinished = false;
    int starsOfLastTask = 0; // that the room ends with
    std::unique_ptr<UnpackingAction> unpacking;
    RoomObjectsFinalEffectManager finalEffect;
    Engine::OwnRoutine advertising, finishing;
    Base::Connections events, windowEvents;
};

} // namespace Dodi
