/*
 * Looks up templates in two configured lists, one for rewards and one for special views, and
 * builds a chest from the second. An empty text from a lookup means that no entry matched.
 */
#include "ui/rewards/RewardViewConfig.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/ui/RectTransform.h"
#include "ui/rewards/SkeletalChestRewardItemControl.h"

#include <algorithm>

namespace Dodi {

std::string RewardViewConfig::TryGetRewardItemTemplate(const RewardInfo& reward) const {
    // The first match wins, so an entry with an empty subtype hides later entries of the same
    // type.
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

SkeletalChestRewardItemControl* RewardViewConfig::CreateChest(std::string_view specialView,
                                                              Engine::SceneObject& container) const {
    const auto original =
        Engine::App().content.Load<SkeletalChestRewardItemControl>(TryGetRewardItemTemplate(specialView));
    if (!original) return nullptr;
    auto& chest = Engine::Copy(*original, &container);
    const Base::Vector2 containerSize = container.Rectangle()->Size(), size = chest.Object().Rectangle()->Size();
    // The smaller ratio keeps the proportions and fits the whole chest in: in a container of 300 x
    // 200, a chest of 100 x 100 is scaled by min(3, 2) = 2.
    chest.Object().SetLocalScale(Base::Vector3::One * std::min(containerSize.x / size.x, containerSize.y / size.y));
    return &chest;
}

} // namespace Dodi
