#pragma once

#include "features/offers/OffersQueue.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class CanvasGroup;
class LayoutElement;
} // namespace Engine

namespace Dodi {

class PlayerFace;
class SimpleWindowAnimation;

/// Window with packs that the player takes one after the other, or in any order.
class OffersScreen final : public BaseFrame {
public:
    using Prices = std::function<std::string(const OfferPackData&)>;

    std::function<void(const OfferPackData&)> OnPurchaseButtonClick;
    std::function<void()> OnPurchasedFlowCompleted, OnCloseClick;

    /// Shows the packs that are left.
    void SetItems(std::vector<const OfferPackData*> newPacks, OffersScreenSkinType skinType, Prices newPrices);
    void RefreshPrices() const;
    void SetTimer(std::optional<Base::TimeSpan> timeLeft);
    /// Returns true during a purchase. Other windows may cover the screen meanwhile; it must not be filled again then.
    bool IsPurchaseProcessing() const { return static_cast<bool>(purchasedCard); }
    /// Ends the running purchase. If it was bought, its card makes room for the others.
    void CompletePurchase(bool isBought);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;
    void OnHide() override;

private:
    struct OffersScreenSkin {
        OffersScreenSkinType skinType = OffersScreenSkinType::Simple;
        Engine::Ref<OffersScreenItemsQueue> itemsQueue;
        Engine::Ref<OfferCard> itemTemplate;
        struct OverridableRewardViewConfigData {
            int id = 1; // position of the card: 1 is the first; if packs can be taken in any order, 0 is
            Engine::Ref<RewardView> rewardViewConfig; // template for the rewards on this card
            void Describe(Base::Fields& f) { FIELDS(f, id, rewardViewConfig); }
        };
        std::vector<OverridableRewardViewConfigData> overridableRewardViewConfigs;
        /// Number of visible packs, from the next one on. If packs can be taken in any order, all are visible.
        int itemsOnScreenCount = 3;
        float titleHeight = 200; // minimum
        std::string titleKey, subTitleKey, popupAudioKey = "offer_window_open";
        std::shared_ptr<Engine::Sprite> picture, panel, ribbon, timerBg;
        // Look of the texts. Without their own values, the subtitle and the message of locked cards look like the
        // title.
        struct ColorGradient {
            Base::Color top, bottom;
            void Describe(Base::Fields& f) { FIELDS(f, top, bottom); }
        };
        std::optional<ColorGradient> titleColorGradient, subTitleColorGradient, additionalTitleColorGradient,
            itemLockedMessageColorGradient, timerColorGradient;
        std::shared_ptr<Engine::Material> titleFontMaterial, subTitleFontMaterial, additionalTitleFontMaterial,
            itemLockedMessageFontMaterial, timerFontMaterial;
        Engine::AssetLink<Engine::SceneObject> titleTemplate; // replaces the text of the title
        Base::Color light;                                    // colour of the light behind the picture
        bool hideTimer = false;
        struct AdditionalTemplatesData {
            Engine::AssetLink<Engine::SceneObject> original; // field "template"
            Engine::Ref<Engine::SceneObject> parent;         // null = in front of the panel
            void Describe(Base::Fields& f) { f("template", original)("parent", parent); }
        };
        std::vector<AdditionalTemplatesData> additionalTemplatesData;

        void Describe(Base::Fields& f);
    };
    bool ApplySkin(OffersScreenSkinType skinType);
    void WriteTitles() const;
    void Decorate();
    void Fill(std::size_t index);
    void ShowSliding() const;
    void BeginPurchase(OfferCard& card);
    void ShowLocked(const OfferCard& card);
    void SwitchState();

    Engine::Ref<Engine::Text> titleText, subTitleText, timerText, lockedText, ownerName;
    std::vector<Engine::Ref<Engine::Text>> titlesText; // further copies of the title; may be empty
    Engine::Ref<Engine::Text> additionalTitleText;     // copy of the title with its own look; may be missing
    Base::Color timerColor;                            // initial colour from the template
    Engine::Ref<Engine::CanvasGroup> lockedMessage;    // contains lockedText
    Engine::Ref<PlayerFace> ownerFace;                 // avatar of the player, for personal offers; may be missing
    Engine::Ref<Engine::SceneObject> timerRoot, decoration, titleContainer;
    Engine::Ref<Engine::LayoutElement> titleLayout;          // may be missing
    std::vector<Engine::Ref<Engine::SceneObject>> additions; // objects that the current skin has added
    Engine::Ref<Engine::Image> picture, light, panel, ribbon;
    Engine::Ref<RewardListTooltip> rewardListTooltip;
    Engine::Ref<SimpleWindowAnimation> appearance; // only on screens whose parts appear one after the other
    std::vector<OffersScreenSkin> skins;
    bool forceSlide = false;  // cards slide in even if they don't form a row
    float animationDelay = 0; // seconds before the cards slide in, added to the common delay

    const OffersScreenSkin* currentSkin = nullptr;
    std::vector<const OfferPackData*> packs;
    Prices prices;
    Engine::Ref<OfferCard> purchasedCard;
    bool isSwitching = false;
    Engine::Sequence message; // animation of the text that explains a lock
    Base::Connections clicks;
};

} // namespace Dodi
