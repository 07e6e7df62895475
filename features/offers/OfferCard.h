#pragma once

#include "app/shop/Offers.h"
#include "engine/motion/Tween.h"
#include "ui/rewards/RewardPlacements.h"
#include "ui/shop/PriceButton.h"

namespace Dodi {

class UnlockIcon;

/// Button of a pack. Shows the price; a lock as long as other packs come first; a check mark after the purchase.
class OfferUIItemBuyButton final : public Engine::Component {
public:
    Base::Signal<> OnPurchaseClick, OnLockClick;

    /// "0" stands for a free pack, and an empty text for an unknown price.
    void SetPrice(const std::string& newPrice) const;
    void ShowLock();
    void HideLock();
    /// Locks the button. The lock grows for so many seconds.
    Engine::Sequence Lock(float seconds);
    bool IsLocked() const { return isLocked; }
    /// Breaks the lock. From then on the pack can be bought. With 0 seconds the lock just disappears.
    Engine::Sequence Unlock(float seconds);
    Engine::Sequence SwitchToCheckMarkState(float seconds, bool useVfx = true) const;
    Engine::Sequence SwitchToButtonState(float seconds = 0) const;
    /// Makes the button ignore presses until SwitchToButtonState() is called.
    void IgnorePresses() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// Sets whether a press buys the pack, and the look of the button. The picture of the lock stays as it is.
    void SetLocked(bool value);
    void ShowPackPrice() const;

    Engine::Ref<PriceButton> price;
    Engine::Ref<Engine::Text> packPrice; // price in another style while the button is locked; may be missing
    Engine::Ref<Engine::SceneObject> checkMark;
    Engine::Ref<UnlockIcon> lock;
    /// Effects for the breaking lock, and for the check mark.
    std::string lockVfx = "ui/Sparks", checkMarkVfx = "ui/Sparks";
    Base::Vector3 lockSize;
    bool isLocked = true;
};

/// Card on the offers screen: content and button of one pack.
class OfferCard final : public Engine::Component {
public:
    Base::Signal<> OnPurchaseClick, LockClick;

    void Show(const OfferPackData& newPack, const std::string& price, RewardListTooltip& tooltip);
    /// Null after it was taken.
    const OfferPackData* Pack() const { return pack; }
    /// Called when the pack was taken. The card still shows its content.
    void ForgetPack() { pack = nullptr; }
    /// Removes the pack that was taken and its content at once, with the sound of a purchase. Disables the button.
    void ClearRewards();
    OfferUIItemBuyButton& BuyButton() const { return *shownButton; }
    /// Sets the template for rewards, from the next Show() on. Null restores the default.
    void UseRewardView(const Engine::Ref<RewardView>& view) const;
    /// Whether a touch on the chest lists its content.
    void AllowTooltip(bool isAllowed) { isTooltipAllowed = isAllowed; }
    /// Changes the background, with a crossfade if `seconds` is above 0.
    void SetBackground(const std::shared_ptr<Engine::Sprite>& sprite, float seconds = 0) const;

    /// Both move the card between its place and the side of the screen.
    Engine::Tween SlideIn() const;
    Engine::Tween SlideOut() const;
    /// ShowUpRewards() pops up copies of the rewards above the card, and FlyUpRewards() lets them rise and fade out.
    Engine::Sequence ShowUpRewards(float seconds);
    Engine::Sequence FlyUpRewards(float seconds);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// Look of packs that refer to it with `skinId`, or with its index, `skinType`.
    struct SkinData {
        std::string id;
        std::shared_ptr<Engine::Sprite> bgSprite;
        Engine::Ref<Engine::SceneObject> backgroundObject; // only visible with this skin
        // Replace the parts of the card; may be missing.
        Engine::Ref<OfferUIItemBuyButton> buyButton;
        Engine::Ref<Engine::SceneObject> saleObject;
        Engine::Ref<Engine::Text> saleText;
        std::shared_ptr<Engine::Material> rewardItemMaterial; // font of the texts beside the rewards
        float iconScale = 1;                                  // scale of the rewards' icons
        void Describe(Base::Fields& f);
    };
    void InitializeSkin();
    void SwitchButton(OfferUIItemBuyButton& button);
    void ShowContents() const;
    void ShowSale() const;
    void ShowChest();

    Engine::Ref<Engine::Image> background, newBackground, chest;
    Engine::Ref<Engine::SceneObject> container, sticker;
    Engine::Ref<Engine::Text> stickerText;
    Engine::Ref<Engine::Button> chestButton;
    Engine::Ref<OfferUIItemBuyButton> buyButton;
    /// Places for rewards by the id of a skin; the first one serves all other skins.
    std::vector<Engine::Ref<RewardItemPlacementProvider>> providerData;
    std::vector<SkinData> skins;
    Engine::Ref<RewardView> flyingSample, listedReward;  // templates
    std::vector<std::shared_ptr<Engine::Sprite>> chests; // index = chestType - 1
    Base::Vector2 hideAnchor{1500, 0};                   // position outside the screen, for sliding
    /// Each reward makes all of them smaller by this fraction, because narrow cards have little room.
    float rewardShrink = 0;
    std::string openChestSoundKey = "RewardBox_Open", rewardSoundKey = "ui_meta_shop_purchase_success";
    std::string flyRewardItemSoundKey = "GiftFlyItem";

    Engine::Ref<RewardListTooltip> rewardList;
    const OfferPackData* pack = nullptr;
    const SkinData* currentSkin = nullptr; // stays the same if a pack refers to an unknown skin
    bool isTooltipAllowed = true;
    Engine::Ref<OfferUIItemBuyButton> shownButton;
    std::vector<Engine::Ref<RewardView>> flyingRewards;
};

} // namespace Dodi
