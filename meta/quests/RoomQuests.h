#pragma once

#include "meta/quests/QuestTaskData.h"
#include "rooms/room/Room.h"
#include "rooms/save/RoomsState.h"

namespace Dodi {

class QuestGraph;

/// A task of the present room, at the price that holds for this player.
struct Quest {
    const QuestTaskData* data;
    int Price, SoftCurrencyReward, HardCurrencyReward;

    const std::string& Id() const { return data->ID; }
};

/// What there is to do in a room, and what has been done.
class RoomQuests {
public:
    /// All must live longer.
    RoomQuests(RoomsState& state, RoomType room, const QuestGraph& graph, const QuestTaskDataConfig& catalogue);

    RoomType Room() const { return room; }
    const std::vector<Quest>& All() const { return quests; }
    /// Null when the room has no such quest.
    const Quest* Find(std::string_view id) const;

    /// The player can do them now, or has begun to.
    std::vector<const Quest*> Current() const;
    std::vector<const Quest*> Completed() const;
    /// Quests that it had once, in an older game, don't count.
    bool IsRoomComplete() const;

    QuestStatus StatusOf(const Quest& quest) const;
    void SetStatus(const Quest& quest, QuestStatus status);

    /// What the completed quests have brought. The last one counts where several have filled a place.
    Room::OpenedSlots GetOpenedSlots() const;

private:
    RoomsState& state;
    const RoomType room;
    const QuestGraph& graph;
    std::vector<Quest> quests; // in the order of the graph
};

} // namespace Dodi
