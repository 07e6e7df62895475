#include "features/battlepass/BattlePassScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "features/battlepass/BattlePassSkins.h"
#include "features/battlepass/BattlePassWindows.h"
#include "features/common/InstructionWindow.h"
#include "features/common/PrizeView.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/shop/PriceButton.h"
#include "ui/tutorials/Tips.h"
#include "ui/widgets/AdaptiveVisibility.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/ViewUtils.h"
#include "widgets/Effects.h"
#include "widgets/Vibrations.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Engine::App;
using Engine::Ease;
using Track = BattlePassController::Track;

static constexpr const char* Blocker = "BlockInputWindow";

void BattlePassScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, title, eventNameTicket, premiumTicket, blocksPerFrame, price, timer, list, adaptiveVisibilityScroller,
           blocksRoot, premiumActive, blockSample, tooltip, buyButton, bank, hint, tutorial);
    f("inputLocker", inputLocker, {.child = "Panel/Locker"});
    FIELDS(f, tutorialScrollVibrationSequence, tutorPopupVibrationSequence, claimRewardVibrationSequence,
           linesAnimationDuration, totalScrollAndFillDuration, minScrollAndFillDuration, firstScrollDuration,
           firstScrollEase, bordersSnapThreshold);
    progress.Describe(f);
}

void BattlePassScreen::OnInitialize() {
    closeButton->Object().SetAsLastSibling(); // above what keeps the rest from being touched
    for (auto& button : {buyButton, premiumTicket})
        clicks += button->Clicked.Subscribe([this] {
            if (Ui().TryToLockChannel()) Buy();
        });
    clicks += bank->Touched.Subscribe([this] { BankTouched(); });
    clicks += list->Changed.Subscribe([this](auto&&...) { // what they are about moves away
        tooltip->Hide(true);
        hint->Hide(true);
    });
}

/// Whoever leaves has seen all of it.
void BattlePassScreen::OnHide() { TrySkip(); }

/// While all passes by for the first time nobody leaves.
std::function<void()> BattlePassScreen::OnCloseRequestedByBackButton() {
    if (!Ui().FindActiveFrame(Blocker)) return BaseFrame::OnCloseRequestedByBackButton();
    return [] {};
}

void BattlePassScreen::Drop(UiManager& ui, const std::string& name) {
    auto* screen = ui.FindActiveFrame<BattlePassScreen>(name);
    if (!screen) return;
    screen->hasSeenAll = nullptr;
    screen->StopPresentation();
    ui.HideActiveFrame(*screen);
}

BattlePassRewardView& BattlePassScreen::ViewOf(int level, Track track) const {
    const auto& block = *blocks[static_cast<std::size_t>(level)];
    return track == Track::Free ? *block.freeReward : *block.premiumReward;
}

void BattlePassScreen::AddBlock() {
    const int level = static_cast<int>(blocks.size());
    auto& block = Engine::Copy(*blockSample, blocksRoot.Get());
    blocks.emplace_back(&block);
    adaptiveVisibilityScroller->AddItem(*block.Object().Get<HiddableScrollItem>());
    claims += block.levelButton->Clicked.Subscribe([this, &block] { Say(levelHint, block.levelButton->Object()); });
    for (const Track track : {Track::Free, Track::Premium}) {
        auto& view = ViewOf(level, track);
        claims += view.Claimed.Subscribe([this, level, track] { OnClaim(level, track); });
        claims += view.Touched.Subscribe([this, &view] { Touched(view); });
    }
    bank->Object().SetAsLastSibling();
}

/// A shorter pass leaves some unused.
void BattlePassScreen::MakeBlocks(int count) {
    while (std::ssize(blocks) < count) AddBlock();
    for (int level = 0; level < std::ssize(blocks); ++level)
        blocks[static_cast<std::size_t>(level)]->Object().SetActive(level < count);
}

Engine::Routine BattlePassScreen::PrewarmLevelsAsync(int count) {
    while (std::ssize(blocks) < count) {
        MakeBlocks(std::min(static_cast<int>(blocks.size()) + blocksPerFrame, count));
        co_await Engine::NextFrame();
    }
}

void BattlePassScreen::PrewarmScreenAsync(UiManager& ui, const std::string& name,
                                          std::function<const BattlePassController*()> pass) {
    ui.Windows->Prewarm(name, [pass = std::move(pass)](BaseFrame* frame) {
        auto* screen = dynamic_cast<BattlePassScreen*>(frame);
        const auto* running = screen ? pass() : nullptr;
        if (running)
            screen->prewarming.Start([=, count = running->LevelCount()] { return screen->PrewarmLevelsAsync(count); });
        else if (screen)
            Engine::Log::Error("Pass is Empty. Cannot prewarm");
    });
}

void BattlePassScreen::Buy() {
    if (OnBuy) sale = OnBuy();
}

void BattlePassScreen::Touched(const BattlePassRewardView& reward) {
    using enum BattlePassRewardView::State;
    if (reward.GetState() == Locked && reward.Hint().empty()) return Buy(); // what comes with the golden pass
    if (reward.GetState() == Claimed || reward.InChest().empty()) return Say(reward.Hint(), reward.Object());
    const auto sample = App().content.Load<RewardView>("ui/Reward");
    ListRewards(*tooltip, *sample, reward.InChest(), reward.Object());
}

void BattlePassScreen::BankTouched() {
    if (!bank->IsLocked()) return premiumActive->IsActive() ? void() : Buy();
    bank->PlayLockAnimation();
    Say(bankHint, bank->Object());
}

/// "{0}" in it is the name of the pass.
void BattlePassScreen::Say(const std::string& term, const Engine::SceneObject& about) {
    if (term.empty()) return;
    hint->SetContent(Base::Format(Engine::Translate(term), title->GetText()));
    const auto& area = *list->Object().Rectangle();
    hint->ShowTooltip(about.Position(), hint->DetectVerticalAlign(about.Position(), area));
}

// --- what it shows

void BattlePassScreen::Show(const BattlePassController& pass, const Look& look) {
    if (prewarming.IsRunning())
        Engine::Log::Error(Base::Format("Open screen while prewarming. Current progress {0} / 31", std::ssize(blocks)));
    prewarming.Stop();
    BattlePassSkinChangeRouter::ApplySkin(Object(), pass.Config.SkinId);
    SetEventName(Engine::Translate(pass.Config.NameKey));
    SetTicketName(pass.Config.PremiumName());
    NameInRules(Object(), title->GetText());
    timer->Show(look.timeLeft);
    buyButton->Object().SetActive(!pass.Save.IsPremiumActive);
    if (!pass.Save.IsPremiumActive) price->Follow(look.price);
    premiumActive->SetActive(pass.Save.IsPremiumActive);
    premiumTicket->SetEnabled(!pass.Save.IsPremiumActive); // then it only names that half
    tooltip->Hide(true);
    hint->Hide(true);
    levelHint = pass.Config.Term("tooltip.get_more_keys_for_level");
    bankHint =
        pass.Config.Term(pass.Save.IsPremiumActive ? "bonus_bank.tooltip.unlocked" : "bonus_bank.tooltip.locked");
    MakeBlocks(pass.LevelCount());
    FitBankSize();
    ShowLevels(pass);
    if (!blocks.empty()) ViewOf(0, Track::Premium).ShowExtra(look.extraIcon, look.extraText);
    bank->Show(pass, pass.Save.BankGold, pass.AllLevelsCompleted() && !shownLevel);
    progress.Show(pass);
}

void BattlePassScreen::SetEventName(const std::string& localizedName) {
    title->SetText(localizedName);
    SetTicketName(localizedName);
}

void BattlePassScreen::SetTicketName(const std::string& localizedName) { eventNameTicket->SetText(localizedName); }

void BattlePassScreen::AllowManualScroll(bool state) {
    list->dragEnabled = state;
    if (!state) list->Stop();
}

void BattlePassScreen::ShowLevels(const BattlePassController& pass) {
    const int reached = shownLevel.value_or(pass.ActualLevel());
    for (int level = 0; level < pass.LevelCount(); ++level)
        blocks[static_cast<std::size_t>(level)]->Show(pass, level, reached, progress.countsFromOne, tooltip.Get());
}

void BattlePassScreen::LetRise(int level, Track track, std::span<const RewardInfo> rewards) {
    PlaySound("PassClaim");
    StartVibrationSequence(claimRewardVibrationSequence);
    ViewOf(level, track).LetRise(rewards);
}

void BattlePassScreen::AnimatePremiumUnlocked() {
    for (const auto& block : blocks) block->premiumReward->BreakLock();
    Engine::CallAfter(BattlePassRewardView::UntilLockBreaks, *this,
                      [] { PlaySound("[Pass-Audio] seasonpass_unlock"); });
}

// --- the list

float BattlePassScreen::ShareOf(const Engine::SceneObject& row, float snapsWithin) const {
    const auto& content = *list->Content();
    const float room = content.Height() - list->Viewport().Height();
    if (room <= 0) return 1;
    const float middle = content.OwnRect().Max().y - row.LocalPosition().y; // from the upper end
    const float share = std::clamp(1 - (middle - list->Viewport().Height() / 2) / room, 0.0f, 1.0f);
    return share < snapsWithin ? 0 : share > 1 - snapsWithin ? 1 : share;
}

void BattlePassScreen::FitBankSize() const {
    Engine::RectTransform& below = *bank->Object().Rectangle();
    const float row = blockSample->Object().Rectangle()->Height(), room = list->Viewport().Height() - below.Height();
    const float spacing = blocksRoot->Get<Engine::ColumnLayout>()->Spacing(), rows = std::floor(room / row);
    const float extra = room - row * rows - spacing * (rows - 1);
    if (extra > 0) below.SetHeight(below.Height() + extra);
}

Engine::SceneObject& BattlePassScreen::RowOf(const BattlePassController& pass, int level) const {
    return level < pass.LevelCount() ? blocks[static_cast<std::size_t>(level)]->Object() : bank->Object();
}

Engine::Tween BattlePassScreen::ScrollTo(const Engine::SceneObject& row, float seconds, float snapsWithin) {
    return Engine::ScrollTo(*list, Engine::Axis::Vertical, ShareOf(row, snapsWithin), seconds)
        .SetTag(list->Object())
        .TieTo(Object());
}

// --- what has happened since the last time

void BattlePassScreen::Present(const BattlePassController& pass, std::function<void()> save) {
    finishTip = [&pass, save](int step) {
        pass.Tutorial.OnTutorialStepFinished(step);
        save();
    };
    hasSeenAll = [this, &pass, save] {
        const bool isNew = !pass.GetNotPresentedLevelsChain().empty();
        for (auto& level : pass.Save.LevelProgress) level.LastPresentedProgress = level.CurrentProgress;
        const int keys = pass.BankKeys();
        if (std::exchange(pass.Save.LastPresentedBankKeys, keys) != keys || isNew) save();
        ShowLevels(pass);
        bank->Show(pass, pass.Save.BankGold, pass.AllLevelsCompleted());
        progress.Show(pass);
        adaptiveVisibilityScroller->Refresh(true);
    };
    presenting.Start(this, [this, &pass, save] { return RunPresentation(pass, save); });
}

void BattlePassScreen::StopPresentation() {
    presenting.Stop();
    App().tweens.KillAll(list->Object());
    Ui().HideActiveFrame(Blocker);
    tutorial->Hide();
    shownLevel.reset();
    AllowManualScroll(true);
    inputLocker->SetActive(false);
}

void BattlePassScreen::TrySkip() {
    const auto complete = std::exchange(hasSeenAll, nullptr);
    if (!complete) return;
    StopPresentation();
    complete();
}

Engine::Routine BattlePassScreen::RunPresentation(const BattlePassController& pass, std::function<void()> save) {
    const std::vector<int> chain = pass.GetNotPresentedLevelsChain();
    const bool isNew = !chain.empty(), isAtTheEnd = pass.AllLevelsCompleted();
    const bool isFirstTime = !isAtTheEnd && !std::exchange(pass.Save.FirstTimeRewardsTreeShown, true);
    if (isFirstTime) save();
    if (isAtTheEnd && pass.Tutorial.IsNeedTutorial()) finishTip(BattlePassTutorialController::Finished);
    const bool isTaught = pass.Tutorial.IsNeedTutorial();

    tutorial->Hide();
    inputLocker->SetActive(true);
    if (isNew) {
        shownLevel = chain.front();
        ShowLevels(pass);
        bank->Show(pass, pass.Save.BankGold, false);
        progress.ShowSeen(pass, *shownLevel);
    }
    LayoutUtils::ForceUpdateLayout(list->Object()); // the list has its length now
    co_await Engine::NextFrame();
    const int first = isAtTheEnd || isFirstTime ? pass.LevelCount()
                      : isTaught                ? 0
                                                : shownLevel.value_or(pass.ActualLevel());
    list->SetPosition(Engine::Axis::Vertical, ShareOf(RowOf(pass, first), bordersSnapThreshold));
    if (isFirstTime) co_await PlayPreview(pass);
    inputLocker->SetActive(false);
    co_await ShowTips(pass);
    inputLocker->SetActive(true);
    co_await progress.PlayGoals(pass, chain);
    co_await progress.PlayBankGains(pass, isNew ? nullptr : bank.Get(), Object());
    if (isNew) co_await PlayLevels(pass, chain.front());
    TrySkip();
    if (isNew && isAtTheEnd) Buy();
}

/// All that there is to win passes by.
Engine::Routine BattlePassScreen::PlayPreview(const BattlePassController& pass) {
    progress.Show(pass);
    PlaySound("[Pass-Audio] tutorial_scroll");
    StartVibrationSequence(tutorialScrollVibrationSequence);
    const auto lasts = std::make_shared<bool>(true); // as long as this routine
    const auto hideLate = [&ui = Ui(), preview = std::weak_ptr(lasts)](BaseFrame*) {
        if (preview.expired()) ui.HideActiveFrame(Blocker);
    };
    Ui().Popups->Show(Blocker, ShowingQueueType::ReplaceServed, hideLate);
    co_await Engine::Seconds(0.15);
    co_await ScrollTo(RowOf(pass, std::min(1, pass.LevelCount() - 1)), firstScrollDuration, bordersSnapThreshold)
        .SetEase(firstScrollEase);
    Ui().HideActiveFrame(Blocker);
}

/// The marker leaves the level where the player was, the way fills down to where he is, and there it comes back. The
/// last level of all fills only when nothing else does.
Engine::Routine BattlePassScreen::PlayLevels(const BattlePassController& pass, int first) {
    const int now = pass.ActualLevel(), last = std::min(now, pass.LevelCount() - 1), passed = last - first;
    const auto blockOf = [this](int level) { return blocks[static_cast<std::size_t>(level)]; };
    if (passed > 0) co_await blockOf(first)->AnimateLevelCompletion(linesAnimationDuration);
    const float count = static_cast<float>(std::max(passed, 1));
    const float time = std::max(minScrollAndFillDuration, totalScrollAndFillDuration / count);
    const Engine::Tween scroll = ScrollTo(RowOf(pass, last), time * count);
    for (int level = first; level < (passed > 0 ? last : now); ++level)
        co_await blockOf(level)->AnimateFillBlockProgress(time);
    co_await scroll;
    if (passed > 0 && last == now) co_await blockOf(now)->AnimateNewCurrentLevel(linesAnimationDuration);
    shownLevel.reset();
    ShowLevels(pass);
    Engine::Sequence buttons = Engine::NewSequence(); // all together
    for (int level = first; level < now; ++level)
        for (const Track track : {Track::Free, Track::Premium}) buttons.Insert(0, ViewOf(level, track).PopUp());
    co_await buttons;
    if (!pass.AllLevelsCompleted()) co_return;
    bank->Show(pass, 0, true);
    bank->AnimateBankUnlock();
    co_await Engine::Seconds(0.15);
}

/// Newcomers learn three things, each by doing it. Who leaves before finds the same one the next time.
Engine::Routine BattlePassScreen::ShowTips(const BattlePassController& pass) {
    using Tutorial = BattlePassTutorialController;
    const BattlePassRewardView &gift = *blocks.front()->freeReward, &golden = *blocks.front()->premiumReward;
    const Spot cross = SpotOf(closeButton->Object()), rules = SpotOf(Object().GetBelow<InstructionButton>()->Object());
    bool isTouched = false;
    const Base::Connection touch = tutorial->Touched.Subscribe([&](bool) {
        const auto way = cross();
        isTouched = !way || !way->Contains(App().input.PointerPosition());
    });
    const auto show = [&](const char* what, std::vector<Spot> spots) {
        isTouched = false;
        PlaySound("[Pass-Audio] tutor_popup");
        StartVibrationSequence(tutorPopupVibrationSequence);
        spots.push_back(cross);
        tutorial->Show({.text = pass.Config.Term(what),
                        .spots = std::move(spots),
                        .look = {.Hand = TutorialHandAnimationType::Tap}});
    };
    while (pass.Tutorial.CurrentStep() <= Tutorial::PremiumRewardTip) {
        const int step = pass.Tutorial.CurrentStep();
        AllowManualScroll(false); // who dragged away what he is shown could touch nothing any more
        progress.Show(pass);      // as it stands at home
        if (step == Tutorial::FreeRewardTip) {
            show("tip.free", {SpotOf(gift.ClaimButton()), SpotOf(gift.Object())});
            co_await Engine::Until([&] { return pass.IsClaimed(0, Track::Free) || !gift.Object().IsActive(); });
            tutorial->Hide();
            co_await Engine::Until([&] { return !gift.IsRising(); });
        } else if (step == Tutorial::ProgressKeysTip) {
            show("tip.keys", {SpotOf(progress.Place()), rules});
            co_await Engine::Until([&] { return isTouched; });
            tutorial->Hide();
            co_await Engine::Seconds(0.3);
            co_await Engine::Until([this] { return !Ui().Popups->Served(); }); // he may read the rules
        } else {
            show("tip.premium", {SpotOf(golden.Object())});
            co_await Engine::Until([this] { return sale.IsRunning(); });
            tutorial->Hide();
            finishTip(step);
            co_await sale; // unless he buys it, and is led away from here
            break;
        }
        finishTip(step);
    }
    AllowManualScroll(true);
}

} // namespace Dodi
