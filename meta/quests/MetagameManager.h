#pragma once

#include "base/Signal.h"
#include "meta/quests/RoomQuests.h"

#include <map>
#include <optional>

namespace Dodi {

class Analytics;
class Currencies;
class RoomsData;

/// The player's renovation: the current room and its quests.
class MetagameManager final {
public:
    struct Game {
        Currencies& currencies;
        const Analytics& analytics;
    };
    /// A new player begins in the first room. All arguments must outlive this object.
    MetagameManager(const Game& game, const RoomsData& rooms, const QuestTaskDataConfig& catalogue);
    ~MetagameManager();
    /// Must be called after the save or the configs have been replaced.
    void Reload();

    /// Raised at the end of the celebration of a finished room, when the home screen has come back.
    Base::Signal<> OnFinishRoomFlowComplete;

    RoomType CurrentRoomType() const { return state.CurrentRoomId; }
    /// Index of the current room in the main branch; -1 if it isn't there.
    int CurrentRoomIndex() const;
    const RoomsData& Rooms() const { return rooms; }

    /// Quests of the current room.
    RoomQuests& Quests() { return *quests; }
    const RoomQuests& Quests() const { return *quests; }
    /// Returns how many quests the player can pay for, or has paid for already.
    int GetQuestsCountReadyToComplete() const;
    /// Takes the stars for a quest and marks it as started. A quest that was started before costs nothing. Returns
    /// false if the player has too few stars.
    bool TryStartQuest(const Quest& quest);
    /// Marks a quest as completed and pays its rewards. Does nothing if it was completed before.
    void CompleteQuest(const Quest& quest);
    /// Resets a quest, so that it can be done again. The player keeps its rewards.
    void UncompleteQuest(const Quest& quest) { quests->SetStatus(quest, QuestStatus::NotStarted); }
    /// Refills the coins that can be found in the current room.
    void UncompleteEarnedCoins();

    /// Returns the objects that quests have brought to a room, by slot.
    Room::OpenedSlots GetOpenedSlots(RoomType room) const;
    /// Returns None after the last room.
    RoomType GetNextRoomType() const;
    bool IsNextRoomAvailable() const;
    void ChangeCurrentRoom(RoomType room);
    /// Notes that the current room was shown. Returns true the first time.
    bool MarkRoomShown();

private:
    RoomType LastKnownRoom() const;
    const QuestGraph& GraphOf(RoomType room) const;
    void SendEvent(const std::string& name, const Quest& quest, const std::string& priceKey) const;

    const Game game;
    const RoomsData& rooms;
    const QuestTaskDataConfig& catalogue;
    RoomsState& state;
    mutable std::map<RoomType, std::shared_ptr<QuestGraph>> graphs; // with the connections for this player's test group
    std::optional<RoomQuests> quests;
};

} // namespace Dodi
