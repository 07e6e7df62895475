/*
 * Fills one shop offer from a rewards record, the store and the component's own list of sales.
 * SetData splits the rewards in two: those of the large type leave the common list, and if that
 * type is "Steps" their number gets a view of its own. SetTimer works independently of it, and a
 * press of the buy button is only passed on as OnBuyPressed, so the purchase is up to the
 * subscriber.
 */
#include "features/secondwind/SecondWindItem.h"

#include "base/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "features/secondwind/SecondWind.h"
#include "ui/rewards/RewardView.h"
#include "ui/shop/PriceButton.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace Dodi {

void SecondWindFeatureUIItem::Describe(Base::Fields& f) {
    FIELDS(f, buyButton, timerText, salesPercentText, movesText, bonusMovesDescription, timer, sticker, bonusMovesView,
           rewardsRoot, rewardSample, salesInfos);
}

void SecondWindFeatureUIItem::Created() {
    click = buyButton->Button().Clicked.Subscribe([this] { OnBuyPressed.Raise(); });
}

void SecondWindFeatureUIItem::SetData(IStoreManager& store, const SecondWindRewardsInfo& info,
                                      const std::string& largeReward) {
    buyButton->SetPrice(store.GetPrice(info.ShopItemId));
    std::vector<RewardInfo> rewards = info.ReceivableRewardInfos;
    rewards.insert(rewards.end(), info.PurchasableRewardInfos.begin(), info.PurchasableRewardInfos.end());
    // `moves` points into `rewards`, so it must be used before the erase_if below invalidates it.
    // With 5 "Steps" the text is "+5"; for another large type it equals end() and the view is
    // hidden.
    const auto moves =
        largeReward == "Steps" ? std::ranges::find(rewards, largeReward, &RewardInfo::Type) : rewards.end();
    bonusMovesView->SetActive(moves != rewards.end());
    if (moves != rewards.end()) {
        movesText->SetText(Base::Format("+{0}", moves->Amount));
        bonusMovesDescription->SetText(
            Base::Format(Engine::Translate("secondwind.outofmoves.additional"), moves->Amount));
    }
    std::erase_if(rewards, [&](const RewardInfo& reward) { return reward.Type == largeReward; });
    ShowRewards(*rewardsRoot, *rewardSample, rewards);

    const auto sale = std::ranges::find(salesInfos, info.ShopItemId, &SalesInfo::ShopItemId);
    sticker->SetActive(sale != salesInfos.end());
    if (sale != salesInfos.end()) salesPercentText->SetText(Base::Format("{0}%", sale->salesPercent));
}

void SecondWindFeatureUIItem::SetTimer(Base::TimeSpan timeLeft) {
    timer->SetActive(timeLeft < Base::TimeSpan::Max);
    if (timeLeft < Base::TimeSpan::Max) timerText->SetText(GetTimeString(timeLeft));
}

} // namespace Dodi
