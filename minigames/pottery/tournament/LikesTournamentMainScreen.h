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

/// The time that is left for the shaping, and the offer of more when it is over.
class SculptingScreen final : public Engine::Component {
public:
    Base::Signal<> OnBuyClicked;

    void SetTimer(float timeLeft);
    void SetPrice(int price) { SetPrice(std::to_string(price)); }
    /// "Free", or one in money.
    void SetPrice(const std::string& price) { buyText->SetText(price); }
    void ShowOffer(int price);
    void Hide();
    void SetFade(bool value);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<HidingPart> timerGroup, buyGroup;
    /// Lies over the workshop while time is offered, and takes its touches.
    Engine::Ref<Engine::Image> shade;
    Engine::Tween fading;
    bool isShaded = false;
    Engine::Ref<Engine::Text> timerText, buyText;
    Engine::Ref<Engine::Button> buyButton;
};

/// A finished vase in the gallery, and the shadow that it throws.
class LikesTournamentMainScreenGalleryItem final : public Engine::Component {
public:
    void Init(std::shared_ptr<Engine::Texture> mainTexture, std::shared_ptr<Engine::Texture> shadowTexture);
    void Describe(Base::Fields& f) override { FIELDS(f, mainImage, shadowImage); }

private:
    Engine::Ref<Engine::TextureImage> mainImage, shadowImage;
};

/// What a tournament adds to the panel: its stages in a row, and the clock. For who leads it from vase to vase it also
/// has what is seen between them.
class LikesTournamentMainScreen final : public Engine::Component {
public:
    Base::Signal<StateType> StageIconClicked;
    Base::Signal<> EnergyPressed, CoinsPressed, GalleryPressed, StartVasePressed, StartVotingPressed, NextPressed,
        PreviousPressed;
    Engine::Ref<PotterPvP::SculptingScreen> SculptingScreen;

    /// With the number of vases that open it; 0: it is open.
    struct PotterStageInfo {
        StateType stage;
        int count;
    };
    void SetStages(const std::vector<PotterStageInfo>& stages);
    void ShowCurrentStage(StateType stage);
    /// Tells for a while why a stage is closed.
    void ShowUnlockInfo(int count);

    /// The last vase and the way to the next one, the stages while that is made, the way to the voting, or the last
    /// vase again while prizes are given.
    void UpdatePhases(bool isStart, bool isMain, bool isVoting, bool isRewarding);
    /// What the player chooses from, and the buttons below it.
    void UpdateMainBuyPhase(bool isEnabled);
    /// Whether there are buttons that lead to the stages beside the present one.
    void UpdateSwitching(bool isNextAvailable, bool isPreviousAvailable);
    void UpdateEnergyCount(int count) { energyCountText->SetText(std::to_string(count)); }
    void UpdateCoinsCount(int count) { coinsCountText->SetText(std::to_string(count)); }
    void UpdatePrizeCount(int count) { prizeCountText->SetText(std::to_string(count)); }
    Dodi::MetaScreenStatisticsContainer& HardCurrencyStatisticsContainer() const {
        return *hardCurrencyStatisticsContainer;
    }
    Engine::SceneObject& NewVaseButtonTransform() const { return startVaseButton->Object(); }

    using Picture = std::shared_ptr<Engine::Texture>;
    /// The last vase, in units of the panel. Its shadow is that much larger than it says, and lies beside it.
    void UpdateVaseImages(const Picture& vaseImage, Base::Vector2 vaseSize, const Picture& vaseShadowImage,
                          Base::Vector2 vaseShadowSize, Base::Vector2 positionShift, float multiplier);
    /// Finished vases, by their ids. Those without both pictures are asked for again the next time.
    void UpdateGallery(const std::vector<std::string>& likesTournamentResults,
                       const std::function<std::pair<Picture, Picture>(const std::string& id)>& gallerySpritesCallback);
    /// Opens it, or leads back from it.
    void GalleryAction();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// A stage in the row: the one that is played, one that waits, and one that is closed. Missing ones are like the
    /// first.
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
    /// What lies behind the present stage at the ends of the row and between them, and behind all others.
    std::shared_ptr<Engine::Sprite> activeBackLeft, activeBackMiddle, activeBackRight, usualBack;
    std::map<std::string, int> closed; // stages, and how many vases open them
    std::set<std::string> opening;     // before the player's eyes
    float unlockTime = 2;
    int unlockInfosShown = 0;

    // Between two vases: what is seen when, and what lies behind it.
    Engine::Ref<Engine::SceneObject> mainBack, vaseParent, mainParent, startVotingParent, galleryParent;
    std::vector<Engine::Ref<Engine::SceneObject>> mainBuyParents; // parts of the panel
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
