/*
 * Fills a scrolling list with one row for each level of a pass and keeps the bank behind them.
 * Rows are copied from a sample, reused for later passes and drawn from the BattlePassController
 * that the caller hands over. The list can stand at an old level: ShowSeen() keeps it in
 * seenLevel, and PlayProgress(), ShowPresent() or Complete() clear it. Touches lead to OnClaim,
 * OnBuy or a tooltip.
 */
#include "features/battlepass/PassLevels.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/AdaptiveVisibility.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/ViewUtils.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

void PassLevels::Describe(Base::Fields& f) {
    FIELDS(f, blocksPerFrame, list, adaptiveVisibilityScroller, blocksRoot, blockSample, tooltip, bank, hint,
           linesAnimationDuration, totalScrollAndFillDuration, minScrollAndFillDuration, firstScrollDuration,
           firstScrollEase, bordersSnapThreshold);
    f.Action<&PassLevels::AllowManualScroll>("AllowManualScroll", this);
    f.Action<&PassLevels::FitBankSize>("FitBankSize", this);
}

void PassLevels::Initialize() {
    clicks += bank->Touched.Subscribe([this] { BankTouched(); });
    clicks += list->Changed.Subscribe([this](auto&&...) { HideTooltips(); }); // the objects that they explain move away
}

void PassLevels::AddBlock() {
    // The size before the new row is added is that row's index. Rows are never removed or
    // reordered, so the callbacks below can keep this number.
    const int level = static_cast<int>(blocks.size());
    auto& block = Engine::Copy(*blockSample, blocksRoot.Get());
    blocks.emplace_back(&block);
    adaptiveVisibilityScroller->AddItem(*block.Object().Get<HiddableScrollItem>());
    // `block` refers to the copied row, not to its slot in the vector, so growth of the vector
    // does not harm it. The hint's key is read at the touch, and so belongs to the pass shown
    // last.
    clicks +=
        block.levelButton->Clicked.Subscribe([this, &block] { ShowHint(levelHint, block.levelButton->Object()); });
    for (const Track track : {Track::Free, Track::Premium}) {
        auto& view = ViewOf(level, track);
        clicks += view.Claimed.Subscribe([this, level, track] { OnClaim(level, track); });
        clicks += view.Touched.Subscribe([this, &view] { RewardTouched(view); });
    }
    bank->Object().SetAsLastSibling();
}

// Rows are added but never destroyed. With 31 rows and a count of 20, rows 20 to 30 are switched
// off and wait for a longer pass.
void PassLevels::SetBlockCount(int count) {
    while (std::ssize(blocks) < count) AddBlock();
    for (int level = 0; level < std::ssize(blocks); ++level) Block(level).Object().SetActive(level < count);
    levelCount = count;
}

// With 3 rows per frame and a count of 31, the list grows to 3, 6 and so on up to 30, and the cap
// makes the last step 31.
Engine::Routine PassLevels::AddBlocksGradually(int count) {
    while (std::ssize(blocks) < count) {
        SetBlockCount(std::min(static_cast<int>(blocks.size()) + blocksPerFrame, count));
        co_await Engine::NextFrame();
    }
}

void PassLevels::PrewarmLevelsAsync(int count) {
    prewarming.Start([this, count] { return AddBlocksGradually(count); });
}

// --- what it shows

void PassLevels::Show(const BattlePassController& pass) {
    if (prewarming.IsRunning())
        Engine::Log::Error(Base::Format("Open screen while prewarming. Current progress {0} / 31", std::ssize(blocks)));
    // A routine that went on would keep setting its own row count, and so change levelCount under
    // the shown pass. SetBlockCount() below creates the rows still needed at once.
    prewarming.Stop();
    passName = Engine::Translate(pass.Config.NameKey);
    levelHint = pass.Config.Term("tooltip.get_more_keys_for_level");
    bankHint =
        pass.Config.Term(pass.Save.IsPremiumActive ? "bonus_bank.tooltip.unlocked" : "bonus_bank.tooltip.locked");
    HideTooltips();
    SetBlockCount(pass.LevelCount());
    FitBankSize();
    ShowBlocks(pass);
    // While seenLevel is set, the last argument stays false even for a completed pass;
    // PlayProgress() passes true when it unlocks the bank.
    bank->Show(pass, pass.Save.BankGold, pass.AllLevelsCompleted() && !seenLevel);
}

void PassLevels::ShowBlocks(const BattlePassController& pass) {
    const int completedLevels = seenLevel.value_or(pass.ActualLevel());
    for (int level = 0; level < levelCount; ++level)
        Block(level).Show(pass, level, completedLevels, countsFromOne, tooltip.Get());
}

void PassLevels::ShowSeen(const BattlePassController& pass, int level) {
    seenLevel = level;
    Show(pass);
}

void PassLevels::ShowPresent(const BattlePassController& pass) {
    seenLevel.reset();
    Show(pass);
}

BattlePassRewardView& PassLevels::ViewOf(int level, Track track) const {
    const BattlePassLevelBlock& block = Block(level);
    return track == Track::Free ? *block.freeReward : *block.premiumReward;
}

void PassLevels::BreakLocks() const {
    for (const auto& block : blocks) block->premiumReward->BreakLock();
    Engine::CallAfter(BattlePassRewardView::LockBreakDelay, *list, [] { PlaySound("[Pass-Audio] seasonpass_unlock"); });
}

// --- touches

void PassLevels::HideTooltips() const {
    tooltip->Hide(true);
    hint->Hide(true);
}

/// Shows a text about an object. "{0}" in it is replaced by the name of the pass.
void PassLevels::ShowHint(const std::string& term, const Engine::SceneObject& about) {
    if (term.empty()) return;
    hint->SetContent(Base::Format(Engine::Translate(term), passName));
    const auto& area = *list->Object().Rectangle();
    hint->ShowTooltip(about.Position(), hint->DetectVerticalAlign(about.Position(), area));
}

void PassLevels::RewardTouched(const BattlePassRewardView& reward) {
    using enum BattlePassRewardView::State;
    // Comes before the check of dragEnabled, so this touch leads to the offer even while scrolling
    // is blocked.
    if (reward.GetState() == Locked && reward.Hint().empty()) return OnBuy(); // this reward comes with the golden pass
    if (!list->dragEnabled) return; // a tip is shown, and would cover the hint
    if (reward.GetState() == Claimed || reward.ChestRewards().empty()) return ShowHint(reward.Hint(), reward.Object());
    const auto sample = Engine::App().content.Load<RewardView>("ui/Reward");
    ListRewards(*tooltip, *sample, reward.ChestRewards(), reward.Object());
}

void PassLevels::BankTouched() {
    if (!bank->IsLocked()) return OnBuy(); // only the golden pass pays out the coins of an open bank
    bank->PlayLockAnimation();
    ShowHint(bankHint, bank->Object());
}

// --- scrolling and animations

void PassLevels::AllowManualScroll(bool state) {
    list->dragEnabled = state;
    if (!state) list->Stop();
}

// With a viewport of 1000, a bank of 200, rows of 150 and a spacing of 10, 800 are free. Five rows
// with four gaps take 790, so the bank grows by 10. A second call finds nothing left over, which
// lets Show() call this every time.
void PassLevels::FitBankSize() const {
    Engine::RectTransform& bankRect = *bank->Object().Rectangle();
    const float row = blockSample->Object().Rectangle()->Height(),
                freeHeight = list->Viewport().Height() - bankRect.Height();
    const float spacing = blocksRoot->Get<Engine::ColumnLayout>()->Spacing(), rows = std::floor(freeHeight / row);
    const float extra = freeHeight - row * rows - spacing * (rows - 1);
    if (extra > 0) bankRect.SetHeight(bankRect.Height() + extra);
}

float PassLevels::ScrollPositionOf(int level, float snapsWithin) const {
    const auto& row = level < levelCount ? Block(level).Object() : bank->Object();
    const auto& content = *list->Content();
    const float scrollRange = content.Height() - list->Viewport().Height();
    if (scrollRange <= 0) return 1;
    const float distance = content.OwnRect().Max().y - row.LocalPosition().y; // from the upper end
    const float position = std::clamp(1 - (distance - list->Viewport().Height() / 2) / scrollRange, 0.0f, 1.0f);
    return position < snapsWithin ? 0 : position > 1 - snapsWithin ? 1 : position;
}

void PassLevels::JumpTo(int level) {
    // ScrollPositionOf() reads heights and positions, which are outdated after rows were switched
    // on or the bank was resized.
    LayoutUtils::ForceUpdateLayout(list->Object());
    list->SetPosition(Engine::Axis::Vertical, ScrollPositionOf(level, bordersSnapThreshold));
}

Engine::Tween PassLevels::ScrollTo(int level, float seconds, float snapsWithin) {
    // The tag is what Complete() uses to find and end this tween.
    return Engine::ScrollTo(*list, Engine::Axis::Vertical, ScrollPositionOf(level, snapsWithin), seconds)
        .SetTag(list->Object())
        .TieTo(list->Object());
}

Engine::Tween PassLevels::ScrollThroughAll() {
    return ScrollTo(std::min(1, levelCount - 1), firstScrollDuration, bordersSnapThreshold).SetEase(firstScrollEase);
}

/// The very last level is filled only if no other level is.
Engine::Routine PassLevels::PlayProgress(const BattlePassController& pass) {
    const int currentLevel = pass.ActualLevel(), firstLevel = seenLevel.value_or(currentLevel),
              lastLevel = std::min(currentLevel, levelCount - 1);
    const int passedLevels = lastLevel - firstLevel;
    if (passedLevels > 0)
        co_await Engine::TiedToRoutine(Block(firstLevel).AnimateLevelCompletion(linesAnimationDuration));
    const float count = static_cast<float>(std::max(passedLevels, 1));
    // Three new levels take 1.2 / 3 = 0.4 seconds each. Ten would get 0.12, so the minimum of 0.25
    // applies and the whole way takes 2.5 seconds.
    const float levelTime = std::max(minScrollAndFillDuration, totalScrollAndFillDuration / count);
    // Linear, because the levels are filled one by one, at an even pace.
    const Engine::Tween scroll = ScrollTo(lastLevel, levelTime * count).SetEase(Engine::Ease::Linear);
    // Runs while the list scrolls, as the scroll is awaited only afterwards. In a completed pass
    // of 30 levels, a player who saw level 27 gets rows 27 and 28 filled; one who saw 29 gets row
    // 29.
    for (int level = firstLevel; level < (passedLevels > 0 ? lastLevel : currentLevel); ++level)
        co_await Engine::TiedToRoutine(Block(level).AnimateFillBlockProgress(levelTime));
    co_await scroll;
    // After the last level there is no current row to mark, and Block(currentLevel) would lie
    // behind the rows of this pass.
    if (passedLevels > 0 && lastLevel == currentLevel)
        co_await Engine::TiedToRoutine(Block(currentLevel).AnimateNewCurrentLevel(linesAnimationDuration));
    // Must come before ShowBlocks(), which would otherwise draw the old level again.
    seenLevel.reset();
    ShowBlocks(pass);
    Engine::Sequence buttons = Engine::NewSequence(); // all at the same time
    for (int level = firstLevel; level < currentLevel; ++level)
        for (const Track track : {Track::Free, Track::Premium}) buttons.Insert(0, ViewOf(level, track).PopUp());
    co_await buttons;
    if (!pass.AllLevelsCompleted()) co_return;
    bank->Show(pass, 0, true);
    bank->AnimateBankUnlock();
    co_await Engine::Seconds(0.15);
}

// Draws no rows itself; they take over the current level with the next Show().
void PassLevels::Complete() {
    Engine::App().tweens.KillAll(list->Object());
    seenLevel.reset();
    adaptiveVisibilityScroller->Refresh(true);
    AllowManualScroll(true);
}

} // namespace Dodi
