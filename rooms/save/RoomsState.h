#pragma once

#include "app/storage/StorageItem.h"
#include "rooms/config/RoomType.h"

#include <string>
#include <string_view>
#include <vector>

namespace Dodi {

enum class QuestStatus : std::int32_t { NotStarted, Started, Completed };

struct QuestState {
    std::string Id;
    QuestStatus Status = QuestStatus::NotStarted;
    bool RewardPresented = false;
    void Describe(Base::Fields& f) { f("Id", Id)("Status", Status)("RewardPresented", RewardPresented); }
};

/// Coins that the player has collected from the object of one slot.
struct RoomSlotCoinsState {
    std::int32_t SlotId = 0, CoinsEarned = 0;
    void Describe(Base::Fields& f) { f("SlotId", SlotId)("CoinsEarned", CoinsEarned); }
};

/// How far the player has come in a room.
struct RoomState {
    RoomType Id = RoomType::None;
    std::vector<QuestState> questStates;
    std::vector<RoomSlotCoinsState> coinsStates;
    bool RoomStartAnalyticsEventSended = false;

    /// Null for a quest that has no state yet.
    QuestState* FindQuestState(std::string_view id);
    void Describe(Base::Fields& f);
};

struct RoomsState {
    RoomType CurrentRoomId = RoomType::None;
    std::vector<RoomState> roomStates; // of the rooms that were entered, in that order

    /// Null for a room that was never entered.
    RoomState* FindRoomState(RoomType roomType);
    /// Returns the state of the current room; creates it if there is none.
    RoomState& GetCurrentRoomState();
    void Describe(Base::Fields& f) { f("CurrentRoomId", CurrentRoomId)("roomStates", roomStates); }
};

/// Save record of the player's progress in all rooms.
class RoomsStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "MetaRooms";
    static constexpr int StorageVersion = 1;

    RoomsState roomsStates;
    void Describe(Base::Fields& f) override { f("roomsStates", roomsStates); }
};

} // namespace Dodi
