#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"

#include <string>
#include <vector>

namespace Modules::General {

/// What the player is offered: a reward for watching a video, or for free.
enum class RewardedVideoShowingAdsState { None, Rewarded, FreeReward };
ENUM_NAMES(RewardedVideoShowingAdsState, None, Rewarded, FreeReward);

struct RewardedVideoPlacementSettings {
    RewardedVideoShowingAdsState showAdsState = RewardedVideoShowingAdsState::Rewarded;
    float reward = 0;
};

/// Offer of a placement by level: first the entries of RewardedMain, then those of RewardedLoop, repeatedly.
struct AbTestRvSettings {
    using enum RewardedVideoShowingAdsState;

    std::vector<RewardedVideoShowingAdsState> RewardedMain = {None, FreeReward, None, Rewarded};
    std::vector<RewardedVideoShowingAdsState> RewardedLoop = {Rewarded, None};
    float RewardValue = 50;

    /// Throws for levels below 1.
    RewardedVideoPlacementSettings ForLevel(int level) const;
    void Describe(Base::Fields& f) { FIELDS(f, RewardedMain, RewardedLoop, RewardValue); }
};

struct RvPlacementAbTestData {
    std::string PlacementName;
    AbTestRvSettings RvSettings;

    void Describe(Base::Fields& f) { FIELDS(f, PlacementName, RvSettings); }
};

} // namespace Modules::General
