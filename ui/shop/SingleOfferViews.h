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

/// Shows a single offer: in its window, in the bank, where lives or moves have run out, and as a button at home. Each
/// template has the parts that it wants.
class SingleOfferItem final : public Engine::Component {
public:
    Base::Signal<> OnBuyPressed;

    /// The manager has a segment. The price is filled in as soon as the store knows it.
    void SetData(const SingleOfferSegmentationManager& offer, IStoreManager& store);
    /// An offer without end has no timer.
    void SetTimer(Base::TimeSpan timeLeft);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void SetViewSkin(const std::string& pinataId) const;
    void CreateRewards(std::vector<RewardInfo> rewards, const std::string& pinataId) const;

    std::string viewName; // among the looks of an offer
    Engine::Ref<Engine::Text> offerName, timerText, stickerText;
    Engine::Ref<Engine::SceneObject> timerRoot, noTimeText, sticker; // the second one is there when there is no end
    std::vector<Engine::Ref<RewardItemPlacementProvider>> rewards;   // one without an id is for all without their own
    std::vector<std::string> rewardOrder;                            // by subtypes; else as the offer lists them
    Engine::Ref<Engine::Image> pinata;
    Engine::Ref<Engine::Button> buyButton;
    Engine::Ref<PriceButton> price;
    Base::Connection prices;
};

class SingleOfferWindow final : public BaseFrame {
public:
    std::function<void()> OnBuyPressed; // of whoever shows it now

    SingleOfferItem& Offer() const { return *offer; }

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<SingleOfferItem> offer;
    Base::Connections clicks;
};

} // namespace Dodi
