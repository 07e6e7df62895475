/*
 * Gives rooms and branches fixed numbers and pairs each enum with a table of names. Other code
 * uses the tables to turn a value into text for messages and localization keys. An enumerator and
 * its entry in ENUM_NAMES belong together, so a new room has to be added in both places.
 */
#pragma once

#include "base/EnumNames.h"

#include <cstdint>

namespace Dodi {

/// All rooms. Numbers and names must not change: saves store the numbers; texts, downloads and analytics use the names.
enum class RoomType : std::int32_t {
    // Stands for "no room": it is the default of a RoomPrefab and the answer of GetNextRoomType
    // after the last room.
    None = 0,
    Try = 1000,
    Bathroom4 = 27000,
    Bedroom8 = 42000,
    Terrace5 = 43000,
    Cafe2 = 45000,
    ChildRoom4 = 46000,
    Library1 = 48000,
    AntiqueStore = 49000,
    HomeCinema = 59000,
    RooftopRestaurant = 63000,
    LivingRoom21 = 64000,
    ArtistWorkshop = 65000,
    Chalet = 66000,
    HouseOnTheWater = 68000,
    Oasis = 70000,
    Cabinet = 94000,
    Loft2 = 97000,
    HawaiianParty2 = 98000,
    HouseOnTheWater2 = 99000,
    FlowerShop2 = 100000,
    SwimmingPool1 = 101000,
    Mansard = 102000,
    FoodFestival = 103000,
    Kitchen10 = 104000,
    HouseOnATree = 105000,
    HighSchool = 106000,
    Chalet2 = 107000,
    Bathroom1 = 108000,
    Terrace4 = 109000,
    FashionShow = 110000,
    Aircraft = 201000,
    Performance = 202000,
    LivingRoom24 = 203000,
    Cafe3 = 204000,
    Terminal = 205000,
    ZenGarden = 207000,
    ArtSpace = 208000,
    Mystery = 209000,
    Patio = 210000,
    Shopping = 211000,
    TropicalDreams = 212000,
    Spaceship = 213000,
    Volcano = 214000,
    Gravenmoor = 215000,
    Exhibition = 216000,
    InTheAir = 217000,
    FantasyIsland = 218000,
    HunterHouse = 219000,
    Lighthouse = 221000,
    Alps = 222000,
    FireplaceNew = 224000,
    Garage = 225000,
    SummerHouse = 226000,
    // Loft and FlowerShop have higher numbers than Loft2 (97000) and FlowerShop2 (100000), so
    // neither the size nor the suffix tells which room comes first. The order of play is in
    // BranchData::roomsSequence.
    Garden = 1000000,
    Loft = 1100000,
    RomanticDate = 1300000,
    HawaiianParty = 1500000,
    Yacht = 1600000,
    FlowerShop = 1700000,
    RomanticDate2 = 1800000,
};
// RoomsData::TitleLocalizationKey reads this table. A room left out of it would get a key that
// ends after the last dot, and so no title of its own.
ENUM_NAMES(RoomType, None, Try, Bathroom4, Bedroom8, Terrace5, Cafe2, ChildRoom4, Library1, AntiqueStore, HomeCinema,
           RooftopRestaurant, LivingRoom21, ArtistWorkshop, Chalet, HouseOnTheWater, Oasis, Cabinet, Loft2,
           HawaiianParty2, HouseOnTheWater2, FlowerShop2, SwimmingPool1, Mansard, FoodFestival, Kitchen10, HouseOnATree,
           HighSchool, Chalet2, Bathroom1, Terrace4, FashionShow, Aircraft, Performance, LivingRoom24, Cafe3, Terminal,
           ZenGarden, ArtSpace, Mystery, Patio, Shopping, TropicalDreams, Spaceship, Volcano, Gravenmoor, Exhibition,
           InTheAir, FantasyIsland, HunterHouse, Lighthouse, Alps, FireplaceNew, Garage, SummerHouse, Garden, Loft,
           RomanticDate, HawaiianParty, Yacht, FlowerShop, RomanticDate2);

/// Branches: sequences of rooms that the player renovates one after the other. The game only uses Main.
enum class BranchType : std::int32_t {
    None = 0,
    // RoomAddressableLoader looks for rooms in this branch alone, and the lookup throws if the
    // config does not have it.
    Main = 1,
    // Branch numbers can't be derived from room numbers: 101 is GardenBranch, while 101000 is
    // SwimmingPool1 and Garden is 1000000.
    GardenBranch = 101,
    LoftBranch = 102,
    FoodFestivalBranch = 103,
    RomanticDateBranch = 104,
    BackstageFashionShowBranch = 105,
    HawaiianPartyBranch = 106,
    YachtBranch = 107,
    FlowerShopBranch = 108,
};
ENUM_NAMES(BranchType, None, Main, GardenBranch, LoftBranch, FoodFestivalBranch, RomanticDateBranch,
           BackstageFashionShowBranch, HawaiianPartyBranch, YachtBranch, FlowerShopBranch);

} // namespace Dodi
