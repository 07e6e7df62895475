/*
 * Turns the paid rewards into views under one root and puts them in their places. LayOut() has
 * CreateViews() build them, then takes the layout for their number, with places from its list or
 * from the arc. The views stay at scale zero until something else enlarges them. Rewards without
 * any picture are left out, so an index into the views need not match one into the rewards.
 */
#include "ui/rewards/RewardsRow.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "ui/rewards/RewardView.h"
#include "ui/rewards/RewardViewConfig.h"
#include "ui/widgets/Layouts.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;

void RewardsRow::Describe(Base::Fields& f) {
    FIELDS(f, rewardsRoot, rewardSample, rewardViewConfig, chestRewardViewConfig, layouts, curvePositionPlace, backFx,
           backFxStepsScaleMultiplier, backFxCommonRewardsScaleMultiplier);
}

void RewardsRow::Clear() {
    for (const auto& view : views)
        if (view) view->Object().Destroy();
    views.clear();
}

void RewardsRow::CreateViews(const PaidRewards& paid, bool isFromOnePlace) {
    const auto pictureOf = [&](std::size_t i) {
        const bool hasPicture = i < paid.pictures.size() && !paid.pictures[i].empty();
        return hasPicture ? App().content.Load<Engine::Sprite>(paid.pictures[i]) : nullptr;
    };
    // A chest without a config of its own falls back to the common one.
    const auto& ownViews = !paid.chest.empty() && chestRewardViewConfig ? chestRewardViewConfig : rewardViewConfig;
    for (auto& old : rewardsRoot->Children()) old->Destroy();
    views.clear();
    for (std::size_t i = 0; i < paid.rewards.size(); ++i) {
        const RewardInfo& reward = paid.rewards[i];
        const auto ownPicture = pictureOf(i);
        if (!ownPicture && !FindRewardSprite(reward)) { // the player could not recognise it
            Engine::Log::Error("Invalid Reward Info " + reward.Type + " " + reward.Subtype);
            continue;
        }
        const auto ownTemplate =
            App().content.Load<RewardView>(ownViews ? ownViews->TryGetRewardItemTemplate(reward) : "");
        auto& view = Engine::Copy(ownTemplate ? *ownTemplate : *rewardSample, rewardsRoot.Get());
        view.Show(reward, ownPicture);
        // Each new view goes beneath the earlier ones, which leaves the first on top.
        if (isFromOnePlace) view.Object().SetAsFirstSibling();
        views.emplace_back(&view);
    }
}

void RewardsRow::LayOut(const PaidRewards& paid, bool isFromOnePlace) {
    CreateViews(paid, isFromOnePlace);
    if (layouts.empty() || views.empty()) return;
    if (views.size() > layouts.size())
        Engine::Log::Error(Base::Format("No available slots for {0} rewards", views.size()));
    // Layout 0 is for one reward. More rewards than layouts use the last: five views with three
    // layouts give min(5, 3) - 1 = 2.
    const Layout& layout = layouts[std::min(views.size(), layouts.size()) - 1];
    rewardsRoot->SetLocalScale(Vector3::One * layout.scale);
    const bool isOnArc = layout.places.empty() && curvePositionPlace;
    const std::vector<Vector3> positions = isOnArc ? PlacesOnArc(static_cast<int>(views.size())) : layout.places;
    for (std::size_t i = 0; i < views.size(); ++i) {
        // Views beyond the listed places share the first place.
        if (!positions.empty()) views[i]->Object().SetLocalPosition(positions[i < positions.size() ? i : 0]);
        views[i]->Object().SetLocalScale(Vector3::Zero);
        const bool isSteps = views[i]->Reward().IsSteps();
        if (backFx)
            views[i]->AddGlow(*backFx, isSteps ? backFxStepsScaleMultiplier : backFxCommonRewardsScaleMultiplier);
    }
}

/// Returns places in the middle of the arc: of five points for one, three or five rewards, and of six for two, four or
/// six.
std::vector<Vector3> RewardsRow::PlacesOnArc(int count) const {
    // Makes size and count both even or both odd, so that the same number of points is free on
    // each side. Three rewards: size 5, one point dropped in front, points 1 to 3 used. Two
    // rewards: size 6, two dropped, points 2 and 3. The free points at the end stay in the result;
    // LayOut() reads only as many as there are views.
    const int size = std::max((count > 6 ? 8 : 6) - count % 2, count);
    std::vector<Vector3> points = curvePositionPlace->CurvePoints(size);
    points.erase(points.begin(), points.begin() + (size - count) / 2);
    return points;
}

} // namespace Dodi
