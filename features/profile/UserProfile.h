#pragma once

#include "app/features/ControllerConfig.h"
#include "app/storage/StorageItem.h"
#include "base/DateTime.h"

#include <map>

namespace Dodi {

class UserProfileFeatureConfig final : public RemoteConfigForControllerWithInstance<UserProfileFeatureConfig> {
public:
    std::vector<std::int32_t> ElementsByLevel; // the levels that bring something new, in their order
    bool IsFacebookFriendsEnabled = true;
    void Describe(Base::Fields& f) override;
};

/// The profile of somebody who does not exist. It is made up once and then stays the same.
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

    std::int32_t FirstTryWins = 0;
    std::vector<UserProfileInfoSaveData> GeneratedUsers;
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
