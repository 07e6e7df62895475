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

/// The way of a pass, with the bank at its end, and above it how far the next level is.
class BattlePassScreen final : public BaseFrame {
public:
    using Track = BattlePassController::Track;
    std::function<void(int level, Track track)> OnClaim;
    std::function<Engine::RoutineHandle()> OnBuy; // until he has declined, or sees it again

    /// What the owner of the pass says of it.
    struct Look {
        std::function<std::string()> timeLeft;
        /// What the golden pass makes room for: a sprite, and how much.
        std::string extraIcon, extraText;
    };
    /// The price of the golden pass is empty while nobody knows it.
    void Show(const BattlePassController& pass, std::function<std::string()> goldenPrice, const Look& look);
    /// Makes so many before anybody looks.
    void PrewarmLevelsAsync(int count) { levels.PrewarmLevelsAsync(count); }
    /// Shows the way from what the player has seen last to where he is now, and to newcomers what is what. `save` is
    /// called when he has seen something.
    void Present(const BattlePassController& pass, std::function<void()> save);
    /// Ends what it shows of that: he has seen all of it.
    void TrySkip();
    /// The same when the pass has gone: nobody has seen anything.
    void Forget();
    void SetEventName(const std::string& localizedName);
    /// Of the golden half alone.
    void SetTicketName(const std::string& localizedName);
    /// He has just bought the golden pass: its locks break.
    void AnimatePremiumUnlocked();
    /// What he has just taken.
    void LetRise(int level, Track track, std::span<const RewardInfo> rewards);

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
    Engine::Ref<Engine::SceneObject> inputLocker; // over all, while the player is shown what has happened
    Engine::Ref<Engine::Button> buyButton, premiumTicket;
    Engine::Ref<PriceButton> price;
    Engine::Ref<Tips> tutorial;
    std::shared_ptr<VibrationSequenceConfig> tutorialScrollVibrationSequence, tutorPopupVibrationSequence,
        claimRewardVibrationSequence;
    std::function<void()> hasSeenAll; // none when there is nothing to see any more
    std::function<void(int step)> finishTip;
    Engine::RoutineHandle sale;
    Engine::OwnRoutine presenting;
    Base::Connections clicks;
};

} // namespace Dodi
