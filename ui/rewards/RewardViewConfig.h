#pragma once

#include "app/economy/RewardEnroller.h"
#include "engine/content/Config.h"
#include "engine/scene/SceneObject.h"

namespace Dodi {

class RewardView;
class SkeletalChestRewardItemControl;

/// Rewards, chests and main prizes that have a template of their own in a RewardsWindow or a BankRoulette.
class RewardViewConfig final : public Engine::Config {
public:
    struct RewardViewData {
        std::string Type, Subtype, Template; // empty subtype = all
        void Describe(Base::Fields& f) { FIELDS(f, Type, Subtype, Template); }
    };
    struct SpecialViewData {
        std::string SpecialView, Template; // SpecialView: picture of a chest, or BankRoulette::Prize::specialViewId
        void Describe(Base::Fields& f) { FIELDS(f, SpecialView, Template); }
    };
    std::vector<RewardViewData> rewardViewDatas;
    std::vector<SpecialViewData> specialViewDatas;

    /// Returns an empty text if there is no template for the reward.
    std::string TryGetRewardItemTemplate(const RewardInfo& reward) const;
    std::string TryGetRewardItemTemplate(std::string_view specialView) const;
    /// Creates an animated chest, as large as `container`. Returns null if the chest has only a picture.
    SkeletalChestRewardItemControl* CreateChest(std::string_view specialView, Engine::SceneObject& container) const;

    void Describe(Base::Fields& f) override { FIELDS(f, rewardViewDatas, specialViewDatas); }
};

} // namespace Dodi
