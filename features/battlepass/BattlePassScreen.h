#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/battlepass/BattlePassTrack.h"
#include "features/battlepass/PassProgress.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class ScrollView;
} // namespace Engine

namespace Dodi {

class AdaptiveVisibilityScroller;
class LiveText;
class PriceButton;
class TextTooltip;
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
        std::function<std::string()> price; // empty while nobody knows it
        /// What the golden pass makes room for: a sprite, and how much.
        std::string extraIcon, extraText;
    };
    void Show(const BattlePassController& pass, const Look& look);
    /// Makes its screen while the player does something else, so that it is there at once.
    static void PrewarmScreenAsync(UiManager& ui, const std::string& name,
                                   std::function<const BattlePassController*()> pass);
    /// Shows the way from what the player has seen last to where he is now, and to newcomers what is what. `save` is
    /// called when he has seen something.
    void Present(const BattlePassController& pass, std::function<void()> save);
    /// Ends what it shows of that: he has seen all of it.
    void TrySkip();
    /// The pass that it shows has gone, and so does the screen.
    static void Drop(UiManager& ui, const std::string& name);
    void SetEventName(const std::string& localizedName);
    /// Of the golden half alone.
    void SetTicketName(const std::string& localizedName);
    void AllowManualScroll(bool state);
    /// He has just bought the golden pass: its locks break.
    void AnimatePremiumUnlocked();
    /// The bank becomes higher, so that it fills the list together with a whole number of levels.
    void FitBankSize() const;
    /// What he has just taken.
    void LetRise(int level, Track track, std::span<const RewardInfo> rewards);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;

private:
    void AddBlock();
    void MakeBlocks(int count);
    Engine::Routine PrewarmLevelsAsync(int count);
    void ShowLevels(const BattlePassController& pass);
    void Buy();
    void Touched(const BattlePassRewardView& reward);
    void BankTouched();
    void Say(const std::string& term, const Engine::SceneObject& about);
    /// The position of the list that has this in its middle. What is so near to an end may show the end.
    float ShareOf(const Engine::SceneObject& row, float snapsWithin) const;
    Engine::SceneObject& RowOf(const BattlePassController& pass, int level) const;
    Engine::Tween ScrollTo(const Engine::SceneObject& row, float seconds, float snapsWithin = 0);

    void StopPresentation();
    Engine::Routine RunPresentation(const BattlePassController& pass, std::function<void()> save);
    Engine::Routine PlayPreview(const BattlePassController& pass);
    Engine::Routine PlayLevels(const BattlePassController& pass, int first);
    Engine::Routine ShowTips(const BattlePassController& pass);
    BattlePassRewardView& ViewOf(int level, Track track) const;

    Engine::Ref<Engine::Text> title, eventNameTicket;
    Engine::Ref<LiveText> timer;
    PassProgress progress;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<AdaptiveVisibilityScroller> adaptiveVisibilityScroller; // the levels far outside the list are not there
    Engine::Ref<Engine::SceneObject> blocksRoot, premiumActive;
    Engine::Ref<Engine::SceneObject> inputLocker;  // over all, while the player is shown what has happened
    Engine::Ref<BattlePassLevelBlock> blockSample; // a template
    Engine::Ref<BattlePassScreenBank> bank;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<TextTooltip> hint;
    Engine::Ref<Engine::Button> buyButton, premiumTicket;
    Engine::Ref<PriceButton> price;
    std::vector<Engine::Ref<BattlePassLevelBlock>> blocks;
    Engine::Ref<Tips> tutorial;
    std::shared_ptr<VibrationSequenceConfig> tutorialScrollVibrationSequence, tutorPopupVibrationSequence,
        claimRewardVibrationSequence;
    int blocksPerFrame = 3;
    // Seconds: the marker comes or goes; all new levels are filled, but none in less than this; all passes by once.
    float linesAnimationDuration = 0.4f, totalScrollAndFillDuration = 1.2f, minScrollAndFillDuration = 0.25f;
    float firstScrollDuration = 4;
    Base::Curve firstScrollEase = EaseCurve("InOutCirc");
    float bordersSnapThreshold = 0.03f; // of the list, when it is shown and when all passes by

    std::string levelHint, bankHint;  // terms
    std::optional<int> shownLevel;    // while the player is still to see how he has got further
    std::function<void()> hasSeenAll; // none when there is nothing to see any more
    std::function<void(int step)> finishTip;
    Engine::RoutineHandle sale;
    Engine::OwnRoutine presenting, prewarming;
    Base::Connections clicks, claims;
};

} // namespace Dodi
