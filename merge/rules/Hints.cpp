#include "merge/rules/Hints.h"

#include "merge/rules/Generators.h"

namespace MergeGame {

TutorialHighlightLogic::TutorialHighlightLogic(BoardLogic& board, const MergeControlLogic& control)
    : board(board), control(control), idle(board.Config.AfkTimerDuration) {
    connections += board.Happened.Subscribe([this](EventType event, const ObjectLogic*) {
        if (event == EventType::Tap) EndIdling();
    });
    connections += board.Spawned.Subscribe(
        [this](ObjectLogic&, const Arrival& arrival) { hasNew |= arrival.way != Arrival::Way::Loaded; });
}

void TutorialHighlightLogic::EndIdling() {
    idle = 0;
    isIdle = false;
    toTap = -1;
}

void TutorialHighlightLogic::Press(bool isDown) {
    EndIdling();
    waited = 0;
    isPressed = isDown;
}

/// Not chests and others that only give something as well.
static bool IsGenerator(const ObjectLogic* item) {
    return item->Skin().itemDefaultDescriptionKey == "merge_game_generator_description";
}

TutorialHighlightLogic::Move TutorialHighlightLogic::FindMove() const {
    std::vector<ObjectLogic*> sources, targets;
    for (auto& item : board.ObjectsList()) {
        if (item->Busy || item.get() == control.MovingObject() || IsQuestTarget(item->Type, item->Stage())) continue;
        const CellLogic& cell = *item->Cell;
        if (!cell.ChildBlocker && board.Restriction.IsObjectFreeForOut(*item)) sources.push_back(item.get());
        if ((!cell.ChildBlocker || cell.ChildBlocker->Stage() == 0) && board.Restriction.IsObjectFreeForIn(cell))
            targets.push_back(item.get());
    }
    std::ranges::stable_sort(sources, {}, [](const ObjectLogic* item) { return std::pair(item->Type, item->Stage()); });
    const auto first = std::ranges::find_if(sources, IsGenerator);
    if (first != sources.end()) std::rotate(sources.begin(), first, first + 1);
    for (ObjectLogic* source : sources) {
        Move move{source, {}};
        for (ObjectLogic* target : targets)
            if (target->CanMergeIn(*source) && source->CanMergeOut(*target)) move.partners.push_back(target);
        if (!move.partners.empty()) return move;
    }
    return {};
}

TutorialHighlightLogic::Pair TutorialHighlightLogic::GetPairs() {
    const Move move = FindMove();
    if (move.partners.empty()) return {};
    const Pair pair{move.item, move.partners[partner % move.partners.size()]};
    if (!IsGenerator(pair.first) && !IsGenerator(pair.second)) ++partner;
    partner %= move.partners.size();
    return pair;
}

void TutorialHighlightLogic::Tick(float seconds) {
    // What has just come is shown soon, also when a tap has brought it.
    if (std::exchange(hasNew, false)) waited = std::max(0.0f, board.Config.HintWaitingTime - 1);
    if (isPressed || control.MovingObject() || !board.IsMainTutorialCompleted) return;
    constexpr float IdleSeconds = 3;
    idle += seconds;
    const bool isJustIdle = idle >= IdleSeconds && !std::exchange(isIdle, true);
    if (isJustIdle && !board.HasActiveTutorial && FindMove().partners.empty())
        if (const ObjectLogic* generator = FindGenerator()) toTap = generator->RuntimeId;
    waited += seconds;
    if (waited < board.Config.HintWaitingTime) return;
    waited = 0;
    if (const Pair pair = IsDarkened() ? Pair() : GetPairs()) HintShown.Raise(*pair.first, *pair.second);
}

const ObjectLogic* TutorialHighlightLogic::FindGenerator() const {
    for (auto& item : board.ObjectsList()) {
        const bool isGenerator = item->Type == ObjectType::DefaultObject1Mail && item->Get<GeneratorAddon>();
        if (isGenerator && item->CanMove() && !item->IsBubbled()) return item.get();
    }
    return nullptr;
}

// --- piggies

PigsBubbleLogic::PigsBubbleLogic(BoardLogic& board, const MergeControlLogic& control) : board(board), control(control) {
    const auto offer = [this](const ObjectLogic& food) {
        for (auto& item : this->board.ObjectsList()) {
            const auto* piggy = item->Get<MultiMergeAddon>();
            if (piggy && !item->Cell->ChildBlocker && piggy->Wants(food)) return Talk(*item);
        }
    };
    connections += board.Spawned.Subscribe([offer](ObjectLogic& item, const Arrival& arrival) {
        if (arrival.way != Arrival::Way::Loaded) offer(item);
    });
    connections += board.Changed.Subscribe([offer](ObjectLogic& item, ItemChange change) {
        if (change == ItemChange::Merged || change == ItemChange::Transformed) offer(item);
    });
}

void PigsBubbleLogic::Talk(const ObjectLogic& piggy) {
    constexpr float TalkSeconds = 4;
    talkers[piggy.RuntimeId] = TalkSeconds;
    sinceLast = 0;
}

bool PigsBubbleLogic::IsTalking(const ObjectLogic& piggy) const {
    if (!piggy.Get<MultiMergeAddon>() || !piggy.Cell || piggy.Cell->ChildBlocker) return false;
    const ObjectLogic* const selected = control.SelectedObject();
    if (selected == &piggy) return true;
    const bool wouldCoverIt = selected && selected->Cell == board.GetCell(piggy.Cell->X, piggy.Cell->Y + 1);
    return talkers.contains(piggy.RuntimeId) && !wouldCoverIt;
}

void PigsBubbleLogic::Tick(float seconds) {
    constexpr float Interval = 30;
    for (auto& [id, left] : talkers) left -= seconds;
    std::erase_if(talkers, [](auto& talker) { return talker.second <= 0; });
    if (const ObjectLogic* selected = control.SelectedObject()) talkers.erase(selected->RuntimeId); // as long as it is
    sinceLast += seconds;
    if (sinceLast < Interval) return;
    sinceLast = 0;
    std::vector<const ObjectLogic*> piggies;
    for (auto& item : board.ObjectsList())
        if (item->Get<MultiMergeAddon>() && item.get() != control.SelectedObject() && !item->Cell->ChildBlocker)
            piggies.push_back(item.get());
    if (!piggies.empty()) Talk(*piggies[std::size_t(board.Chance.Choose(int(piggies.size())))]);
}

} // namespace MergeGame
