/*
 * Converts the rooms of old saves, which know bought objects, into today's record, which knows
 * completed quests, and registers the save records of the rooms. The migration reads a
 * RoomStorageV1, looks up each bought object in a fixed table, and hands a new RoomsStorage to the
 * StorageManager. RoomStorage itself holds no data; it exists as version 2 of the record "Rooms"
 * so that the step from version 1 has a place to run. The new data goes into a record with another
 * name, "MetaRooms".
 */
#include "rooms/save/RoomStorage.h"

#include "app/storage/StorageManager.h"
#include "rooms/save/RoomEffectStorage.h"
#include "rooms/save/RoomsState.h"

#include <algorithm>

namespace Dodi {

namespace {

// One row of the table: buying `object` for `slot` was the result of `quest`. Slot ids have gaps
// and don't follow the order of the quests, so a row can't be computed from the number in the
// quest's id.
struct BoughtByQuest {
    int slot, object;
    const char* quest;
};

/// Quests of the first versions, by the objects that they bought. Converts saves that only know the objects.
const std::map<RoomType, std::vector<BoughtByQuest>> questsOfRooms{
    {RoomType::ArtistWorkshop,
     {{1, 1, "01_ArtistWorkshop_01_DigIt"},
      {2, 1, "01_ArtistWorkshop_02_Pendulum"},
      {3, 1, "01_ArtistWorkshop_03_Pottery"},
      {4, 1, "01_ArtistWorkshop_04_Unpackage"}}},
    {RoomType::LivingRoom21,
     {{1, 1, "02_LivingRoom21_01_Clean"},
      {2, 1, "02_LivingRoom21_02_Pottery"},
      {3, 1, "02_LivingRoom21_03_Pendulum"},
      {4, 1, "02_LivingRoom21_04_Florist"},
      {8, 1, "02_LivingRoom21_05_Screw"},
      {5, 1, "02_LivingRoom21_06_Unpackage"},
      {9, 1, "02_LivingRoom21_07_DigIt"},
      {10, 1, "02_LivingRoom21_08_Unpackage"}}},
    {RoomType::Yacht,
     {{1, 1, "03_Yacht_01_Clean"},
      {2, 1, "03_Yacht_02_DigIt"},
      {3, 4, "03_Yacht_03_Pendulum"},
      {4, 1, "03_Yacht_04_Unpackage"},
      {7, 1, "03_Yacht_05_Florist"},
      {8, 1, "03_Yacht_06_Screw"},
      {9, 1, "03_Yacht_07_DigIt"},
      {10, 1, "03_Yacht_08_Unpackage"}}},
    {RoomType::RooftopRestaurant,
     {{1, 1, "04_RooftopRestaurant_01_Clean"},
      {2, 1, "04_RooftopRestaurant_02_Pendulum"},
      {4, 1, "04_RooftopRestaurant_03_Unpackage"},
      {7, 1, "04_RooftopRestaurant_04_Pottery"},
      {8, 1, "04_RooftopRestaurant_05_Glue"},
      {9, 1, "04_RooftopRestaurant_06_DigIt"},
      {3, 1, "04_RooftopRestaurant_07_Screw"},
      {10, 1, "04_RooftopRestaurant_08_Florist"},
      {11, 1, "04_RooftopRestaurant_09_Unpackage"}}},
    {RoomType::Bedroom8,
     {{1, 1, "05_Bedroom8_01_Clean"},
      {2, 1, "05_Bedroom8_02_Screw"},
      {3, 1, "05_Bedroom8_03_Pendulum"},
      {4, 2, "05_Bedroom8_04_Pottery"},
      {5, 1, "05_Bedroom8_05_Unpackage"}}},
    {RoomType::Garden,
     {{1, 1, "06_Garden_01_Clean"},
      {2, 1, "06_Garden_02_Pottery"},
      {3, 1, "06_Garden_03_DigIt"},
      {4, 1, "06_Garden_04_Unpackage"},
      {7, 1, "06_Garden_05_DigIt"},
      {8, 1, "06_Garden_06_Screw"},
      {9, 1, "06_Garden_07_Unpackage"}}},
    {RoomType::AntiqueStore,
     {{1, 1, "07_AntiqueStore_01_Clean"},
      {2, 1, "07_AntiqueStore_02_DigIt"},
      {3, 1, "07_AntiqueStore_03_Pendulum"},
      {7, 1, "07_AntiqueStore_04_Florist"},
      {4, 1, "07_AntiqueStore_05_Unpackage"},
      {8, 1, "07_AntiqueStore_06_Pottery"},
      {9, 1, "07_AntiqueStore_07_Unpackage"}}},
    {RoomType::RomanticDate,
     {{1, 1, "08_RomanticDate_01_Clean"},
      {2, 1, "08_RomanticDate_02_Screw"},
      {3, 1, "08_RomanticDate_03_DigIt"},
      {4, 1, "08_RomanticDate_04_Unpackage"},
      {7, 1, "08_RomanticDate_05_DigIt"},
      {8, 1, "08_RomanticDate_06_Pottery"},
      {9, 1, "08_RomanticDate_07_Unpackage"}}},
    {RoomType::Bathroom4,
     {{1, 1, "09_Bathroom4_01_Clean"},
      {2, 2, "09_Bathroom4_02_Pendulum"},
      {3, 1, "09_Bathroom4_03_DigIt"},
      {4, 1, "09_Bathroom4_04_Pottery"},
      {5, 1, "09_Bathroom4_05_Unpackage"}}},
    {RoomType::Cafe2,
     {{1, 1, "10_Cafe2_01_Clean"},
      {2, 1, "10_Cafe2_02_Content"},
      {3, 1, "10_Cafe2_03_DigIt"},
      {4, 1, "10_Cafe2_04_Unpackage"},
      {7, 1, "10_Cafe2_05_Pendulum"},
      {8, 1, "10_Cafe2_06_Pottery"},
      {9, 1, "10_Cafe2_07_DigIt"},
      {10, 1, "10_Cafe2_08_Unpackage"}}},
    {RoomType::ChildRoom4,
     {{1, 1, "11_Childroom4_01_Packing"},
      {4, 1, "11_Childroom4_02_Pendulum"},
      {5, 1, "11_Childroom4_03_Content"},
      {6, 1, "11_Childroom4_04_Screw"},
      {7, 1, "11_Childroom4_05_Stitch"},
      {8, 1, "11_Childroom4_06_DigIt"},
      {9, 1, "11_Childroom4_07_Unpackage"}}},
    {RoomType::HawaiianParty,
     {{1, 1, "12_HawaiianParty_01_Clean"},
      {2, 1, "12_HawaiianParty_02_Content"},
      {3, 1, "12_HawaiianParty_03_DigIt"},
      {4, 1, "12_HawaiianParty_04_Content"},
      {5, 1, "12_HawaiianParty_05_Unpackage"},
      {8, 1, "12_HawaiianParty_06_Pottery"},
      {9, 1, "12_HawaiianParty_07_Screw"},
      {10, 1, "12_HawaiianParty_08_DigIt"},
      {11, 1, "12_HawaiianParty_09_Unpackage"}}},
    {RoomType::Terrace5,
     {{1, 1, "13_Terrace5_01_Clean"},
      {2, 1, "13_Terrace5_02_Screw"},
      {3, 1, "13_Terrace5_03_Content"},
      {4, 1, "13_Terrace5_04_Unpackage"},
      {7, 1, "13_Terrace5_05_DigIt"},
      {8, 1, "13_Terrace5_06_Pendulum"},
      {9, 1, "13_Terrace5_07_Pottery"},
      {10, 1, "13_Terrace5_08_Florist"},
      {11, 1, "13_Terrace5_09_Unpackage"}}},
    {RoomType::Loft,
     {{1, 1, "14_Loft_01_Clean"},
      {2, 1, "14_Loft_02_Content"},
      {3, 1, "14_Loft_03_Unpackage"},
      {6, 1, "14_Loft_04_Content"},
      {7, 1, "14_Loft_05_DigIt"},
      {8, 1, "14_Loft_06_Content"},
      {9, 1, "14_Loft_07_Screw"},
      {10, 1, "14_Loft_08_Unpackage"},
      {13, 1, "14_Loft_09_Glue"},
      {14, 1, "14_Loft_10_Content"}}},
    {RoomType::Chalet,
     {{1, 1, "15_Chalet_01_Packing"},
      {4, 1, "15_Chalet_02_Cont_Pool"},
      {5, 1, "15_Chalet_03_Content"},
      {6, 1, "15_Chalet_04_Content"},
      {7, 1, "15_Chalet_05_Content"},
      {8, 1, "15_Chalet_06_Content"},
      {9, 1, "15_Chalet_07_Unpackage"},
      {12, 1, "15_Chalet_08_Content"},
      {13, 1, "15_Chalet_09_Content"}}},
    {RoomType::Library1,
     {{1, 1, "16_Library1_01_Packing"},
      {4, 1, "16_Library1_02_Content"},
      {5, 1, "16_Library1_03_Content"},
      {6, 1, "16_Library1_04_Content"},
      {7, 1, "16_Library1_05_Content"},
      {8, 1, "16_Library1_06_Content"},
      {9, 1, "16_Library1_07_Content"},
      {10, 1, "16_Library1_08_Content"},
      {11, 1, "16_Library1_09_Unpackage"}}},
    {RoomType::RomanticDate2,
     {{1, 1, "17_RomanticDate2_01_Content"},
      {2, 1, "17_RomanticDate2_02_Content"},
      {3, 1, "17_RomanticDate2_03_Unpackage"},
      {6, 1, "17_RomanticDate2_04_Content"},
      {7, 1, "17_RomanticDate2_05_Content"},
      {8, 1, "17_RomanticDate2_06_Content"},
      {9, 1, "17_RomanticDate2_07_Content"},
      {10, 1, "17_RomanticDate2_08_Content"},
      {11, 1, "17_RomanticDate2_09_Unpackage"},
      {14, 1, "17_RomanticDate2_10_Content"}}},
};

/// Returns the id of the quest that bought an object in the first versions; null if there was none.
const char* FindOldQuest(RoomType room, int slot, int object) {
    // A room without an entry in the table is no error; its objects simply yield no quests.
    const auto quests = questsOfRooms.find(room);
    if (quests == questsOfRooms.end()) return nullptr;
    // Slot and object must both match. In the Yacht, slot 3 with object 4 gives
    // "03_Yacht_03_Pendulum", while slot 3 with object 1 gives null. The returned pointer is to a
    // string literal, so it stays valid for the whole run.
    for (const BoughtByQuest& purchase : quests->second)
        if (purchase.slot == slot && purchase.object == object) return purchase.quest;
    return nullptr;
}

} // namespace

// The strings name the fields in saves that already exist, so they have to stay as they are even
// if a member is renamed.
void RoomStorageV1::Describe(Base::Fields& f) {
    f("CurrentBranch", CurrentBranch)("BranchSaveInfos", BranchSaveInfos)("RoomStartedEvents", RoomStartedEvents);
}

// Builds the new record completely before handing it over. Returns false, with nothing written, if
// `previous` is not a RoomStorageV1.
bool RoomStorage::MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) {
    const auto* old = dynamic_cast<const RoomStorageV1*>(&previous);
    if (!old) return false;
    // Starts empty. If no branch matches below, an empty record with the room None is still set,
    // and the migration counts as done.
    RoomsStorage rooms;
    for (const BranchInfo& branch : old->BranchSaveInfos) {
        // The new record has no branches, so only the rooms of the branch that was being played
        // are taken over. Progress in other branches is dropped.
        if (branch.branchType != old->CurrentBranch) continue;
        // This room need not occur in roomInfos; GetCurrentRoomState creates a missing state
        // later.
        rooms.roomsStates.CurrentRoomId = branch.currentRoom;
        for (const RoomInfo& info : branch.roomInfos) {
            // The reference stays valid for this pass because roomStates grows only at the start
            // of the next one. Coins have no counterpart in the old record, so coinsStates stays
            // empty.
            RoomState& room = rooms.roomsStates.roomStates.emplace_back();
            room.Id = info.roomType;
            // The old record lists started rooms by name, so the enum value is turned into its
            // name for the comparison. A name that occurs twice counts like one.
            room.RoomStartAnalyticsEventSended =
                std::ranges::count(old->RoomStartedEvents, Base::NameOf(info.roomType)) > 0;
            // Objects that no quest bought are skipped. The map runs by ascending slot id, so the
            // states come in the order of slots, not of quests: in the RooftopRestaurant, slot 3
            // puts quest 07 before quest 03, which belongs to slot 4. Look states up by id, as
            // FindQuestState does, and not by position.
            for (const auto& [slot, object] : info.slots)
                if (const char* quest = FindOldQuest(info.roomType, slot, object))
                    room.questStates.push_back({.Id = quest, .Status = QuestStatus::Completed});
        }
    }
    // Moves the finished record, so `rooms` must not be read after this line.
    manager.SetItem(std::move(rooms));
    return true;
}

// RoomStorageV1 and RoomStorage share the name "Rooms" and differ in their version, 1 and 2. Both
// are needed: the first gives old data a type to be read into, the second does the conversion.
void RegisterRoomsStorage(StorageManager& manager) {
    manager.RegisterStorageType<RoomsStorage>();
    manager.RegisterStorageType<RoomStorageV1>();
    manager.RegisterStorageType<RoomStorage>();
    manager.RegisterStorageType<RoomEffectStorage>();
}

} // namespace Dodi
