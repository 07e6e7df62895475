#include "ui/rewards/RewardPlacements.h"

#include "base/Text.h"
#include "engine/drawing/Material.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"

#include <algorithm>

namespace Dodi {

void RewardItemPlacementProvider::RewardItemPlacementData::Describe(Base::Fields& f) {
    FIELDS(f, rewardType, rewardSubType, parentPlacement, container, view, amount);
}

void RewardItemPlacementProvider::RewardItemPlacementData::Say(const RewardInfo& reward, const std::string& usual) {
    if (!format) format = amount->GetText();
    amount->SetText(format->empty() || reward.IsTimer() ? usual : Base::Format(*format, reward.Amount));
}

void RewardItemPlacementProvider::CreateRewards(std::span<const RewardInfo> rewards,
                                                const std::shared_ptr<Engine::Material>& textMaterial) {
    for (const auto& old : std::exchange(views, {}))
        if (old) old->Object().DestroyNow();
    for (const auto& place : placementData)
        if (place.parentPlacement.Get() != &Object()) place.parentPlacement->SetActive(false);
    for (const RewardInfo& reward : WithPictures(rewards)) {
        const auto place = std::ranges::find_if(placementData, [&](auto& one) { return one.Takes(reward); });
        if (place == placementData.end()) continue;
        place->parentPlacement->SetActive(true);
        const auto& original = ownView ? ownView : place->view;
        auto& view = Engine::Copy(*original, (place->container ? place->container : place->parentPlacement).Get());
        view.Show(reward);
        view.ShowAmount(!place->amount);
        view.SetTextMaterial(textMaterial);
        if (place->amount) place->Say(reward, view.Number().GetText());
        if (place->amount && textMaterial) place->amount->SetMaterial(textMaterial);
        views.emplace_back(&view);
    }
}

} // namespace Dodi
