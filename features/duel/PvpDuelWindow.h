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

/// So many others are said to be there; none while nobody can know.
void ShowOnlineCount(Engine::Text& text, std::optional<int> count);

/// Several rewards are seen only in a chest.
void ShowDuelPrize(PrizeView& view, const FeatureRewardPackConfig& prize);

/// A chest on the way of the won duels.
class PvpProgressRewardItem final : public Engine::Component {
public:
    Base::Signal<> Clicked;

    void Show(const FeatureRewardPackConfig& pack, int winsCount, bool isClaimed);
    void SetClaimed(bool isClaimed) const;
    /// It is gone while what was in it flies,
    Engine::SceneObject& Chest() const;
    /// and comes back open.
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

/// What there is for so many won duels, and how far the player is.
class PvpProgressRewardsController final : public Engine::Component {
public:
    void Show(std::vector<PvpMilestone> all, int claimedCount, int winsCount);
    Engine::Tween FillTo(int winsCount);
    /// How full the way is: a chest is reached when the bar touches it.
    float CalculatePercent(int winsCount) const;

    PvpProgressRewardItem& Item(int index) const { return *items[static_cast<std::size_t>(index)]; }
    Engine::SceneObject& MedalPlace() const { return *medalIconRoot; }
    /// A medal has landed.
    void InEffect() const;

    void Describe(Base::Fields& f) override;

private:
    void SetWins(int winsCount);
    void ListRewardsOf(const PvpMilestone& milestone, const Engine::SceneObject& place) const;

    Engine::Ref<Engine::RectTransform> rewardsRoot;
    Engine::Ref<PvpProgressRewardItem> rewardItemPrefab;
    Engine::Ref<PaddingProgressBar> progressBar;
    Engine::Ref<Engine::SceneObject> medalIconRoot;
    Engine::Ref<Engine::Text> winsCountText;
    Engine::Ref<RewardListTooltip> rewardListTooltip;
    Engine::Ref<RewardView> rewardSample; // a template
    float progressItemWidth = 100, progressItemLeftOffset = 45;
    TweenConfig progressBarFill{1.2f, "InOutQuad", 0.25f};
    float toScale = 1.1f; // of the medal, when another one has landed
    TweenConfig upMedalIconAnimationConfig{0.15f, "OutQuad"}, downMedalIconAnimationConfig{0.2f, "InOutQuad"};

    std::vector<PvpMilestone> milestones;
    std::vector<Engine::Ref<PvpProgressRewardItem>> items;
    int wins = 0;
    Base::Connections clicks;
};

/// The shields that are left. Without one the event is over.
class PvpDuelWindowLives final : public Engine::Component {
public:
    void Show(int count, int maxCount);
    /// The player sees which are broken already.
    void BurstLost() const;
    /// The last one breaks.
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

/// Both sides of the duel, and all that there is to win. It shows what it is told; PvpScreens tells it.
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
    /// Until it says something else.
    void BouncePlayButton(bool isBouncing);
    void ShowTime(std::function<std::string()> timeLeft) const;
    /// The player has to see something first.
    void BlockInput(bool isBlocked);
    /// No time runs until the next search. Who had too little of it is told so.
    void SetDuelAgain(bool isTimeOut);

    /// Those who have lost health are struck.
    Engine::Routine PlayDamages(int playerHp, int opponentHp, int maxHp);
    Engine::Routine ShowWinner(bool isPlayer);
    /// The winner and the message are still there, but he sees again what he gets.
    void Brighten();
    /// Both stand there as before; at once, or before the player's eyes.
    void ResetState();
    Engine::Routine StepBack();
    /// What is next, and what there is to win.
    Engine::Routine PlayNextDuel(int duelNumber, const FeatureRewardPackConfig& prize);

    std::function<void()> OnCloseRequestedByBackButton() override;

    PrizeView& DuelReward() const { return *duelReward; }
    /// To which all that he has won flies.
    RewardTarget& RewardPlace() const { return *rewardPlace; }

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void EndFade();

    struct Numbers {
        TweenConfig appearPlayButton{0.4f};
        float winnerScale = 1.15f, targetFade = 0.4f; // the second one of who has lost, and of what doesn't matter
        float decreaseLivesDelay = 0.8f;
        // The next duel.
        float duelNumberToScale = 1.2f;
        TweenConfig duelNumberUpTweenConfig{0.2f, "OutQuad"}, duelNumberDownTweenConfig{0.2f, "InQuad"};
        TweenConfig rewardAppearTweenConfig{0.4f};
        TweenConfig vfxRewardAppearTweenConfig{0.5f}, vfxRewardHideTweenConfig{0.3f, "InBack"};
        std::string duelNumberVfx = "ui/Sparks", rewardAppearVfx = "ui/Sparks";
        TweenConfig showDuelTryAgainTweenConfig{0.35f, "OutBack", 0.35f}; // the same once more
        void Describe(Base::Fields& f);
    };

    Engine::Ref<Engine::Text> duelNumberText, labelButtonText, onlinePlayersAmountText;
    Engine::Ref<LiveText> duelTimer;
    Engine::Ref<PrizeView> duelReward;
    Engine::Ref<Engine::Button> playButton, infoButton;
    Engine::Ref<ObjectCurveTransformAnimation> bouncingPlayButtonAnimation; // when he may fight on
    Engine::Ref<Engine::SceneObject> idleDuelRewardVfx;                     // shines behind the prize
    Engine::Ref<RewardTarget> rewardPlace;                                  // the play button
    Engine::Ref<Engine::SceneObject> blockInputArea;                        // lies over all that can be pressed
    Engine::Ref<Engine::SceneObject> duelTryAgainMessageRoot, winMessageRoot, loseMessageRoot;
    Engine::Ref<Engine::SceneObject> idleLightnings;                 // between both sides, while nothing else happens
    std::vector<Engine::Ref<PvpGraphicFader>> winFaders, loseFaders; // what steps back then
    Numbers numbers;
    Base::Connections clicks;
};

} // namespace Dodi
