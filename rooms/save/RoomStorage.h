#pragma once

#include "app/storage/StorageItem.h"
#include "rooms/config/RoomType.h"

#include <map>
#include <string>
#include <vector>

// Rooms as the first versions of the game saved them: by the objects that had been bought. Today the quests that
// bought them are saved; see RoomsState.h.
namespace Dodi {

/// Objects that had been bought in one room: slot id -> object id.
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
    std::vector<std::string> RoomStartedEvents; // names of rooms whose start was reported to analytics

    void Describe(Base::Fields& f) override;
};

/// Empty record that only converts RoomStorageV1 into today's RoomsStorage.
class RoomStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Rooms";
    static constexpr int StorageVersion = 2;

    void Describe(Base::Fields&) override {}
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
};

/// Registers all save records of the rooms. Must be called before the save is loaded.
void RegisterRoomsStorage(StorageManager& manager);

} // namespace Dodi
