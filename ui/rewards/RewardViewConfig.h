#pragma once

#include "app/economy/RewardEnroller.h"
#include "engine/content/Config.h"
#include "engine/scene/SceneObject.h"

namespace Dodi {

class RewardView;
class SkeletalChestRewardItemControl;

/// What has a view of its own, in the great moment when the player gets it.
class RewardViewConfig final : public Engine::Config {
public:
    struct RewardViewData {
        std::string Type, Subtype, Template; // no subtype: all of them
        void Describe(Base::Fields& f) { FIELDS(f, Type, Subtype, Template); }
    };
    struct SpecialViewData {
        std::string SpecialView, Template; // the first is the picture of a chest
        void Describe(Base::Fields& f) { FIELDS(f, SpecialView, Template); }
    };
    std::vector<RewardViewData> rewardViewDatas;
    std::vector<SpecialViewData> specialViewDatas;

    /// Empty when it looks like all others.
    std::string TryGetRewardItemTemplate(const RewardInfo& reward) const;
    std::string TryGetRewardItemTemplate(std::string_view specialView) const;
    /// As large as the place. Null when the chest has only a picture.
    SkeletalChestRewardItemControl* BringChest(std::string_view specialView, Engine::SceneObject& place) const;

    void Describe(Base::Fields& f) override { FIELDS(f, rewardViewDatas, specialViewDatas); }
};

} // namespace Dodi
