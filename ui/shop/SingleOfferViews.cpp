#include "ui/shop/SingleOfferViews.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "engine/ui/Image.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

void SingleOfferItem::Describe(Base::Fields& f) {
    f("offerName", offerName)("timerText", timerText)("stickerText", stickerText)("priceText", priceText);
    f("timerRoot", timerRoot)("sticker", sticker)("oneRewardParent", oneRewardParent);
    f("twoRewardsParent", twoRewardsParent)("pinata", pinata)("buyButton", buyButton);
}

void SingleOfferItem::Created() {
    if (buyButton) connections += buyButton->Clicked.Subscribe([this] { OnBuyPressed.Raise(); });
}

void SingleOfferItem::SetData(const SingleOfferSegmentationManager& offer, IStoreManager& store) {
    const SingleOfferSegment& segment = *offer.CurrentSegment();
    if (offerName) offerName->SetText(offer.Config.EventName());
    if (sticker) sticker->SetActive(!segment.Discount.empty());
    if (stickerText && !segment.Discount.empty())
        stickerText->SetText(App().languages.GetLocalizedText(segment.Discount));
    if (pinata && !offer.Config.PinataId.empty())
        if (const auto picture = App().content.Load<Engine::Sprite>("ui/shop/" + offer.Config.PinataId))
            pinata->SetSprite(picture);

    std::vector<RewardInfo> coins, others;
    for (const RewardInfo& reward : segment.RewardInfos) (reward.Type == "Currency" ? coins : others).push_back(reward);
    static constexpr std::string_view Order[] = {"Dart", "Saw", "Anvil", "Reshuffle", "Infinity", "InfinityBomb"};
    std::ranges::stable_sort(others, {}, [](const RewardInfo& reward) { // unknown ones first
        const auto* place = std::ranges::find(Order, reward.Subtype);
        return place == std::end(Order) ? -1 : static_cast<int>(place - std::begin(Order));
    });
    if (oneRewardParent) ShowRewards(*oneRewardParent, "shop/BigReward", coins);
    if (twoRewardsParent) ShowRewards(*twoRewardsParent, "shop/PackReward", others);

    RefreshPrice(store, segment.ShopItemId);
    prices = store.OnPricesReady.Subscribe([this, &store, id = segment.ShopItemId] { RefreshPrice(store, id); });
}

void SingleOfferItem::RefreshPrice(const IStoreManager& store, const std::string& shopItemId) {
    if (!priceText) return;
    const std::string price = store.GetPrice(shopItemId);
    priceText->SetText(price.empty() ? "..." : price);
}

void SingleOfferItem::SetTimer(Base::TimeSpan timeLeft) {
    if (timerRoot) timerRoot->SetActive(timeLeft != Base::TimeSpan::Max);
    if (!timerText) return;
    const bool isOver = timeLeft <= Base::TimeSpan();
    timerText->SetText(isOver ? App().languages.GetLocalizedText("singleoffer.common.completed")
                              : GetTimeString(timeLeft));
}

// The window

void SingleOfferWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("offer", offer);
}

void SingleOfferWindow::OnInitialize() {
    clicks += offer->OnBuyPressed.Subscribe([this] { Ui().HideActiveFrame(*this); });
}

std::function<void()> SingleOfferWindow::OnCloseRequestedByBackButton() {
    return [this] {
        Ui().HideActiveFrame(*this);
        OnClosePressed.Raise();
    };
}

} // namespace Dodi
