#pragma once

#include "meta/quests/RoomQuests.h"

#include <map>
#include <optional>

namespace Dodi {

class Analytics;
class Currencies;
class RoomsData;

/// The player's work on the house: in which room he is, and what he has done there.
class MetagameManager final {
public:
    struct Game {
        Currencies& currencies;
        const Analytics& analytics;
    };
    /// A new player begins in the first room.
    MetagameManager(const Game& game, const RoomsData& rooms, const QuestTaskDataConfig& catalogue);
    ~MetagameManager();
    /// Another save has taken the place of the one that was there, or the configs are others.
    void Reload();

    RoomType CurrentRoomType() const { return state.CurrentRoomId; }
    /// In the order of the main branch; -1 when it isn't there.
    int CurrentRoomIndex() const;
    const RoomsData& Rooms() const { return rooms; }

    /// Of the present room.
    RoomQuests& Quests() { return *quests; }
    const RoomQuests& Quests() const { return *quests; }
    /// Those that the player can pay for, or has.
    int GetQuestsCountReadyToComplete() const;
    /// Takes the stars, and notes that the quest has begun; one that has begun already costs nothing. False, and
    /// nothing is taken, when there are not enough.
    bool TryStartQuest(const Quest& quest);
    /// Pays the rewards. Once.
    void CompleteQuest(const Quest& quest);
    /// It waits to be done once more. What it has brought stays.
    void UncompleteQuest(const Quest& quest) { quests->SetStatus(quest, QuestStatus::NotStarted); }
    /// The things of the present room have all their coins again.
    void UncompleteEarnedCoins();

    /// What another room looks like that the player knows.
    Room::OpenedSlots GetOpenedSlots(RoomType room) const;
    /// None after the last one.
    RoomType GetNextRoomType() const;
    bool IsNextRoomAvailable() const;
    void ChangeCurrentRoom(RoomType room);
    /// Answers whether it is the first time.
    bool RoomShown();

private:
    const QuestGraph& GraphOf(RoomType room) const;
    void SendEvent(const std::string& name, const Quest& quest, const std::string& priceKey) const;

    const Game game;
    const RoomsData& rooms;
    const QuestTaskDataConfig& catalogue;
    RoomsState& state;
    mutable std::map<RoomType, std::shared_ptr<QuestGraph>> graphs; // with the connections of this player
    std::optional<RoomQuests> quests;
};

} // namespace Dodi
