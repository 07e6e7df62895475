#include "features/duel/PvpWindows.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "features/common/PrizeView.h"
#include "features/duel/PvpPlayerWidget.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"
#include "widgets/ScreenTitle.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// --- PvpAnnounceWindow

void PvpAnnounceWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, infoButton, playButton, progressRewards, onlinePlayersAmountText, messageText, lock);
}

void PvpAnnounceWindow::OnInitialize() {
    clicks += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
    clicks += playButton->Clicked.Subscribe([this] {
        if (Ui().TryToLockChannel()) PlayPressed.Raise();
    });
}

void PvpAnnounceWindow::SetInfo(std::vector<PvpProgressRewardsController::Milestone> rewards, int unlockLevel,
                                std::optional<int> onlineCount) {
    progressRewards->Show(std::move(rewards), 0, 0);
    lock->SetActive(unlockLevel > 0);
    messageText->SetText(unlockLevel > 0 ? Base::Format(Engine::Translate("pvpnew.announcer"), unlockLevel)
                                         : Engine::Translate("pvpnew.announcer.play"));
    SetOnlineCount(onlineCount);
}

// --- PvpFinishWindow

void PvpFinishWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, playerWidget, messageText, panel, dim, medal, continueButton, iconTrail, panelFade, panelShrink, fadeOut);
}

void PvpFinishWindow::OnInitialize() {
    medalPlace = medal->LocalPosition();
    for (const auto& button : {closeButton, continueButton}) clicks += button->Clicked.Subscribe([this] { Close(); });
}

std::function<void()> PvpFinishWindow::OnCloseRequestedByBackButton() {
    return [this] { Close(); };
}

void PvpFinishWindow::SetInfo(const IPlayer& localPlayer, const std::string& messageTerm, bool hasWon) {
    playerWidget->Show(localPlayer);
    messageText->SetText(Engine::Translate(messageTerm));
    panel->SetAlpha(1);
    panel->Object().SetLocalScale(Vector3::One);
    dim->SetAlpha(1);
    medal->SetActive(hasWon);
    medal->SetLocalPosition(medalPlace);
    medal->SetLocalEuler({});
    iconTrail->SetActive(false);
    Engine::PopIn(*medal, 0.45f).SetDelay(0.4f).TieTo(Object());
}

void PvpFinishWindow::Close() {
    if (!medal->IsActive()) return Ui().HideActiveFrame(*this);
    if (!flight.IsRunning()) flight.Start(this, [this] { return FlyToButton(); });
}

Engine::Routine PvpFinishWindow::FlyToButton() {
    panelFade.Fade(*panel, 0).TieTo(Object());
    panelShrink.Scale(panel->Object(), panelScale).TieTo(Object());
    const Engine::Tween dark = fadeOut.Fade(*dim, 0).TieTo(Object()); // the button below is to be seen
    const RewardInfo asReward{.Type = "StartLevelBooster"};
    if (const Engine::Ref<RewardTarget> target = RewardTarget::Find(asReward)) {
        iconTrail->SetActive(true);
        co_await FlyTo(*medal, target->Object(), "flights/FinishMedal");
        co_await dark;
        if (target) {
            target->Receive(asReward, true);
            TextTooltip::ShowFor(2.5, target->Object(), Engine::Translate("pvpnew.medal"), TooltipAlign::Up);
        }
    }
    Ui().HideActiveFrame(*this);
}

// --- PvpInfoWindow

void PvpInfoWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, fade, showingElements, showingElementStartTime, showingElementDuration, showingElementEase, title, fadeIn,
           stepFourText);
}

void PvpInfoWindow::OnInitialize() {
    click = fade->Clicked.Subscribe([this] { Close(); });
}

void PvpInfoWindow::SetInfo(const std::string& lastStep) const { stepFourText->SetText(lastStep); }

void PvpInfoWindow::OnShow() {
    isReadyToSkip = false;
    auto* dark = fade->Object().Get<Engine::Image>();
    const float alpha = dark->Alpha();
    dark->SetAlpha(0);
    fadeIn.Fade(*dark, alpha).TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
    Engine::Sequence appearance = Engine::NewSequence();
    float at = fadeIn.delay;
    title->SetActive(false);
    appearance.Insert(at + 0.05f, [this] { title->SetActive(true); });
    for (const auto& element : showingElements) {
        element->SetLocalScale(Vector3::Zero);
        appearance.Insert(
            at, Engine::ScaleTo(*element, Vector3::One, showingElementDuration).SetEase({showingElementEase, 2.4f}));
        at += showingElementStartTime;
    }
    appearance.Insert(at - showingElementStartTime, [this] { isReadyToSkip = true; });
    appearance.TieTo(Object());
}

std::function<void()> PvpInfoWindow::OnCloseRequestedByBackButton() {
    return [this] { Close(); };
}

void PvpInfoWindow::Close() {
    if (isReadyToSkip) Ui().HideActiveFrame(*this);
}

// --- PvpVersusWindow

void PvpVersusWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, localPlayerWidget, opponentWidget, versus, startOffset, move, versusAppear, showDuration);
}

void PvpVersusWindow::Showup(std::function<void()> onShown) { StartRoutine(Play(std::move(onShown))); }

Engine::Routine PvpVersusWindow::Play(std::function<void()> onShown) {
    auto &left = localPlayerWidget->Object(), &right = opponentWidget->Object();
    Engine::Sequence appearance = Engine::NewSequence();
    for (auto* side : {&left, &right}) {
        const Vector3 place = side->LocalPosition();
        side->SetLocalPosition(place + Vector3{side == &left ? -startOffset : startOffset, 0, 0});
        appearance.Insert(0, move.MoveLocal(*side, place));
    }
    PlaySound("Pvp_VsAppear");
    appearance.Insert(0, versusAppear.PopIn(*versus));
    appearance.TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
    co_await appearance;
    co_await Engine::Seconds(showDuration);
    Ui().HideActiveFrame(*this);
    if (onShown) onShown();
}

// --- PvpProgressWidget

void PvpProgressWidget::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, playerWidget, opponentWidget, reward, moveRoot, startOffset, showDuration, fade, targetAlpha,
           showMoveTweenConfig, hideMoveTweenConfig, fadeInTweenConfig, fadeOutTweenConfig);
}

void PvpProgressWidget::Play(const FeatureRewardPackConfig& prize, int newPlayerHp, int maxHp) {
    ShowDuelPrize(*reward, prize);
    StopRoutines();
    StartRoutine(Run(newPlayerHp, maxHp));
}

Engine::Routine PvpProgressWidget::Run(int newPlayerHp, int maxHp) {
    moveRoot->SetLocalPosition({0, startOffset, 0});
    PlaySound("arena_opponent_damage_info");
    fade->SetAlpha(0);
    fadeInTweenConfig.Fade(*fade, targetAlpha).TieTo(Object());
    co_await showMoveTweenConfig.MoveLocal(*moveRoot, {});
    co_await playerWidget->Strike(newPlayerHp, maxHp);
    co_await Engine::Seconds(showDuration);
    PlaySound("arena_opponent_damage_info_close");
    fadeOutTweenConfig.Fade(*fade, 0).TieTo(Object());
    co_await hideMoveTweenConfig.MoveLocal(*moveRoot, {0, startOffset, 0});
    Ui().HideActiveFrame(*this);
}

// --- PvpDuelTopWidget

void PvpDuelTopWidget::Describe(Base::Fields& f) {
    FIELDS(f, localPlayerWidget, opponentWidget, score, leading, losing);
}

void PvpDuelTopWidget::Display(int playerValue, int opponentValue, std::optional<float> share) {
    leading->SetActive(playerValue >= opponentValue);
    losing->SetActive(playerValue < opponentValue);
    score->Show(playerValue, opponentValue, share.value_or(score->ShareOf(playerValue, opponentValue)));
    UiManager::Instance()->SoundManager().Play("Pvp_BadgeAppear");
    Engine::PopIn(Object(), 0.4f).TieTo(Object());
}

// --- PvpDuelRewardWindow

void PvpDuelRewardWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, continueButton, fade, reward, mainReward, mainDuelRewardRoot, medalRewardRoot, winRewardsLabelRoot, rays,
           mainRewardTakeLabel, screenTitleLocalize, playerWidget, originalFade, fadeIn, fadeOutMainRewardTweenConfig,
           showTitleDelay, showPlayerWidgetTweenConfig, hidePlayerWidgetTweenConfig, showWinRewardsLabelTweenConfig,
           hideWinRewardsLabelTweenConfig, hideTitleTweenConfig, showTakeLabel, hideTakeLabel, medalAppear, showRays,
           hideRays, flightRewardsAndFadeDelay, toCenterFlight, toButtonFlight, medalFlight, iconParticleFxAppear,
           appearSound, takeSound);
}

void PvpDuelRewardWindow::OnInitialize() {
    click = continueButton->Clicked.Subscribe([this] { isTapped = true; });
    medalPlace = medalRewardRoot->LocalPosition();
}

void PvpDuelRewardWindow::Show(const RewardInfo& won, Vector3 from, PvpDuelWindow& window, const IPlayer& winner) {
    playerWidget->Show(winner);
    reward->Show(won);
    mainReward->SetPosition(from);
    for (const auto& part : {mainReward, medalRewardRoot}) {
        part->SetActive(true);
        part->SetLocalScale(Vector3::One);
        part->SetLocalEuler({});
    }
    medalRewardRoot->SetLocalPosition(medalPlace);
    StopRoutines();
    StartRoutine(Play(Engine::Ref(&window)));
}

/// What comes while the reward is on its way.
void PvpDuelRewardWindow::ShowAround() {
    fade->SetAlpha(0);
    fadeIn.Fade(*fade, originalFade).TieTo(Object());
    screenTitleLocalize->Object().SetLocalScale(Vector3::One);
    screenTitleLocalize->PrepareAppearAnimation();
    Engine::CallAfter(showTitleDelay, *this, [this] {
        PlaySound(appearSound);
        screenTitleLocalize->PlayAppearAnimation();
    });
    showPlayerWidgetTweenConfig.PopIn(playerWidget->Object()).TieTo(Object());
    showWinRewardsLabelTweenConfig.PopIn(*winRewardsLabelRoot).TieTo(Object());
    medalAppear.PopIn(*medalRewardRoot).TieTo(Object()).OnStart([this] {
        PlayEffect(iconParticleFxAppear, *medalRewardRoot);
    });
    for (const auto& shine : rays) showRays.PopIn(*shine).TieTo(Object());
}

void PvpDuelRewardWindow::HideAround() {
    PlaySound(takeSound);
    fadeOutMainRewardTweenConfig.Fade(*fade, 0).TieTo(Object());
    hideTakeLabel.Scale(*mainRewardTakeLabel, 0).TieTo(Object());
    hideTitleTweenConfig.Scale(screenTitleLocalize->Object(), 0).TieTo(Object());
    hidePlayerWidgetTweenConfig.Scale(playerWidget->Object(), 0).TieTo(Object());
    hideWinRewardsLabelTweenConfig.Scale(*winRewardsLabelRoot, 0).TieTo(Object());
    for (const auto& shine : rays) hideRays.Scale(*shine, 0).TieTo(Object());
}

Engine::Routine PvpDuelRewardWindow::Play(Engine::Ref<PvpDuelWindow> window) {
    mainRewardTakeLabel->SetLocalScale(Vector3::Zero);
    ShowAround();
    PlayEffect(iconParticleFxAppear, *mainReward);
    co_await FlyTo(*mainReward, *mainDuelRewardRoot, toCenterFlight);
    CustomDebug::Log("#### ENTERING READY TO TAP REWARD");
    co_await showTakeLabel.Scale(*mainRewardTakeLabel, 1);
    App().haptics.Play(Engine::Haptic::Success);
    isTapped = false;
    co_await Engine::Until([this] { return isTapped; });

    HideAround();
    co_await Engine::Seconds(flightRewardsAndFadeDelay);
    Engine::Sequence flight = Engine::NewSequence();
    flight.Insert(0, FlyTo(*mainReward, window->RewardPlace().Object(), toButtonFlight).OnComplete([window, this] {
        mainReward->SetActive(false);
        window->RewardPlace().Receive(reward->Reward(), true);
    }));
    flight.Insert(
        0, FlyTo(*medalRewardRoot, window->progressRewards->MedalPlace(), medalFlight).OnComplete([window, this] {
            medalRewardRoot->SetActive(false);
            window->progressRewards->InEffect();
        }));
    co_await flight.TieTo(Object());
    Ui().HideActiveFrame(*this);
}

} // namespace Dodi
