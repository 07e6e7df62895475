#pragma once

#include "base/EnumNames.h"

namespace MergeGame {

class CellLogic;

/// What tutorials wait for. Their steps are saved and set up with the numbers.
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

/// Why something that the player wanted did not happen.
enum class Refusal : std::uint8_t {
    NoSpace,
    Charging,
    NothingToAccelerate,
    CanNotMerge,
    OutOfEnergy,
    LevelTooLow,
    Covered
};

/// How an item has come onto the board.
struct Arrival {
    /// A merge brings some besides what it makes: they come out of it with less ado than the gifts of a generator.
    enum class Way : std::uint8_t { Loaded, Appeared, Flown, OfMerge, FromStack };
    Way way = Way::Appeared;
    /// Where it flies from.
    const CellLogic* from = nullptr;
    bool isBubbled = false;
};

/// How an item has left it.
struct Departure {
    enum class Way : std::uint8_t { Merged, UsedUp, BubbleBurst, Deleted, HandedIn };
    Way way = Way::Deleted;
    /// Where it flies to.
    const CellLogic* to = nullptr;
};

/// What happens to an item that stays.
enum class ItemChange : std::uint8_t {
    Merged,          // it is the next stage now
    Transformed,     // it is another stage now, without a merge
    Fed,             // a piggy has got one of the items it wants
    Spawning,        // a generator gives something
    CooldownStarted, // a generator has to rest
    Recharged,       // for coins, before its time
    Boosted,         // its rest has become shorter
    BubbleAppeared,
    BubbleBought
};

} // namespace MergeGame
