/*
 * Fills a view of a single offer from the offer's current segment, and dresses it by the pinata
 * that the offer names. SetData writes the texts, creates the rewards and then applies the skin;
 * this order matters, because the skin changes texts that lie below the rewards. Parts that a
 * template lacks are skipped, so one component serves different views, told apart by viewName. The
 * window wraps such an item and passes its buy signal on.
 */
#include "ui/shop/SingleOfferViews.h"

#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "engine/ui/Image.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardPlacements.h"
#include "ui/shop/PriceButton.h"
#include "ui/shop/SingleOfferSkins.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

const SingleOfferUiSkinsConfig::OfferType* SingleOfferUiSkinsConfig::Find(const std::string& pinataId) {
    const auto skins = App().content.Load<SingleOfferUiSkinsConfig>("Records/SingleOfferUiSkinsConfig");
    // Without the config, callers go on as for an offer that has no skin.
    if (!skins) return nullptr;
    return Base::FindBy(skins->OfferViews, pinataId, &OfferType::PinataId); // the content keeps the config
}

void SingleOfferItem::Describe(Base::Fields& f) {
    FIELDS(f, viewName, offerName, timerText, stickerText, timerRoot, noTimeText, sticker, rewards, pinata, buyButton,
           price, rewardOrder);
}

void SingleOfferItem::Created() {
    if (buyButton) connections += buyButton->Clicked.Subscribe([this] { OnBuyPressed.Raise(); });
}

void SingleOfferItem::SetData(const SingleOfferSegmentationManager& offer, IStoreManager& store) {
    const SingleOfferSegment& segment = *offer.CurrentSegment();
    if (offerName) offerName->SetText(offer.Config.EventName());
    if (sticker) sticker->SetActive(!segment.Discount.empty());
    if (stickerText && !segment.Discount.empty()) stickerText->SetText(Engine::Translate(segment.Discount));
    if (!rewards.empty()) CreateRewards(segment.RewardInfos, offer.Config.PinataId);
    SetViewSkin(offer.Config.PinataId);
    // Views without a price need no subscription to the store.
    if (!price) return;
    // The id is copied, since the callback runs later, when the segment may be another. The store
    // is held by reference and must outlive the connection.
    const auto refresh = [this, &store, id = segment.ShopItemId] {
        const std::string text = store.GetPrice(id);
        price->SetPrice(viewName == "SingleOfferWindow" ? SpacedPrice(text) : text);
    };
    refresh();
    // Prices may arrive after the first refresh, which then showed what the store had at that
    // time.
    prices = store.OnPricesReady.Subscribe(refresh);
}

/// Returns the property that colours the edge of the timer's text in this view. Null if the skin doesn't change it.
static const char* TimerEdgeColor(const std::string& viewName) {
    if (viewName == "SingleOfferBankItem") return "_OutlineColor";
    return viewName == "SingleOfferItem" ? "_UnderlayColor" : nullptr;
}

void SingleOfferItem::SetViewSkin(const std::string& pinataId) const {
    const bool isWindow = viewName == "SingleOfferWindow";
    if (pinata) {
        const auto sprite = pinataId.empty() ? nullptr : App().content.Load<Engine::Sprite>("ui/shop/" + pinataId);
        if (sprite) pinata->SetSprite(sprite);
        // Other views keep the picture of their template when there is no sprite for the pinata.
        if (isWindow) pinata->Object().SetActive(sprite != nullptr); // the window may still show another offer
    }
    const auto* skin = SingleOfferUiSkinsConfig::Find(pinataId);
    if (!skin) return;
    const auto view = std::ranges::find(skin->Views, viewName, &SingleOfferUiSkinsConfig::SingleOfferView::ViewName);
    // A skin may cover some views and leave others as their templates are.
    if (view == skin->Views.end()) return;
    if (isWindow) {
        for (const auto& text : {offerName, timerText})
            if (text && skin->MainWindowTextMaterial) text->SetMaterial(skin->MainWindowTextMaterial);
        if (const auto& gradient = skin->EventNameTextGradient; offerName && gradient)
            offerName->SetGradient(gradient->top, gradient->bottom);
    }
    const char* const colorName = TimerEdgeColor(viewName);
    // Clear is the default of the field and stands for "not set".
    if (colorName && timerText && skin->MainWindowNameOutlineColor != Base::Color::Clear)
        timerText->OwnMaterial().SetColor(colorName, skin->MainWindowNameOutlineColor);
    // Goes through all placements, and through inactive texts too, because all but one placement
    // are hidden by now.
    for (const auto& placements : rewards)
        for (auto* text : placements->Object().GetAllBelow<Engine::Text>(Engine::Inactive::Too))
            if (view->RewardsTextMaterial) text->SetMaterial(view->RewardsTextMaterial);
    for (const auto& [part, sprite] : view->ViewConfigs) {
        // A path that leads nowhere, or to an object without an image, is passed over.
        const auto* object = part == "." ? &Object() : Object().FindChild(part);
        if (auto* image = object ? object->Get<Engine::Image>() : nullptr) image->SetSprite(sprite);
    }
}

void SingleOfferItem::CreateRewards(std::vector<RewardInfo> sortedRewards, const std::string& pinataId) const {
    // With the order Coins, Bomb, the rewards Bomb, Key, Coins get the ranks 1, -1, 0 and are
    // shown as Key, Coins, Bomb. Equal ranks keep the order of the offer, so an empty rewardOrder
    // changes nothing.
    std::ranges::stable_sort(sortedRewards, {}, [this](const RewardInfo& reward) { // unknown ones first
        const auto position = std::ranges::find(rewardOrder, reward.Subtype);
        return position == rewardOrder.end() ? -1 : position - rewardOrder.begin();
    });
    const auto find = [this](const std::string& id) {
        return std::ranges::find(rewards, id, [](auto& placements) { return placements->Id(); });
    };
    // Placements made for this pinata win over the general one, whose id is empty. If neither
    // exists, the loop below hides them all.
    auto shownPlacements = find(pinataId);
    if (shownPlacements == rewards.end()) shownPlacements = find("");
    // The hidden placements are given an empty list, so that the rewards are created in one place.
    for (auto placements = rewards.begin(); placements != rewards.end(); ++placements) {
        (*placements)->Object().SetActive(placements == shownPlacements);
        (*placements)->CreateRewards(placements == shownPlacements ? sortedRewards : std::vector<RewardInfo>());
    }
}

void SingleOfferItem::SetTimer(Base::TimeSpan timeLeft) {
    const bool isEndless = timeLeft == Base::TimeSpan::Max;
    if (timerRoot) timerRoot->SetActive(!isEndless);
    if (noTimeText) noTimeText->SetActive(isEndless);
    if (!timerText) return;
    // Zero counts as over, and so does a negative time.
    const bool isOver = timeLeft <= Base::TimeSpan();
    timerText->SetText(isOver ? Engine::Translate("singleoffer.common.completed") : GetTimeString(timeLeft));
}

// --- SingleOfferWindow

void SingleOfferWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, offer);
}

void SingleOfferWindow::OnInitialize() {
    clicks += offer->OnBuyPressed.Subscribe([this] {
        Ui().HideActiveFrame(*this);
        // Works on a copy, so that the callback may replace or clear the member while it runs.
        if (const auto buy = OnBuyPressed) buy();
    });
}

} // namespace Dodi
