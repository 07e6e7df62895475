/*
 * Finds rooms, their branches and their successors in the config, and builds the titles of rooms.
 * The searches are linear and rest on BranchData::Find. Those that return a pointer give null on a
 * miss, and those that return a reference throw. Titles need just the enum's names and the loaded
 * language, not the config.
 */
#include "rooms/config/RoomsData.h"

#include "app/configs/Shipped.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"

#include <algorithm>
#include <stdexcept>

namespace Dodi {

void RoomPrefab::Describe(Base::Fields& f) {
    FIELDS(f, roomType, assetReferenceRoom, showAnnouncement, rewards, questGraph, roomCoinsConfig, uncompletedRoomTex,
           completedRoomTex, AddressableAssetLabels);
}

void BranchData::Describe(Base::Fields& f) { FIELDS(f, branchType, defaultRoomCurtainRef, roomsSequence, rooms); }

const RoomPrefab* BranchData::Find(RoomType roomType) const {
    return Base::FindBy(rooms, roomType, &RoomPrefab::roomType);
}

// Searches from the first place where the room is listed. In the sequence Garden, Garden, Loft the
// answer for Garden is Loft. In Garden, Loft, Garden it is Loft too, because the second Garden is
// never looked at. For an unlisted room `current` is already the end, so the second search has
// nothing to go through and the result is None.
RoomType BranchData::GetNextRoomType(RoomType roomType) const {
    const auto current = std::ranges::find(roomsSequence, roomType);
    // A room that is listed several times in a row counts as one.
    const auto next = std::find_if(current, roomsSequence.end(), [&](RoomType other) { return other != roomType; });
    return next == roomsSequence.end() ? RoomType::None : *next;
}

const RoomsData& RoomsData::Instance() {
    const auto data = LoadRecord<RoomsData>("rooms/RoomsData"); // configs are never unloaded
    if (!data) throw std::runtime_error("There is no list of rooms");
    return *data;
}

const BranchData& RoomsData::operator[](BranchType branchType) const {
    const auto found = std::ranges::find(branches, branchType, &BranchData::branchType);
    if (found == branches.end()) throw std::runtime_error("Branch " + Base::NameOf(branchType) + " not found!");
    return *found;
}

const RoomPrefab& RoomsData::operator[](RoomType roomType) const {
    const BranchData* branch = FindBranch(roomType);
    if (!branch) throw std::runtime_error("Room " + Base::NameOf(roomType) + " not found!");
    // Can't be null, because FindBranch picks a branch by this same Find.
    return *branch->Find(roomType);
}

const BranchData* RoomsData::FindBranch(RoomType roomType) const {
    const auto found = std::ranges::find_if(branches, [&](const BranchData& branch) { return branch.Find(roomType); });
    // Points into `branches`, so it holds only as long as that vector is not changed.
    return found == branches.end() ? nullptr : &*found;
}

const BranchData& RoomsData::GetRelatedBranch(RoomType roomType) const {
    const BranchData* branch = FindBranch(roomType);
    if (!branch) throw std::runtime_error("Not found branch for room! (" + Base::NameOf(roomType) + ")");
    return *branch;
}

std::string RoomsData::TitleLocalizationKey(RoomType roomType) {
    const auto& names = EnumNamesOf(roomType).Entries();
    const auto entry = std::ranges::find(names, static_cast<std::int64_t>(roomType), &Base::EnumNames::Entry::value);
    // Bedroom8 gives "metascreen.roomname.bedroom8". A number without a name gives the bare prefix
    // instead of an exception.
    return "metascreen.roomname." + (entry == names.end() ? "" : Base::Lower(entry->name));
}

std::string RoomsData::LocalizedTitle(RoomType roomType) {
    const std::string key = TitleLocalizationKey(roomType);
    const std::string* title = Engine::App().languages.Find(key);
    // A missing translation shows up as the key itself, so the title is not blank.
    return title ? *title : key;
}

void RoomsFeaturesRemoteConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, RoomObjectClickableEnabled);
}

} // namespace Dodi
