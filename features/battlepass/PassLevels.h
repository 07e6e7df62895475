#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/battlepass/BattlePassTrack.h"

namespace Engine {
class ScrollView;
} // namespace Engine

namespace Dodi {

class AdaptiveVisibilityScroller;
class TextTooltip;

/// The list of a pass: a block for each level, and at its end the bank. Whoever touches them learns what they are.
class PassLevels {
public:
    using Track = BattlePassController::Track;

    std::function<void(int level, Track track)> OnClaim;
    std::function<void()> OnBuy; // he has touched what only the golden pass brings

    /// Whether levels count from 1 is known as soon as the screen is read.
    explicit PassLevels(const bool& countsFromOne) : countsFromOne(countsFromOne) {}

    void Describe(Base::Fields& f);
    void Initialize();
    /// Makes the blocks while the player does something else, so that they are there at once.
    void PrewarmLevelsAsync(int count);

    /// As far as he has seen it.
    void Show(const BattlePassController& pass);
    /// He has seen the list last when he was at this level.
    void ShowSeen(const BattlePassController& pass, int level);
    BattlePassRewardView& ViewOf(int level, Track track) const;
    BattlePassScreenBank& Bank() const { return *bank; }

    void AllowManualScroll(bool state);
    /// It comes to the middle. After the last level there is the bank.
    void JumpTo(int level);
    /// All that there is to win passes by, down to the first level.
    Engine::Tween PassBy();
    /// The marker leaves the level where the player was, the way fills down to where he is, and there it comes back.
    Engine::Routine PlayProgress(const BattlePassController& pass);
    /// Ends these movements. From now on it shows him where he is.
    void Complete();
    /// He has just got the golden pass.
    void BreakLocks() const;

private:
    void AddBlock();
    void MakeBlocks(int count);
    Engine::Routine AddBlocks(int count);
    void ShowBlocks(const BattlePassController& pass);
    /// The bank becomes higher, so that it fills the list together with a whole number of levels.
    void FitBankSize() const;
    /// The position of the list that has this row in its middle. What is so near to an end may show the end.
    float ShareOf(int level, float snapsWithin) const;
    Engine::Tween ScrollTo(int level, float seconds, float snapsWithin = 0);

    void RewardTouched(const BattlePassRewardView& reward);
    void BankTouched();
    void HideTooltips() const;
    void Say(const std::string& term, const Engine::SceneObject& about);

    const bool& countsFromOne;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<AdaptiveVisibilityScroller> adaptiveVisibilityScroller; // the levels far outside the list are not there
    Engine::Ref<Engine::SceneObject> blocksRoot;
    Engine::Ref<BattlePassLevelBlock> blockSample; // a template
    Engine::Ref<BattlePassScreenBank> bank;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<TextTooltip> hint;
    int blocksPerFrame = 3;
    // Seconds: the marker comes or goes; all new levels are filled, but none in less than this; all passes by once.
    float linesAnimationDuration = 0.4f, totalScrollAndFillDuration = 1.2f, minScrollAndFillDuration = 0.25f;
    float firstScrollDuration = 4;
    Base::Curve firstScrollEase = EaseCurve("InOutCirc");
    float bordersSnapThreshold = 0.03f; // of the list, when it is shown and when all passes by

    std::vector<Engine::Ref<BattlePassLevelBlock>> blocks; // a shorter pass leaves some unused
    int levelCount = 0;
    std::optional<int> seenLevel;              // while he is still to see how he has got further
    std::string passName, levelHint, bankHint; // the hints are terms
    Engine::OwnRoutine prewarming;
    Base::Connections clicks;
};

} // namespace Dodi
