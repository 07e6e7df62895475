#pragma once

#include "base/Signal.h"
#include "merge/rules/Events.h"
#include "merge/rules/Host.h"
#include "merge/rules/MainConfig.h"
#include "merge/rules/Randomizer.h"
#include "merge/rules/Restriction.h"

#include <algorithm>
#include <map>
#include <set>

namespace MergeGame {

class Addon;
class BlockerLogic;
class BoardLogic;
class MergeAddon;
class ObjectLogic;
class TimedGeneratorAddon;

/// Cell of the merge board. It holds at most one item, and may be covered by a blocker.
class CellLogic {
public:
    CellLogic(int x, int y) : X(x), Y(y) {}

    const int X, Y;
    ObjectLogic* ChildObject = nullptr;
    BlockerLogic* ChildBlocker = nullptr;

    Base::Vector2 Center() const { return {static_cast<float>(X), static_cast<float>(Y)}; }
    bool Has(BlockerConstrain constrain) const;
    bool IsEmpty() const { return !ChildObject && !ChildBlocker; }
    /// True if the item may be placed here. An item's own cell is always free for it.
    bool IsCellFreeFor(const ObjectLogic& item) const;
    CellData CollectCellData() const;
};

/// Item on the merge board. Its addons are its abilities; they are replaced when its stage changes.
class ObjectLogic {
public:
    ObjectLogic(BoardLogic& board, int runtimeId, const ObjectStagesConfig& chain, const ObjectData& data);
    ~ObjectLogic();

    BoardLogic& Board;
    /// Unique among the items of a board, and not saved.
    const int RuntimeId;
    const ObjectStagesConfig& Chain;
    const ObjectType Type;
    /// Null once the item is removed.
    CellLogic* Cell = nullptr;
    /// True while the item flies or is being animated, and can't be touched. Set by views.
    bool Busy = false;
    /// True while the player drags the item.
    bool IsHeld = false;
    /// True for items that leave a generator with an animation of their own.
    bool IsSpecial() const;

    int Stage() const { return stage; }
    bool IsFinalStage() const { return stage == Chain.MaxStage(); }
    const ObjectStage& Config() const { return Chain.Stages[std::size_t(stage)]; }
    const SkinsData& Skin() const;

    /// Returns the first addon that is a T, or null.
    template <class T>
    T* Get() const {
        for (auto& addon : addons)
            if (T* found = dynamic_cast<T*>(addon.get())) return found;
        return nullptr;
    }
    const std::vector<std::unique_ptr<Addon>>& Addons() const { return addons; }

    /// Whether `source` may be dropped on this item, and this item on `destination`. A merge needs both.
    bool CanMergeIn(const ObjectLogic& source) const { return FindMergeIn(source); }
    bool CanMergeOut(const ObjectLogic& destination) const { return FindMergeOut(destination); }
    /// Whether this item could merge with an item that may not be on the board yet. All merge addons of this item must
    /// accept it.
    bool CanMerge(const KnownObjectInfo& other) const;
    bool CanMove() const;
    bool IsBubbled() const;
    bool IsWebbed() const;
    bool CanBeDeleted() const;
    /// Price in coins for freeing the item from a web.
    int WebRemovePrice() const;
    /// Returns the first generator addon that is recharging, or null.
    TimedGeneratorAddon* FindRecharging() const;

    ObjectData CollectObjectData() const;

private:
    friend class BoardLogic;
    void MakeAddons(const ObjectData& saved);
    MergeAddon* FindMergeIn(const ObjectLogic& source) const;
    MergeAddon* FindMergeOut(const ObjectLogic& destination) const;

    int stage;
    std::vector<std::unique_ptr<Addon>> addons;
};

/// Box or web that covers a cell. Each stage is a layer; the last layer to be removed is stage 0.
class BlockerLogic {
public:
    BlockerLogic(BoardLogic& board, CellLogic& cell, const ObjectBlockerStagesConfig& config,
                 const ObjectBlockerData& data)
        : Board(board), Cell(cell), Config(config), UnlockLevelIndex(data.UnlockLevelIndex), stage(data.Stage) {}

    BoardLogic& Board;
    CellLogic& Cell;
    const ObjectBlockerStagesConfig& Config;
    const int UnlockLevelIndex;

    /// Returns -1 once the blocker is removed.
    int Stage() const { return stage; }
    const ObjectBlockerStagesConfig::Stage& StageConfig() const;
    bool IsWeb() const { return stage == 0 && Config.Type != BlockerType::OnlyBoxes; }
    /// True for a box whose level has been reached. Webs are never unlocked: they are removed by a merge with the item
    /// below, or for coins.
    bool CanBeUnlocked() const;
    /// True while a box shows that it can be opened, since its level has been reached.
    bool IsHighlighted() const { return isHighlighted; }
    /// True while a layer is removed because of the level, not because of a merge nearby.
    bool IsBeingOpened() const { return isBeingOpened; }

private:
    friend class BoardLogic;
    int stage;
    bool isHighlighted = false, isBeingOpened = false;
    bool isWaiting = true; // until the box is highlighted or opened
    float unlockIn = -1;   // seconds until it opens by itself; negative: never
};

/// What a board remembers between the player's visits without saving it.
struct BoardMemory {
    std::optional<Randomizer> Chance;                  // kept, so that its random numbers don't start again
    std::set<std::pair<std::string, int>> ReadyQuests; // chain and number of each quest that was reported as ready
};

/// Merge board with all items and blockers. It doesn't need a screen: views subscribe to its signals and call its
/// functions.
class BoardLogic {
    BoardMemory defaultMemory; // used if the constructor gets none

public:
    BoardLogic(const MainConfig& config, IMergeHost& host, const MergeSaveData& save, BoardMemory* memory = nullptr);
    ~BoardLogic();

    const MainConfig& Config;
    IMergeHost& Host;
    CurrencyStats Coins{Host, CurrencyType::Coins}, Energy{Host, CurrencyType::Energy},
        Cameras{Host, CurrencyType::Cameras};
    BoardMemory& Memory;
    Randomizer& Chance;
    ObjectsRestriction Restriction;
    // Progress of the player in the tutorials, which set these fields.
    /// While this is false, items can be merged and tapped, but not moved to other cells, and most other features are
    /// off.
    bool IsMainTutorialCompleted = true;
    /// While this is false, taps without enough energy don't raise `Refused`: a tutorial explains the missing energy.
    bool IsEnergyTutorialCompleted = true;
    /// True while a tutorial runs. Some hints are then left out.
    bool HasActiveTutorial = false;
    /// Whether boxes open by themselves when their level is reached. Without a value, the host decides.
    std::optional<bool> AutoUnlockBoxes;

    // --- signals

    Base::Signal<ObjectLogic&, const Arrival&> Spawned;
    Base::Signal<ObjectLogic&, ItemChange> Changed;
    /// The item can still be read, but has no cell any more.
    Base::Signal<ObjectLogic&, const Departure&> Removed;
    /// The number is the stage before the change. A removed blocker can still be read.
    Base::Signal<BlockerLogic&, int> BlockerChanged;
    Base::Signal<BlockerLogic&> BlockerHighlighted;
    /// Raised when the player can't do something. The item is the one that they wanted to use, or null.
    Base::Signal<Refusal, const ObjectLogic*> Refused;
    Base::Signal<EventType, const ObjectLogic*> Happened;
    /// Raised at the end of a frame in which cells, items or blockers have changed.
    Base::Signal<> ObjectsStateChanged;

    // --- cells and items

    int Width() const { return width; }
    int Height() const { return height; }
    /// Returns null for holes and for positions outside the board.
    CellLogic* GetCell(int x, int y) const;
    CellLogic* CellAt(Base::Vector2 point) const;
    /// Returns the cells column by column, from the bottom up.
    const std::vector<CellLogic*>& AllCells() const { return allCells; }
    /// Returns the items in the order in which they were created.
    const std::vector<std::unique_ptr<ObjectLogic>>& ObjectsList() const { return items; }
    const std::vector<std::unique_ptr<BlockerLogic>>& Blockers() const { return blockers; }
    ObjectLogic* GetObjectById(int runtimeId) const;
    /// Whether a new item may be placed in the cell. If a tutorial allows only cells that are occupied, all empty cells
    /// are free.
    bool IsFree(const CellLogic& cell) const;
    /// Returns all free cells, the nearest first.
    std::vector<CellLogic*> GetFreeCells(const CellLogic& from) const;

    /// Raises Happened after a short delay, unless the item is removed by then.
    void RaiseDelayed(EventType event, const ObjectLogic* item = nullptr);
    /// Raises Happened when the item has arrived in its cell.
    void RaiseOnArrival(EventType event, const ObjectLogic& item);
    /// Lets ObjectsStateChanged be raised at the end of the frame. For changes other than those of cells and stages,
    /// which do so themselves.
    void MarkChanged() { isStateChanged = true; }

    /// Returns the items of the save that this version of the game doesn't know. They are not on the board, and the
    /// caller has to keep them.
    const std::vector<KnownObjectInfo>& UnknownItems() const { return unknownItems; }

    BoardData CollectBoardData() const;
    /// Returns all data to save except that of the tutorials.
    MergeSaveData CollectSaveData() const;

    // --- items

    /// Throws if the configs have no such item.
    ObjectLogic& SpawnAt(const ObjectData& data, CellLogic& cell, const Arrival& arrival = {});
    /// Creates an item as if it had been loaded: without animations, and without telling the tutorials.
    ObjectLogic& CreateNewForCheat(const ObjectData& data, CellLogic& cell) {
        return CreateNew(data, cell, {Arrival::Kind::Loaded});
    }
    /// Moves an item to another cell, which must be free.
    void TryChangeCell(ObjectLogic& item, CellLogic& target);
    void SwapCells(CellLogic& a, CellLogic& b);
    void DeleteObject(ObjectLogic& item, const Departure& departure);
    void UpdateObjectStage(ObjectLogic& item, int stage, ItemChange change);

    /// Merges two items. Call it only if both allow it (see CanMergeIn and CanMergeOut).
    void Merge(ObjectLogic& source, CellLogic& target);
    void Tap(ObjectLogic& item);

    /// IsAvailableToSpawnBubbled: whether another item may appear in a bubble now. CouldSpawnBubbled: whether such an
    /// item can be in one.
    bool IsAvailableToSpawnBubbled() const;
    bool CouldSpawnBubbled(ObjectType type, int stage) const;

    // --- blockers

    /// Returns false and does nothing if a merge at `source` can't damage the blocker.
    bool RemoveBlockerLayer(BlockerLogic& blocker, int layers, const CellLogic& source);
    /// Removes one layer of a box whose level has been reached.
    void Unlock(BlockerLogic& blocker);
    void UnlockBlockers();
    /// Highlights the boxes whose level has been reached. Must be called when the player reaches a new level of the
    /// season pass.
    void HighlightUnlockableBoxes();
    /// Frees an item from its web for coins. Returns false if there is no web, or not enough coins.
    bool TryBuyWeb(const ObjectLogic& item);
    void ApplyDamage(const DamageApplyConfig& damage, const CellLogic& center);

    // --- items that the player has seen

    void MarkAsKnown(ObjectType type, int stage) { knownItems.insert({type, stage}); }
    /// Marks all items without a blocker as known.
    void CheckBoard();
    /// Whether the player has seen this stage, or a higher one of the chain.
    bool IsObjectKnown(ObjectType type, int stage) const;
    bool IsDiscovered(ObjectType type, int stage) const { return knownItems.contains({type, stage}); }

    /// Raises OutOfEnergy in the next frame, unless the player has energy now or then.
    void ReportIfOutOfEnergy() { reportsOutOfEnergy = !HasEnergy(); }
    /// Energy that still flies to its counter counts, too.
    bool HasEnergy() const { return Energy.Amount() + Energy.ReservedAmount() > 0; }
    /// Must be called once per frame.
    void Tick(float seconds);

    Base::DateTime Now() const { return Host.RealTime(); }

private:
    ObjectLogic& CreateNew(const ObjectData& data, CellLogic& cell, const Arrival& arrival);
    void ApplyAbilities(const ObjectLogic& item, const CellLogic& cell);

    int width, height;
    std::vector<std::unique_ptr<CellLogic>> cells; // row by row
    std::vector<CellLogic*> allCells;
    std::vector<std::unique_ptr<ObjectLogic>> items;
    std::vector<std::unique_ptr<BlockerLogic>> blockers;
    std::set<KnownObjectInfo> knownItems;
    std::vector<KnownObjectInfo> unknownItems;
    std::map<const CellLogic*, ObjectBlockerData> unknownBlockers; // kept for versions of the game that know them
    int lastId = 0;
    bool isStateChanged = true, reportsOutOfEnergy = false;
    struct DelayedEvent {
        EventType event;
        int item;        // RuntimeId; -1: none
        float remaining; // seconds; negative: waits until the item has arrived
    };
    std::vector<DelayedEvent> delayedEvents;

    // Removed objects are kept until the next frame: their own code may still be running.
    std::vector<std::unique_ptr<ObjectLogic>> removedItems;
    std::vector<std::unique_ptr<BlockerLogic>> removedBlockers;
    std::vector<std::vector<std::unique_ptr<Addon>>> replacedAddons;
};

} // namespace MergeGame
