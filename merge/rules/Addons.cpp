/*
 * Decides which board items may be dropped on each other and carries out the result, for merges of
 * equal items, for piggies that collect food, and for bubbles. The CanMerge and Accepts methods
 * only test; state changes in the two OnMerge methods, first that of the item in the target cell,
 * then that of the dropped one. Equal items go up one stage and may leave a bubble, while a piggy
 * counts its food in its saved data until it is full. Changes to items go through BoardLogic and
 * are announced by its events.
 */
#include "merge/rules/Addons.h"

#include "app/time/CheckedTime.h"

namespace MergeGame {

namespace {

/// True if nothing but the types of the items can prevent `source` from being dropped on `target`.
bool AreReady(const ObjectLogic& source, const ObjectLogic& target) {
    // The two cells are asked different things: the source's cell must let an item out, the
    // target's cell must let it be merged. Both are tested for null before Has() is called through
    // them.
    return &source != &target && source.Cell && target.Cell && !source.Busy && !target.Busy && !source.IsBubbled() &&
           !target.IsBubbled() && !source.Cell->Has(BlockerConstrain::BlockCellForOut) &&
           !target.Cell->Has(BlockerConstrain::BlockCellForMerge);
}

} // namespace

bool MergeAddon::CanMergeOut(const ObjectLogic& destination) const {
    return &destination != &ParentObject && !destination.Busy && ParentObject.CanMove() && !ParentObject.IsBubbled();
}

// --- two equal items

bool DefaultMergeAddon::Accepts(const KnownObjectInfo& item) const {
    return item == KnownObjectInfo{ParentObject.Type, ParentObject.Stage()} && !ParentObject.IsFinalStage();
}

bool DefaultMergeAddon::CanMergeIn(const ObjectLogic& source) const {
    return AreReady(source, ParentObject) && Accepts({source.Type, source.Stage()});
}

void DefaultMergeAddon::OnMergeAsDestination(ObjectLogic&) {
    // An addon lives only as long as its item stays at its stage, so the board and the item are
    // kept in local references: members must not be read after UpdateObjectStage(). Two items of
    // stage 2 leave this one at stage 3.
    BoardLogic& board = Board();
    ObjectLogic& item = ParentObject;
    board.UpdateObjectStage(item, item.Stage() + 1, ItemChange::Merged);
    board.Happened.Raise(EventType::ItemsMerged, &item);
}

void DefaultMergeAddon::OnMergeAsSource(CellLogic& target) {
    Board().DeleteObject(ParentObject, {Departure::Kind::Merged, &target});
    // No bubble if the item was fed to a piggy.
    if (target.ChildObject->Type == ParentObject.Type) CreateBubbleIfPossible(target, ParentObject.Stage() + 1);
}

void DefaultMergeAddon::CreateBubbleIfPossible(const CellLogic& near, int stage) {
    BoardLogic& board = Board();
    const std::vector<CellLogic*> free = board.GetFreeCells(near);
    // The number is drawn before the other conditions are tested, so every call takes one from
    // board.Chance, even when no cell is free. With a chance of 0.2, about one merge in five gets
    // past this test.
    const bool isLucky = board.Chance.Range(0, 1) < config.chanceToSpawnBubbledItem;
    if (free.empty() || !isLucky || !board.IsAvailableToSpawnBubbled() ||
        !board.CouldSpawnBubbled(ParentObject.Type, stage))
        return;
    const ObjectLogic& item =
        board.SpawnAt({stage, ParentObject.Type, {}}, *free.front(), {Arrival::Kind::Flown, &near, true});
    board.RaiseOnArrival(EventType::BubbleAppeared, item);
}

// --- piggies

std::vector<MultiMergeAddon::MergeTargetStatus> MultiMergeAddon::MergeTargetsStatus() const {
    std::vector<MergeTargetStatus> statuses;
    for (auto& target : config.TargetInfos) {
        auto& status = statuses.emplace_back(MergeTargetStatus{target.objectType, target.stage, 0, target.targetCount});
        // The config says what is wanted, the saved data only what was eaten. A target without a
        // saved entry keeps the count 0, and saved entries that match no target are ignored.
        for (auto& merged : data.MergeTargetInfos)
            if (merged.objectType == target.objectType && merged.stage == target.stage)
                status.MergedCount = merged.mergedCount;
    }
    return statuses;
}

std::vector<MultiMergeAddon::MergeTargetStatus> MultiMergeAddon::ShownTargets() const {
    auto targets = MergeTargetsStatus();
    // The minimum keeps resize() from adding blank targets when there are fewer than two.
    targets.resize(std::min<std::size_t>(targets.size(), 2));
    return targets;
}

float MultiMergeAddon::GetTargetsPercents() const {
    float merged = 0, total = 0;
    for (auto& target : MergeTargetsStatus()) {
        merged += static_cast<float>(target.MergedCount);
        total += static_cast<float>(target.TargetCount);
    }
    // A piggy that wants 2 of one item and 3 of another, and has got one of each, returns 2 / 5 =
    // 0.4. Without wanted items the result is 1, which agrees with IsFull().
    return total > 0 ? merged / total : 1;
}

bool MultiMergeAddon::Accepts(const KnownObjectInfo& item) const {
    return std::ranges::any_of(MergeTargetsStatus(), [&](auto& target) {
        return target.Type == item.type && target.Stage == item.stage && !target.IsFull();
    });
}

bool MultiMergeAddon::CanMergeIn(const ObjectLogic& source) const {
    return AreReady(source, ParentObject) && Wants(source);
}

/// A piggy can be dropped on food only if the food could also be dropped on the piggy.
bool MultiMergeAddon::CanMergeOut(const ObjectLogic& destination) const { return CanMergeIn(destination); }

void MultiMergeAddon::RegisterMerge(const ObjectLogic& item) {
    auto& merged = data.MergeTargetInfos;
    const auto entry = std::ranges::find_if(
        merged, [&](auto& info) { return info.objectType == item.Type && info.stage == item.Stage(); });
    if (entry != merged.end())
        ++entry->mergedCount;
    else
        merged.push_back({item.Type, item.Stage(), 1});
}

bool MultiMergeAddon::TryComplete() {
    if (!IsFull() || ParentObject.IsFinalStage()) return false;
    // This ends the addon's stage, so neither this method nor its callers may use members after a
    // successful completion.
    Board().UpdateObjectStage(ParentObject, ParentObject.Stage() + 1, ItemChange::Transformed);
    return true;
}

void MultiMergeAddon::OnMergeAsDestination(ObjectLogic& source) {
    RegisterMerge(source);
    if (!TryComplete()) Board().Changed.Raise(ParentObject, ItemChange::Fed);
}

void MultiMergeAddon::OnMergeAsSource(CellLogic& target) {
    ObjectLogic& food = *target.ChildObject;
    // The food has to leave the cell before the piggy can take its place. TryComplete() comes last
    // because it may end this addon.
    Board().DeleteObject(food, {Departure::Kind::Merged, &target});
    Board().TryChangeCell(ParentObject, target);
    RegisterMerge(food);
    Board().Changed.Raise(ParentObject, ItemChange::Fed); // also for the last food: the piggy must settle in its cell
    TryComplete();
}

bool MultiMergeTargetAddon::Accepts(const KnownObjectInfo& item) const {
    const auto& piggies = config.suitableForMergeObjects;
    // Only a piggy at stage 0 is accepted. Whether it still wants this item is tested by
    // MultiMergeAddon::CanMergeOut(), not here.
    return item.stage == 0 && std::ranges::find(piggies, item.type) != piggies.end();
}

bool MultiMergeTargetAddon::CanMergeIn(const ObjectLogic& source) const {
    return AreReady(source, ParentObject) && !source.IsFinalStage() && Accepts({source.Type, source.Stage()});
}

void MultiMergeTargetAddon::OnMergeAsSource(CellLogic& target) {
    Board().DeleteObject(ParentObject, {Departure::Kind::Merged, &target});
}

// --- bubbles

void BubbleAddon::SetBubbled() {
    data = {true, Board().Now() + Base::TimeSpan::FromSeconds(config.lifetimeSeconds)};
    Board().Changed.Raise(ParentObject, ItemChange::BubbleAppeared);
}

bool BubbleAddon::PopBubble() {
    // The bubble is tested first, so no coins are spent on an item without one.
    if (!data.IsBubbled || !Board().Coins.TrySpend(GetBubblePoppingPrice(), "bubble")) return false;
    data.IsBubbled = false;
    Board().MarkChanged();
    Board().Changed.Raise(ParentObject, ItemChange::BubbleBought);
    return true;
}

void BubbleAddon::Tick() {
    Dodi::CorrectSavedTime(data.BubbleFinishTime, Board().Now(), Base::TimeSpan::FromSeconds(config.lifetimeSeconds));
    // An item that is busy or held keeps its bubble past the finish time, and loses it in the
    // first tick after it is let go.
    if (!data.IsBubbled || ParentObject.Busy || ParentObject.IsHeld || Board().Now() <= data.BubbleFinishTime) return;
    data.IsBubbled = false;
    Board().DeleteObject(ParentObject, {Departure::Kind::BubbleBurst});
    Board().Happened.Raise(EventType::BubbleTimerOut, &ParentObject);
}

} // namespace MergeGame
