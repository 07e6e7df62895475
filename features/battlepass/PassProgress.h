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

/// The bar above the levels of a pass: how far the next one is, and after the last one the next coin for the bank.
class PassProgress {
public:
    bool countsFromOne = false; // the levels

    void Describe(Base::Fields& f);

    Engine::SceneObject& Place() const;
    void Show(const BattlePassController& pass);
    /// As the player has seen this level last.
    void ShowSeen(const BattlePassController& pass, int level);

    /// Runs through all these levels.
    Engine::Routine PlayGoals(const BattlePassController& pass, std::vector<int> levels);
    /// Each time that it is full is worth a coin. They fly to the bank, if there is one, over all that is in `over`.
    Engine::Routine PlayBankGains(const BattlePassController& pass, BattlePassScreenBank* bank,
                                  Engine::SceneObject& over);

private:
    void ShowGoal(int level, int levelCount);
    void ShowKeys(int keys, int goal) const;
    Engine::Tween ReachGoal(Engine::SceneObject& goal) const;

    Engine::Ref<Engine::Text> levelText, barText, goldText;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::SceneObject> levelGoal, goldGoal;
    float totalFillAnimationTime = 1.2f, minAnimationTime = 0.2f; // seconds: all levels, but none in less than this
    PunchConfig punch{{-0.2f, 0.2f, 0}, 0.2f, 2, 0.5f};
    Base::Curve punchEase = EaseCurve("InElastic");
    std::string completedVfx = "ui/Sparks", goalCompletedSoundKey = "PassGoalCompleted",
                coinsFlySoundKey = "PassCoinsFly";
};

} // namespace Dodi
