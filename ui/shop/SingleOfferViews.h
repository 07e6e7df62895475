#pragma once

#include "app/shop/SingleOffers.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Image;
}

namespace Dodi {

class PriceButton;
class RewardItemPlacementProvider;

/// Shows a single offer: in its window, in the bank, in the windows that say that no lives or moves are left, or as a
/// button at home. Templates have only the parts that they need.
class SingleOfferItem final : public Engine::Component {
public:
    Base::Signal<> OnBuyPressed;

    /// `offer` must have a segment. The price appears as soon as the store knows it.
    void SetData(const SingleOfferSegmentationManager& offer, IStoreManager& store);
    /// TimeSpan::Max means that the offer has no end, and hides the timer.
    void SetTimer(Base::TimeSpan timeLeft);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void SetViewSkin(const std::string& pinataId) const;
    void CreateRewards(std::vector<RewardInfo> rewards, const std::string& pinataId) const;

    std::string viewName; // name of this view in SingleOfferUiSkinsConfig
    Engine::Ref<Engine::Text> offerName, timerText, stickerText;
    Engine::Ref<Engine::SceneObject> timerRoot, noTimeText, sticker; // noTimeText: for offers without an end
    std::vector<Engine::Ref<RewardItemPlacementProvider>> rewards;   // one without an id is for all other offers
    std::vector<std::string> rewardOrder;                            // by subtypes; else as the offer lists them
    Engine::Ref<Engine::Image> pinata;
    Engine::Ref<Engine::Button> buyButton;
    Engine::Ref<PriceButton> price;
    Base::Connection prices;
};

class SingleOfferWindow final : public BaseFrame {
public:
    std::function<void()> OnBuyPressed; // set by the feature that shows the window

    SingleOfferItem& Offer() const { return *offer; }

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<SingleOfferItem> offer;
    Base::Connections clicks;
};

} // namespace Dodi
