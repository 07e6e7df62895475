/*
 * Joins the quests of a room's graph with the player's saved progress. The constructor fixes the
 * list of quests once, with prices and rewards. Statuses aren't held here but read from the shared
 * RoomsState on each call, so a change in the save shows up at once. The pointers handed out lead
 * into that fixed list, so they are valid as long as the object lives.
 */
#include "meta/quests/RoomQuests.h"

#include "app/configs/AbTestConfigs.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "meta/quests/QuestGraph.h"
#include "online/configs/RemoteFeaturesContainer.h"

#include <algorithm>

namespace Dodi {

namespace {

// The first remote config with this quest id replaces the price and both rewards together. Without
// one, the catalogue's values apply and there is no hard currency. The result keeps a pointer to
// `data`, so the catalogue must not move or drop it.
Quest MakeQuest(const QuestTaskData& data) {
    if (const auto* test = AbQuestsRemoteConfig::Instance())
        for (auto& config : test->QuestConfigs)
            if (config.QuestId == data.ID)
                return {&data, config.Price, config.SoftCurrencyReward, config.HardCurrencyReward};
    return {&data, data.Price, data.SoftCurrencyReward, 0};
}

} // namespace

RoomQuests::RoomQuests(RoomsState& state, RoomType room, const QuestGraph& graph, const QuestTaskDataConfig& catalogue)
    : state(state), room(room), graph(graph) {
    for (const QuestNode* node : graph.GetQuestNodes()) {
        const std::string& id = node->QuestId;
        if (const QuestTaskData* data = catalogue.GetItem(id))
            quests.push_back(MakeQuest(*data));
        else
            Engine::Log::Error(Base::Format("Can't find quest with id = {0} for quest graph = {1}", id, graph.name));
    }
    // Other rooms get no new entries in the save. For them StatusOf falls back to NotStarted.
    if (room != state.CurrentRoomId) return;
    RoomState& roomState = state.GetCurrentRoomState();
    for (const Quest& quest : quests)
        if (!roomState.FindQuestState(quest.Id())) roomState.questStates.push_back({.Id = quest.Id()});
}

const Quest* RoomQuests::Find(std::string_view id) const { return Base::FindBy(quests, id, &Quest::Id); }

QuestStatus RoomQuests::StatusOf(const Quest& quest) const {
    RoomState* roomState = state.FindRoomState(room);
    const QuestState* questState = roomState ? roomState->FindQuestState(quest.Id()) : nullptr;
    return questState ? questState->Status : QuestStatus::NotStarted;
}

void RoomQuests::SetStatus(const Quest& quest, QuestStatus status) {
    RoomState& roomState = state.GetCurrentRoomState();
    // The state is looked up again after push_back, since growing the vector can move its
    // elements.
    if (!roomState.FindQuestState(quest.Id())) roomState.questStates.push_back({.Id = quest.Id()});
    roomState.FindQuestState(quest.Id())->Status = status;
    Storage::MarkForSaving<RoomsStorage>();
}

std::vector<const Quest*> RoomQuests::Current() const {
    std::vector<const Quest*> current;
    // A quest that is in the graph but not in the catalogue counts as not completed.
    const auto isCompleted = [this](const std::string& id) {
        const Quest* quest = Find(id);
        return quest && StatusOf(*quest) == QuestStatus::Completed;
    };
    for (const QuestNode* node : graph.GetOpenQuests(isCompleted))
        if (const Quest* quest = Find(node->QuestId); quest && !std::ranges::count(current, quest))
            current.push_back(quest);
    return current;
}

std::vector<const Quest*> RoomQuests::Completed() const {
    std::vector<const Quest*> completed;
    // Follows the order of the save, not that of the graph. GetOpenedSlots relies on this when two
    // quests fill the same slot.
    if (const RoomState* roomState = state.FindRoomState(room))
        for (auto& questState : roomState->questStates)
            if (const Quest* quest = Find(questState.Id); quest && questState.Status == QuestStatus::Completed)
                completed.push_back(quest);
    return completed;
}

bool RoomQuests::IsRoomComplete() const {
    // True as well if the room has no quests at all.
    return std::ranges::all_of(quests, [this](auto& quest) { return StatusOf(quest) == QuestStatus::Completed; });
}

Room::OpenedSlots RoomQuests::GetOpenedSlots() const {
    Room::OpenedSlots slots;
    for (const Quest* quest : Completed())
        for (auto& result : quest->data->QuestCompleteResults) slots[result.SlotId] = result.ObjectId;
    return slots;
}

} // namespace Dodi
