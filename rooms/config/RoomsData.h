#pragma once

#include "app/economy/RewardEnroller.h"
#include "engine/content/AssetLoad.h"
#include "engine/drawing/Sprite.h"
#include "online/configs/FeatureConfig.h"
#include "rooms/config/RoomType.h"

#include <vector>

namespace Dodi {

/// What the player gets for a finished room.
class RoomRewards final : public Engine::Config {
public:
    std::vector<RewardInfo> Rewards;
    void Describe(Base::Fields& f) override { FIELDS(f, Rewards); }
};

/// One room: what shows it, and what there is to do and to win in it.
struct RoomPrefab {
    RoomType roomType = RoomType::None;
    Engine::AssetLink<Engine::SceneObject> assetReferenceRoom;
    bool showAnnouncement = false;
    std::shared_ptr<RoomRewards> rewards;
    /// Addresses of configs that belong to the quests.
    std::string questGraph, roomCoinsConfig;
    /// Its picture on the screen of locations, before and after.
    Engine::AssetLink<Engine::Sprite> uncompletedRoomTex, completedRoomTex;
    /// What has to be downloaded before it can be shown.
    std::vector<std::string> AddressableAssetLabels;

    void Describe(Base::Fields& f);
};

/// Rooms that are played one after the other.
struct BranchData {
    BranchType branchType = BranchType::None;
    Engine::AssetLink<Engine::SceneObject> defaultRoomCurtainRef;
    std::vector<RoomType> roomsSequence;
    std::vector<RoomPrefab> rooms; // in any order

    /// Null when the branch does not have it.
    const RoomPrefab* Find(RoomType roomType) const;
    /// None after the last one, and for a room that is not in the sequence.
    RoomType GetNextRoomType(RoomType roomType) const;

    void Describe(Base::Fields& f);
};

/// All rooms of the game. The first branch is the main one. What has to be there is an error when it is missing.
class RoomsData final : public Engine::Config {
public:
    std::vector<BranchData> branches;

    /// That of the running application, "rooms/RoomsData".
    static const RoomsData& Instance();

    const BranchData& operator[](BranchType branchType) const;
    const RoomPrefab& operator[](RoomType roomType) const;
    /// The first branch that has the room; null when none has it.
    const BranchData* FindBranch(RoomType roomType) const;
    const BranchData& GetRelatedBranch(RoomType roomType) const;
    RoomType GetNextRoomType(RoomType roomType) const { return GetRelatedBranch(roomType).GetNextRoomType(roomType); }

    /// "metascreen.roomname.garden"
    static std::string TitleLocalizationKey(RoomType roomType);
    static std::string LocalizedTitle(RoomType roomType);

    void Describe(Base::Fields& f) override { FIELDS(f, branches); }
};

/// What the server may change about all rooms.
class RoomsFeaturesRemoteConfig final : public ZephOnline::RemoteConfigWithInstance<RoomsFeaturesRemoteConfig> {
public:
    bool RoomObjectClickableEnabled = false;
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
