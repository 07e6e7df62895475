#include "features/battlepass/BattlePassScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "features/common/EventWidget.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/tutorials/Tips.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"
#include "widgets/Vibrations.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::Ease;
using Engine::WhenGone;
using Track = BattlePassController::Track;

// --- BattlePassRewardView

void BattlePassRewardView::Describe(Base::Fields& f) {
    f("prize", prize)("claimButton", claimButton)("touchButton", touchButton)("glow", glow)("check", check);
    f("lock", lock)("flight", flight)("prizeGroup", prizeGroup, {.child = "Prize"});
    f("claimedRewardAlpha", claimedRewardAlpha);
}

void BattlePassRewardView::Created() {
    clicks += claimButton->Clicked.Subscribe([this] { Claimed.Raise(); });
    clicks += touchButton->Clicked.Subscribe([this] {
        if (state == State::Locked) ShakeLock(*lock, "[Pass-Audio] click_locked");
        Touched.Raise();
    });
}

void BattlePassRewardView::Show(const FeatureRewardPackConfig& pack, State newState, std::string newHint,
                                RewardListTooltip* tooltip) {
    state = newState;
    hint = std::move(newHint);
    inChest = pack.PackRewardViewId.empty() ? std::vector<RewardInfo>() : pack.RewardInfos;
    Object().SetActive(!pack.RewardInfos.empty());
    prize->Show(pack, tooltip);
    claimButton->Object().SetActive(state == State::Ready);
    glow->SetActive(state == State::Ready);
    check->SetActive(state == State::Claimed);
    if (prizeGroup) prizeGroup->SetAlpha(state == State::Claimed ? claimedRewardAlpha : 1);
    lock->SetActive(state == State::Locked);
}

void BattlePassRewardView::PopUp() const {
    if (state != State::Ready) return;
    auto& button = claimButton->Object();
    Engine::PopIn(button, 0.35f).TieTo(button, WhenGone::CompleteWhenNotLive);
}

void BattlePassRewardView::BreakLock() const {
    lock->SetActive(true);
    Engine::Sequence breaking = Engine::NewSequence();
    breaking.AppendPause(0.15f);
    breaking.Append(Engine::PunchRotation(*lock, {0, 0, 20}, 0.4f));
    breaking.Append(Engine::ScaleTo(*lock, Vector3::One * 2, 0.15f));
    breaking.Append(Engine::ScaleTo(*lock, Vector3::Zero, 0.25f).SetEase(Ease::InBack));
    breaking.TieTo(*lock, WhenGone::CompleteWhenNotLive).OnEnd([lock = lock] {
        if (!lock) return;
        lock->SetLocalScale(Vector3::One);
        lock->SetActive(false);
    });
}

void BattlePassRewardView::LetRise(std::span<const RewardInfo> rewards) const {
    ShowRewards(*flight, "ui/Reward", rewards);
    Dodi::LetRise(*flight);
}

// --- BattlePassLevelBlock

void BattlePassLevelBlock::Describe(Base::Fields& f) {
    f("freeReward", freeReward)("premiumReward", premiumReward)("levelButton", levelButton)("number", number);
    f("completed", completed)("current", current)("beginning", beginning);
    f("wayAbove", wayAbove)("wayBelow", wayBelow);
}

static BattlePassRewardView::State StateOf(const BattlePassController& pass, int level, Track track, bool isReached) {
    using enum BattlePassRewardView::State;
    if (pass.IsClaimed(level, track)) return Claimed;
    if (track == Track::Premium && !pass.Save.IsPremiumActive) return Locked;
    return isReached ? Ready : Waiting;
}

/// Empty where a touch does something else: it takes the reward, or offers the golden pass on its first level.
static std::string HintOf(const BattlePassController& pass, int level, Track track, bool isReached) {
    using enum BattlePassRewardView::State;
    switch (StateOf(pass, level, track, isReached)) {
    case Claimed: return "battlepass.tooltip.claimed";
    case Waiting: return "battlepass.tooltip.get_more_keys_for_reward";
    case Locked:
        if (level == 0) return "";
        return isReached ? "battlepass.tooltip.activate_pass" : "battlepass.tooltip.activate_pass_and_get_keys";
    case Ready: break;
    }
    return "";
}

void BattlePassLevelBlock::Show(const BattlePassController& pass, int level, int reached, bool countsFromOne,
                                RewardListTooltip* tooltip) {
    const bool isReached = level < reached, isBeginning = level == 0 && !countsFromOne;
    const auto& config = pass.Config.Levels[static_cast<std::size_t>(level)];
    number->SetText(isBeginning ? "" : std::to_string(countsFromOne ? level + 1 : level));
    beginning->SetActive(isBeginning);
    completed->SetActive(isReached);
    levelButton->SetInteractable(!isReached);
    current->SetActive(level == reached);
    wayAbove->SetActive(level > 0 && isReached);
    wayBelow->SetActive(level + 1 < std::min(reached, pass.LevelCount()));
    const auto show = [&](BattlePassRewardView& view, const FeatureRewardPackConfig& pack, Track track) {
        view.Show(pack, StateOf(pass, level, track, isReached), HintOf(pass, level, track, isReached), tooltip);
    };
    show(*freeReward, config.FreeRewards, Track::Free);
    show(*premiumReward, config.PremiumRewards, Track::Premium);
}

// --- BattlePassActivatePremiumItem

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

// --- BattlePassScreen

void BattlePassScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("title", title)("levelText", levelText)("barText", barText)("bankText", bankText)("priceText", priceText);
    f("timer", timer)("bar", bar)("list", list)("blocksRoot", blocksRoot)("premiumActive", premiumActive);
    f("blockSample", blockSample)("tooltip", tooltip)("buyButton", buyButton);
    f("levelGoal", levelGoal)("goldGoal", goldGoal)("goldText", goldText)("bankButton", bankButton);
    f("bankLock", bankLock)("hint", hint)("tutorial", tutorial);
    f("countsFromOne", countsFromOne)("inputLocker", inputLocker, {.child = "Locker"});
    f("tutorialScrollVibrationSequence", tutorialScrollVibrationSequence);
    f("tutorPopupVibrationSequence", tutorPopupVibrationSequence);
    f("claimRewardVibrationSequence", claimRewardVibrationSequence);
}

void BattlePassScreen::OnInitialize() {
    const auto buy = [this] {
        if (Ui().TryToLockChannel() && OnBuy) OnBuy();
    };
    clicks += buyButton->Clicked.Subscribe(buy);
    clicks += bankButton->Clicked.Subscribe([this, buy] {
        if (!bankLock->IsActive()) return buyButton->Object().IsActive() ? buy() : void();
        ShakeLock(*bankLock, "[Pass-Audio] click_locked");
        Say(premiumActive->IsActive() ? "battlepass.bonus_bank.tooltip.unlocked"
                                      : "battlepass.bonus_bank.tooltip.locked",
            bankButton->Object());
    });
    clicks += list->Changed.Subscribe([this](auto&&...) { // what they are about moves away
        tooltip->Hide(true);
        hint->Hide(true);
    });
}

BattlePassRewardView& BattlePassScreen::ViewOf(int level, Track track) const {
    const auto& block = *blocks[static_cast<std::size_t>(level)];
    return track == Track::Free ? *block.freeReward : *block.premiumReward;
}

void BattlePassScreen::MakeBlocks(int count) {
    if (std::ssize(blocks) == count) return;
    claims.Clear();
    blocks.clear();
    while (blocksRoot->ChildCount() > 0) blocksRoot->Child(0).DestroyNow();
    for (int level = 0; level < count; ++level) {
        auto& block = Engine::Copy(*blockSample, blocksRoot.Get());
        blocks.emplace_back(&block);
        claims += block.levelButton->Clicked.Subscribe(
            [this, &block] { Say("battlepass.tooltip.get_more_keys_for_level", block.levelButton->Object()); });
        for (const Track track : {Track::Free, Track::Premium}) {
            auto& view = ViewOf(level, track);
            claims += view.Claimed.Subscribe([this, level, track] { OnClaim(level, track); });
            claims += view.Touched.Subscribe([this, &view] { Touched(view); });
        }
    }
}

void BattlePassScreen::Touched(const BattlePassRewardView& reward) {
    using enum BattlePassRewardView::State;
    if (reward.GetState() == Locked && reward.Hint().empty()) return OnBuy();
    if (reward.GetState() == Claimed || reward.InChest().empty()) return Say(reward.Hint(), reward.Object());
    const auto sample = Engine::App().content.Load<RewardView>("ui/Reward");
    ListRewards(*tooltip, *sample, reward.InChest(), reward.Object().Position());
}

void BattlePassScreen::Say(const std::string& term, const Engine::SceneObject& about) {
    if (term.empty()) return;
    hint->SetContent(Engine::App().languages.GetLocalizedText(term));
    const auto& area = *list->Object().Get<Engine::RectTransform>();
    hint->ShowTooltip(about.Position(), hint->DetectVerticalAlign(about.Position(), area));
}

// --- what it shows

void BattlePassScreen::Show(const BattlePassController& pass, std::function<std::string()> timeLeft,
                            const std::string& price) {
    title->SetText(Engine::App().languages.GetLocalizedText(pass.Config.NameKey));
    timer->Show(std::move(timeLeft));
    priceText->SetText(price.empty() ? "..." : price);
    buyButton->Object().SetActive(!pass.Save.IsPremiumActive);
    premiumActive->SetActive(pass.Save.IsPremiumActive);
    tooltip->Hide(true);
    hint->Hide(true);
    MakeBlocks(pass.LevelCount());
    const int level = pass.ActualLevel();
    ShowLevels(pass, level);
    ShowGoal(level, pass.LevelCount());
    ShowBank(pass, pass.Save.BankGold);
    const bool isFull = pass.Save.BankGold >= pass.Config.BankGoldLimit;
    if (!pass.AllLevelsCompleted()) return ShowKeys(static_cast<float>(pass.Progress(level)), pass.Goal(level));
    goldText->SetText(std::to_string(pass.Config.BonusGoldAmount));
    ShowKeys(static_cast<float>(isFull ? pass.Config.PointsForBankGold : pass.Save.BonusGoldProgress),
             pass.Config.PointsForBankGold);
    if (!isFull) return;
    goldGoal->SetActive(false);
    barText->SetText(Engine::Translate("battlepass.common.completed"));
}

void BattlePassScreen::ShowLevels(const BattlePassController& pass, int reached) {
    for (int level = 0; level < pass.LevelCount(); ++level)
        blocks[static_cast<std::size_t>(level)]->Show(pass, level, reached, countsFromOne, tooltip.Get());
}

/// After the last level there are coins to be won.
void BattlePassScreen::ShowGoal(int level, int levelCount) {
    levelGoal->SetActive(level < levelCount);
    goldGoal->SetActive(level >= levelCount);
    levelText->SetText(std::to_string(countsFromOne ? std::min(level + 1, levelCount) : level));
}

void BattlePassScreen::ShowKeys(float keys, int goal) {
    bar->SetValue(goal > 0 ? keys / static_cast<float>(goal) : 1);
    barText->SetText(Base::Format("{0}/{1}", static_cast<int>(keys), goal));
}

void BattlePassScreen::ShowBank(const BattlePassController& pass, int gold) {
    const bool isOpen = pass.AllLevelsCompleted();
    bankLock->SetActive(!isOpen);
    bankText->SetText(isOpen ? Base::Format("{0}/{1}", gold, pass.Config.BankGoldLimit) : "");
}

void BattlePassScreen::LetRise(int level, Track track, std::span<const RewardInfo> rewards) {
    Ui().SoundManager().Play("PassClaim");
    StartVibrationSequence(claimRewardVibrationSequence);
    ViewOf(level, track).LetRise(rewards);
}

void BattlePassScreen::AnimatePremiumUnlocked() {
    Ui().SoundManager().Play("[Pass-Audio] seasonpass_unlock");
    for (const auto& block : blocks) block->premiumReward->BreakLock();
}

// --- what has happened since the last time

static float ShareOf(const BattlePassController& pass, int level) {
    const int last = std::max(pass.LevelCount() - 1, 1);
    return 1 - static_cast<float>(std::min(level, last)) / static_cast<float>(last);
}

void BattlePassScreen::Present(const BattlePassController& pass, std::function<void()> save) {
    presenting = Engine::App().scenes.routines.Start(
        this, [this, &pass, save = std::move(save)] { return RunPresentation(pass, save); });
}

Engine::Routine BattlePassScreen::RunPresentation(const BattlePassController& pass, std::function<void()> save) {
    auto& levels = pass.Save.LevelProgress;
    const int now = pass.ActualLevel(), bankKeysBefore = pass.Save.LastPresentedBankKeys;
    std::vector<Gain> gains;
    int seen = now;
    for (int level = std::min(now, pass.LevelCount() - 1); level >= 0; --level) {
        const int before = levels[static_cast<std::size_t>(level)].LastPresentedProgress;
        if (before >= pass.Progress(level)) continue;
        gains.insert(gains.begin(), {level, before, pass.Progress(level), pass.Goal(level)});
        seen = level;
    }
    for (auto& level : levels) level.LastPresentedProgress = level.CurrentProgress;
    pass.Save.LastPresentedBankKeys = pass.BankKeys();
    const bool isFirstTime = !std::exchange(pass.Save.FirstTimeRewardsTreeShown, true);
    save();

    tutorial->Hide();
    if (inputLocker) inputLocker->SetActive(true);
    if (!gains.empty()) {
        ShowLevels(pass, seen);
        ShowGoal(seen, pass.LevelCount());
        ShowKeys(static_cast<float>(gains.front().from), gains.front().goal);
    }
    Engine::ScrollTo(*list, Engine::Axis::Vertical, ShareOf(pass, seen), 0.01f);
    co_await Engine::Seconds(0.3f);
    if (isFirstTime && !pass.AllLevelsCompleted()) { // all that there is to win passes by
        constexpr float PreviewTime = 4;
        list->SetPosition({0, 0});
        PlaySound("[Pass-Audio] tutorial_scroll");
        StartVibrationSequence(tutorialScrollVibrationSequence);
        co_await Engine::Seconds(0.15);
        co_await Engine::ScrollTo(*list, Engine::Axis::Vertical, ShareOf(pass, seen), PreviewTime)
            .SetEase(Ease::InOutCirc)
            .TieTo(Object());
    }
    const bool hasReachedTheEnd = !gains.empty() && pass.AllLevelsCompleted();
    co_await PlayGains(pass, std::move(gains));
    co_await PlayBankGains(pass, bankKeysBefore);
    if (inputLocker) inputLocker->SetActive(false);
    if (hasReachedTheEnd && !pass.Save.IsPremiumActive && OnBuy) co_return OnBuy();
    co_await ShowTips(pass, std::move(save));
}

Engine::Routine BattlePassScreen::PlayGains(const BattlePassController& pass, std::vector<Gain> gains) {
    if (gains.empty()) co_return;
    Ui().SoundManager().Play("PassBarFills");
    const float time = std::max(1.2f / static_cast<float>(gains.size()), 0.25f);
    Engine::ScrollTo(*list, Engine::Axis::Vertical, ShareOf(pass, gains.back().level),
                     time * static_cast<float>(gains.size()))
        .TieTo(Object());
    for (const auto& [level, from, to, goal] : gains) {
        ShowGoal(level, pass.LevelCount());
        co_await Engine::Animate([from = from] { return static_cast<float>(from); },
                                 [this, goal = goal](float keys) { ShowKeys(keys, goal); }, static_cast<float>(to),
                                 time)
            .TieTo(Object());
        if (to < goal) continue;
        Ui().SoundManager().Play("PassGoalCompleted");
        Engine::Pulse(*levelGoal);
        ShowLevels(pass, level + 1);
        for (const Track track : {Track::Free, Track::Premium}) ViewOf(level, track).PopUp();
        Engine::Pulse(blocks[static_cast<std::size_t>(level)]->levelButton->Object());
        if (level + 1 < pass.LevelCount()) // the marker moves on
            Engine::PopIn(*blocks[static_cast<std::size_t>(level + 1)]->current, 0.4f);
    }
    const int now = pass.ActualLevel();
    Ui().SoundManager().Play("PassSelectorAppears");
    ShowGoal(now, pass.LevelCount());
    if (now < pass.LevelCount()) ShowKeys(static_cast<float>(pass.Progress(now)), pass.Goal(now));
}

/// Full, the bar sends a coin to the bank.
Engine::Routine BattlePassScreen::PlayBankGains(const BattlePassController& pass, int keysBefore) {
    const int goal = pass.Config.PointsForBankGold, now = pass.BankKeys();
    if (!pass.AllLevelsCompleted() || keysBefore >= now || goal <= 0) co_return;
    const int steps = now / goal - keysBefore / goal;
    const auto goldAfter = [&](int keys) {
        return std::min(keys / goal * pass.Config.BonusGoldAmount, pass.Save.BankGold);
    };
    ShowBank(pass, goldAfter(keysBefore));
    co_await Engine::Animate([from = static_cast<float>(keysBefore % goal)] { return from; },
                             [this, goal](float keys) { ShowKeys(keys, goal); },
                             static_cast<float>(steps > 0 ? goal : now % goal), 0.8f)
        .TieTo(Object());
    if (steps <= 0) co_return;
    Ui().SoundManager().Play("PassCoinsFly");
    co_await Fly(Object(), {.look = "flights/FoundCoin",
                            .what = goldGoal->GetBelow<Engine::Image>()->GetSprite(),
                            .from = goldGoal->Position(),
                            .to = &bankButton->Object()});
    Engine::Pulse(bankButton->Object());
    ShowBank(pass, pass.Save.BankGold);
    if (pass.Save.BankGold < pass.Config.BankGoldLimit) ShowKeys(static_cast<float>(now % goal), goal);
}

Engine::Routine BattlePassScreen::ShowTips(const BattlePassController& pass, std::function<void()> save) {
    const std::pair<Engine::Ref<Engine::SceneObject>, const char*> tips[] = {
        {&blocks.front()->freeReward->Object(), "battlepass.tip.free"},
        {&bar->Object(), "battlepass.tip.keys"},
        {&blocks.front()->premiumReward->Object(), "battlepass.tip.premium"}};
    int& step = pass.Save.LastCompletedTutorialStep;
    if (step >= int(std::size(tips)) || pass.Save.IsPremiumActive || pass.AllLevelsCompleted()) co_return;
    co_await Engine::ScrollTo(*list, Engine::Axis::Vertical, 1, 0.3f).TieTo(Object());
    for (; step < int(std::size(tips)); ++step, save()) {
        PlaySound("[Pass-Audio] tutor_popup");
        StartVibrationSequence(tutorPopupVibrationSequence);
        co_await tutorial->Tell({.text = tips[step].second,
                                 .spots = {SpotOf(*tips[step].first)},
                                 .look = {.Hand = TutorialHandAnimationType::Tap}});
        if (step == 0 && pass.CanClaim(0, Track::Free)) OnClaim(0, Track::Free); // he has touched it
    }
}

} // namespace Dodi
