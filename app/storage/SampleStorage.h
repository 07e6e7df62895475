/*
 * Shows how a record gets from version 1 to version 3 in two steps: four separate fields become a
 * list, and the list becomes a map. All three classes share one name, and their version numbers
 * tell them apart; each newer class reads only its direct predecessor.
 */
#pragma once

#include "app/storage/StorageItem.h"

#include <cstdint>
#include <map>
#include <vector>

// Example of a record that has been changed twice, and of its migration. The game doesn't use it; with it an old save
// can be tried out on a device.
namespace Dodi {

class SampleStorageV1 final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Sample";
    static constexpr int StorageVersion = 1;

    std::int32_t Room1 = 0, Room2 = 1, Room3 = 2, Room4 = 3;

    void Describe(Base::Fields& f) override { f("Room1", Room1)("Room2", Room2)("Room3", Room3)("Room4", Room4); }
};

class SampleStorageV2 final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Sample";
    static constexpr int StorageVersion = 2;

    std::vector<std::int32_t> Rooms;

    void Describe(Base::Fields& f) override { f("Rooms", Rooms); }
    bool MigrateFormPrevVersion(StorageManager&, const StorageItem& previous) override {
        // The cast gives null for a record of another class; returning false then ends the
        // migration.
        const auto* old = dynamic_cast<const SampleStorageV1*>(&previous);
        if (old) Rooms = {old->Room1, old->Room2, old->Room3, old->Room4};
        return old != nullptr;
    }
};

class SampleStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Sample";
    static constexpr int StorageVersion = 3;

    std::map<std::int32_t, std::int32_t> RoomMap;

    void Describe(Base::Fields& f) override { f("RoomMap", RoomMap); }
    bool MigrateFormPrevVersion(StorageManager&, const StorageItem& previous) override {
        const auto* old = dynamic_cast<const SampleStorageV2*>(&previous);
        if (!old) return false;
        // The size before the insertion serves as the key, so rooms {5, 7} become {0: 5, 1: 7}.
        // This relies on RoomMap being empty at the start.
        for (const std::int32_t room : old->Rooms) RoomMap.emplace(static_cast<std::int32_t>(RoomMap.size()), room);
        return true;
    }
};

} // namespace Dodi
