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

/// Packs that the player takes one after the other, or as he likes.
class OffersScreen final : public BaseFrame {
public:
    using Prices = std::function<std::string(const OfferPackData&)>;

    std::function<void(const OfferPackData&)> OnPurchaseButtonClick;
    std::function<void()> OnPurchasedFlowCompleted, OnCloseClick;

    /// Those that are left.
    void SetItems(std::vector<const OfferPackData*> newPacks, OffersScreenSkinType skinType, Prices newPrices);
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
    void OnShow() override;
    void OnHide() override;

private:
    struct OffersScreenSkin {
        OffersScreenSkinType skinType = OffersScreenSkinType::Simple;
        Engine::Ref<OffersScreenItemsQueue> itemsQueue;
        Engine::Ref<OfferCard> itemTemplate; // a template
        struct OverridableRewardViewConfigData {
            int id = 1;                               // the place of a card, from 1 on; in any order, from 0
            Engine::Ref<RewardView> rewardViewConfig; // a template, in which the card there shows what is in it
            void Describe(Base::Fields& f) { FIELDS(f, id, rewardViewConfig); }
        };
        std::vector<OverridableRewardViewConfigData> overridableRewardViewConfigs;
        int itemsOnScreenCount = 3; // packs that the player sees, from the next one on; in any order he sees all
        float titleHeight = 200;    // at least
        std::string titleKey, subTitleKey, popupAudioKey = "offer_window_open";
        std::shared_ptr<Engine::Sprite> picture, panel, ribbon, timerBg;
        // How its letters look. The hint and the message of a locked card are like the title where nothing is said.
        struct ColorGradient {
            Base::Color top, bottom;
            void Describe(Base::Fields& f) { FIELDS(f, top, bottom); }
        };
        std::optional<ColorGradient> titleColorGradient, subTitleColorGradient, additionalTitleColorGradient,
            itemLockedMessageColorGradient, timerColorGradient;
        std::shared_ptr<Engine::Material> titleFontMaterial, subTitleFontMaterial, additionalTitleFontMaterial,
            itemLockedMessageFontMaterial, timerFontMaterial;
        Engine::AssetLink<Engine::SceneObject> titleTemplate; // in place of the written title
        Base::Color light;                                    // behind the picture
        bool hideTimer = false;
        struct AdditionalTemplatesData {
            Engine::AssetLink<Engine::SceneObject> original; // "template"
            Engine::Ref<Engine::SceneObject> parent;         // none: it lies over the panel
            void Describe(Base::Fields& f) { f("template", original)("parent", parent); }
        };
        std::vector<AdditionalTemplatesData> additionalTemplatesData;

        void Describe(Base::Fields& f);
    };
    bool Wear(OffersScreenSkinType skinType);
    void WriteTitles() const;
    void Decorate();
    void Fill(std::size_t index);
    void ShowSliding() const;
    void Touch(OfferCard& card);
    void ShowLocked(const OfferCard& card);
    void SwitchState();

    Engine::Ref<Engine::Text> titleText, subTitleText, timerText, lockedText, ownerName;
    std::vector<Engine::Ref<Engine::Text>> titlesText; // more that say the same as the first; there may be none,
    Engine::Ref<Engine::Text> additionalTitleText;     // nor one with a look of its own
    Base::Color timerColor;                            // as the template has it
    Engine::Ref<Engine::CanvasGroup> lockedMessage;    // with the text
    Engine::Ref<PlayerFace> ownerFace;                 // where packs are for one player alone
    Engine::Ref<Engine::SceneObject> timerRoot, decoration, titleContainer;
    Engine::Ref<Engine::LayoutElement> titleLayout;          // may be missing
    std::vector<Engine::Ref<Engine::SceneObject>> additions; // of the present skin
    Engine::Ref<Engine::Image> picture, light, panel, ribbon;
    Engine::Ref<RewardListTooltip> rewardListTooltip;
    Engine::Ref<SimpleWindowAnimation> appearance; // some come bit by bit
    std::vector<OffersScreenSkin> skins;
    bool forceSlide = false;  // cards come from the side also where they don't stand in a row
    float animationDelay = 0; // seconds before the first of those, besides what all screens have

    const OffersScreenSkin* currentSkin = nullptr;
    std::vector<const OfferPackData*> packs;
    Prices prices;
    Engine::Ref<OfferCard> touched;
    bool isSwitching = false;
    Engine::Sequence message; // why a card is locked
    Base::Connections clicks;
};

} // namespace Dodi
