#pragma once

#include "base/Find.h"
#include "merge/rules/Quests.h"
#include "tests/merge/rules/TestBoard.h"

namespace MergeGame {

/// Plays a merge board automatically: each call of Act() does the first thing that is possible.
class BoardPlayer {
public:
    BoardPlayer(BoardLogic& board, MergeControlLogic& control, TutorialHighlightLogic& hints, StackLogic& stack,
                QuestsManager& quests)
        : board(board), control(control), hints(hints), stack(stack), quests(quests) {}
    virtual ~BoardPlayer() = default;

    /// True: keeps items that common orders need, and uses only the others for orders of passers-by. False: completes
    /// each order as soon as possible.
    bool isCareful = true;

    /// Does the next act. Returns how many seconds it takes a player, or nothing if nothing can be done.
    std::optional<double> Act() {
        if (CompleteReadyQuest()) return 3;
        if (Merge()) return 1.5;
        if (UseAccelerator() || TakeNewItem()) return 1;
        if (HasFreeCell()) return {};
        DeleteAnyItem();
        return 1;
    }
    bool HasFreeCell() const { return std::ranges::any_of(board.AllCells(), &CellLogic::IsEmpty); }
    static bool IsCommon(const QuestsManager::Quest& quest) { return quest.Chain->Kind == QuestItemType::Common; }

    BoardLogic& board;
    MergeControlLogic& control;
    TutorialHighlightLogic& hints;
    StackLogic& stack;
    QuestsManager& quests;

protected:
    // --- touches, which tests may replace by real ones

    virtual void Drag(Base::Vector2 from, Base::Vector2 to) {
        control.OnPointerDown(from);
        control.OnDrag(to);
        control.OnPointerUp(to, 0);
    }
    virtual void Tap(ObjectLogic& item) { board.Tap(item); }
    virtual void TapStack() { stack.OnStackClicked(); }
    virtual bool HandIn(const std::string& chain) { return quests.CompleteQuest(chain); }
    virtual void ThrowAway(ObjectLogic& item) { board.DeleteObject(item, {Departure::Kind::Deleted}); }

private:
    bool ShouldComplete(const QuestsManager::Quest& quest) const {
        const auto isNeededByCommonOrder = [this](const QuestTarget& target) {
            return std::ranges::any_of(quests.ActiveQuests(), [&](auto& other) {
                return IsCommon(other) && Base::FindBy(other.Stage.StageList, target.Type, &QuestTarget::Type);
            });
        };
        return !isCareful || IsCommon(quest) || std::ranges::none_of(quest.Stage.StageList, isNeededByCommonOrder);
    }
    bool CompleteReadyQuest() {
        for (const auto& quest : quests.ActiveQuests())
            if (quest.IsReady && ShouldComplete(quest)) return HandIn(std::string(quest.ChainID()));
        return false;
    }
    CellLogic* FindFreeCellBesideBox() const {
        for (auto& box : board.Blockers())
            for (CellLogic* cell : board.AllCells())
                if (!box->IsWeb() && cell->IsEmpty() && (cell->Center() - box->Cell.Center()).Length() == 1)
                    return cell;
        return nullptr;
    }
    /// Returns how many of these items lie on the board beyond those that orders need.
    int SpareCount(ObjectType type, int stage) const {
        const auto isFree = [&](auto& item) {
            return item->Type == type && item->Stage() == stage && !item->Cell->ChildBlocker && !item->IsBubbled();
        };
        auto count = static_cast<int>(std::ranges::count_if(board.ObjectsList(), isFree));
        for (const auto& quest : quests.ActiveQuests())
            for (const QuestTarget& target : quest.Stage.StageList)
                if (target.Type == type && target.Stage == stage) count -= target.Count;
        return count;
    }
    /// Finds a merge that takes no item that an order needs. Hints never use such items at all, but there may be
    /// more of them than needed, or an order may need the next stage, too.
    TutorialHighlightLogic::Pair FindSpareMerge() const {
        for (auto& source : board.ObjectsList()) {
            if (!source->CanMove()) continue;
            for (auto& target : board.ObjectsList()) {
                const BlockerLogic* const web = target->Cell->ChildBlocker;
                if (source == target || (web && !web->IsWeb()) || !target->CanMergeIn(*source) ||
                    !source->CanMergeOut(*target))
                    continue;
                const bool areEqual = source->Type == target->Type && source->Stage() == target->Stage();
                const auto isNeeded = [&, takenCount = areEqual && !web ? 2 : 1](const ObjectLogic& item) {
                    return quests.IsQuestTarget(item.Type, item.Stage()) &&
                           SpareCount(item.Type, item.Stage()) < takenCount &&
                           !(areEqual && SpareCount(item.Type, item.Stage() + 1) < 0);
                };
                if (!isNeeded(*source) && !isNeeded(*target)) return {source.get(), target.get()};
            }
        }
        return {};
    }
    bool Merge() {
        auto pair = hints.GetPairs();
        if (!pair) pair = FindSpareMerge();
        if (!pair) return false;
        const Base::Vector2 from = pair.first->Cell->Center();
        Base::Vector2 to = pair.second->Cell->Center();
        if (const CellLogic* cell = FindFreeCellBesideBox(); cell && pair.second->CanMove()) {
            Drag(to, cell->Center());
            to = cell->Center();
        }
        Drag(from, to);
        return true;
    }
    /// Uses an accelerator. Returns false if there is none, or no generator is resting.
    bool UseAccelerator() {
        for (auto& item : board.ObjectsList())
            if (ObjectLogic& accelerator = *item;
                accelerator.Get<RechargeAcceleratorAddon>() && accelerator.CanMove()) {
                const int id = accelerator.RuntimeId;
                Tap(accelerator);
                return !board.GetObjectById(id);
            }
        return false;
    }
    bool TakeNewItem() {
        if (!HasFreeCell()) return false;
        if (stack.CountInStack()) {
            TapStack();
            return true;
        }
        std::vector<ObjectLogic*> ready;
        for (auto& item : board.ObjectsList()) {
            const auto* generator = item->Get<GeneratorAddon>();
            if (generator && item->CanMove() && generator->GetState() == GeneratorAddon::State::Active &&
                board.Energy.CanSpend(generator->Settings().spawnEnergyCost))
                ready.push_back(item.get());
        }
        std::ranges::stable_partition(ready, [this](auto* item) { return GivesMissingItem(*item); });
        const auto usefulCount = std::ranges::count_if(ready, [this](auto* item) { return GivesMissingItem(*item); });
        if (usefulCount > 0) ready.resize(std::size_t(usefulCount));
        if (!ready.empty()) Tap(*ready[tapCount++ % ready.size()]);
        return !ready.empty();
    }
    bool GivesMissingItem(const ObjectLogic& generator) const {
        return std::ranges::any_of(quests.ActiveQuests(), [&](auto& quest) {
            for (std::size_t i = 0; i < quest.Stage.StageList.size(); ++i)
                if (const QuestTarget& target = quest.Stage.StageList[i];
                    quest.FreeCounts[i] < target.Count &&
                    Base::FindBy(generator.Get<GeneratorAddon>()->Settings().objectWeightsList, target.Type,
                                 &ObjectWeights::objectType))
                    return true;
            return false;
        });
    }
    void DeleteAnyItem() {
        for (auto& item : board.ObjectsList())
            if (item->CanBeDeleted() && item->CanMove()) return ThrowAway(*item);
    }

    std::size_t tapCount = 0; // generators take turns
};

/// A merge board without a screen.
struct HiddenBoard {
    HiddenBoard(const MainConfig& config, IMergeHost& host, const std::string& startBoard)
        : board(config, host, ReadStartBoard(startBoard)) {
        hints.IsQuestTarget = [this](ObjectType type, int stage) { return quests.IsQuestTarget(type, stage); };
    }
    /// Ends all flights, and opens boxes whose level has come.
    void EndFrame() {
        board.UnlockBlockers();
        for (CurrencyStats* stats : {&board.Energy, &board.Coins, &board.Cameras})
            stats->ReleaseReservedAmount(stats->ReservedAmount());
        stack.ReleaseAll();
        board.Tick(0.1f);
        quests.Tick();
    }

    BoardLogic board;
    MergeControlLogic control{board};
    TutorialHighlightLogic hints{board, control};
    StackLogic stack{board, {}};
    QuestsManager quests{board, stack, nullptr};
    BoardPlayer player{board, control, hints, stack, quests};
};

} // namespace MergeGame
