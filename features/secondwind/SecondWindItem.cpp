#include "features/secondwind/SecondWindItem.h"

#include "base/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "features/secondwind/SecondWind.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace Dodi {

void SecondWindFeatureUIItem::Describe(Base::Fields& f) {
    f("buyButton", buyButton)("priceText", priceText)("timerText", timerText)("salesPercentText", salesPercentText);
    f("movesText", movesText)("timer", timer)("sticker", sticker)("bonusMovesView", bonusMovesView);
    f("rewardsRoot", rewardsRoot)("rewardSample", rewardSample)("salesInfos", salesInfos);
}

void SecondWindFeatureUIItem::Created() {
    click = buyButton->Clicked.Subscribe([this] { OnBuyPressed.Raise(); });
}

void SecondWindFeatureUIItem::SetData(IStoreManager& store, const SecondWindRewardsInfo& info) {
    SetPrice(store.GetPrice(info.ShopItemId));
    prices = store.OnPricesReady.Subscribe([this, &store, id = info.ShopItemId] { SetPrice(store.GetPrice(id)); });

    std::vector<RewardInfo> rewards = info.ReceivableRewardInfos;
    rewards.insert(rewards.end(), info.PurchasableRewardInfos.begin(), info.PurchasableRewardInfos.end());
    const auto moves = std::ranges::find(rewards, "Steps", &RewardInfo::Type);
    bonusMovesView->SetActive(moves != rewards.end());
    if (moves != rewards.end()) {
        movesText->SetText(Base::Format("+{0}", moves->Amount));
        rewards.erase(moves);
    }
    ShowRewards(*rewardsRoot, *rewardSample, rewards);

    const auto sale = std::ranges::find(salesInfos, info.ShopItemId, &SalesInfo::ShopItemId);
    sticker->SetActive(sale != salesInfos.end());
    if (sale != salesInfos.end()) salesPercentText->SetText(Base::Format("{0}%", sale->salesPercent));
}

void SecondWindFeatureUIItem::SetPrice(const std::string& price) {
    priceText->SetText(price.empty() ? "..." : price);
    buyButton->SetInteractable(!price.empty());
}

void SecondWindFeatureUIItem::SetTimer(Base::TimeSpan timeLeft) {
    timer->SetActive(timeLeft < Base::TimeSpan::Max);
    if (timeLeft < Base::TimeSpan::Max) timerText->SetText(GetTimeString(timeLeft));
}

} // namespace Dodi
