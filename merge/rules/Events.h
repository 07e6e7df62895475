#pragma once

#include "base/EnumNames.h"

namespace MergeGame {

class CellLogic;

/// Events that tutorials wait for.
enum class EventType : std::int32_t {
    None,
    ItemsMerged,
    SpawnerTapped,
    StackTapped,
    CompleteQuest,
    EventWindowOpened,
    Tap,
    ShopOpened,
    AlbumTap,
    BankTap,
    M3Tap,
    BuyBubbleTap,
    BubbleTimerOut,
    BlockerTap,
    BubbleAppeared = 100,
    OutOfEnergy,
    PiggyAppeared,
    AcceleratorAppeared,
    SpawnerAppeared,
    OutOfFreeSpace,
    ObjectDeleted,
    AlbumReadyToOpen,
    BankReadyToOpen,
    OutOfEnergy_start,
    Item_purchased,
    AcceleratorUsed,
    ItemGoesToStack,
    CompleteStep,
    ShopEnabled = 115,
    GameStarted = 1000,
    BattlePassNewLevelWindowClosed
};
ENUM_NAMES(EventType, None, ItemsMerged, SpawnerTapped, StackTapped, CompleteQuest, EventWindowOpened, Tap, ShopOpened,
           AlbumTap, BankTap, M3Tap, BuyBubbleTap, BubbleTimerOut, BlockerTap, BubbleAppeared, OutOfEnergy,
           PiggyAppeared, AcceleratorAppeared, SpawnerAppeared, OutOfFreeSpace, ObjectDeleted, AlbumReadyToOpen,
           BankReadyToOpen, OutOfEnergy_start, Item_purchased, AcceleratorUsed, ItemGoesToStack, CompleteStep,
           ShopEnabled, GameStarted, BattlePassNewLevelWindowClosed);

/// Reasons why something that the player tried is not possible.
enum class Refusal : std::uint8_t {
    NoSpace,
    Charging,
    NothingToAccelerate,
    CanNotMerge,
    OutOfEnergy,
    LevelTooLow,
    Covered
};

/// How an item has got onto the board.
struct Arrival {
    /// OfMerge: created by a merge in addition to its result. Such items have a simpler animation than those that fly
    /// out of generators.
    enum class Kind : std::uint8_t { Loaded, Appeared, Flown, OfMerge, FromStack };
    Kind kind = Kind::Appeared;
    /// Cell from which the item flies; null unless `kind` is Flown or OfMerge.
    const CellLogic* from = nullptr;
    bool isBubbled = false;
};

/// How an item has left the board.
struct Departure {
    enum class Kind : std::uint8_t { Merged, UsedUp, BubbleBurst, Deleted, HandedIn };
    Kind kind = Kind::Deleted;
    /// Cell to which the item flies; null unless `kind` is Merged.
    const CellLogic* to = nullptr;
};

/// Change of an item that stays on the board.
enum class ItemChange : std::uint8_t {
    Merged,          // it has become its next stage
    Transformed,     // its stage has changed without a merge
    Fed,             // a piggy has got one of the items it wants
    Spawning,        // a generator creates items
    CooldownStarted, // a generator begins to recharge
    Recharged,       // a recharge was skipped for coins
    Boosted,         // a recharge has become shorter
    BubbleAppeared,
    BubbleBought
};

} // namespace MergeGame
