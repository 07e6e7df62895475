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

/// A place for one item, which may lie under a blocker.
class CellLogic {
public:
    CellLogic(int x, int y) : X(x), Y(y) {}

    const int X, Y;
    ObjectLogic* ChildObject = nullptr;
    BlockerLogic* ChildBlocker = nullptr;

    Base::Vector2 Center() const { return {static_cast<float>(X), static_cast<float>(Y)}; }
    bool Has(BlockerConstrain constrain) const;
    bool IsEmpty() const { return !ChildObject && !ChildBlocker; }
    /// Its own cell is always free for an item.
    bool IsCellFreeFor(const ObjectLogic& item) const;
    CellData CollectCellData() const;
};

/// An item on the board. What it can do are its addons, which change with its stage.
class ObjectLogic {
public:
    ObjectLogic(BoardLogic& board, int runtimeId, const ObjectStagesConfig& chain, const ObjectData& data);
    ~ObjectLogic();

    BoardLogic& Board;
    /// No other item has it in this game.
    const int RuntimeId;
    const ObjectStagesConfig& Chain;
    const ObjectType Type;
    /// None once it has gone.
    CellLogic* Cell = nullptr;
    /// Flies or is worked on: nobody may touch it. Views say so.
    bool Busy = false;
    /// In the player's hand.
    bool IsHeld = false;
    /// Comes out of a generator in a way of its own.
    bool IsSpecial() const;

    int Stage() const { return stage; }
    bool IsFinalStage() const { return stage == Chain.MaxStage(); }
    const ObjectStage& Config() const { return Chain.Stages[std::size_t(stage)]; }
    const SkinsData& Skin() const;

    /// The first of its addons that is a T, or none.
    template <class T>
    T* Get() const {
        for (auto& addon : addons)
            if (T* found = dynamic_cast<T*>(addon.get())) return found;
        return nullptr;
    }
    const std::vector<std::unique_ptr<Addon>>& Addons() const { return addons; }

    /// Whether the other may be dropped on this item, and this one on the other. A merge needs both.
    bool CanMergeIn(const ObjectLogic& source) const { return FindMergeIn(source); }
    bool CanMergeOut(const ObjectLogic& destination) const { return FindMergeOut(destination); }
    /// With one that is still to come, in all the ways that it has of merging.
    bool CanMerge(const KnownObjectInfo& other) const;
    bool CanMove() const;
    bool IsBubbled() const;
    bool IsWebbed() const;
    bool CanBeDeleted() const;
    /// Coins that it costs to free it from a web.
    int WebRemovePrice() const;
    /// The first of its generators that rests, or none.
    TimedGeneratorAddon* FindResting() const;

    ObjectData CollectObjectData() const;

private:
    friend class BoardLogic;
    void MakeAddons(const ObjectData& saved);
    MergeAddon* FindMergeIn(const ObjectLogic& source) const;
    MergeAddon* FindMergeOut(const ObjectLogic& destination) const;

    int stage;
    std::vector<std::unique_ptr<Addon>> addons;
};

/// A box or web over a cell. Its last layer is stage 0.
class BlockerLogic {
public:
    BlockerLogic(BoardLogic& board, CellLogic& cell, const ObjectBlockerStagesConfig& config,
                 const ObjectBlockerData& data)
        : Board(board), Cell(cell), Config(config), UnlockLevelIndex(data.UnlockLevelIndex), stage(data.Stage) {}

    BoardLogic& Board;
    CellLogic& Cell;
    const ObjectBlockerStagesConfig& Config;
    const int UnlockLevelIndex;

    /// -1 once it has gone.
    int Stage() const { return stage; }
    const ObjectBlockerStagesConfig::Stage& StageConfig() const;
    bool IsWeb() const { return stage == 0 && Config.Type != BlockerType::OnlyBoxes; }
    /// Only boxes can; webs cost coins.
    bool CanBeUnlocked() const;
    /// A new level has unlocked it, and it asks to be opened.
    bool IsHighlighted() const { return isHighlighted; }
    /// By its level, and not by a merge beside it.
    bool IsBeingOpened() const { return isBeingOpened; }

private:
    friend class BoardLogic;
    int stage;
    bool isHighlighted = false, isBeingOpened = false;
    bool isWaiting = true; // for its level; once in a game
    float unlockIn = -1;   // seconds until it opens by itself
};

/// What a board knows from one visit of the player to the next, and no save has.
struct BoardMemory {
    std::optional<Randomizer> Chance;                  // of the first board; nobody's luck begins anew with each visit
    std::set<std::pair<std::string, int>> ReadyQuests; // chains and their numbers, of which the player has heard
};

/// The merge board with all that is on it. It needs no screen: views listen to what happens and call its operations.
class BoardLogic {
    BoardMemory ownMemory; // where nobody lends one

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
    // What the player has learned; the tutorials say it.
    /// Until then items only merge, and everything else is off.
    bool IsMainTutorialCompleted = true;
    /// Until then only the tutorial speaks of energy.
    bool IsEnergyTutorialCompleted = true;
    /// One is under way, and has enough to say.
    bool HasActiveTutorial = false;
    /// Whether boxes open by themselves when their level has come; none: as the host says.
    std::optional<bool> AutoUnlockBoxes;

    // --- news

    Base::Signal<ObjectLogic&, const Arrival&> Spawned;
    Base::Signal<ObjectLogic&, ItemChange> Changed;
    /// The item is still whole, but has no cell any more.
    Base::Signal<ObjectLogic&, const Departure&> Removed;
    /// With the stage that it had. A blocker that has gone can still be read.
    Base::Signal<BlockerLogic&, int> BlockerChanged;
    Base::Signal<BlockerLogic&> BlockerHighlighted;
    /// With the item that the player wanted to use, if there is one.
    Base::Signal<Refusal, const ObjectLogic*> Refused;
    Base::Signal<EventType, const ObjectLogic*> Happened;
    /// Once after all changes of a frame.
    Base::Signal<> ObjectsStateChanged;

    // --- what there is

    int Width() const { return width; }
    int Height() const { return height; }
    /// None for holes and outside the board.
    CellLogic* GetCell(int x, int y) const;
    CellLogic* CellAt(Base::Vector2 point) const;
    /// Column by column, from the bottom up.
    const std::vector<CellLogic*>& AllCells() const { return allCells; }
    /// In the order in which they came.
    const std::vector<std::unique_ptr<ObjectLogic>>& ObjectsList() const { return items; }
    const std::vector<std::unique_ptr<BlockerLogic>>& Blockers() const { return blockers; }
    ObjectLogic* GetObjectById(int runtimeId) const;
    /// It may take something new. When a tutorial allows only cells that are taken, any other will do.
    bool IsFree(const CellLogic& cell) const;
    /// All free ones, the nearest first.
    std::vector<CellLogic*> GetFreeCells(const CellLogic& from) const;

    /// Tells tutorials of it in a moment, unless the item that it is about has gone by then.
    void TellSoon(EventType event, const ObjectLogic* item = nullptr);
    /// Tells them when the item has come to its place.
    void TellWhenThere(EventType event, const ObjectLogic& item);
    /// Something is to be saved, and counted anew, that is no matter of places and stages.
    void MarkChanged() { isStateChanged = true; }

    /// Those of the save that only another version of the game knows. They stand nowhere, and somebody has to keep
    /// them.
    const std::vector<KnownObjectInfo>& UnknownItems() const { return unknownItems; }

    BoardData CollectBoardData() const;
    /// Without the tutorials, which belong to somebody else.
    MergeSaveData CollectSaveData() const;

    // --- items

    /// Throws when nobody has described such an item.
    ObjectLogic& SpawnAt(const ObjectData& data, CellLogic& cell, const Arrival& arrival = {});
    /// As if it had been there when the game began: nobody hears of it.
    ObjectLogic& CreateNewForCheat(const ObjectData& data, CellLogic& cell) {
        return CreateNew(data, cell, {Arrival::Way::Loaded});
    }
    void TryChangeCell(ObjectLogic& item, CellLogic& target);
    void SwapCells(CellLogic& a, CellLogic& b);
    void DeleteObject(ObjectLogic& item, const Departure& departure);
    void UpdateObjectStage(ObjectLogic& item, int stage, ItemChange change);

    /// Both must agree (see CanMergeIn and CanMergeOut).
    void Merge(ObjectLogic& source, CellLogic& target);
    void Tap(ObjectLogic& item);

    /// Whether another item may come in a bubble, and whether this one can.
    bool IsAvailableToSpawnBubbled() const;
    bool CouldSpawnBubbled(ObjectType type, int stage) const;

    // --- blockers

    /// False, and nothing happens, when a merge at `source` does the blocker no harm.
    bool RemoveBlockerLayer(BlockerLogic& blocker, int layers, const CellLogic& source);
    /// Opens one layer of a box whose level has come.
    void Unlock(BlockerLogic& blocker);
    void UnlockBlockers();
    /// To be called when the season pass has moved on.
    void BlockerDataChanged();
    /// Frees an item from its web for coins. False when there is no web, or not enough of them.
    bool TryBuyWeb(const ObjectLogic& item);
    void ApplyDamage(const DamageApplyConfig& damage, const CellLogic& center);

    // --- what the player has seen

    void MarkAsKnown(ObjectType type, int stage) { known.insert({type, stage}); }
    /// All items that lie open.
    void CheckBoard();
    /// This stage, or a higher one of the chain.
    bool IsObjectKnown(ObjectType type, int stage) const;
    bool IsDiscovered(ObjectType type, int stage) const { return known.contains({type, stage}); }

    /// A generator has been tapped: in the next frame who has no energy left is told of it.
    void CheckEnergy() { checksEnergy = !HasEnergy(); }
    /// Once a frame.
    void Tick(float seconds);

    Base::DateTime Now() const { return Host.RealTime(); }

private:
    /// What is still on its way counts, too.
    bool HasEnergy() const { return Energy.Amount() + Energy.ReservedAmount() > 0; }
    ObjectLogic& CreateNew(const ObjectData& data, CellLogic& cell, const Arrival& arrival);
    void ApplyAbilities(const ObjectLogic& item, const CellLogic& cell);

    int width, height;
    std::vector<std::unique_ptr<CellLogic>> cells; // row by row
    std::vector<CellLogic*> allCells;
    std::vector<std::unique_ptr<ObjectLogic>> items;
    std::vector<std::unique_ptr<BlockerLogic>> blockers;
    std::set<KnownObjectInfo> known;
    std::vector<KnownObjectInfo> unknownItems;
    std::map<const CellLogic*, ObjectBlockerData> unknownBlockers; // come back in the version that knows them
    int lastId = 0;
    bool isStateChanged = true, checksEnergy = false;
    struct Later {
        EventType event;
        int item;   // its id; -1 for none
        float left; // seconds; below 0 the item has to be there
    };
    std::vector<Later> later;

    // What has gone stays until the next frame: it may have caused its own end.
    std::vector<std::unique_ptr<ObjectLogic>> oldItems;
    std::vector<std::unique_ptr<BlockerLogic>> oldBlockers;
    std::vector<std::vector<std::unique_ptr<Addon>>> oldAddons;
};

} // namespace MergeGame
