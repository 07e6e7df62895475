/*
 * Runs a rewards window from its first frame to its closing. Play() resets all parts through
 * Prepare() and starts one routine, chosen by the kind of show and by whether there is a chest.
 * Each routine awaits smaller ones in order and ends in Leave(), which sends the rewards to their
 * targets, clears the dimming and the counters, and closes the frame. While parts appear, they
 * report their times to the touches, so that a wait for the player starts only when they are
 * there. OnHide() can cut all this short.
 */
#include "ui/rewards/RewardsWindow.h"

#include "app/economy/Currencies.h"
#include "engine/app/Application.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/time/Clock.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"
#include "widgets/LingeringDark.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;

// Shared by the flight and the fade-out that goes with it, so that OnHide() can complete both with
// one call.
static constexpr const char* RewardFlightTag = "way home";

static bool HasCoins(const PaidRewards& paid) { return std::ranges::any_of(paid.rewards, &RewardInfo::IsHardCurrency); }

float RewardsWindow::AnimationsConfig::LeaveDelay(const PaidRewards& paid) const {
    // A negative coinsLeaveDelay means that coins have no delay of their own; 0 is a real value
    // and lets them leave at once.
    return coinsLeaveDelay >= 0 && HasCoins(paid) ? coinsLeaveDelay : leaveDelay;
}

void RewardsWindow::AnimationsConfig::Describe(Base::Fields& f) {
    FIELDS(f, leaveDelay, coinsLeaveDelay, showPressToOpenDelay, showPressToTakeDelay, showPressToTakeAfterOpening,
           raysDelay);
    words.Describe(f);
    arrival.Describe(f);
    chest.Describe(f);
    flight.Describe(f);
}

void RewardsWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, rays, countsMoney, fliesIn, praisesAfterOpening, announcesTwice, chestSound, appearSound, takeSound,
           readyEffect, labelAnimator, logName, animationsConfig);
    dark.Describe(f);
    touches.Describe(f);
    words.Describe(f);
    row.Describe(f);
    arrival.Describe(f);
    chest.Describe(f);
    counters.Describe(f);
}

// --- what is shown

void RewardsWindow::OnInitialize() {
    touches.Initialize();
    clicks = chest.SubscribeToBreakButton();
    words.Initialize();
}

void RewardsWindow::Update() { chest.UpdateHint(App().clock.Delta()); }

void RewardsWindow::OnHide() {
    // Has to come before row.Clear(), which destroys the views that are still flying.
    App().tweens.CompleteAll(RewardFlightTag); // everything arrives at once
    StopRoutines();
    row.Clear();
}

void RewardsWindow::Play(PaidRewards paid, int coinsBefore) {
    StopRoutines(); // the window may return after another one
    // The place of a source object replaces a given one. The window's own place is used only if
    // there is neither and the rewards fly in.
    if (paid.source) paid.from = paid.source->Position();
    if (fliesIn && !paid.from) paid.from = Object().Position();
    LogStep("shown");
    Prepare(paid, coinsBefore);
    // The routines take their own copy of the rewards, since they go on after Play() has returned.
    // The parts they await can take references to that copy.
    if (paid.show == RewardShow::Flight)
        StartRoutine(ShowFlight(paid));
    else if (paid.show == RewardShow::ForAMoment)
        StartRoutine(ShowForAMoment(paid));
    else
        StartRoutine(paid.chest.empty() ? ShowRow(paid) : ShowChest(paid));
}

/// The title may appear only after the chest was opened.
Engine::Routine RewardsWindow::ShowChest(PaidRewards paid) {
    FadeIn();
    touches.CountAfter(words.ShowInfo(animationsConfig.words));
    if (!praisesAfterOpening) ShowTitle(paid);
    co_await AnimateChest(paid);
    // The first of two waits for the player: these touches open the chest. BeginToCount() starts
    // again from 0 in WaitForTouch(), so hits on the chest don't take the rewards as well.
    co_await WaitForHits();
    if (appearSound != chestSound) PlaySound(appearSound); // the chest has made this sound before
    if (praisesAfterOpening) ShowTitle(paid);
    co_await chest.Open(paid.chest, Object(), animationsConfig.chest);
    touches.CountAfter(words.toTake.Show(animationsConfig.showPressToTakeAfterOpening), RewardsReady::WithTheLine);
    co_await AnimateRewards(paid);
    for (const auto& view : row.Views()) PlayEffect(readyEffect, view->Object());
    co_await WaitForTouch();
    co_await Leave(paid);
}

Engine::Routine RewardsWindow::ShowRow(PaidRewards paid) {
    FadeIn();
    touches.CountAfter(words.ShowInfo(animationsConfig.words));
    words.ShowCaption();
    ShowTitle(paid);
    PlaySound(appearSound);
    Engine::CallAfter(animationsConfig.raysDelay, *this, [this] { rays->SetActive(true); });
    touches.CountAfter(words.toTake.Show(animationsConfig.showPressToTakeDelay), RewardsReady::WithTheLine);
    co_await AnimateRewards(paid);
    // Without a chest, the rewards themselves count as landed once they have all appeared;
    // AnimateChest() calls this when the chest arrives.
    if (paid.onLanded) paid.onLanded();
    co_await WaitForTouch();
    co_await Leave(paid);
}

/// Shows only the rewards, without title and dimming.
Engine::Routine RewardsWindow::ShowForAMoment(PaidRewards paid) {
    Engine::CallAfter(animationsConfig.arrival.firstRewardDelay, *this, [this] { PlaySound(appearSound); });
    co_await AnimateRewards(paid);
    co_await Leave(paid);
}

Engine::Routine RewardsWindow::ShowFlight(PaidRewards paid) {
    rays->SetActive(dark.staysDark);
    if (dark.staysDark) co_await Engine::Seconds(FadeIn());
    // This way skips AnimateRewards(), so the views have to be put at their starting point here.
    PlaceAtStart(paid);
    co_await Leave(paid);
}

// --- parts of these routines

void RewardsWindow::LogStep(const char* what) const {
    if (!logName.empty()) CustomDebug::Log("[" + logName + "] Rewards window " + what);
}

/// Resets all parts. Nothing can be seen yet.
void RewardsWindow::Prepare(const PaidRewards& paid, int coinsBefore) {
    words.Prepare(paid.text);
    rays->SetActive(false);
    chest.Hide();
    touches.Reset();
    // AnimateChest() moves the rays. Their first position is remembered once and restored for each
    // show, or a row after a chest would have them in the wrong place.
    if (!raysPlace) raysPlace = rays->LocalPosition();
    rays->SetLocalPosition(*raysPlace);
    dark.Prepare();
    const bool isDimmed = paid.show == RewardShow::UntilTaken || (paid.show == RewardShow::Flight && dark.staysDark);
    if (auto* dim = Object().GetBelow<LingeringDark>(Engine::Inactive::Too)) dim->SetEnabled(isDimmed);
    if (labelAnimator) labelAnimator->Object().SetActive(false);
    counters.Prepare(paid, coinsBefore);
    LogStep("initial set up");
    row.LayOut(paid, arrival.IsFromOnePlace(paid));
    LogStep("initialized rewards");
}

float RewardsWindow::FadeIn() {
    const float seconds = dark.FadeIn();
    counters.Appear(CoinsCounterTime::AtOnce);
    touches.CountAfter(seconds);
    return seconds;
}

bool RewardsWindow::IsHeavy(const PaidRewards& paid) {
    if (!paid.chest.empty()) return true;
    const bool isPile = !paid.pictures.empty() && !paid.pictures.front().empty();
    // A single reward of coins is a pile only if it comes with a picture of its own.
    return paid.rewards.size() == 1 && paid.rewards.front().IsHardCurrency() && isPile;
}

Engine::Tween RewardsWindow::FadeOut(const PaidRewards& paid) const {
    return dark.FadeOut(IsHeavy(paid))
        .SetTag(RewardFlightTag)
        .SetDelay(dark.fadeOutDelay + animationsConfig.LeaveDelay(paid));
}

void RewardsWindow::ShowTitle(const PaidRewards& paid) {
    touches.CountAfter(words.ShowTitles(paid, IsHeavy(paid), animationsConfig.words, *this));
    // A chest's title isn't repeated. For a pile the second time comes when its arrival is over.
    if (announcesTwice && !paid.titleTerm.empty() && paid.chest.empty())
        Engine::CallAfter(IsHeavy(paid) ? arrival.Duration() : animationsConfig.words.showHeavyTitleDelay, *this,
                          [this] { words.ReplayTitle(); });
}

Engine::Routine RewardsWindow::WaitForTouch() {
    co_await touches.BeginToCount();
    co_await Engine::Until([this] { return touches.Count() > 0; });
    words.toTake.Hide();
}

Engine::Routine RewardsWindow::WaitForHits() {
    chest.FadeInBreakButton();
    touches.CountAfter(words.toOpen.Show(), RewardsReady::WithTheLine);
    co_await touches.BeginToCount();
    // Passes the count by reference, so that the chest sees touches made while it waits.
    co_await chest.WaitForHits(touches.Count());
    words.toOpen.Hide();
}

Engine::Routine RewardsWindow::AnimateChest(const PaidRewards& paid) {
    const Engine::SceneObject& object = chest.Show(paid.chest, row.OwnViews());
    constexpr float fromChest = 0.3f; // fraction of the distance from the chest to the rewards
    // With the chest at height 0 and the row at 100, the rays stand at 30.
    rays->SetPosition(Base::Mix(object.Position(), row.Place(), fromChest));
    rays->SetActive(arrival.GlowsDuringFlight());
    PlaySound(chestSound);
    arrival.AnimateChest(chest, paid, animationsConfig.arrival).OnComplete([onLanded = paid.onLanded] {
        if (onLanded) onLanded();
    });
    // Waits for the longer of the two: a prompt delay of 1 second and an arrival of 1.5 make 1.5.
    // Rays that didn't glow during the flight come on after that.
    co_await Engine::Seconds(std::max(animationsConfig.showPressToOpenDelay, arrival.Duration()));
    rays->SetActive(true);
}

/// Lets the rewards appear one after the other.
Engine::Routine RewardsWindow::AnimateRewards(const PaidRewards& paid) {
    if (HasCoins(paid)) counters.Appear(CoinsCounterTime::WithCoins);
    Engine::Sequence appearance =
        arrival.AnimateRewards(row.Views(), paid, chest.Place().Position(), animationsConfig.arrival);
    appearance.TieTo(Object());
    if (const auto& views = row.Views(); countsMoney && views.size() == 1 && views[0]->Reward().IsHardCurrency())
        views[0]->CountUp();
    co_await appearance;
}

/// Places the rewards where their flight begins. Coins are only seen during the flight.
void RewardsWindow::PlaceAtStart(const PaidRewards& paid) const {
    for (const auto& view : row.Views()) {
        view->Object().SetPosition(paid.from.value_or(Object().Position()));
        // Coins keep the zero scale from LayOut(), by which Send() knows that they need no
        // swelling before they burst.
        if (!view->Reward().IsHardCurrency()) view->Object().SetLocalScale(Vector3::One);
    }
}

// --- flight to the targets

/// Lets everything disappear, and closes the window.
Engine::Routine RewardsWindow::Leave(const PaidRewards& paid) {
    LogStep("clicked");
    counters.RemoveNewCoins();
    words.Hide(animationsConfig.words);
    if (animationsConfig.raysDelay > 0) rays->SetActive(false);
    Engine::Tween fading;
    // Started before the flight and awaited after it, so that both run together. Its delay
    // contains the same LeaveDelay() that FlyToTargets() waits for.
    if (!dark.staysDark && dark.IsSeen()) fading = FadeOut(paid);
    co_await FlyToTargets(paid);
    co_await fading;
    if (dark.staysDark && paid.show == RewardShow::Flight) co_await FadeOut(paid); // the counter disappears last
    co_await counters.Hide(paid);
    // Does nothing after the fade above, since the backdrop is no longer seen then. For other
    // shows that stay dark, the dimming goes after the counters.
    if (dark.staysDark && dark.IsSeen()) co_await FadeOut(paid);
    LogStep("complete rewards");
    Ui().HideActiveFrame(*this);
}

Engine::Routine RewardsWindow::FlyToTargets(const PaidRewards& paid) {
    // Called before the first wait, so that hiding the window during the flight can't prevent it.
    if (paid.onTaken) paid.onTaken();
    co_await Engine::Seconds(animationsConfig.LeaveDelay(paid) + paid.leaveDelay);
    PlaySound(takeSound);
    chest.Disappear();
    // Must be done before Send(), which looks up the targets at once.
    co_await ShowHomeIfNeeded();
    const auto targetOf = [&](const RewardInfo& reward) {
        // Coins that are already counted get no target: they shrink in place and no counter
        // receives them.
        return paid.areCoinsCounted && reward.IsHardCurrency() ? nullptr : counters.FindOrShowTarget(reward);
    };
    Engine::Sequence flight = animationsConfig.flight.Send(row.Views(), Object(), targetOf);
    flight.TieTo(Object()).SetTag(RewardFlightTag);
    co_await flight;
    // The label appears at the target of the last reward in the list, even if lastFliesFirst made
    // that one fly first.
    const RewardTarget* const target =
        labelAnimator && !paid.rewards.empty() ? counters.FindOrShowTarget(paid.rewards.back()) : nullptr;
    if (!target) co_return;
    labelAnimator->Object().SetPosition(target->Object().Position());
    labelAnimator->Object().SetActive(true);
    labelAnimator->Play("Show");
}

/// Shows the home screen if a reward has no target here: there all of them have one.
Engine::Routine RewardsWindow::ShowHomeIfNeeded() const {
    const BaseFrame* tab = Ui().Tabs->Served();
    // Asks only for targets that Find() knows. A counter that this window could still show isn't
    // considered.
    const bool haveTargets =
        std::ranges::all_of(row.Views(), [](auto& view) { return RewardTarget::Find(view->Reward()); });
    if (!tab || haveTargets || tab->Type() == "MetaScreen") co_return;
    Ui().Tabs->ShowTab("MetaScreen", true);
    // Gives the new tab a frame before the flight looks for its targets.
    co_await Engine::NextFrame();
}

} // namespace Dodi
