#include "features/battlepass/BattlePassScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "features/common/EventWidget.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"

#include <algorithm>

namespace Dodi {

using Track = BattlePassController::Track;

// --- BattlePassRewardView

void BattlePassRewardView::Describe(Base::Fields& f) {
    f("prize", prize)("claimButton", claimButton)("glow", glow)("check", check)("lock", lock);
}

void BattlePassRewardView::Created() {
    click = claimButton->Clicked.Subscribe([this] { Claimed.Raise(); });
}

void BattlePassRewardView::Show(const FeatureRewardPackConfig& pack, State state, RewardListTooltip* tooltip) {
    Object().SetActive(!pack.RewardInfos.empty());
    prize->Show(pack, tooltip);
    claimButton->Object().SetActive(state == State::Ready);
    glow->SetActive(state == State::Ready);
    check->SetActive(state == State::Claimed);
    lock->SetActive(state == State::Locked);
}

// --- BattlePassLevelBlock

void BattlePassLevelBlock::Describe(Base::Fields& f) {
    f("freeReward", freeReward)("premiumReward", premiumReward)("number", number);
    f("completed", completed)("wayAbove", wayAbove)("wayBelow", wayBelow);
}

void BattlePassLevelBlock::Show(const BattlePassController& pass, int level, RewardListTooltip* tooltip) {
    using enum BattlePassRewardView::State;
    const auto& config = pass.Config.Levels[static_cast<std::size_t>(level)];
    const auto stateOf = [&](Track track) {
        return pass.IsClaimed(level, track) ? Claimed : pass.CanClaim(level, track) ? Ready : Locked;
    };
    number->SetText(std::to_string(level + 1));
    completed->SetActive(pass.IsCompleted(level));
    wayAbove->SetActive(level > 0 && pass.IsCompleted(level));
    wayBelow->SetActive(level + 1 < pass.LevelCount() && pass.IsCompleted(level + 1));
    freeReward->Show(config.FreeRewards, stateOf(Track::Free), tooltip);
    premiumReward->Show(config.PremiumRewards, stateOf(Track::Premium), tooltip);
}

// --- BattlePassScreen

void BattlePassActivatePremiumItem::Describe(Base::Fields& f) {
    f("eventName", eventName)("description", description)("movesText", movesText)("priceText", priceText);
    f("bonusMovesView", bonusMovesView)("activateButton", activateButton);
}

void BattlePassActivatePremiumItem::Created() {
    click = activateButton->Clicked.Subscribe([this] { OnActivateButtonPressed.Raise(); });
}

void BattlePassActivatePremiumItem::SetData(const std::string& name, const std::string& text, int moves,
                                            const std::string& price) {
    eventName->SetText(name);
    description->SetText(text);
    bonusMovesView->SetActive(moves > 0);
    movesText->SetText(Base::Format("+{0}", moves));
    priceText->SetText(price);
}

void BattlePassScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("title", title)("levelText", levelText)("barText", barText)("bankText", bankText)("priceText", priceText);
    f("timer", timer)("bar", bar)("list", list)("blocksRoot", blocksRoot)("premiumActive", premiumActive);
    f("blockSample", blockSample)("tooltip", tooltip)("buyButton", buyButton)("closeButton", closeButton);
    f("tip", tip)("tipBubble", tipBubble)("tipText", tipText);
}

void BattlePassScreen::OnInitialize() {
    clicks += closeButton->Clicked.Subscribe([this] { Ui().HideActiveFrame(*this); });
    clicks += tip->Get<Engine::Button>()->Clicked.Subscribe([this] { isTipRead = true; });
    clicks += buyButton->Clicked.Subscribe([this] {
        if (Ui().TryToLockChannel() && OnBuy) OnBuy();
    });
}

std::function<void()> BattlePassScreen::OnCloseRequestedByBackButton() {
    return [this] { Ui().HideActiveFrame(*this); };
}

void BattlePassScreen::MakeBlocks(int count) {
    if (std::ssize(blocks) == count) return;
    claims.Clear();
    blocks.clear();
    while (blocksRoot->ChildCount() > 0) blocksRoot->Child(0).DestroyNow();
    for (int level = 0; level < count; ++level) {
        auto& block = Engine::Copy(*blockSample, blocksRoot.Get());
        blocks.emplace_back(&block);
        claims += block.freeReward->Claimed.Subscribe([this, level] { OnClaim(level, Track::Free); });
        claims += block.premiumReward->Claimed.Subscribe([this, level] { OnClaim(level, Track::Premium); });
    }
}

void BattlePassScreen::Show(const BattlePassController& pass, std::function<std::string()> timeLeft,
                            const std::string& price) {
    const auto& languages = Engine::App().languages;
    title->SetText(languages.GetLocalizedText(pass.Config.NameKey));
    timer->Show(std::move(timeLeft));
    const int level = pass.ActualLevel();
    levelText->SetText(std::to_string(std::min(level + 1, pass.LevelCount())));
    if (pass.AllLevelsCompleted())
        ShowProgress(*bar, *barText, pass.Save.BonusGoldProgress, pass.Config.PointsForBankGold);
    else
        ShowProgress(*bar, *barText, pass.Progress(level), pass.Goal(level));
    bankText->SetText(std::to_string(pass.Save.BankGold));
    priceText->SetText(price);
    buyButton->Object().SetActive(!pass.Save.IsPremiumActive && !price.empty());
    premiumActive->SetActive(pass.Save.IsPremiumActive);
    tooltip->Hide(true);
    MakeBlocks(pass.LevelCount());
    for (int i = 0; i < pass.LevelCount(); ++i) blocks[static_cast<std::size_t>(i)]->Show(pass, i, tooltip.Get());
}

static float ShareOf(const BattlePassController& pass, int level) {
    const int last = std::max(pass.LevelCount() - 1, 1);
    return 1 - static_cast<float>(std::min(level, last)) / static_cast<float>(last);
}

void BattlePassScreen::Present(const BattlePassController& pass, std::function<void()> save) {
    presenting = Engine::App().scenes.routines.Start(
        this, [this, &pass, save = std::move(save)] { return RunPresentation(pass, save); });
}

Engine::Routine BattlePassScreen::RunPresentation(const BattlePassController& pass, std::function<void()> save) {
    int seen = 0;
    auto& levels = pass.Save.LevelProgress;
    while (seen < pass.LevelCount() && levels[static_cast<std::size_t>(seen)].LastPresentedProgress >= pass.Goal(seen))
        ++seen;
    tip->SetActive(false);
    Engine::ScrollTo(*list, Engine::Axis::Vertical, ShareOf(pass, seen), 0.01f);
    co_await Engine::Seconds(0.3f);
    const int now = pass.ActualLevel();
    if (!std::exchange(pass.Save.FirstTimeRewardsTreeShown, true)) { // all that there is to win passes by
        constexpr float PreviewTime = 3;
        list->SetPosition({0, 0});
        Engine::ScrollTo(*list, Engine::Axis::Vertical, ShareOf(pass, seen), PreviewTime);
        co_await Engine::Seconds(PreviewTime);
    }
    for (auto& level : levels) level.LastPresentedProgress = level.CurrentProgress;
    save();
    if (now > seen) {
        constexpr float ScrollTime = 1.2f;
        Engine::ScrollTo(*list, Engine::Axis::Vertical, ShareOf(pass, now), ScrollTime);
        co_await Engine::Seconds(ScrollTime);
    }
    if (pass.Save.IsPremiumActive || blocks.empty()) co_return;
    const std::pair<Engine::Ref<Engine::SceneObject>, const char*> tips[] = {
        {&blocks.front()->freeReward->Object(), "battlepass.tip.free"},
        {&bar->Object(), "battlepass.tip.keys"},
        {&blocks.front()->premiumReward->Object(), "battlepass.tip.premium"}};
    for (int& step = pass.Save.LastCompletedTutorialStep; step < int(std::size(tips)); ++step, save()) {
        if (now == 0) co_await ShowTip(tips[step].first, tips[step].second);
    }
}

Engine::Routine BattlePassScreen::ShowTip(Engine::Ref<Engine::SceneObject> of, std::string term) {
    isTipRead = false;
    tip->SetActive(true);
    tipText->SetText(Engine::App().languages.GetLocalizedText(term));
    const Base::Vector3 place = tip->WorldToLocal(of->LocalToWorld({}));
    tipBubble->SetLocalPosition({0, place.y - 230, 0});
    co_await Engine::Until([this] { return isTipRead; });
    tip->SetActive(false);
}

} // namespace Dodi
