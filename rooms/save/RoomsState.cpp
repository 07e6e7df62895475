#include "rooms/save/RoomsState.h"

#include "app/storage/StorageManager.h"

#include <algorithm>

namespace Dodi {

namespace {
template <class List, class Key, class Field>
auto* Find(List& list, const Key& key, Field field) {
    const auto found = std::ranges::find(list, key, field);
    return found == list.end() ? nullptr : &*found;
}
} // namespace

void RoomState::Describe(Base::Fields& f) {
    f("Id", Id)("questStates", questStates)("coinsStates", coinsStates);
    f("RoomStartAnalyticsEventSended", RoomStartAnalyticsEventSended);
}

QuestState* RoomState::FindQuestState(std::string_view id) { return Find(questStates, id, &QuestState::Id); }

RoomState* RoomsState::FindRoomState(RoomType roomType) { return Find(roomStates, roomType, &RoomState::Id); }

RoomState& RoomsState::GetCurrentRoomState() {
    if (RoomState* known = FindRoomState(CurrentRoomId)) return *known;
    roomStates.push_back({.Id = CurrentRoomId});
    Storage::MarkForSaving<RoomsStorage>();
    return roomStates.back();
}

} // namespace Dodi
