/*
 * Keeps the items and blockers of one merge board and changes them by its rules. The constructor
 * builds the board from a save, and CollectSaveData() turns it back into one. Lists own the items
 * and blockers while cells point to them, so both sides have to change together. Removed items,
 * removed blockers and replaced addons are parked until the next Tick(), which keeps references
 * valid for callers and signal handlers. Tick() also runs the addons, opens boxes whose countdown
 * has ended, and raises delayed events.
 */
#include "merge/rules/Board.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "merge/rules/Generators.h"

#include <cmath>
#include <stdexcept>

namespace MergeGame {

namespace {

float Distance(const CellLogic& a, const CellLogic& b) { return (a.Center() - b.Center()).Length(); }

/// Moves an entry from one list to another.
template <class T>
void Move(std::vector<std::unique_ptr<T>>& from, const T& entry, std::vector<std::unique_ptr<T>>& to) {
    // Searches by address. Just the owning pointer moves, so references to the entry stay valid.
    const auto found = std::ranges::find(from, &entry, &std::unique_ptr<T>::get);
    if (found == from.end()) return;
    to.push_back(std::move(*found));
    from.erase(found);
}

} // namespace

// --- cells

bool CellLogic::Has(BlockerConstrain constrain) const {
    if (!ChildBlocker) return false;
    const auto& constrains = ChildBlocker->StageConfig().constrains;
    return std::ranges::find(constrains, constrain) != constrains.end();
}

// The item's own cell counts as free, even under a blocker that bars entry.
bool CellLogic::IsCellFreeFor(const ObjectLogic& item) const {
    return ChildObject == &item || (!ChildObject && !Has(BlockerConstrain::BlockCellForIn));
}

CellData CellLogic::CollectCellData() const {
    CellData data;
    if (ChildBlocker) data.Blocker = {ChildBlocker->Stage(), ChildBlocker->Config.Type, ChildBlocker->UnlockLevelIndex};
    if (ChildObject) data.Object = ChildObject->CollectObjectData();
    return data;
}

// --- blockers

const ObjectBlockerStagesConfig::Stage& BlockerLogic::StageConfig() const {
    // Used for a removed blocker or a config without stages; static, as a reference is returned.
    // Stages beyond the config use its last entry: with 3 entries, stage 5 gives entry 2.
    static const ObjectBlockerStagesConfig::Stage none;
    return stage < 0 || Config.Stages.empty() ? none
                                              : Config.Stages[std::min(std::size_t(stage), Config.Stages.size() - 1)];
}

bool BlockerLogic::CanBeUnlocked() const {
    return stage >= 0 && !IsWeb() && UnlockLevelIndex >= 1 && Board.Host.CurrentProgressLevel() >= UnlockLevelIndex;
}

// --- the board

static Randomizer& ChanceOf(BoardMemory& memory, const MainConfig& config, const IMergeHost& host) {
    // Created once and then kept in the memory, so a further board with the same memory continues
    // the sequence.
    if (!memory.Chance) memory.Chance.emplace(config.Seed, static_cast<std::uint64_t>(host.RealTime().Ticks()));
    return *memory.Chance;
}

BoardLogic::BoardLogic(const MainConfig& config, IMergeHost& host, const MergeSaveData& save, BoardMemory* memory)
    : Config(config), Host(host), Memory(memory ? *memory : defaultMemory), Chance(ChanceOf(Memory, config, host)),
      width(save.Board ? save.Board->Width() : 0), height(save.Board ? save.Board->Height() : 0) {
    if (!width) throw std::invalid_argument("Can not run Merge. Board data is Null");
    constexpr int MaxSide = 100; // the save may be damaged
    if (std::max(width, height) > MaxSide) throw std::invalid_argument("Can not run Merge. The board is too large");
    Chance.Init(save.ScriptedIndexerDatas.value_or(std::vector<ScriptedIndexerData>()));
    if (save.KnownChainObjects)
        knownItems.insert(save.KnownChainObjects->KnownObjectInfos.begin(),
                          save.KnownChainObjects->KnownObjectInfos.end());

    // Indexed row by row: with a width of 7, cell (3, 2) has index 3 + 2 * 7 = 17. Places without
    // a cell stay null.
    cells.resize(std::size_t(width * height));
    const auto forAllData = [&](auto&& visit) {
        for (int x = 0; x < width; ++x)
            for (int y = 0; y < height; ++y)
                if (const CellData* data = save.Board->GetCell(x, y)) visit(x, y, *data);
    };
    // The order of the three passes matters: cells must exist before items are put into them, and
    // items before blockers, which freeze the addons of the item in their cell.
    forAllData([&](int x, int y, const CellData&) {
        auto& cell = cells[std::size_t(x + y * width)] = std::make_unique<CellLogic>(x, y);
        allCells.push_back(cell.get());
    });
    // Items that this version of the game doesn't know are left out, so that the rest can be played.
    forAllData([&](int x, int y, const CellData& data) {
        if (!data.Object) return;
        // CreateNew() instead of SpawnAt(), so that loading neither marks items as known nor
        // announces them.
        if (Config.Has(data.Object->Type, data.Object->Stage))
            return void(CreateNew(*data.Object, *GetCell(x, y), {Arrival::Kind::Loaded}));
        Engine::Log::Error(Base::Format("Problem with creation [{0}]", data.Object->Type));
        unknownItems.push_back({data.Object->Type, data.Object->Stage});
    });
    forAllData([&](int x, int y, const CellData& data) {
        if (!data.Blocker || data.Blocker->Stage < 0) return; // a blocker without layers could never be removed
        const auto* blockerConfig = Config.Find(data.Blocker->Type);
        CellLogic& cell = *GetCell(x, y);
        // The cell plays as if it had no blocker, but CollectBoardData() writes the entry back
        // into the save.
        if (!blockerConfig) return void(unknownBlockers.emplace(&cell, *data.Blocker));
        blockers.push_back(std::make_unique<BlockerLogic>(*this, cell, *blockerConfig, *data.Blocker));
        cell.ChildBlocker = blockers.back().get();
        if (cell.ChildObject)
            for (auto& addon : cell.ChildObject->Addons()) addon->Freeze();
    });
}

BoardLogic::~BoardLogic() = default;

CellLogic* BoardLogic::GetCell(int x, int y) const {
    // ApplyDamage() also asks for places outside the board. Without this check, (-1, 1) on a board
    // of width 7 would give index 6, the end of row 0.
    if (x < 0 || y < 0 || x >= width || y >= height) return nullptr;
    return cells[std::size_t(x + y * width)].get();
}

CellLogic* BoardLogic::CellAt(Base::Vector2 point) const { return GetCell(Base::Round(point.x), Base::Round(point.y)); }

ObjectLogic* BoardLogic::GetObjectById(int runtimeId) const {
    for (auto& item : items)
        if (item->RuntimeId == runtimeId) return item.get();
    return nullptr;
}

bool BoardLogic::IsFree(const CellLogic& cell) const {
    const auto isAvailable = [this](const CellLogic* other) {
        return other->IsEmpty() && Restriction.IsCellAvailable(*other);
    };
    // If the restriction allows none of the empty cells, it is ignored and each empty cell counts
    // as free.
    return cell.IsEmpty() && (Restriction.IsCellAvailable(cell) || std::ranges::none_of(allCells, isAvailable));
}

static void SortByDistance(std::vector<CellLogic*>& cells, const CellLogic& from) {
    // Stable, so cells at the same distance keep the order of the list.
    std::ranges::stable_sort(cells, {}, [&](const CellLogic* cell) { return Distance(*cell, from); });
}

std::vector<CellLogic*> BoardLogic::GetFreeCells(const CellLogic& from) const {
    std::vector<CellLogic*> free;
    std::ranges::copy_if(allCells, std::back_inserter(free), [this](auto* cell) { return IsFree(*cell); });
    SortByDistance(free, from);
    return free;
}

BoardData BoardLogic::CollectBoardData() const {
    BoardData data;
    for (int y = 0; y < height; ++y) {
        auto& row = data.Cells.Rows.emplace_back().Row;
        for (int x = 0; x < width; ++x)
            if (const CellLogic* cell = GetCell(x, y)) {
                CellData& saved = row.emplace_back(cell->CollectCellData()).value();
                const auto unknown = unknownBlockers.find(cell);
                if (unknown != unknownBlockers.end()) saved.Blocker = unknown->second;
            } else {
                // A gap is saved as an empty entry, so that the cells after it keep their x.
                row.emplace_back();
            }
    }
    return data;
}

MergeSaveData BoardLogic::CollectSaveData() const {
    return {MergeSaveData::CurrentVersion,
            CollectBoardData(),
            {},
            KnownChainObjectsData{{knownItems.begin(), knownItems.end()}},
            Chance.CollectSaveData()};
}

void BoardLogic::Tick(float seconds) {
    // Destroys what was parked since the previous call, so Tick() must not be called from a
    // handler or addon that still uses such an object.
    removedItems.clear();
    removedBlockers.clear();
    replacedAddons.clear();
    // Backwards, since items may remove themselves in Tick().
    for (std::size_t i = items.size(); i-- > 0;) {
        // One item may remove several: if 6 items shrink to 3 while index 5 is handled, indexes 4
        // and 3 are skipped.
        if (i >= items.size()) continue;
        const ObjectLogic& item = *items[i];
        // The list is read again at each step, since an addon may change the item's stage, which
        // replaces the addons.
        for (std::size_t j = item.Addons().size(); j-- > 0 && j < item.Addons().size();) item.Addons()[j]->Tick();
    }
    for (std::size_t i = blockers.size(); i-- > 0;) {
        if (i >= blockers.size()) continue;
        BlockerLogic& blocker = *blockers[i];
        // Negative means that no countdown runs. With 0.1 s left, a frame of 0.25 s gives -0.15,
        // and the box opens.
        if (blocker.unlockIn >= 0 && (blocker.unlockIn -= seconds) < 0) Unlock(blocker);
    }
    if (std::exchange(reportsOutOfEnergy, false) && !HasEnergy()) Happened.Raise(EventType::OutOfEnergy, nullptr);
    // The list is taken out first, so events added by handlers wait for the next Tick().
    for (DelayedEvent& delayed : std::exchange(delayedEvents, {})) {
        const ObjectLogic* const item = GetObjectById(delayed.item);
        // A negative time waits until the item is no longer busy. Otherwise it runs down: at
        // frames of 0.25 s, 0.4 s leaves 0.15 s, and the second frame raises the event. If the
        // item is gone by then, the event is dropped; one without an item (id -1) is raised with
        // null.
        const bool waits = delayed.remaining < 0 ? item && item->Busy : delayed.remaining > seconds;
        if (waits)
            delayedEvents.push_back(
                {delayed.event, delayed.item, delayed.remaining < 0 ? delayed.remaining : delayed.remaining - seconds});
        else if (item || delayed.item < 0)
            Happened.Raise(delayed.event, item);
    }
    // Many changes give one signal. The flag is cleared first, so a change made by a handler is
    // reported in the next Tick().
    if (std::exchange(isStateChanged, false)) ObjectsStateChanged.Raise();
}

void BoardLogic::RaiseDelayed(EventType event, const ObjectLogic* item) {
    constexpr float Delay = 0.4f;
    delayedEvents.push_back({event, item ? item->RuntimeId : -1, Delay});
}

void BoardLogic::RaiseOnArrival(EventType event, const ObjectLogic& item) {
    delayedEvents.push_back({event, item.RuntimeId, -1});
}

// --- items

ObjectLogic& BoardLogic::CreateNew(const ObjectData& data, CellLogic& cell, const Arrival& arrival) {
    // Throws before anything is changed. `cell` must hold no item, as its link is overwritten.
    const ObjectStagesConfig* const chain = Config.Find(data.Type);
    if (!chain || !chain->FindStage(data.Stage))
        throw std::invalid_argument(Base::Format("Problem with creation [{0}]", data.Type));
    ObjectLogic& item = *items.emplace_back(std::make_unique<ObjectLogic>(*this, ++lastId, *chain, data));
    item.Cell = &cell;
    cell.ChildObject = &item;
    item.MakeAddons(data);
    // Callers may ask for a bubble only if the stage has this addon; CouldSpawnBubbled() tells.
    if (arrival.isBubbled) item.Get<BubbleAddon>()->SetBubbled();
    isStateChanged = true;
    Spawned.Raise(item, arrival);
    return item;
}

ObjectLogic& BoardLogic::SpawnAt(const ObjectData& data, CellLogic& cell, const Arrival& arrival) {
    ObjectLogic& item = CreateNew(data, cell, arrival);
    MarkAsKnown(item.Type, item.Stage());
    if (item.Get<MultiMergeAddon>()) RaiseDelayed(EventType::PiggyAppeared, &item);
    if (item.Get<RechargeAcceleratorAddon>()) RaiseDelayed(EventType::AcceleratorAppeared, &item);
    return item;
}

void BoardLogic::TryChangeCell(ObjectLogic& item, CellLogic& target) {
    // Clearing the old cell first lets an item also be moved to its own cell. Callers must make
    // sure that no other item is in `target`.
    if (item.Cell) item.Cell->ChildObject = nullptr;
    target.ChildObject = &item;
    item.Cell = &target;
    isStateChanged = true;
}

void BoardLogic::SwapCells(CellLogic& a, CellLogic& b) {
    std::swap(a.ChildObject, b.ChildObject);
    for (CellLogic* cell : {&a, &b})
        if (cell->ChildObject) cell->ChildObject->Cell = cell;
    isStateChanged = true;
}

void BoardLogic::DeleteObject(ObjectLogic& item, const Departure& departure) {
    // A null cell marks a removed item, so a second call does nothing. Handlers of Removed already
    // find it null.
    if (!item.Cell) return;
    std::exchange(item.Cell, nullptr)->ChildObject = nullptr;
    Move(items, item, removedItems);
    isStateChanged = true;
    Removed.Raise(item, departure);
}

void BoardLogic::UpdateObjectStage(ObjectLogic& item, int stage, ItemChange change) {
    item.stage = stage;
    // One of the old addons may be the caller, so they are parked, not destroyed. The new ones
    // start without saved state.
    replacedAddons.push_back(std::exchange(item.addons, {}));
    item.MakeAddons({});
    MarkAsKnown(item.Type, stage);
    isStateChanged = true;
    Changed.Raise(item, change);
}

void BoardLogic::Merge(ObjectLogic& source, CellLogic& target) {
    if (!target.ChildObject) return;
    ApplyAbilities(source, target);
    // Both addons are looked up first: views may make the items busy while the first half of the merge is shown.
    MergeAddon* const in = target.ChildObject->FindMergeIn(source);
    MergeAddon* const out = source.FindMergeOut(*target.ChildObject);
    // Either half may be missing. If the first one removes `source`, it is parked and can still be
    // used by the second.
    if (in) in->OnMergeAsDestination(source);
    if (out) out->OnMergeAsSource(target);
}

void BoardLogic::Tap(ObjectLogic& item) {
    // The first addons may use up the item, or change its stage, which replaces all addons. The loop then ends.
    const Addon* const first = item.addons.empty() ? nullptr : item.addons.front().get();
    // Comparing addresses is reliable, as replaced addons are parked and a new one can't get the
    // same address.
    for (std::size_t i = 0; item.Cell && i < item.addons.size() && item.addons.front().get() == first; ++i)
        item.addons[i]->OnClick();
}

void BoardLogic::ApplyAbilities(const ObjectLogic& item, const CellLogic& cell) {
    for (auto& ability : item.Config().abilitiesConfigs)
        if (!ability || ability->ApplyMethod != AbilityApplyMethod::OnMerge) {
            continue;
        } else if (const auto* damage = dynamic_cast<const DamageApplyConfig*>(ability.get())) {
            ApplyDamage(*damage, cell);
        } else if (const auto* spawning = dynamic_cast<const SpawnAbilityConfig*>(ability.get())) {
            // With a count of 2 and 5 empty cells, the two nearest are tried and the others passed
            // over without a draw. A draw without a result still uses up one of the count.
            int remaining = spawning->spawnCountPerUse;
            std::vector<CellLogic*> empty; // also those where a tutorial allows no new items
            std::ranges::copy_if(allCells, std::back_inserter(empty), &CellLogic::IsEmpty);
            SortByDistance(empty, cell);
            for (CellLogic* target : empty)
                if (const ObjectWeights* chosen =
                        remaining-- > 0 ? Chance.PickForAbility(spawning->objectWeightsList) : nullptr)
                    SpawnAt({chosen->objectStage, chosen->objectType, {}}, *target, {Arrival::Kind::OfMerge, &cell});
        }
}

bool BoardLogic::IsAvailableToSpawnBubbled() const {
    return std::ranges::count_if(items, [](auto& item) { return item->IsBubbled(); }) < 2 && IsMainTutorialCompleted &&
           (!Config.Quests || Host.CurrentProgressLevel() >= Config.Quests->BattlePassLevelForBubble);
}

bool BoardLogic::CouldSpawnBubbled(ObjectType type, int stage) const {
    const ObjectStagesConfig* const chain = Config.Find(type);
    // Rejects unknown chains and stages after the last before indexing. `stage` must be at least
    // 0.
    return chain && stage <= chain->MaxStage() && chain->Stages[std::size_t(stage)].Find<BubbleAddonConfig>();
}

void BoardLogic::CheckBoard() {
    // Loading doesn't mark items as known, so this catches up on it, except for items still under
    // a blocker.
    for (auto& item : items)
        if (!item->Cell->ChildBlocker) MarkAsKnown(item->Type, item->Stage());
}

bool BoardLogic::IsObjectKnown(ObjectType type, int stage) const {
    // A known stage implies the lower ones of its chain. If stages 1 and 4 are known, a search for
    // 2 finds 4: true. A search for 5 finds another chain or the end: false.
    const auto next = knownItems.lower_bound({type, stage});
    return next != knownItems.end() && next->type == type;
}

// --- blockers

bool BoardLogic::RemoveBlockerLayer(BlockerLogic& blocker, int layers, const CellLogic& source) {
    // Damage from the blocker's own cell counts in any case. From other cells it spares webs, and
    // also blockers immortal for side damage unless their unlock level is 0.
    const bool isHarmed =
        &source == &blocker.Cell || (!blocker.IsWeb() && (!blocker.Cell.Has(BlockerConstrain::ImmortalForSideDamage) ||
                                                          blocker.UnlockLevelIndex == 0));
    if (!isHarmed || layers < 1 || blocker.stage < 0) return false;
    const int oldStage = blocker.stage;
    // Stage 0 is the last layer, -1 means gone: from stage 2, 2 layers lead to 0, and 5 layers to
    // -1.
    blocker.stage = std::max(oldStage - layers, -1);
    isStateChanged = true;
    if (blocker.stage < 0) {
        blocker.isHighlighted = false;
        blocker.Cell.ChildBlocker = nullptr;
        Move(blockers, blocker, removedBlockers);
        if (blocker.Cell.ChildObject)
            for (auto& addon : blocker.Cell.ChildObject->addons) addon->Unfreeze();
    }
    BlockerChanged.Raise(blocker, oldStage);
    return true;
}

void BoardLogic::Unlock(BlockerLogic& blocker) {
    if (!blocker.CanBeUnlocked()) return;
    blocker.isWaiting = blocker.isHighlighted = false;
    blocker.unlockIn = -1;
    // Lets handlers of BlockerChanged tell opening from damage. One layer goes, so a box of stage
    // 1 remains with stage 0.
    blocker.isBeingOpened = true;
    RemoveBlockerLayer(blocker, 1, blocker.Cell);
    blocker.isBeingOpened = false;
}

void BoardLogic::UnlockBlockers() {
    // A copy, as Unlock() may take blockers out of the list. One that a handler removes meanwhile
    // is parked with stage -1, and Unlock() skips it.
    std::vector<BlockerLogic*> copy;
    for (auto& blocker : blockers) copy.push_back(blocker.get());
    for (BlockerLogic* blocker : copy) Unlock(*blocker);
}

void BoardLogic::HighlightUnlockableBoxes() {
    for (auto& blocker : blockers) {
        if (!blocker->isWaiting || !blocker->CanBeUnlocked()) continue;
        blocker->isWaiting = false;
        blocker->isHighlighted = true;
        if (AutoUnlockBoxes.value_or(Host.AutoUnlockBoxes()))
            blocker->unlockIn = Config.BattlePassBlockersAutoDestroyDelay;
        // Handlers must not add or remove blockers, as the loop runs over the list itself.
        BlockerHighlighted.Raise(*blocker);
    }
}

bool BoardLogic::TryBuyWeb(const ObjectLogic& item) {
    if (!item.IsWebbed() || !Coins.TrySpend(item.WebRemovePrice(), "web")) return false;
    // The item's own cell must be the centre, as webs resist damage from other cells.
    ApplyDamage(Config.DestroyWebAbilityConfig, *item.Cell);
    return true;
}

void BoardLogic::ApplyDamage(const DamageApplyConfig& damage, const CellLogic& center) {
    const auto& pattern = damage.pattern;
    // Centres the pattern: 3 columns around x = 5 cover 4 to 6, and 4 columns cover 4 to 7. The
    // size is cast before the subtraction, as an unsigned 0 would wrap.
    const int left = center.X - (static_cast<int>(pattern.size()) - 1) / 2;
    for (std::size_t x = 0; x < pattern.size(); ++x) {
        const int bottom = center.Y - (static_cast<int>(pattern[x].size()) - 1) / 2;
        for (std::size_t y = 0; y < pattern[x].size(); ++y)
            if (const CellLogic* cell = GetCell(left + static_cast<int>(x), bottom + static_cast<int>(y)))
                if (cell->ChildBlocker) RemoveBlockerLayer(*cell->ChildBlocker, pattern[x][y], center);
    }
}

} // namespace MergeGame
