#include "merge/rules/Board.h"

#include "base/Text.h"
#include "merge/rules/Addons.h"

#include <cmath>
#include <stdexcept>

namespace MergeGame {

namespace {

float Distance(const CellLogic& a, const CellLogic& b) { return (a.Center() - b.Center()).Length(); }

/// Takes an entry out of its list, and keeps it.
template <class T>
void Move(std::vector<std::unique_ptr<T>>& from, const T& entry, std::vector<std::unique_ptr<T>>& to) {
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
    static const ObjectBlockerStagesConfig::Stage none;
    return stage < 0 || Config.Stages.empty() ? none
                                              : Config.Stages[std::min(std::size_t(stage), Config.Stages.size() - 1)];
}

bool BlockerLogic::CanBeUnlocked() const {
    return stage >= 0 && !IsWeb() && UnlockLevelIndex >= 1 && Board.Host.CurrentProgressLevel() >= UnlockLevelIndex;
}

// --- the board

BoardLogic::BoardLogic(const MainConfig& config, IMergeHost& host, const MergeSaveData& save)
    : Config(config), Host(host), Chance(config.Seed, static_cast<std::uint64_t>(host.RealTime().Ticks())),
      width(save.Board ? save.Board->Width() : 0), height(save.Board ? save.Board->Height() : 0) {
    if (!width) throw std::invalid_argument("Can not run Merge. Board data is Null");
    if (save.ScriptedIndexerDatas) Chance.Init(*save.ScriptedIndexerDatas);
    if (save.KnownChainObjects)
        known.insert(save.KnownChainObjects->KnownObjectInfos.begin(), save.KnownChainObjects->KnownObjectInfos.end());

    cells.resize(std::size_t(width * height));
    const auto forAllData = [&](auto&& visit) {
        for (int x = 0; x < width; ++x)
            for (int y = 0; y < height; ++y)
                if (const CellData* data = save.Board->GetCell(x, y)) visit(x, y, *data);
    };
    forAllData([&](int x, int y, const CellData&) {
        auto& cell = cells[std::size_t(x + y * width)] = std::make_unique<CellLogic>(x, y);
        allCells.push_back(cell.get());
    });
    forAllData([&](int x, int y, const CellData& data) {
        if (data.Object) CreateNew(*data.Object, *GetCell(x, y), {Arrival::Way::Loaded});
    });
    forAllData([&](int x, int y, const CellData& data) {
        if (!data.Blocker) return;
        const auto* blockerConfig = Config.Find(data.Blocker->Type);
        if (!blockerConfig) throw std::invalid_argument(Base::Format("There is no blocker {0}", data.Blocker->Type));
        CellLogic& cell = *GetCell(x, y);
        blockers.push_back(std::make_unique<BlockerLogic>(*this, cell, *blockerConfig, *data.Blocker));
        cell.ChildBlocker = blockers.back().get();
        if (cell.ChildObject)
            for (auto& addon : cell.ChildObject->Addons()) addon->Freeze();
    });
}

BoardLogic::~BoardLogic() = default;

CellLogic* BoardLogic::GetCell(int x, int y) const {
    if (x < 0 || y < 0 || x >= width || y >= height) return nullptr;
    return cells[std::size_t(x + y * width)].get();
}

ObjectLogic* BoardLogic::GetObjectById(int runtimeId) const {
    for (auto& item : items)
        if (item->RuntimeId == runtimeId) return item.get();
    return nullptr;
}

std::vector<CellLogic*> BoardLogic::GetFreeCells(const CellLogic& from) const {
    std::vector<CellLogic*> free;
    for (CellLogic* cell : allCells)
        if (cell->IsEmpty() && Restriction.IsCellAvailable(*cell)) free.push_back(cell);
    std::ranges::stable_sort(free, {}, [&](const CellLogic* cell) { return Distance(*cell, from); });
    return free;
}

BoardData BoardLogic::CollectBoardData() const {
    BoardData data;
    for (int y = 0; y < height; ++y) {
        auto& row = data.Cells.Rows.emplace_back().Row;
        for (int x = 0; x < width; ++x)
            if (const CellLogic* cell = GetCell(x, y))
                row.emplace_back(cell->CollectCellData());
            else
                row.emplace_back();
    }
    return data;
}

MergeSaveData BoardLogic::CollectSaveData() const {
    return {MergeSaveData::CurrentVersion,
            CollectBoardData(),
            {},
            KnownChainObjectsData{{known.begin(), known.end()}},
            Chance.CollectSaveData()};
}

void BoardLogic::Tick(float seconds) {
    oldItems.clear();
    oldBlockers.clear();
    oldAddons.clear();
    // Backwards, since an item may end itself.
    for (std::size_t i = items.size(); i-- > 0;) {
        if (i >= items.size()) continue;
        const ObjectLogic& item = *items[i];
        for (std::size_t j = item.Addons().size(); j-- > 0 && j < item.Addons().size();) item.Addons()[j]->Tick();
    }
    if (unlockIn >= 0 && (unlockIn -= seconds) < 0) UnlockBlockers();
    if (std::exchange(isStateChanged, false)) ObjectsStateChanged.Raise();
}

// --- items

ObjectLogic& BoardLogic::CreateNew(const ObjectData& data, CellLogic& cell, const Arrival& arrival) {
    const ObjectStagesConfig* const chain = Config.Find(data.Type);
    if (!chain || !chain->FindStage(data.Stage))
        throw std::invalid_argument(Base::Format("Problem with creation [{0}]", data.Type));
    ObjectLogic& item = *items.emplace_back(std::make_unique<ObjectLogic>(*this, ++lastId, *chain, data));
    item.Cell = &cell;
    cell.ChildObject = &item;
    item.MakeAddons(data);
    isStateChanged = true;
    Spawned.Raise(item, arrival);
    return item;
}

ObjectLogic& BoardLogic::SpawnAt(const ObjectData& data, CellLogic& cell, const Arrival& arrival) {
    ObjectLogic& item = CreateNew(data, cell, arrival);
    MarkAsKnown(item.Type, item.Stage());
    if (item.Get<MultiMergeAddon>()) Happened.Raise(EventType::PiggyAppeared, &item);
    if (item.Config().Find<RechargeAcceleratorAddonConfig>()) Happened.Raise(EventType::AcceleratorAppeared, &item);
    return item;
}

void BoardLogic::TryChangeCell(ObjectLogic& item, CellLogic& target) {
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
    if (!item.Cell) return;
    std::exchange(item.Cell, nullptr)->ChildObject = nullptr;
    Move(items, item, oldItems);
    isStateChanged = true;
    Removed.Raise(item, departure);
}

void BoardLogic::UpdateObjectStage(ObjectLogic& item, int stage, ItemChange change) {
    item.stage = stage;
    oldAddons.push_back(std::exchange(item.addons, {}));
    item.MakeAddons({});
    const bool isNew = known.insert({item.Type, stage}).second;
    isStateChanged = true;
    Changed.Raise(item, change);
    if (isNew) Changed.Raise(item, ItemChange::Discovered);
}

void BoardLogic::Merge(ObjectLogic& source, CellLogic& target) {
    if (!target.ChildObject) return;
    ApplyAbilities(source, target);
    if (MergeAddon* const in = target.ChildObject->FindMergeIn(source)) in->OnMergeAsDestination(source);
    if (MergeAddon* const out = source.FindMergeOut(*target.ChildObject)) out->OnMergeAsSource(target);
}

void BoardLogic::Tap(ObjectLogic& item) {
    for (std::size_t i = 0; i < item.addons.size(); ++i) item.addons[i]->OnClick();
}

void BoardLogic::ApplyAbilities(const ObjectLogic& item, const CellLogic& cell) {
    for (auto& ability : item.Config().abilitiesConfigs)
        if (const auto* damage = dynamic_cast<const DamageApplyConfig*>(ability.get())) {
            ApplyDamage(*damage, cell);
        } else if (const auto* spawning = dynamic_cast<const SpawnAbilityConfig*>(ability.get())) {
            int left = spawning->spawnCountPerUse;
            for (CellLogic* free : GetFreeCells(cell))
                if (const ObjectWeights* chosen = left-- > 0 ? Chance.Pick(spawning->objectWeightsList) : nullptr)
                    SpawnAt({chosen->objectStage, chosen->objectType, {}}, *free, {Arrival::Way::Flown, &cell});
        }
}

bool BoardLogic::IsAvailableToSpawnBubbled() const {
    return std::ranges::count_if(items, [](auto& item) { return item->IsBubbled(); }) < 2 && IsMainTutorialCompleted &&
           (!Config.Quests || Host.CurrentProgressLevel() >= Config.Quests->BattlePassLevelForBubble);
}

bool BoardLogic::CouldSpawnBubbled(ObjectType type, int stage) const {
    const ObjectStagesConfig* const chain = Config.Find(type);
    return chain && stage <= chain->MaxStage() && chain->Stages[std::size_t(stage)].Find<BubbleAddonConfig>();
}

void BoardLogic::CheckBoard() {
    for (auto& item : items)
        if (!item->Cell->ChildBlocker) MarkAsKnown(item->Type, item->Stage());
}

bool BoardLogic::IsObjectKnown(ObjectType type, int stage) const {
    const auto next = known.lower_bound({type, stage});
    return next != known.end() && next->type == type;
}

// --- blockers

bool BoardLogic::RemoveBlockerLayer(BlockerLogic& blocker, int layers, const CellLogic& source) {
    const bool isHarmed =
        &source == &blocker.Cell || (!blocker.IsWeb() && (!blocker.Cell.Has(BlockerConstrain::ImmortalForSideDamage) ||
                                                          blocker.UnlockLevelIndex == 0));
    if (!isHarmed || layers < 1 || blocker.stage < 0) return false;
    const int old = blocker.stage;
    blocker.stage = std::max(old - layers, -1);
    blocker.isHighlighted = false;
    isStateChanged = true;
    if (blocker.stage < 0) {
        blocker.Cell.ChildBlocker = nullptr;
        Move(blockers, blocker, oldBlockers);
        if (blocker.Cell.ChildObject)
            for (auto& addon : blocker.Cell.ChildObject->addons) addon->Unfreeze();
    }
    BlockerChanged.Raise(blocker, old);
    return true;
}

void BoardLogic::Unlock(BlockerLogic& blocker) {
    if (blocker.CanBeUnlocked()) RemoveBlockerLayer(blocker, 1, blocker.Cell);
}

void BoardLogic::UnlockBlockers() {
    std::vector<BlockerLogic*> all;
    for (auto& blocker : blockers) all.push_back(blocker.get());
    for (BlockerLogic* blocker : all) Unlock(*blocker);
}

void BoardLogic::BlockerDataChanged() {
    bool isAny = false;
    for (auto& blocker : blockers)
        if (!blocker->isHighlighted && blocker->CanBeUnlocked()) {
            isAny = blocker->isHighlighted = true;
            BlockerHighlighted.Raise(*blocker);
        }
    if (isAny && AutoUnlockBoxes.value_or(Host.AutoUnlockBoxes())) unlockIn = Config.BattlePassBlockersAutoDestroyDelay;
}

bool BoardLogic::TryBuyWeb(const ObjectLogic& item) {
    if (!item.IsWebbed() || !Coins.TrySpend(item.WebRemovePrice(), "web")) return false;
    ApplyDamage(Config.DestroyWebAbilityConfig, *item.Cell);
    return true;
}

void BoardLogic::ApplyDamage(const DamageApplyConfig& damage, const CellLogic& center) {
    const auto& pattern = damage.pattern;
    const int left = center.X - (static_cast<int>(pattern.size()) - 1) / 2;
    for (std::size_t x = 0; x < pattern.size(); ++x) {
        const int bottom = center.Y - (static_cast<int>(pattern[x].size()) - 1) / 2;
        for (std::size_t y = 0; y < pattern[x].size(); ++y)
            if (const CellLogic* cell = GetCell(left + static_cast<int>(x), bottom + static_cast<int>(y)))
                if (cell->ChildBlocker) RemoveBlockerLayer(*cell->ChildBlocker, pattern[x][y], center);
    }
}

} // namespace MergeGame
