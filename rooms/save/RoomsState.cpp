/*
 * Finds quests and rooms in the saved progress by their ids, and adds a state for the current room
 * when it is first asked for.
 */
#include "rooms/save/RoomsState.h"

#include "app/storage/StorageManager.h"
#include "base/Find.h"

namespace Dodi {

void RoomState::Describe(Base::Fields& f) {
    f("Id", Id)("questStates", questStates)("coinsStates", coinsStates);
    f("RoomStartAnalyticsEventSended", RoomStartAnalyticsEventSended);
}

QuestState* RoomState::FindQuestState(std::string_view id) { return Base::FindBy(questStates, id, &QuestState::Id); }

RoomState* RoomsState::FindRoomState(RoomType roomType) { return Base::FindBy(roomStates, roomType, &RoomState::Id); }

RoomState& RoomsState::GetCurrentRoomState() {
    if (RoomState* known = FindRoomState(CurrentRoomId)) return *known;
    // May move the whole vector, so pointers and references to room states obtained earlier become
    // invalid.
    roomStates.push_back({.Id = CurrentRoomId});
    Storage::MarkForSaving<RoomsStorage>();
    return roomStates.back();
}

} // namespace Dodi
