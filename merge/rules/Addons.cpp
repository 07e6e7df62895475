#include "merge/rules/Addons.h"

namespace MergeGame {

namespace {

/// Whether nothing but their kinds can keep the one from being dropped on the other.
bool AreReady(const ObjectLogic& source, const ObjectLogic& target) {
    return &source != &target && source.Cell && target.Cell && !source.Busy && !target.Busy && !source.IsBubbled() &&
           !target.IsBubbled() && !source.Cell->Has(BlockerConstrain::BlockCellForOut) &&
           !target.Cell->Has(BlockerConstrain::BlockCellForMerge);
}

} // namespace

bool MergeAddon::CanMergeOut(const ObjectLogic& destination) const {
    return &destination != &ParentObject && !destination.Busy && ParentObject.CanMove() && !ParentObject.IsBubbled();
}

// --- two equal items

bool DefaultMergeAddon::CanMergeIn(const ObjectLogic& source) const {
    return AreReady(source, ParentObject) && source.Type == ParentObject.Type &&
           source.Stage() == ParentObject.Stage() && !source.IsFinalStage();
}

void DefaultMergeAddon::OnMergeAsDestination(ObjectLogic&) {
    BoardLogic& board = Board();
    ObjectLogic& item = ParentObject;
    board.UpdateObjectStage(item, item.Stage() + 1, ItemChange::Merged);
    board.Happened.Raise(EventType::ItemsMerged, &item);
}

void DefaultMergeAddon::OnMergeAsSource(CellLogic& target) {
    Board().DeleteObject(ParentObject, {Departure::Way::Merged, &target});
    // Not when it was fed to a piggy.
    if (target.ChildObject->Type == ParentObject.Type) CreateBubbleIfPossible(target, ParentObject.Stage() + 1);
}

void DefaultMergeAddon::CreateBubbleIfPossible(const CellLogic& near, int stage) {
    BoardLogic& board = Board();
    const std::vector<CellLogic*> free = board.GetFreeCells(near);
    const bool isLucky = board.Chance.Range(0, 1) < config.chanceToSpawnBubbledItem;
    if (free.empty() || !isLucky || !board.IsAvailableToSpawnBubbled() ||
        !board.CouldSpawnBubbled(ParentObject.Type, stage))
        return;
    const ObjectLogic& item =
        board.SpawnAt({stage, ParentObject.Type, {}}, *free.front(), {Arrival::Way::Flown, &near});
    item.Get<BubbleAddon>()->SetBubbled();
    board.TellSoon(EventType::BubbleAppeared, &item);
}

// --- piggies

std::vector<MultiMergeAddon::MergeTargetStatus> MultiMergeAddon::MergeTargetsStatus() const {
    std::vector<MergeTargetStatus> all;
    for (auto& target : config.TargetInfos) {
        auto& status = all.emplace_back(MergeTargetStatus{target.objectType, target.stage, 0, target.targetCount});
        for (auto& merged : data.MergeTargetInfos)
            if (merged.objectType == target.objectType && merged.stage == target.stage)
                status.MergedCount = merged.mergedCount;
    }
    return all;
}

float MultiMergeAddon::GetTargetsPercents() const {
    float merged = 0, all = 0;
    for (auto& target : MergeTargetsStatus()) {
        merged += static_cast<float>(target.MergedCount);
        all += static_cast<float>(target.TargetCount);
    }
    return all > 0 ? merged / all : 1;
}

bool MultiMergeAddon::Wants(const ObjectLogic& item) const {
    return std::ranges::any_of(MergeTargetsStatus(), [&](auto& target) {
        return target.Type == item.Type && target.Stage == item.Stage() && !target.IsFull();
    });
}

bool MultiMergeAddon::CanMergeIn(const ObjectLogic& source) const {
    return AreReady(source, ParentObject) && Wants(source);
}

bool MultiMergeAddon::CanMergeOut(const ObjectLogic& destination) const {
    return AreReady(ParentObject, destination) && Wants(destination);
}

void MultiMergeAddon::RegisterMerge(const ObjectLogic& item) {
    auto& merged = data.MergeTargetInfos;
    const auto known = std::ranges::find_if(
        merged, [&](auto& info) { return info.objectType == item.Type && info.stage == item.Stage(); });
    if (known != merged.end())
        ++known->mergedCount;
    else
        merged.push_back({item.Type, item.Stage(), 1});
    Board().Changed.Raise(ParentObject, ItemChange::Fed);
}

void MultiMergeAddon::CompleteIfFull() {
    if (std::ranges::all_of(MergeTargetsStatus(), &MergeTargetStatus::IsFull) && !ParentObject.IsFinalStage())
        Board().UpdateObjectStage(ParentObject, ParentObject.Stage() + 1, ItemChange::Transformed);
}

void MultiMergeAddon::OnMergeAsDestination(ObjectLogic& source) {
    RegisterMerge(source);
    CompleteIfFull();
}

void MultiMergeAddon::OnMergeAsSource(CellLogic& target) {
    ObjectLogic& food = *target.ChildObject;
    Board().DeleteObject(food, {Departure::Way::Merged, &target});
    Board().TryChangeCell(ParentObject, target);
    RegisterMerge(food); // whoever hears of it finds the piggy in its new place
    CompleteIfFull();
}

bool MultiMergeTargetAddon::CanMergeIn(const ObjectLogic& source) const {
    const auto& piggies = config.suitableForMergeObjects;
    return AreReady(source, ParentObject) && source.Stage() == 0 && !source.IsFinalStage() &&
           std::ranges::find(piggies, source.Type) != piggies.end();
}

bool MultiMergeTargetAddon::CanMergeOut(const ObjectLogic& destination) const {
    const auto& piggies = config.suitableForMergeObjects;
    return MergeAddon::CanMergeOut(destination) && std::ranges::find(piggies, destination.Type) != piggies.end();
}

void MultiMergeTargetAddon::OnMergeAsSource(CellLogic& target) {
    Board().DeleteObject(ParentObject, {Departure::Way::Merged, &target});
}

// --- bubbles

void BubbleAddon::SetBubbled() {
    data = {true, Board().Now() + Base::TimeSpan::FromSeconds(config.lifetimeSeconds)};
    Board().Changed.Raise(ParentObject, ItemChange::BubbleAppeared);
}

bool BubbleAddon::PopBubble() {
    if (!data.IsBubbled || !Board().Coins.TrySpend(GetBubblePoppingPrice(), "bubble")) return false;
    data.IsBubbled = false;
    Board().MarkChanged();
    Board().Changed.Raise(ParentObject, ItemChange::BubbleBought);
    return true;
}

void BubbleAddon::Tick() {
    if (!data.IsBubbled || ParentObject.Busy || Board().Now() <= data.BubbleFinishTime) return;
    data.IsBubbled = false;
    Board().DeleteObject(ParentObject, {Departure::Way::BubbleBurst});
    Board().Happened.Raise(EventType::BubbleTimerOut, &ParentObject);
}

} // namespace MergeGame
