#include "merge/rules/QuestIdeas.h"

#include "engine/app/Log.h"

namespace MergeGame {

namespace {

/// Returns a priority: the higher, the closer the player is to completing the quest. 0: unsuitable.
int PriorityOf(const TargetStageList& quest, QuestItemType kind, const BoardLogic& board, const auto& isSold) {
    const auto& targets = quest.StageList;
    if (kind == QuestItemType::FillersMaxLevel) {
        const auto isOnBoard = [&board](const QuestTarget& target) {
            return std::ranges::count_if(board.ObjectsList(), [&](auto& item) {
                       return item->Type == target.Type && item->Stage() == target.Stage && item->CanMove() &&
                              !item->Cell->Has(BlockerConstrain::BlockCellForMerge) && !item->IsBubbled();
                   }) >= target.Count;
        };
        return std::ranges::all_of(targets, isOnBoard) ? 1 : 0;
    }
    // Counts the items that would merge with such an item: equal ones, and piggies that want it.
    const auto countPartners = [&board](const QuestTarget& target, int stage) {
        return std::ranges::count_if(board.ObjectsList(), [&](auto& item) {
            return item->CanMerge({target.Type, stage});
        });
    };
    if (!std::ranges::all_of(targets, [&](auto& t) { return board.IsObjectKnown(t.Type, t.Stage); })) return 0;
    if (kind == QuestItemType::Paywalls) {
        if (std::ranges::all_of(targets, [&](auto& t) { return isSold(t.Type, t.Stage); })) return 4;
        const auto isAvailable = [&](auto& t) { return isSold(t.Type, t.Stage) || countPartners(t, t.Stage); };
        return std::ranges::all_of(targets, isAvailable) ? 3 : 1;
    }
    const auto readyCount =
        std::ranges::count_if(targets, [&](auto& t) { return countPartners(t, t.Stage) >= t.Count; });
    if (readyCount == static_cast<std::ptrdiff_t>(targets.size())) return 4;
    if (readyCount) return 3;
    const auto isBegun = [&](auto& t) {
        for (int stage = t.Stage; stage >= 0; --stage)
            if (countPartners(t, stage)) return true;
        return false;
    };
    return std::ranges::all_of(targets, isBegun) ? 2 : 1;
}

/// Chooses a quest at random. There is a new random number for each quest, so those with a low weight come a bit more
/// often than their weight says.
std::optional<TargetStageList> GetRandomQuest(std::vector<const TargetStageList*> quests, Randomizer& chance) {
    chance.Shuffle(quests);
    int totalWeight = 0, weightSum = 0;
    for (const TargetStageList* quest : quests) totalWeight += quest->RandomWeight;
    for (const TargetStageList* quest : quests)
        if ((weightSum += quest->RandomWeight) >= chance.Choose(totalWeight + 1)) return *quest;
    Engine::Log::Message("Randomized quest is null");
    return {};
}

} // namespace

std::optional<TargetStageList> GenerateQuest(const QuestConfig& chain, const BoardLogic& board,
                                             const std::function<bool(ObjectType type, int stage)>& isSold) {
    std::vector<const TargetStageList*> best;
    int priority = 1;
    for (const TargetStageList& candidate : chain.Targets) {
        const int candidatePriority = PriorityOf(candidate, chain.Kind, board, isSold);
        if (candidatePriority > priority) {
            priority = candidatePriority;
            best.clear();
        }
        if (candidatePriority == priority) best.push_back(&candidate);
    }
    if (best.empty() && chain.Kind == QuestItemType::FillersMaxLevel) return {};
    return GetRandomQuest(std::move(best), board.Chance);
}

} // namespace MergeGame
