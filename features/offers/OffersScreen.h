#pragma once

#include "app/shop/Offers.h"
#include "engine/motion/Tween.h"
#include "engine/text/Text.h"
#include "engine/time/Routine.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Image;
class Sprite;
} // namespace Engine

namespace Dodi {

class PlayerFace;
class RewardListTooltip;
class RewardView;
class UnlockIcon;

/// A pack on the offers screen: what is in it, and the button that brings it.
class OfferCard final : public Engine::Component {
public:
    /// Touched while it is open, and while others come first.
    Base::Signal<> OnPurchaseClick, OnLockClick;

    void Show(const OfferPackData& newPack, const std::string& newPrice, RewardListTooltip& tooltip);
    void SetPrice(const std::string& newPrice);
    void SetLocked(bool isLocked);
    void SetBackground(std::shared_ptr<Engine::Sprite> sprite) const;
    const OfferPackData* Pack() const { return pack; }
    /// Others come first.
    void TouchLock() const;

    /// The button becomes a tick, and the rewards rise out of the card.
    Engine::Routine PlayTaken();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Image> background, chest;
    Engine::Ref<Engine::SceneObject> rewards, sticker, check;
    Engine::Ref<Engine::Text> price, stickerText;
    Engine::Ref<Engine::Button> buyButton, chestButton;
    Engine::Ref<UnlockIcon> lock;
    Engine::Ref<RewardView> rewardSample, flyingSample; // templates
    Engine::Ref<RewardListTooltip> list;
    const OfferPackData* pack = nullptr;
    bool isLocked = false;
};

/// Packs that the player takes one after the other, or as he likes.
class OffersScreen final : public BaseFrame {
public:
    using Prices = std::function<std::string(const OfferPackData&)>;

    std::function<void(const OfferPackData&)> OnPurchaseButtonClick;
    std::function<void()> OnPurchasedFlowCompleted, OnCloseClick;

    /// Those that are left.
    void SetItems(std::vector<const OfferPackData*> newPacks, int skin, Prices newPrices);
    void RefreshPrices() const;
    void SetTimer(std::optional<Base::TimeSpan> timeLeft);
    /// Meanwhile other windows may cover it, and it comes back as it was.
    bool IsPurchaseProcessing() const { return static_cast<bool>(touched); }
    /// What the player has touched is his now, or not.
    void CompletePurchase(bool isBought);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;

private:
    struct Skin {
        std::string title;
        std::shared_ptr<Engine::Sprite> picture;
        void Describe(Base::Fields& f) { f("title", title)("picture", picture); }
    };
    void Fill(std::size_t index);
    void Slide();
    void Touch(OfferCard& card);
    void ShowLocked(OfferCard& card);
    Engine::Routine Switch();

    Engine::Ref<Engine::Text> titleText, timerText, lockedText, ownerName;
    Engine::Ref<PlayerFace> ownerFace; // where packs are for one player alone
    Engine::Ref<Engine::SceneObject> timerRoot;
    Engine::Ref<Engine::Image> picture;
    Engine::Ref<RewardListTooltip> rewardListTooltip;
    std::vector<Engine::Ref<OfferCard>> cards; // the last one is still to come, unless all are for sale at once
    std::vector<std::shared_ptr<Engine::Sprite>> backgrounds;
    std::vector<Skin> skins;
    bool isAnyOrder = false;

    std::vector<Base::Vector3> places; // of the cards
    std::vector<const OfferPackData*> packs;
    Prices prices;
    Engine::Ref<OfferCard> touched;
    bool isSwitching = false;
    Engine::Sequence message; // why a card is locked
    Base::Connections clicks;
};

} // namespace Dodi
