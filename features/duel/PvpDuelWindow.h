#pragma once

#include "engine/motion/Tween.h"
#include "engine/time/Routine.h"
#include "features/duel/PvpEvent.h"
#include "ui/frames/BaseFrame.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Button;
class Image;
class RectTransform;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class ObjectCurveTransformAnimation;
class PaddingProgressBar;
class PrizeView;
class PvpGraphicFader;
class PvpPlayerWidget;
class RewardListTooltip;
class RewardTarget;
class RewardView;
class TextTooltip;

/// Shows how many others are online. Hides the text if the number is unknown.
void ShowOnlineCount(Engine::Text& text, std::optional<int> count);

/// Shows the prize of a duel. Several rewards are only shown as a chest.
void ShowDuelPrize(PrizeView& view, const FeatureRewardPackConfig& prize);

/// Chest for a number of won duels.
class PvpProgressRewardItem final : public Engine::Component {
public:
    Base::Signal<> Clicked;

    void Show(const FeatureRewardPackConfig& pack, int winsCount, bool isClaimed);
    void SetClaimed(bool isClaimed) const;
    /// Picture of the chest. It is hidden while the content flies.
    Engine::SceneObject& Chest() const;
    /// Shows the chest again, opened.
    void PlayClaimed() const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Image> chest;
    Engine::Ref<Engine::SceneObject> claimedRoot;
    Engine::Ref<Engine::Text> targetWinsCountText;
    Engine::Ref<Engine::Button> button;
    std::string view;
    Base::Connection click;
};

/// Progress bar of won duels, with the chests that they bring.
class PvpProgressRewardsController final : public Engine::Component {
public:
    void Show(std::vector<PvpMilestone> newMilestones, int claimedCount, int winsCount);
    Engine::Tween FillTo(int winsCount);
    /// How full the bar is, from 0 to 1. A chest is reached when the bar touches it.
    float CalculatePercent(int winsCount) const;

    PvpProgressRewardItem& Item(int index) const { return *items[static_cast<std::size_t>(index)]; }
    Engine::SceneObject& MedalIcon() const { return *medalIconRoot; }
    /// Plays the arrival of a medal.
    void InEffect() const;

    void Describe(Base::Fields& f) override;

private:
    void SetWins(int winsCount);
    void ListRewardsOf(const PvpMilestone& milestone, const Engine::SceneObject& chest) const;

    Engine::Ref<Engine::RectTransform> rewardsRoot;
    Engine::Ref<PvpProgressRewardItem> rewardItemPrefab;
    Engine::Ref<PaddingProgressBar> progressBar;
    Engine::Ref<Engine::SceneObject> medalIconRoot;
    Engine::Ref<Engine::Text> winsCountText;
    Engine::Ref<RewardListTooltip> rewardListTooltip;
    Engine::Ref<RewardView> rewardSample; // template
    float progressItemWidth = 100, progressItemLeftOffset = 45;
    TweenConfig progressBarFill{1.2f, "InOutQuad", 0.25f};
    float toScale = 1.1f; // of the medal, when another one arrives
    TweenConfig upMedalIconAnimationConfig{0.15f, "OutQuad"}, downMedalIconAnimationConfig{0.2f, "InOutQuad"};

    std::vector<PvpMilestone> milestones;
    std::vector<Engine::Ref<PvpProgressRewardItem>> items;
    int wins = 0;
    Base::Connections clicks;
};

/// Remaining lives of the event, shown as shields. Without one the event is over.
class PvpDuelWindowLives final : public Engine::Component {
public:
    void Show(int count, int maxCount);
    /// Plays the breaking of all lost shields.
    void BurstLost() const;
    /// Breaks the last whole shield.
    void AnimateDecreaseLive();
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Draw(int number, bool isWhole) const;

    Engine::Ref<Engine::Button> livesButton;
    Engine::Ref<TextTooltip> tooltip;
    Engine::Ref<Engine::SceneObject> livesRoot;
    Engine::Ref<Engine::Image> liveItemPrefab;
    std::string breakVfx = "features/duel/Shards";
    int actualLives = 0;
    Base::Connection click;
};

/// Window of a duel: both sides, and all prizes. It is controlled by PvpArena.
class PvpDuelWindow final : public BaseFrame {
public:
    enum class ButtonState { None, Start, Play, NextLevel, DuelAgain, Finish, NewDuel, Searching };

    Base::Signal<> PlayPressed, InfoPressed;
    Engine::Ref<PvpPlayerWidget> player, opponent;
    Engine::Ref<PvpDuelWindowLives> lives;
    Engine::Ref<PvpProgressRewardsController> progressRewards;

    void SetDuelInfo(int duelNumber, const FeatureRewardPackConfig& prize, std::function<std::string()> timeLeft);
    void SetOnlinePlayersCountInfo(std::optional<int> count) const { ShowOnlineCount(*onlinePlayersAmountText, count); }
    void SetButtonState(ButtonState state);
    /// Shows a purse for the prizes in the place of the play button, until that appears again.
    void ShowPurse() const;
    /// Lasts until the state of the button changes.
    void BouncePlayButton(bool isBouncing);
    void ShowTime(std::function<std::string()> timeLeft) const;
    /// Blocks touches while the player has to watch.
    void BlockInput(bool isBlocked);
    /// Offers to repeat a lost duel. The timer disappears; `isTimeOut` shows a message that the time was over.
    void SetDuelAgain(bool isTimeOut);

    /// Strikes each side that has lost health.
    Engine::Routine PlayDamages(int playerHp, int opponentHp, int maxHp);
    Engine::Routine ShowWinner(bool isPlayer);
    /// Ends the dimming, so that the prizes are visible. The winner and the message stay.
    void Brighten();
    /// Hides the result of the last duel at once: messages, dimming, and the larger winner.
    void ResetState();
    /// Hides the result with an animation.
    Engine::Routine StepBack();
    /// Shows the number and the prize of the next duel.
    Engine::Routine PlayNextDuel(int duelNumber, const FeatureRewardPackConfig& prize);

    std::function<void()> OnCloseRequestedByBackButton() override;

    PrizeView& DuelReward() const { return *duelReward; }
    /// Target to which all prizes fly.
    RewardTarget& RewardPlace() const { return *rewardPlace; }

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    /// Shows the timer again, in place of what SetDuelAgain() has shown.
    void HideDuelAgain();
    void EndDimming();

    struct AnimationSettings {
        TweenConfig appearPlayButton{0.4f};
        float winnerScale = 1.15f, targetFade = 0.4f; // targetFade: dimming of the loser, and of unimportant parts
        float decreaseLivesDelay = 0.8f;
        // The next duel.
        float duelNumberToScale = 1.2f;
        TweenConfig duelNumberUpTweenConfig{0.2f, "OutQuad"}, duelNumberDownTweenConfig{0.2f, "InQuad"};
        TweenConfig rewardAppearTweenConfig{0.4f};
        TweenConfig vfxRewardAppearTweenConfig{0.5f}, vfxRewardHideTweenConfig{0.3f, "InBack"};
        std::string duelNumberVfx = "ui/Sparks", rewardAppearVfx = "ui/Sparks";
        TweenConfig showDuelTryAgainTweenConfig{0.35f, "OutBack", 0.35f}; // message that the time was over
        void Describe(Base::Fields& f);
    };

    Engine::Ref<Engine::Text> duelNumberText, labelButtonText, onlinePlayersAmountText;
    Engine::Ref<LiveText> duelTimer;
    Engine::Ref<PrizeView> duelReward;
    Engine::Ref<Engine::Button> playButton, infoButton;
    Engine::Ref<ObjectCurveTransformAnimation> bouncingPlayButtonAnimation; // calls for the next duel
    Engine::Ref<Engine::SceneObject> idleDuelRewardVfx;                     // shines behind the prize
    Engine::Ref<RewardTarget> rewardPlace;                                  // at the play button
    Engine::Ref<Engine::SceneObject> purse;                                 // shown there while the prizes fly
    Engine::Ref<Engine::SceneObject> blockInputArea;                        // covers all buttons
    Engine::Ref<Engine::SceneObject> duelTryAgainMessageRoot, winMessageRoot, loseMessageRoot;
    Engine::Ref<Engine::SceneObject> idleLightnings;                 // between both sides, while nothing else happens
    std::vector<Engine::Ref<PvpGraphicFader>> winFaders, loseFaders; // dimmed after a victory; after a defeat
    AnimationSettings numbers;
    Base::Connections clicks;
};

} // namespace Dodi
