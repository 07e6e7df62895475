#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/battlepass/BattlePassTrack.h"

namespace Engine {
class ScrollView;
} // namespace Engine

namespace Dodi {

class AdaptiveVisibilityScroller;
class TextTooltip;

/// List on the screen of a pass: a row for each level, and the bank at the end. A touch explains them.
class PassLevels {
public:
    using Track = BattlePassController::Track;

    std::function<void(int level, Track track)> OnClaim;
    std::function<void()> OnBuy; // the player touches something that only the golden pass brings

    /// `countsFromOne` is a reference, because its value is known only after the template was loaded.
    explicit PassLevels(const bool& countsFromOne) : countsFromOne(countsFromOne) {}

    void Describe(Base::Fields& f);
    void Initialize();
    /// Creates rows in advance, some in each frame.
    void PrewarmLevelsAsync(int count);

    /// Shows the player's progress; after ShowSeen(), that which the player has seen.
    void Show(const BattlePassController& pass);
    /// Shows the list as it was when the player saw it last, at `level`.
    void ShowSeen(const BattlePassController& pass, int level);
    /// Ends ShowSeen() without an animation, so that new rewards can be claimed.
    void ShowPresent(const BattlePassController& pass);
    BattlePassRewardView& ViewOf(int level, Track track) const;
    BattlePassScreenBank& Bank() const { return *bank; }

    void AllowManualScroll(bool state);
    /// Scrolls this level to the middle, at once. LevelCount() stands for the bank.
    void JumpTo(int level);
    /// Scrolls from the bank past all rewards to the first level.
    Engine::Tween ScrollThroughAll();
    /// Moves the marker from the level that the player saw last to the current one, and fills the way between them.
    Engine::Routine PlayProgress(const BattlePassController& pass);
    /// Ends all animations. From now on the list shows the current progress.
    void Complete();
    /// Plays the breaking of all locks, after the purchase of the golden pass.
    void BreakLocks() const;

private:
    BattlePassLevelBlock& Block(int level) const { return *blocks[static_cast<std::size_t>(level)]; }
    void AddBlock();
    void SetBlockCount(int count);
    Engine::Routine AddBlocksGradually(int count);
    void ShowBlocks(const BattlePassController& pass);
    /// Makes the bank higher, so that it fills the list together with a whole number of rows.
    void FitBankSize() const;
    /// Returns the scroll position that has this level in the middle, from 0 to 1. Positions closer to an end than
    /// `snapsWithin` become that end.
    float ScrollPositionOf(int level, float snapsWithin) const;
    Engine::Tween ScrollTo(int level, float seconds, float snapsWithin = 0);

    void RewardTouched(const BattlePassRewardView& reward);
    void BankTouched();
    void HideTooltips() const;
    void ShowHint(const std::string& term, const Engine::SceneObject& about);

    const bool& countsFromOne;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<AdaptiveVisibilityScroller> adaptiveVisibilityScroller; // hides rows far outside the list
    Engine::Ref<Engine::SceneObject> blocksRoot;
    Engine::Ref<BattlePassLevelBlock> blockSample; // template
    Engine::Ref<BattlePassScreenBank> bank;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<TextTooltip> hint;
    int blocksPerFrame = 3;
    // Seconds: for the marker, for all new levels together, at least for each of them, and for ScrollThroughAll().
    float linesAnimationDuration = 0.4f, totalScrollAndFillDuration = 1.2f, minScrollAndFillDuration = 0.25f;
    float firstScrollDuration = 4;
    Base::Curve firstScrollEase = EaseCurve("InOutCirc");
    float bordersSnapThreshold = 0.03f; // see ScrollPositionOf()

    std::vector<Engine::Ref<BattlePassLevelBlock>> blocks; // a shorter pass uses only some
    int levelCount = 0;
    std::optional<int> seenLevel;              // until PlayProgress() has shown the new progress
    std::string passName, levelHint, bankHint; // the hints are keys of texts
    Engine::OwnRoutine prewarming;
    Base::Connections clicks;
};

} // namespace Dodi
