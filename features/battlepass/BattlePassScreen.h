#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/battlepass/PassLevels.h"
#include "features/battlepass/PassProgress.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

class LiveText;
class PriceButton;
class Tips;
class VibrationSequenceConfig;

/// Screen of a pass: a list of levels with the bank at its end, and above it the progress to the next level.
class BattlePassScreen final : public BaseFrame {
public:
    using Track = BattlePassController::Track;
    std::function<void(int level, Track track)> OnClaim;
    /// Offers the golden pass. The routine runs until the player has declined it, or has seen what it brings.
    std::function<Engine::RoutineHandle()> OnBuy;

    /// What differs between the pass of the month and that of a merge event.
    struct ScreenContent {
        std::function<std::string()> timeLeft;
        /// Extra of the golden pass that is no reward, such as more lives: its sprite and number.
        std::string extraIcon, extraText;
    };
    /// `goldenPrice` returns an empty text until the store knows the price.
    void Show(const BattlePassController& pass, std::function<std::string()> goldenPrice, const ScreenContent& content);
    /// Creates the rows of the levels in advance, some in each frame.
    void PrewarmLevelsAsync(int count) { levels.PrewarmLevelsAsync(count); }
    /// Shows what the player has won since the last visit, and explains the screen to new players. `save` is called
    /// when the player has seen something new.
    void Present(const BattlePassController& pass, std::function<void()> save);
    /// Ends Present() early: everything counts as seen.
    void TrySkip();
    /// Ends Present() because the pass has gone: nothing counts as seen.
    void Forget();
    void SetEventName(const std::string& localizedName);
    /// Changes only the name of the golden pass.
    void SetTicketName(const std::string& localizedName);
    /// Plays the breaking of all locks, after the purchase of the golden pass.
    void AnimatePremiumUnlocked();
    /// Shows how claimed rewards rise from their level.
    void PlayRewardsRise(int level, Track track, std::span<const RewardInfo> rewards);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;

private:
    void Buy();
    void StopPresentation();
    Engine::Routine RunPresentation(const BattlePassController& pass, std::function<void()> save);
    Engine::Routine PlayPreview(const BattlePassController& pass);
    Engine::Routine ShowTips(const BattlePassController& pass);

    Engine::Ref<Engine::Text> title, eventNameTicket;
    Engine::Ref<LiveText> timer;
    PassProgress progress;
    PassLevels levels{progress.countsFromOne};
    Engine::Ref<Engine::SceneObject> premiumActive;
    Engine::Ref<Engine::SceneObject> inputLocker; // covers the screen during Present(), except for the tips
    Engine::Ref<Engine::Button> buyButton, premiumTicket;
    Engine::Ref<PriceButton> price;
    Engine::Ref<Tips> tutorial;
    std::shared_ptr<VibrationSequenceConfig> tutorialScrollVibrationSequence, tutorPopupVibrationSequence,
        claimRewardVibrationSequence;
    std::function<void()> markAllSeen; // ends Present(); null if it does not run
    std::function<void(int step)> finishTip;
    Engine::RoutineHandle sale;
    Engine::OwnRoutine presenting;
    Base::Connections clicks;
};

} // namespace Dodi
