#pragma once

#include "app/storage/StorageItem.h"
#include "rooms/config/RoomType.h"

#include <map>
#include <string>
#include <vector>

/// Rooms as the first versions of the game saved them: by the objects that had been bought. Today the quests that
/// bought them are saved; see RoomsState.h.
namespace Dodi {

/// What had been bought in a room: the object that each slot showed.
struct RoomInfo {
    RoomType roomType = RoomType::None;
    std::map<std::int32_t, std::int32_t> slots;
    void Describe(Base::Fields& f) { f("roomType", roomType)("slots", slots); }
};

struct BranchInfo {
    BranchType branchType = BranchType::None;
    RoomType currentRoom = RoomType::None;
    std::vector<RoomInfo> roomInfos;
    void Describe(Base::Fields& f) { f("branchType", branchType)("currentRoom", currentRoom)("roomInfos", roomInfos); }
};

class RoomStorageV1 final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Rooms";
    static constexpr int StorageVersion = 1;

    BranchType CurrentBranch = BranchType::None;
    std::vector<BranchInfo> BranchSaveInfos;
    std::vector<std::string> RoomStartedEvents; // names of rooms

    void Describe(Base::Fields& f) override;
};

/// Holds nothing. It is there to turn the old record into that of today.
class RoomStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Rooms";
    static constexpr int StorageVersion = 2;

    void Describe(Base::Fields&) override {}
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
};

/// Makes all records of the rooms known, before the save is loaded.
void RegisterRoomsStorage(StorageManager& manager);

} // namespace Dodi
