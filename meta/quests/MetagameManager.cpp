/*
 * Manages the room that the player renovates: which one is current, the state of its quests, and
 * the stars and coins that they cost and pay. ChangeCurrentRoom() builds the quests from the saved
 * state and the graph of the room; the other methods use them without a check, so each path
 * through Reload() has to end there. A quest goes through TryStartQuest(), which takes its price,
 * and then CompleteQuest(), which pays its rewards; both report to analytics.
 */
#include "meta/quests/MetagameManager.h"

#include "app/analytics/Analytics.h"
#include "app/configs/AbTestConfigs.h"
#include "app/economy/Currencies.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "meta/quests/QuestGraph.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "rooms/config/RoomsData.h"

#include <algorithm>

namespace Dodi {

MetagameManager::MetagameManager(const Game& game, const RoomsData& rooms, const QuestTaskDataConfig& catalogue)
    : game(game), rooms(rooms), catalogue(catalogue), state(Storage::GetOrCreate<RoomsStorage>().roomsStates) {
    Reload();
}

MetagameManager::~MetagameManager() = default;

void MetagameManager::Reload() {
    // The quests were built with a graph from the cache, so they go before it. Clearing the cache
    // makes GraphOf() apply the current configs again.
    quests.reset();
    graphs.clear();
    ChangeCurrentRoom(rooms.FindBranch(state.CurrentRoomId) ? state.CurrentRoomId : LastKnownRoom());
}

/// Returns the last room of the main branch that the player has entered, or else the first one. A save of another
/// version may name a current room that this version does not have.
RoomType MetagameManager::LastKnownRoom() const {
    const auto& sequence = rooms.branches.at(0).roomsSequence;
    // Searches from the end: if rooms A, B and C are in order and only A and B have a saved state,
    // this finds B.
    const auto last = std::find_if(sequence.rbegin(), sequence.rend(),
                                   [this](RoomType room) { return state.FindRoomState(room) != nullptr; });
    return last == sequence.rend() ? sequence.at(0) : *last;
}

int MetagameManager::CurrentRoomIndex() const {
    auto& sequence = rooms[BranchType::Main].roomsSequence;
    const auto found = std::ranges::find(sequence, state.CurrentRoomId);
    return found == sequence.end() ? -1 : static_cast<int>(found - sequence.begin());
}

const QuestGraph& MetagameManager::GraphOf(RoomType room) const {
    // The entry is created empty and filled below. References into a std::map survive later
    // insertions, so a returned graph stays valid until Reload() clears the map.
    auto& graph = graphs[room];
    if (graph) return *graph;
    const auto original = Engine::App().content.Load<QuestGraph>(rooms[room].questGraph);
    // The connections of a test group go into a copy, so the loaded asset keeps its own. If
    // loading fails, an empty graph is cached instead.
    graph = original ? std::shared_ptr(Engine::App().content.CopyOf(*original)) : std::make_shared<QuestGraph>();
    if (const auto* test = AbQuestsRemoteConfig::Instance())
        for (auto& config : test->QuestGraphConfigs)
            if (config.RoomType == static_cast<std::int32_t>(room) && !config.Json.empty())
                graph->LoadFromJson(config.Json);
    // Each config that loads replaces all connections, so the last valid one for the room wins. A
    // faulty one leaves the graph as it was.
    return *graph;
}

void MetagameManager::ChangeCurrentRoom(RoomType room) {
    const QuestGraph& graph = GraphOf(room);
    if (state.CurrentRoomId != room) {
        state.CurrentRoomId = room;
        Storage::MarkForSaving<RoomsStorage>();
    }
    // Rebuilt even if the room is the same, since Reload() relies on it to fill the quests.
    quests.emplace(state, room, graph, catalogue);
}

Room::OpenedSlots MetagameManager::GetOpenedSlots(RoomType room) const {
    // A missing state is only logged; the slots are still worked out below, from a temporary
    // RoomQuests that leaves the current quests alone.
    if (room != state.CurrentRoomId && !state.FindRoomState(room))
        Engine::Log::Error("Can't find roomState for previewRoom: " + std::string(Base::NameOf(room)));
    return RoomQuests(state, room, GraphOf(room), catalogue).GetOpenedSlots();
}

RoomType MetagameManager::GetNextRoomType() const { return rooms.GetNextRoomType(state.CurrentRoomId); }

bool MetagameManager::IsNextRoomAvailable() const {
    const RoomPrefab* next = rooms[BranchType::Main].Find(GetNextRoomType());
    // A room may be listed without a link to its prefab, and then it does not count as available.
    return next && bool(next->assetReferenceRoom);
}

int MetagameManager::GetQuestsCountReadyToComplete() const {
    const int stars = game.currencies.GetSoftCurrency();
    // Each quest is compared with the full number of stars: with 3 stars, two quests of price 2
    // both count, though only one can be paid.
    return static_cast<int>(std::ranges::count_if(quests->Current(), [this, stars](const Quest* quest) {
        return quests->StatusOf(*quest) == QuestStatus::Started || quest->Price <= stars;
    }));
}

bool MetagameManager::TryStartQuest(const Quest& quest) {
    const bool isNew = quests->StatusOf(quest) == QuestStatus::NotStarted;
    // Payment comes before the change of status, so a failed one leaves the quest unstarted. Free
    // quests skip it.
    if (isNew && quest.Price > 0 && !game.currencies.TrySpendSoftCurrency(quest.Price, false)) {
        SendEvent("quest_attempt", quest, "cost");
        return false;
    }
    if (isNew) quests->SetStatus(quest, QuestStatus::Started);
    // also sent when the player continues a started quest
    SendEvent("currency_spend_soft", quest, "product_soft_spend_amount");
    SendEvent("quest_start", quest, "cost");
    Storage::GetOrCreate<CommonStorage>().AnalyticsQuestId = quest.Id();
    Storage::MarkForSaving<CommonStorage>();
    return true;
}

void MetagameManager::CompleteQuest(const Quest& quest) {
    // Keeps a repeated call from paying the rewards twice.
    if (quests->StatusOf(quest) == QuestStatus::Completed) return;
    SendEvent("quest_complete", quest, "");
    quests->SetStatus(quest, QuestStatus::Completed);
    game.currencies.AddSoftCurrency(quest.SoftCurrencyReward, false);
    game.currencies.AddHardCurrency(quest.HardCurrencyReward, ExpenseType::Free, "quest", false);
}

void MetagameManager::UncompleteEarnedCoins() {
    for (auto& slot : state.GetCurrentRoomState().coinsStates) slot.CoinsEarned = 0;
    Storage::MarkForSaving<RoomsStorage>();
}

bool MetagameManager::MarkRoomShown() {
    RoomState& room = state.GetCurrentRoomState();
    // The exchange returns the old value, so only the first call for a room gets past this line
    // and saves.
    if (std::exchange(room.RoomStartAnalyticsEventSended, true)) return false;
    Storage::MarkForSaving<RoomsStorage>();
    return true;
}

void MetagameManager::SendEvent(const std::string& name, const Quest& quest, const std::string& priceKey) const {
    auto& results = quest.data->QuestCompleteResults;
    Engine::Json values = game.analytics.CommonValues();
    values.Set("quest_id", quest.Id());
    if (!priceKey.empty()) values.Append(priceKey, quest.Price);
    if (name == "currency_spend_soft") {
        // Only the first result is reported. A quest without results sends -1 for both ids.
        const QuestCompleteResult result =
            results.empty() ? QuestCompleteResult{.SlotId = -1, .ObjectId = -1} : results[0];
        // The object comes before the slot: object 7 in slot 2 ends in ".7.2".
        values["product_soft_spend_id"] =
            Base::Format("{0}.{1}.{2}", Base::NameOf(state.CurrentRoomId), result.ObjectId, result.SlotId);
        // Read after TryStartQuest() has taken the price: 5 stars less a price of 2 are sent as 3.
        values["soft_balance"] = game.currencies.GetSoftCurrency();
    }
    game.analytics.SendMetaEvent(name, values);
}

} // namespace Dodi
