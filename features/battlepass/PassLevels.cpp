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
    const int level = static_cast<int>(blocks.size());
    auto& block = Engine::Copy(*blockSample, blocksRoot.Get());
    blocks.emplace_back(&block);
    adaptiveVisibilityScroller->AddItem(*block.Object().Get<HiddableScrollItem>());
    clicks += block.levelButton->Clicked.Subscribe([this, &block] { Say(levelHint, block.levelButton->Object()); });
    for (const Track track : {Track::Free, Track::Premium}) {
        auto& view = ViewOf(level, track);
        clicks += view.Claimed.Subscribe([this, level, track] { OnClaim(level, track); });
        clicks += view.Touched.Subscribe([this, &view] { RewardTouched(view); });
    }
    bank->Object().SetAsLastSibling();
}

void PassLevels::MakeBlocks(int count) {
    while (std::ssize(blocks) < count) AddBlock();
    for (int level = 0; level < std::ssize(blocks); ++level)
        blocks[static_cast<std::size_t>(level)]->Object().SetActive(level < count);
    levelCount = count;
}

Engine::Routine PassLevels::AddBlocks(int count) {
    while (std::ssize(blocks) < count) {
        MakeBlocks(std::min(static_cast<int>(blocks.size()) + blocksPerFrame, count));
        co_await Engine::NextFrame();
    }
}

void PassLevels::PrewarmLevelsAsync(int count) {
    prewarming.Start([this, count] { return AddBlocks(count); });
}

// --- what it shows

void PassLevels::Show(const BattlePassController& pass) {
    if (prewarming.IsRunning())
        Engine::Log::Error(Base::Format("Open screen while prewarming. Current progress {0} / 31", std::ssize(blocks)));
    prewarming.Stop();
    passName = Engine::Translate(pass.Config.NameKey);
    levelHint = pass.Config.Term("tooltip.get_more_keys_for_level");
    bankHint =
        pass.Config.Term(pass.Save.IsPremiumActive ? "bonus_bank.tooltip.unlocked" : "bonus_bank.tooltip.locked");
    HideTooltips();
    MakeBlocks(pass.LevelCount());
    FitBankSize();
    ShowBlocks(pass);
    bank->Show(pass, pass.Save.BankGold, pass.AllLevelsCompleted() && !seenLevel);
}

void PassLevels::ShowBlocks(const BattlePassController& pass) {
    const int reached = seenLevel.value_or(pass.ActualLevel());
    for (int level = 0; level < levelCount; ++level)
        blocks[static_cast<std::size_t>(level)]->Show(pass, level, reached, countsFromOne, tooltip.Get());
}

void PassLevels::ShowSeen(const BattlePassController& pass, int level) {
    seenLevel = level;
    Show(pass);
}

BattlePassRewardView& PassLevels::ViewOf(int level, Track track) const {
    const auto& block = *blocks[static_cast<std::size_t>(level)];
    return track == Track::Free ? *block.freeReward : *block.premiumReward;
}

void PassLevels::BreakLocks() const {
    for (const auto& block : blocks) block->premiumReward->BreakLock();
    Engine::CallAfter(BattlePassRewardView::UntilLockBreaks, *list,
                      [] { PlaySound("[Pass-Audio] seasonpass_unlock"); });
}

// --- touches

void PassLevels::HideTooltips() const {
    tooltip->Hide(true);
    hint->Hide(true);
}

/// Shows a text about an object. "{0}" in it is replaced by the name of the pass.
void PassLevels::Say(const std::string& term, const Engine::SceneObject& about) {
    if (term.empty()) return;
    hint->SetContent(Base::Format(Engine::Translate(term), passName));
    const auto& area = *list->Object().Rectangle();
    hint->ShowTooltip(about.Position(), hint->DetectVerticalAlign(about.Position(), area));
}

void PassLevels::RewardTouched(const BattlePassRewardView& reward) {
    using enum BattlePassRewardView::State;
    if (reward.GetState() == Locked && reward.Hint().empty()) return OnBuy(); // this reward comes with the golden pass
    if (reward.GetState() == Claimed || reward.InChest().empty()) return Say(reward.Hint(), reward.Object());
    const auto sample = Engine::App().content.Load<RewardView>("ui/Reward");
    ListRewards(*tooltip, *sample, reward.InChest(), reward.Object());
}

void PassLevels::BankTouched() {
    if (!bank->IsLocked()) return OnBuy();
    bank->PlayLockAnimation();
    Say(bankHint, bank->Object());
}

// --- scrolling and animations

void PassLevels::AllowManualScroll(bool state) {
    list->dragEnabled = state;
    if (!state) list->Stop();
}

void PassLevels::FitBankSize() const {
    Engine::RectTransform& below = *bank->Object().Rectangle();
    const float row = blockSample->Object().Rectangle()->Height(), room = list->Viewport().Height() - below.Height();
    const float spacing = blocksRoot->Get<Engine::ColumnLayout>()->Spacing(), rows = std::floor(room / row);
    const float extra = room - row * rows - spacing * (rows - 1);
    if (extra > 0) below.SetHeight(below.Height() + extra);
}

float PassLevels::ShareOf(int level, float snapsWithin) const {
    const auto& row = level < levelCount ? blocks[static_cast<std::size_t>(level)]->Object() : bank->Object();
    const auto& content = *list->Content();
    const float room = content.Height() - list->Viewport().Height();
    if (room <= 0) return 1;
    const float middle = content.OwnRect().Max().y - row.LocalPosition().y; // distance from the upper end
    const float share = std::clamp(1 - (middle - list->Viewport().Height() / 2) / room, 0.0f, 1.0f);
    return share < snapsWithin ? 0 : share > 1 - snapsWithin ? 1 : share;
}

void PassLevels::JumpTo(int level) {
    LayoutUtils::ForceUpdateLayout(list->Object());
    list->SetPosition(Engine::Axis::Vertical, ShareOf(level, bordersSnapThreshold));
}

Engine::Tween PassLevels::ScrollTo(int level, float seconds, float snapsWithin) {
    return Engine::ScrollTo(*list, Engine::Axis::Vertical, ShareOf(level, snapsWithin), seconds)
        .SetTag(list->Object())
        .TieTo(list->Object());
}

Engine::Tween PassLevels::PassBy() {
    return ScrollTo(std::min(1, levelCount - 1), firstScrollDuration, bordersSnapThreshold).SetEase(firstScrollEase);
}

/// The very last level is filled only if no other level is.
Engine::Routine PassLevels::PlayProgress(const BattlePassController& pass) {
    const int now = pass.ActualLevel(), first = seenLevel.value_or(now), last = std::min(now, levelCount - 1);
    const int passed = last - first;
    const auto blockOf = [this](int level) { return blocks[static_cast<std::size_t>(level)]; };
    if (passed > 0) co_await blockOf(first)->AnimateLevelCompletion(linesAnimationDuration);
    const float count = static_cast<float>(std::max(passed, 1));
    const float time = std::max(minScrollAndFillDuration, totalScrollAndFillDuration / count);
    // Linear, because the levels are filled one by one, at an even pace.
    const Engine::Tween scroll = ScrollTo(last, time * count).SetEase(Engine::Ease::Linear);
    for (int level = first; level < (passed > 0 ? last : now); ++level)
        co_await blockOf(level)->AnimateFillBlockProgress(time);
    co_await scroll;
    if (passed > 0 && last == now) co_await blockOf(now)->AnimateNewCurrentLevel(linesAnimationDuration);
    seenLevel.reset();
    ShowBlocks(pass);
    Engine::Sequence buttons = Engine::NewSequence(); // all at the same time
    for (int level = first; level < now; ++level)
        for (const Track track : {Track::Free, Track::Premium}) buttons.Insert(0, ViewOf(level, track).PopUp());
    co_await buttons;
    if (!pass.AllLevelsCompleted()) co_return;
    bank->Show(pass, 0, true);
    bank->AnimateBankUnlock();
    co_await Engine::Seconds(0.15);
}

void PassLevels::Complete() {
    Engine::App().tweens.KillAll(list->Object());
    seenLevel.reset();
    adaptiveVisibilityScroller->Refresh(true);
    AllowManualScroll(true);
}

} // namespace Dodi
