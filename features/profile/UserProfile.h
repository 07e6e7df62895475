#pragma once

#include "app/features/ControllerConfig.h"
#include "app/storage/StorageItem.h"
#include "base/DateTime.h"

#include <map>

namespace Dodi {

class UserProfileFeatureConfig final : public RemoteConfigForControllerWithInstance<UserProfileFeatureConfig> {
public:
    std::vector<std::int32_t> ElementsByLevel; // a level for each new piece, in ascending order
    bool IsFacebookFriendsEnabled = true;
    void Describe(Base::Fields& f) override;
};

/// Made-up profile of an opponent. It is saved, so that the player finds the same one again.
struct UserProfileInfoSaveData {
    std::string UserId;
    std::int32_t LevelNumber = 0, EndContentKeysCount = 0;
    Base::DateTime RegistrationDate;
    std::map<std::string, std::int32_t> Stats;
    void Describe(Base::Fields& f);
};

class UserProfileStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "UserProfile";
    static constexpr int StorageVersion = 1;

    /// All victories that have led to another level, also after several tries.
    std::int32_t FirstTryWins = 0;
    std::vector<UserProfileInfoSaveData> GeneratedUsers;
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
