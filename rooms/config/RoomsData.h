#pragma once

#include "app/economy/RewardEnroller.h"
#include "engine/content/AssetLoad.h"
#include "engine/drawing/Sprite.h"
#include "online/configs/FeatureConfig.h"
#include "rooms/config/RoomType.h"

#include <vector>

namespace Dodi {

/// Config of the rewards for finishing a room.
class RoomRewards final : public Engine::Config {
public:
    std::vector<RewardInfo> Rewards;
    void Describe(Base::Fields& f) override { FIELDS(f, Rewards); }
};

/// Settings of one room: its template, quests, rewards and pictures.
struct RoomPrefab {
    RoomType roomType = RoomType::None;
    Engine::AssetLink<Engine::SceneObject> assetReferenceRoom;
    bool showAnnouncement = false; // a window presents the room's crafts before its first quest
    std::shared_ptr<RoomRewards> rewards;
    /// Addresses of two configs: the room's quests, and the coins that its objects give when they are touched.
    std::string questGraph, roomCoinsConfig;
    /// Pictures of the room on the locations screen, before and after the renovation.
    Engine::AssetLink<Engine::Sprite> uncompletedRoomTex, completedRoomTex;
    /// Labels of the asset packages that must be downloaded before the room can be shown.
    std::vector<std::string> AddressableAssetLabels;

    void Describe(Base::Fields& f);
};

/// One branch: the rooms, and the sequence in which the player renovates them.
struct BranchData {
    BranchType branchType = BranchType::None;
    Engine::AssetLink<Engine::SceneObject> defaultRoomCurtainRef;
    std::vector<RoomType> roomsSequence;
    std::vector<RoomPrefab> rooms; // in any order

    /// Returns null if the branch does not have the room.
    const RoomPrefab* Find(RoomType roomType) const;
    /// Returns RoomType::None after the last room, and for a room that is not in the sequence.
    RoomType GetNextRoomType(RoomType roomType) const;

    void Describe(Base::Fields& f);
};

/// Config of all rooms. The first branch is the main one. Functions that return a reference throw if there is no such
/// room or branch.
class RoomsData final : public Engine::Config {
public:
    std::vector<BranchData> branches;

    /// Returns the config "rooms/RoomsData" of the running application.
    static const RoomsData& Instance();

    const BranchData& operator[](BranchType branchType) const;
    const RoomPrefab& operator[](RoomType roomType) const;
    /// Returns the first branch that has the room, or null.
    const BranchData* FindBranch(RoomType roomType) const;
    const BranchData& GetRelatedBranch(RoomType roomType) const;
    RoomType GetNextRoomType(RoomType roomType) const { return GetRelatedBranch(roomType).GetNextRoomType(roomType); }

    /// Returns the localization key of the room's name, such as "metascreen.roomname.garden".
    static std::string TitleLocalizationKey(RoomType roomType);
    static std::string LocalizedTitle(RoomType roomType);

    void Describe(Base::Fields& f) override { FIELDS(f, branches); }
};

/// Remote config of all rooms: settings that the server can change.
class RoomsFeaturesRemoteConfig final : public ZephOnline::RemoteConfigWithInstance<RoomsFeaturesRemoteConfig> {
public:
    bool RoomObjectClickableEnabled = false; // whether objects react to touches
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
