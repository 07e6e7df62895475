#include "ui/rewards/RewardViewConfig.h"

#include <algorithm>

namespace Dodi {

std::string RewardViewConfig::TryGetRewardItemTemplate(const RewardInfo& reward) const {
    const auto found = std::ranges::find_if(rewardViewDatas, [&reward](const RewardViewData& data) {
        return data.Type == reward.Type && (data.Subtype.empty() || data.Subtype == reward.Subtype);
    });
    return found == rewardViewDatas.end() ? "" : found->Template;
}

std::string RewardViewConfig::TryGetRewardItemTemplate(std::string_view specialView) const {
    const auto found = std::ranges::find_if(
        specialViewDatas, [specialView](const SpecialViewData& data) { return data.SpecialView == specialView; });
    return found == specialViewDatas.end() ? "" : found->Template;
}

} // namespace Dodi
