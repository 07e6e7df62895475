/*
 * Runs the animations and buttons of the windows around a duel, from the announcement to the
 * prize. The longer shows are coroutines: they start tweens, wait for the ones that matter, and
 * close their own frame at the end. Some windows remember the places of their moving parts in
 * OnInitialize(), since the animations move these parts and the next showing must begin from the
 * original places. Closing by button and by back button goes through the same Close() where a
 * window offers both, so neither skips an animation or a lock.
 */
#include "features/duel/PvpWindows.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/TermText.h"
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
        // PlayPressed is raised only if the lock is obtained, so a tap that fails to get it is
        // dropped. InfoPressed needs no lock.
        if (Ui().TryToLockChannel()) PlayPressed.Raise();
    });
}

void PvpAnnounceWindow::SetInfo(std::vector<PvpMilestone> rewards, int unlockLevel, std::optional<int> onlineCount) {
    progressRewards->Show(std::move(rewards), 0, 0);
    // The same test picks the lock and the text: level 12 shows the lock and puts 12 into the
    // message, while 0 hides the lock and invites the player to play.
    lock->SetActive(unlockLevel > 0);
    messageText->SetText(unlockLevel > 0 ? Base::Format(Engine::Translate("pvpnew.announcer"), unlockLevel)
                                         : Engine::Translate("pvpnew.announcer.play"));
    SetOnlineCount(onlineCount);
}

// --- PvpFinishWindow

void PvpFinishWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, playerWidget, messageText, panel, dim, medal, continueButton, iconTrail);
}

void PvpFinishWindow::OnInitialize() {
    // FlyToButton() moves the medal away, so its place is kept here for SetInfo() to restore.
    medalPosition = medal->LocalPosition();
    for (const auto& button : {closeButton, continueButton}) clicks += button->Clicked.Subscribe([this] { Close(); });
}

std::function<void()> PvpFinishWindow::OnCloseRequestedByBackButton() {
    return [this] { Close(); };
}

// Besides filling in the texts, this undoes what FlyToButton() has changed: the faded panel and
// dimming, the smaller panel, the moved medal and the visible trail. Without it, a second showing
// would start out invisible.
void PvpFinishWindow::SetInfo(const IPlayer& localPlayer, const std::string& messageTerm, bool hasWon) {
    playerWidget->Show(localPlayer);
    messageText->SetText(Engine::Translate(messageTerm));
    panel->SetAlpha(1);
    panel->Object().SetLocalScale(Vector3::One);
    dim->SetAlpha(1);
    medal->SetActive(hasWon);
    medal->SetLocalPosition(medalPosition);
    medal->SetLocalEuler({});
    iconTrail->SetActive(false);
    Engine::PopIn(*medal, 0.45f).SetDelay(0.4f).TieTo(Object());
}

void PvpFinishWindow::Close() {
    // An active medal means that the player has won. Without one, the frame closes at once; with
    // one, the first call starts the flight and further calls are ignored while it runs, so
    // repeated taps cannot start a second flight.
    if (!medal->IsActive()) return Ui().HideActiveFrame(*this);
    if (!flight.IsRunning()) flight.Start(this, [this] { return FlyToButton(); });
}

// The panel disappears within 0.2 seconds while the dimming takes 0.6, and the medal flies
// meanwhile. If there is no target for the medal, the window closes without waiting for these
// fades.
Engine::Routine PvpFinishWindow::FlyToButton() {
    Engine::FadeTo(*panel, 0, 0.2f).SetEase(Ease::Linear).TieTo(Object());
    Engine::ScaleTo(panel->Object(), Vector3::One * 0.9f, 0.2f).SetEase(Ease::OutQuad).TieTo(Object());
    const Engine::Tween dimming =
        Engine::FadeTo(*dim, 0, 0.6f).SetEase(Ease::OutQuad).TieTo(Object()); // uncovers the button
    const RewardInfo asReward{.Type = "StartLevelBooster"};
    if (const Engine::Ref<RewardTarget> target = RewardTarget::Find(asReward)) {
        iconTrail->SetActive(true);
        co_await FlyTo(*medal, target->Object(), "flights/FinishMedal");
        // The flight may end before the dimming does. Waiting for both keeps the tooltip from
        // appearing while the screen is still dark.
        co_await dimming;
        // Tested again, because the target may have disappeared during the two waits.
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

// `fade` is both the dimming and the button that closes the window. Whether it is interactable
// also serves as the flag that Close() checks, so it is switched off until the last rule appears.
void PvpInfoWindow::OnShow() {
    fade->SetInteractable(false);
    auto* dimming = fade->Object().Get<Engine::Image>();
    // The target alpha is read from the image itself before it is set to 0. The fade is completed
    // if the window goes away early, so that the next showing does not take a half-faded value for
    // the target.
    const float alpha = dimming->Alpha();
    dimming->SetAlpha(0);
    fadeIn.Fade(*dimming, alpha).TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
    Engine::Sequence appearance = Engine::NewSequence();
    float time = fadeIn.delay;
    title->SetActive(false);
    appearance.Insert(time + 0.05f, [this] { title->SetActive(true); });
    for (const auto& element : showingElements) {
        element->SetLocalScale(Vector3::Zero);
        appearance.Insert(
            time, Engine::ScaleTo(*element, Vector3::One, showingElementDuration).SetEase({showingElementEase, 2.4f}));
        // The next element starts before the previous one has finished: with the default values,
        // one begins every 0.35 seconds and grows for 0.45.
        time += showingElementStartTime;
    }
    // `time` is one step past the last element, so one step is taken back. With four elements, no
    // delay and the default values, they start at 0, 0.35, 0.7 and 1.05 seconds, and the window
    // can be closed from 1.05 on, while the last one is still growing.
    appearance.Insert(time - showingElementStartTime, [this] { fade->SetInteractable(true); });
    appearance.TieTo(Object());
}

std::function<void()> PvpInfoWindow::OnCloseRequestedByBackButton() {
    return [this] { Close(); };
}

void PvpInfoWindow::Close() {
    // The back button also ends up here, so it has no effect either until the rules have been
    // shown.
    if (fade->IsInteractable()) Ui().HideActiveFrame(*this);
}

// --- PvpVersusWindow

void PvpVersusWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, localPlayerWidget, opponentWidget, versus, dim, move, versusAppear);
}

void PvpVersusWindow::OnInitialize() {
    playerPosition = localPlayerWidget->Object().LocalPosition();
    opponentPosition = opponentWidget->Object().LocalPosition();
}

// The offset counts from the remembered places, not from the current ones, so calls in each frame
// do not add up. At 900 the player is 900 units to the left of the usual place and the opponent
// 900 to the right; at 0 both are in place.
void PvpVersusWindow::MoveApart(float distance) const {
    localPlayerWidget->Object().SetLocalPosition(playerPosition - Vector3{distance, 0, 0});
    opponentWidget->Object().SetLocalPosition(opponentPosition + Vector3{distance, 0, 0});
}

void PvpVersusWindow::Showup(std::function<void()> onComplete) { StartRoutine(Play(std::move(onComplete))); }

Engine::Routine PvpVersusWindow::Play(std::function<void()> onComplete) {
    constexpr float outside = 900;                    // distance at which the sides are off the screen
    constexpr float standing = 0.5f, leaving = 0.25f; // seconds; short, since the window comes before each level
    // Serves both directions: from 900 to 0 when the sides come in, and from 0 to 900 when they
    // leave.
    const auto moveSides = [this](float from, float to, float seconds) {
        return Engine::Animate([from] { return from; }, [this](float distance) { MoveApart(distance); }, to, seconds);
    };
    dim->SetAlpha(1);
    // Puts the sides outside before the first wait, so they are not seen in their final places
    // before they slide in.
    MoveApart(outside);
    PlaySound("Pvp_VsAppear");
    Engine::Sequence meeting = Engine::NewSequence();
    meeting.Insert(0, move.Run(moveSides(outside, 0, move.duration))).Insert(0, versusAppear.PopIn(*versus));
    // Both tweens start together, and the wait lasts until the longer one is over. Only then does
    // the standing time begin.
    co_await meeting.TieTo(Object());
    co_await Engine::Seconds(standing);
    // This and the fade below are not awaited, because they take as long as the sides need to
    // leave, which is awaited.
    Engine::ScaleTo(*versus, Vector3::Zero, leaving).SetEase(Ease::InBack).TieTo(Object());
    Engine::FadeTo(*dim, 0, leaving).TieTo(Object());
    co_await moveSides(0, outside, leaving).SetEase(Ease::InQuad).TieTo(Object());
    // The window closes before the callback runs, so whatever the callback opens does not compete
    // with it.
    Ui().HideActiveFrame(*this);
    if (onComplete) onComplete();
}

// --- PvpProgressWidget

void PvpProgressWidget::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, playerWidget, opponentWidget, reward, moveRoot, showDuration, fade, targetAlpha, showMoveTweenConfig,
           hideMoveTweenConfig, fadeInTweenConfig, fadeOutTweenConfig);
}

void PvpProgressWidget::Play(const FeatureRewardPackConfig& prize, int newPlayerHp, int maxHp) {
    ShowDuelPrize(*reward, prize);
    // A new hit during the show stops the old run and begins again from above. Otherwise two runs
    // would move the same root and both would close the frame.
    StopRoutines();
    StartRoutine(Run(newPlayerHp, maxHp));
}

Engine::Routine PvpProgressWidget::Run(int newPlayerHp, int maxHp) {
    constexpr Vector3 above{0, 900, 0};
    moveRoot->SetLocalPosition(above);
    PlaySound("arena_opponent_damage_info");
    fade->SetAlpha(0);
    fadeInTweenConfig.Fade(*fade, targetAlpha).TieTo(Object());
    co_await showMoveTweenConfig.MoveLocal(*moveRoot, {});
    // The strike waits until the popup has arrived, so that the player sees the health drop.
    // `showDuration` counts from the end of the strike.
    co_await playerWidget->Strike(newPlayerHp, maxHp);
    co_await Engine::Seconds(showDuration);
    PlaySound("arena_opponent_damage_info_close");
    fadeOutTweenConfig.Fade(*fade, 0).TieTo(Object());
    co_await hideMoveTweenConfig.MoveLocal(*moveRoot, above);
    Ui().HideActiveFrame(*this);
}

// --- PvpDuelTopWidget

void PvpDuelTopWidget::Describe(Base::Fields& f) {
    FIELDS(f, localPlayerWidget, opponentWidget, score, leading, losing);
}

void PvpDuelTopWidget::Display(int playerValue, int opponentValue, bool isOver, std::optional<float> fraction) {
    // Exactly one of the two labels is visible. At 4 to 4 it is `leading`, since a tie counts for
    // the player.
    leading->Object().SetActive(playerValue >= opponentValue);
    losing->Object().SetActive(playerValue < opponentValue);
    if (isOver) {
        // Both terms are replaced, though only one label is visible; the values have already
        // decided which.
        leading->SetTerm("pvpnew.won");
        losing->SetTerm("pvpnew.lost");
    }
    score->Show(playerValue, opponentValue, fraction.value_or(score->FractionOf(playerValue, opponentValue)));
    UiManager::Instance()->SoundManager().Play("Pvp_BadgeAppear");
    Engine::PopIn(Object(), 0.4f).TieTo(Object());
}

// --- PvpDuelRewardWindow

void PvpDuelRewardWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, continueButton, fade, reward, mainReward, mainDuelRewardRoot, medalRewardRoot, winRewardsLabelRoot, rays,
           mainRewardTakeLabel, screenTitleLocalize, playerWidget, originalFade, fadeIn, fadeOutMainRewardTweenConfig,
           showTitleDelay, showPlayerWidgetTweenConfig, hidePlayerWidgetTweenConfig, showWinRewardsLabelTweenConfig,
           hideWinRewardsLabelTweenConfig, hideTitleTweenConfig, medalAppear, hideRays, flightRewardsAndFadeDelay,
           iconParticleFxAppear, appearSound, takeSound);
}

void PvpDuelRewardWindow::OnInitialize() {
    click = continueButton->Clicked.Subscribe([this] { isTapped = true; });
    medalPosition = medalRewardRoot->LocalPosition();
}

// The objects are reused, and the last run has left them hidden, moved and shrunk, so everything
// is reset before Play() starts. A run still in progress is stopped first, or it would go on
// moving the same objects.
void PvpDuelRewardWindow::Show(const RewardInfo& won, Vector3 from, PvpDuelWindow& window, const IPlayer& winner) {
    playerWidget->Show(winner);
    reward->Show(won);
    mainReward->SetPosition(from);
    for (const auto& part : {mainReward, medalRewardRoot}) {
        part->SetActive(true);
        part->SetLocalScale(Vector3::One);
        part->SetLocalEuler({});
    }
    mainReward->SetLocalScale(Vector3::Zero); // visible when it flies
    medalRewardRoot->SetLocalPosition(medalPosition);
    StopRoutines();
    StartRoutine(Play(Engine::Ref(&window)));
}

/// Shows everything around the prize, while it flies in.
void PvpDuelRewardWindow::ShowSurroundings() {
    // Nothing here is awaited: all tweens start in the same frame, and the delays of their configs
    // spread them out while Play() lets the prize fly.
    fade->SetAlpha(0);
    fadeIn.Fade(*fade, originalFade).TieTo(Object());
    // HideSurroundings() has shrunk the title to 0 in an earlier run, so it needs its size back
    // before it can appear.
    screenTitleLocalize->Object().SetLocalScale(Vector3::One);
    screenTitleLocalize->PrepareAppearAnimation();
    Engine::CallAfter(showTitleDelay, *this, [this] {
        PlaySound(appearSound);
        screenTitleLocalize->PlayAppearAnimation();
    });
    showPlayerWidgetTweenConfig.PopIn(playerWidget->Object()).TieTo(Object());
    showWinRewardsLabelTweenConfig.PopIn(*winRewardsLabelRoot).TieTo(Object());
    // The sparks are tied to the start of the medal's tween, so they come with the medal and not
    // earlier.
    medalAppear.PopIn(*medalRewardRoot).TieTo(Object()).OnStart([this] {
        PlayEffect(iconParticleFxAppear, *medalRewardRoot);
    });
    for (const auto& ray : rays) Engine::PopIn(*ray, 0.5f).TieTo(Object());
}

// The prize and the medal are left out on purpose: they stay visible, because Play() sends them to
// the window below next.
void PvpDuelRewardWindow::HideSurroundings() {
    PlaySound(takeSound);
    fadeOutMainRewardTweenConfig.Fade(*fade, 0).TieTo(Object());
    Engine::ScaleTo(*mainRewardTakeLabel, Vector3::Zero, 0.2f).SetEase(Ease::InBack).TieTo(Object());
    hideTitleTweenConfig.Scale(screenTitleLocalize->Object(), 0).TieTo(Object());
    hidePlayerWidgetTweenConfig.Scale(playerWidget->Object(), 0).TieTo(Object());
    hideWinRewardsLabelTweenConfig.Scale(*winRewardsLabelRoot, 0).TieTo(Object());
    for (const auto& ray : rays) hideRays.Scale(*ray, 0).TieTo(Object());
}

Engine::Routine PvpDuelRewardWindow::Play(Engine::Ref<PvpDuelWindow> window) {
    mainRewardTakeLabel->SetLocalScale(Vector3::Zero);
    ShowSurroundings();
    PlayEffect(iconParticleFxAppear, *mainReward);
    // The prize in the window below is hidden just when this copy takes off, so the player sees
    // one prize that moves, not two.
    co_await FlyTo(*mainReward, *mainDuelRewardRoot, "flights/DuelReward").OnStart([window] {
        window->DuelReward().Hide(); // the prize has left the window below
    });
    CustomDebug::Log("#### ENTERING READY TO TAP REWARD");
    co_await Engine::PopIn(*mainRewardTakeLabel);
    App().haptics.Play(Engine::Haptic::Success);
    // The button reacts during the whole window, so earlier taps may have set the flag. Clearing
    // it here means that only a tap made after the label has appeared takes the prize.
    isTapped = false;
    co_await Engine::Until([this] { return isTapped; });

    HideSurroundings();
    co_await Engine::Seconds(flightRewardsAndFadeDelay);
    Engine::Sequence flight = Engine::NewSequence();
    // Both flights start at 0 and run side by side. Each hides its own object and triggers the
    // effect at its target on arrival, while the frame stays open until the later one has landed.
    flight.Insert(0, FlyTo(*mainReward, window->RewardPlace().Object(), "flights/DuelTaken").OnComplete([window, this] {
        mainReward->SetActive(false);
        window->RewardPlace().Receive(reward->Reward(), true);
    }));
    flight.Insert(
        0,
        FlyTo(*medalRewardRoot, window->progressRewards->MedalIcon(), "flights/DuelMedal").OnComplete([window, this] {
            medalRewardRoot->SetActive(false);
            window->progressRewards->InEffect();
        }));
    co_await flight.TieTo(Object());
    Ui().HideActiveFrame(*this);
}

} // namespace Dodi
