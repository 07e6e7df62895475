/*
 * Draws the bar above the levels: keys towards the next level, or towards the next coins of the
 * bank once all levels are completed. Show() and ShowSeen() set it at once, while PlayGoals() and
 * PlayBankGains() fill it from the last presented values in the save to the current ones and
 * finish with Show(). Those saved values are only read here, so the caller has to update them, or
 * the same animation plays again.
 */
#include "features/battlepass/PassProgress.h"

#include "base/Text.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Ask.h"
#include "engine/ui/Image.h"
#include "features/battlepass/BattlePassTrack.h"
#include "ui/widgets/ViewUtils.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

#include <algorithm>

namespace Dodi {

// `level` must be an index of LevelProgress; it is not checked.
static int SeenProgress(const BattlePassController& pass, int level) {
    return pass.Save.LevelProgress[static_cast<std::size_t>(level)].LastPresentedProgress;
}

void PassProgress::Describe(Base::Fields& f) {
    FIELDS(f, countsFromOne, levelText, barText, goldText, bar, levelGoal, goldGoal, totalFillAnimationTime,
           minAnimationTime, punch, punchEase, completedVfx, goalCompletedSoundKey, coinsFlySoundKey);
}

Engine::SceneObject& PassProgress::Place() const { return *bar->Object().Parent(); }

void PassProgress::Show(const BattlePassController& pass) {
    const int level = pass.ActualLevel();
    ShowGoal(level, pass.LevelCount());
    if (!pass.AllLevelsCompleted()) return ShowKeys(pass.Progress(level), pass.Goal(level));
    goldText->SetText(std::to_string(pass.Config.BonusGoldAmount));
    ShowKeys(pass.Save.BonusGoldProgress, pass.Config.PointsForBankGold);
    // A full bank replaces the coin and the numbers, so this has to follow ShowKeys(), which would
    // overwrite the bar and its text.
    if (pass.Save.BankGold < pass.Config.BankGoldLimit) return;
    goldGoal->SetActive(false);
    bar->SetValue(1);
    barText->SetText(Engine::Translate("battlepass.common.completed"));
}

void PassProgress::ShowSeen(const BattlePassController& pass, int level) {
    ShowGoal(level, pass.LevelCount());
    ShowKeys(SeenProgress(pass, level), pass.Goal(level));
}

/// After the last level, the goal is coins.
void PassProgress::ShowGoal(int level, int levelCount) {
    levelGoal->SetActive(level < levelCount);
    goldGoal->SetActive(level >= levelCount);
    // Level 4 is shown as 5 or as 4, depending on countsFromOne. After the last of 30 levels,
    // `level` is 30, and the cap keeps the text at 30 instead of 31.
    levelText->SetText(std::to_string(countsFromOne ? std::min(level + 1, levelCount) : level));
}

void PassProgress::ShowKeys(int keys, int goal) const {
    // A goal of 0 counts as reached, which also avoids a division by zero.
    bar->SetValue(goal > 0 ? static_cast<float>(keys) / static_cast<float>(goal) : 1);
    barText->SetText(Base::Format("{0}/{1}", keys, goal));
}

// Sound and effect start at once; the returned tween covers the punch alone, so that is all a
// caller waits for.
Engine::Tween PassProgress::PlayGoalReached(Engine::SceneObject& goal) const {
    PlaySound(goalCompletedSoundKey);
    PlayEffect(completedVfx, goal);
    return punch.Scale(goal).SetEase(punchEase).TieTo(goal);
}

// The levels are passed by value because the routine outlives the call. An empty list returns
// before the division and leaves the bar as it is. Three levels take 0.4 seconds each; ten would
// get 0.12 and are raised to 0.2.
Engine::Routine PassProgress::PlayGoals(const BattlePassController& pass, std::vector<int> levels) {
    if (levels.empty()) co_return;
    const float levelTime = std::max(totalFillAnimationTime / static_cast<float>(levels.size()), minAnimationTime);
    for (const int level : levels) {
        const int keys = pass.Progress(level), goal = pass.Goal(level);
        ShowGoal(level, pass.LevelCount());
        co_await Engine::TiedToRoutine(
            AnimationUtils::DOFillProgressAndText(*bar, SeenProgress(pass, level), keys, goal, levelTime, *barText));
        if (keys >= goal) co_await PlayGoalReached(*levelGoal);
    }
    Show(pass);
}

Engine::Routine PassProgress::PlayBankGains(const BattlePassController& pass, BattlePassScreenBank* bank,
                                            Engine::SceneObject& effectsParent) {
    const int goal = pass.Config.PointsForBankGold, bankKeys = pass.BankKeys();
    const int keysBefore = pass.Save.LastPresentedBankKeys;
    if (!pass.AllLevelsCompleted() || keysBefore >= bankKeys) co_return;
    ShowGoal(pass.LevelCount(), pass.LevelCount()); // a full bank has hidden the coin
    // Counts the goals crossed since the last showing. With a goal of 10, 27 keys before and 45
    // now, steps is 4 - 2 = 2, and the loop fills three times: 7 to 10, 0 to 10, and 0 to 5. Only
    // the first two play the goal effect.
    const int steps = bankKeys / goal - keysBefore / goal;
    // The product is taken in 64 bits so that it cannot overflow, and capped so that the bank does
    // not start above the saved amount.
    const auto goldBefore = static_cast<int>(
        std::min<std::int64_t>(std::int64_t{keysBefore / goal} * pass.Config.BonusGoldAmount, pass.Save.BankGold));
    if (bank) bank->Show(pass, goldBefore, true);
    const float stepTime = std::max(totalFillAnimationTime / static_cast<float>(steps + 1), minAnimationTime);
    for (int step = 0, from = keysBefore % goal; step <= steps; ++step, from = 0) {
        co_await Engine::TiedToRoutine(AnimationUtils::DOFillProgressAndText(
            *bar, from, step < steps ? goal : bankKeys % goal, goal, stepTime, *barText));
        if (step < steps) co_await PlayGoalReached(*goldGoal);
    }
    if (steps > 0 && bank) {
        PlaySound(coinsFlySoundKey);
        // The coins fly once for all steps together. The routine goes on when `landed` is called,
        // and then the bank counts up from the old amount.
        co_await Engine::Ask<>([&](auto landed) {
            Fly(effectsParent, {.trajectory = "flights/PassCoin",
                                .sprite = goldGoal->GetBelow<Engine::Image>()->GetSprite(),
                                .from = goldGoal->Position(),
                                .to = &bank->CoinsTarget(),
                                .onLanded = [landed](int) { landed(); }})
                .OnComplete([bank] { bank->AnimateCoinCollected(); });
        });
        co_await Engine::TiedToRoutine(
            bank->AnimateProgress(goldBefore, pass.Save.BankGold, pass.Config.BankGoldLimit));
    }
    Show(pass);
}

} // namespace Dodi
