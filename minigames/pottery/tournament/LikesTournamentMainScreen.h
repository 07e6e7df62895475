#pragma once

#include "engine/motion/Tween.h"
#include "engine/ui/ScrollView.h"
#include "minigames/framework/ui/ButtonGroup.h"
#include "minigames/framework/ui/HidingPart.h"
#include "minigames/pottery/MinigameEnvironment.h"
#include "widgets/Counter.h"

#include <set>

namespace QuonMinigames::PotterPvP {

using Potter::StateType;

/// Clock of the shaping step, and offer of more time when it has run out.
class SculptingScreen final : public Engine::Component {
public:
    Base::Signal<> OnBuyClicked;

    void SetTimer(float timeLeft);
    void SetPrice(int price) { SetPrice(std::to_string(price)); }
    /// For prices that are no number of coins, such as "Free" or an amount of money.
    void SetPrice(const std::string& price) { buyText->SetText(price); }
    void ShowOffer(int price);
    void Hide();
    /// Darkens the workshop and blocks touches on it, or makes it usable again.
    void SetFade(bool value);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<HidingPart> timerGroup, buyGroup;
    Engine::Ref<Engine::Image> shade; // see SetFade()
    Engine::Tween fading;
    bool isShaded = false;
    Engine::Ref<Engine::Text> timerText, buyText;
    Engine::Ref<Engine::Button> buyButton;
};

/// Finished vase in the gallery, with its shadow.
class LikesTournamentMainScreenGalleryItem final : public Engine::Component {
public:
    void Init(std::shared_ptr<Engine::Texture> mainTexture, std::shared_ptr<Engine::Texture> shadowTexture);
    void Describe(Base::Fields& f) override { FIELDS(f, mainImage, shadowImage); }

private:
    Engine::Ref<Engine::TextureImage> mainImage, shadowImage;
};

/// What a tournament adds to the panel: the row of stages and the clock. Also has the screens between two vases, which
/// are only visible after UpdatePhases().
class LikesTournamentMainScreen final : public Engine::Component {
public:
    Base::Signal<StateType> StageIconClicked;
    Base::Signal<> EnergyPressed, CoinsPressed, GalleryPressed, StartVasePressed, StartVotingPressed, NextPressed,
        PreviousPressed;
    Engine::Ref<PotterPvP::SculptingScreen> SculptingScreen;

    /// `count`: number of finished vases that open the stage; 0 = it is open.
    struct PotterStageInfo {
        StateType stage;
        int count;
    };
    void SetStages(const std::vector<PotterStageInfo>& stages);
    void ShowCurrentStage(StateType stage);
    /// Shows for a while how many vases open a closed stage.
    void ShowUnlockInfo(int count);

    /// Switches between the phases of a tournament: the last vase with the button for a new one, the work on a vase,
    /// the start of the voting, and the last vase with the prizes.
    void UpdatePhases(bool isStart, bool isMain, bool isVoting, bool isRewarding);
    /// Shows or hides the paints and ornaments to choose from, and the buttons below them.
    void UpdateMainBuyPhase(bool isEnabled);
    /// Shows or hides the buttons to the next and the previous stage.
    void UpdateSwitching(bool isNextAvailable, bool isPreviousAvailable);
    void UpdateEnergyCount(int count) { energyCountText->SetText(std::to_string(count)); }
    void UpdateCoinsCount(int count) { coinsCountText->SetText(std::to_string(count)); }
    void UpdatePrizeCount(int count) { prizeCountText->SetText(std::to_string(count)); }
    Dodi::MetaScreenStatisticsContainer& HardCurrencyStatisticsContainer() const {
        return *hardCurrencyStatisticsContainer;
    }
    Engine::SceneObject& NewVaseButtonTransform() const { return startVaseButton->Object(); }

    using Picture = std::shared_ptr<Engine::Texture>;
    /// Shows the last vase and its shadow. Sizes are in units of the panel; `multiplier` applies to the size and the
    /// shift of the shadow.
    void UpdateVaseImages(const Picture& vaseImage, Base::Vector2 vaseSize, const Picture& vaseShadowImage,
                          Base::Vector2 vaseShadowSize, Base::Vector2 positionShift, float multiplier);
    /// Shows the finished vases with these ids. The callback returns the pictures of a vase and its shadow; if one is
    /// missing, the vase is left out, and asked for again at the next call.
    void UpdateGallery(const std::vector<std::string>& likesTournamentResults,
                       const std::function<std::pair<Picture, Picture>(const std::string& id)>& gallerySpritesCallback);
    /// Opens or closes the gallery.
    void GalleryAction();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// Icons of a stage: current, open and closed. `stageActiveSprite` replaces missing ones.
    struct IconInfo {
        std::shared_ptr<Engine::Sprite> stageActiveSprite, stageInactiveSprite, stageLockedSprite;
        void Describe(Base::Fields& f) { FIELDS(f, stageActiveSprite, stageInactiveSprite, stageLockedSprite); }
    };
    Engine::SceneObject& LockOf(const std::string& stage) const;
    void OpenLocks();
    void ShowGallery(bool value);

    Engine::Ref<ButtonGroup> stageRow;
    Engine::Ref<HidingPart> unlockInfo;
    Engine::Ref<Engine::Text> unlockText;
    std::map<StateType, IconInfo> iconInfos;
    /// Background of the current stage at the left end, in the middle and at the right end of the row; background of
    /// all other stages.
    std::shared_ptr<Engine::Sprite> activeBackLeft, activeBackMiddle, activeBackRight, usualBack;
    std::map<std::string, int> lockedStages; // stage -> number of vases that open it
    std::set<std::string> openingStages;     // stages whose locks are being opened
    float unlockTime = 2;                    // seconds for which ShowUnlockInfo() shows its text
    int unlockInfosShown = 0;

    // Parts that UpdatePhases() shows and hides.
    Engine::Ref<Engine::SceneObject> mainBack, vaseParent, mainParent, startVotingParent, galleryParent;
    std::vector<Engine::Ref<Engine::SceneObject>> mainBuyParents; // see UpdateMainBuyPhase()
    Engine::Ref<Engine::Button> energyButton, coinsButton, startVaseButton, startVotingButton, nextButton,
        previousButton;
    std::vector<Engine::Ref<Engine::Button>> galleryButtons;
    Engine::Ref<Engine::Text> energyCountText, coinsCountText, prizeCountText;
    Engine::Ref<Dodi::MetaScreenStatisticsContainer> hardCurrencyStatisticsContainer;
    std::vector<Engine::Ref<Engine::TextureImage>> vasesImages, vasesShadowsImages;
    Engine::Ref<Engine::ScrollView> galleryScroll;
    Engine::Ref<LikesTournamentMainScreenGalleryItem> galleryItemPrefab;
    std::map<std::string, Engine::Ref<LikesTournamentMainScreenGalleryItem>> galleryItems;
    bool isGalleryActive = false;
};

} // namespace QuonMinigames::PotterPvP
