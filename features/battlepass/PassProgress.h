#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"
#include "widgets/TweenConfig.h"

#include <string>
#include <vector>

namespace Engine {
class Text;
} // namespace Engine

namespace Dodi {

class BattlePassController;
class BattlePassScreenBank;
class PaddingProgressBar;

/// Bar above the levels of a pass: progress to the next level, and after the last one to the next coins for the bank.
class PassProgress {
public:
    bool countsFromOne = false; // number of the first level: 1 or 0

    void Describe(Base::Fields& f);

    /// Panel with the bar, which the tutorial highlights.
    Engine::SceneObject& Place() const;
    void Show(const BattlePassController& pass);
    /// Shows the progress in this level that the player has seen.
    void ShowSeen(const BattlePassController& pass, int level);

    /// Fills the bar for each of these levels, one after the other.
    Engine::Routine PlayGoals(const BattlePassController& pass, std::vector<int> levels);
    /// Fills the bar for each new step of the pass's bank. Then coins fly to `bank`, unless it is null.
    /// `effectsParent`: parent of the flying coins.
    Engine::Routine PlayBankGains(const BattlePassController& pass, BattlePassScreenBank* bank,
                                  Engine::SceneObject& effectsParent);

private:
    void ShowGoal(int level, int levelCount);
    void ShowKeys(int keys, int goal) const;
    Engine::Tween PlayGoalReached(Engine::SceneObject& goal) const;

    Engine::Ref<Engine::Text> levelText, barText, goldText;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::SceneObject> levelGoal, goldGoal;
    float totalFillAnimationTime = 1.2f, minAnimationTime = 0.2f; // seconds: all levels; at least for each
    PunchConfig punch{{-0.2f, 0.2f, 0}, 0.2f, 2, 0.5f};
    Base::Curve punchEase = EaseCurve("InElastic");
    std::string completedVfx = "ui/Sparks", goalCompletedSoundKey = "PassGoalCompleted",
                coinsFlySoundKey = "PassCoinsFly";
};

} // namespace Dodi
