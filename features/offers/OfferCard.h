#pragma once

#include "app/shop/Offers.h"
#include "engine/motion/Tween.h"
#include "ui/rewards/RewardPlacements.h"
#include "ui/shop/PriceButton.h"

namespace Dodi {

class UnlockIcon;

/// The button of a pack: its price, a lock while others come first, and a tick when it is taken.
class OfferUIItemBuyButton final : public Engine::Component {
public:
    Base::Signal<> OnPurchaseClick, OnLockClick;

    /// "0" for what is free; empty while it is not known.
    void SetPrice(const std::string& newPrice) const;
    void ShowLock();
    void HideLock();
    /// The lock comes, and grows to its size.
    Engine::Sequence Lock(float seconds);
    bool IsLocked() const { return isLocked; }
    /// The lock breaks; from then on the button sells. In no time it is just gone.
    Engine::Sequence Unlock(float seconds);
    Engine::Sequence SwitchToCheckMarkState(float seconds, bool useVfx = true) const;
    Engine::Sequence SwitchToButtonState(float seconds = 0) const;
    void TurnOff() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void ShowPackPrice() const;

    Engine::Ref<PriceButton> price;
    Engine::Ref<Engine::Text> packPrice; // while it is locked, in place of the usual letters; may be missing
    Engine::Ref<Engine::SceneObject> checkMark;
    Engine::Ref<UnlockIcon> lock;
    std::string lockVfx = "ui/Sparks", checkMarkVfx = "ui/Sparks"; // when it opens, and when the tick is there
    Base::Vector3 lockSize;
    bool isLocked = true;
};

/// A pack on the offers screen: what is in it, and the button that brings it.
class OfferCard final : public Engine::Component {
public:
    Base::Signal<> OnPurchaseClick, LockClick;

    void Show(const OfferPackData& newPack, const std::string& price, RewardListTooltip& tooltip);
    /// Null after it was taken.
    const OfferPackData* Pack() const { return pack; }
    void Clear() { pack = nullptr; }
    /// The same at once: nothing is on it any more, and nothing for sale.
    void ClearRewards();
    OfferUIItemBuyButton& BuyButton() const { return *shownButton; }
    /// From the next pack on what is in it looks like this template.
    void UseRewardView(const Engine::Ref<RewardView>& view) const;
    /// What is in its chest can be asked for.
    void AllowTooltip(bool isAllowed) { isTooltipAllowed = isAllowed; }
    /// The new colour comes in over the old one.
    void SetBackground(const std::shared_ptr<Engine::Sprite>& sprite, float seconds = 0) const;

    /// From the side to its place, and back.
    Engine::Tween SlideIn() const;
    Engine::Tween SlideOut() const;
    /// What the player has bought pops up over the card, and flies away. It is not on the card any more.
    Engine::Sequence ShowUpRewards(float seconds);
    Engine::Sequence FlyUpRewards(float seconds);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// How packs look that say so: by their `skinId`, or by their number, `skinType`.
    struct SkinData {
        std::string id;
        std::shared_ptr<Engine::Sprite> bgSprite;
        Engine::Ref<Engine::SceneObject> backgroundObject; // only there with this look
        // In place of those of the card; may be missing.
        Engine::Ref<OfferUIItemBuyButton> buyButton;
        Engine::Ref<Engine::SceneObject> saleObject;
        Engine::Ref<Engine::Text> saleText;
        std::shared_ptr<Engine::Material> rewardItemMaterial; // of the letters at what is in it
        float iconScale = 1;                                  // of what is in it
        void Describe(Base::Fields& f);
    };
    void InitializeSkin();
    void WearButton(OfferUIItemBuyButton& button);
    void ShowContents() const;
    void ShowSale() const;
    void ShowChest();

    Engine::Ref<Engine::Image> background, newBackground, chest;
    Engine::Ref<Engine::SceneObject> container, sticker;
    Engine::Ref<Engine::Text> stickerText;
    Engine::Ref<Engine::Button> chestButton;
    Engine::Ref<OfferUIItemBuyButton> buyButton;
    std::vector<Engine::Ref<RewardItemPlacementProvider>> providerData; // the first one is for all without their own
    std::vector<SkinData> skins;
    Engine::Ref<RewardView> flyingSample, listedReward;  // templates
    std::vector<std::shared_ptr<Engine::Sprite>> chests; // by their type, from wood on
    Base::Vector2 hideAnchor{1500, 0};                   // the way from the side
    float rewardShrink = 0;                              // for each one: narrow cards have little room
    std::string openChestSoundKey = "RewardBox_Open", rewardSoundKey = "ui_meta_shop_purchase_success";
    std::string flyRewardItemSoundKey = "GiftFlyItem";

    Engine::Ref<RewardListTooltip> list;
    const OfferPackData* pack = nullptr;
    const SkinData* currentSkin = nullptr; // stays where a pack names none that is there
    bool isTooltipAllowed = true;
    Engine::Ref<OfferUIItemBuyButton> shownButton;
    std::vector<Engine::Ref<RewardView>> flying;
};

} // namespace Dodi
