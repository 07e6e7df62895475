/*
 * Fills a card with reward views at preset places. CreateRewards() destroys the views of its last
 * call and hides the places, then gives each reward that has a picture to the first place that
 * matches it, and shows that place again.
 */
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

void RewardItemPlacementProvider::RewardItemPlacementData::WriteAmount(const RewardInfo& reward,
                                                                       const std::string& usualText) {
    // The first text is kept, because SetText() overwrites it and "{0}" would be gone at the next
    // call. With "x{0}", an amount of 5 becomes "x5".
    if (!format) format = amount->GetText();
    amount->SetText(format->empty() || reward.IsTimer() ? usualText : Base::Format(*format, reward.Amount));
}

void RewardItemPlacementProvider::CreateRewards(std::span<const RewardInfo> rewards,
                                                const std::shared_ptr<Engine::Material>& textMaterial) {
    for (const auto& old : std::exchange(views, {}))
        if (old) old->Object().DestroyNow();
    // A place may be the object of this component itself, which must stay active.
    for (const auto& placement : placementData)
        if (placement.parentPlacement.Get() != &Object()) placement.parentPlacement->SetActive(false);
    for (const RewardInfo& reward : WithPictures(rewards)) {
        // Several rewards may match the same place. Each gets a view there, but a text of the
        // place keeps the amount of the last one.
        const auto placement = std::ranges::find_if(placementData, [&](auto& data) { return data.Matches(reward); });
        if (placement == placementData.end()) continue;
        placement->parentPlacement->SetActive(true);
        const auto& original = commonView ? commonView : placement->view;
        auto& view =
            Engine::Copy(*original, (placement->container ? placement->container : placement->parentPlacement).Get());
        view.Show(reward);
        // Overrides the choice made by Show(), so a single item has its number here, too. A hidden
        // text is still filled, and WriteAmount() below uses it as the usual text.
        view.ShowAmount(!placement->amount);
        view.SetTextMaterial(textMaterial);
        if (placement->amount) placement->WriteAmount(reward, view.Number().GetText());
        if (placement->amount && textMaterial) placement->amount->SetMaterial(textMaterial);
        views.emplace_back(&view);
    }
}

} // namespace Dodi
