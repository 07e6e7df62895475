/*
 * Draws and animates a duel: the health of both sides, the shields, the prize, the bar of won
 * duels with its chests, and one play button whose label follows the given state. The window is
 * told the numbers and states to show, and passes presses on as signals. ShowWinner() enlarges one
 * side, dims parts of the window and shows a message; StepBack() undoes this with an animation,
 * ResetState() at once. What is currently shown is kept in the scene itself, as active flags and
 * scales that several methods read or reset, so the order of calls matters.
 */
#include "features/duel/PvpDuelWindow.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "features/common/PrizeView.h"
#include "features/duel/PvpPlayerWidget.h"
#include "sdk/device/Culture.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

void ShowOnlineCount(Engine::Text& text, std::optional<int> count) {
    // Only a missing value hides the text; a known count of 0 is shown.
    text.Object().SetActive(count.has_value());
    if (count)
        text.SetText(
            Base::Format(Engine::Translate("pvpnew.online"), NumbersExtensions::ToStringSeparateThousands(*count)));
}

void ShowDuelPrize(PrizeView& view, const FeatureRewardPackConfig& prize) {
    // A prize needs its own picture, or exactly one reward that can stand for itself. Without a
    // picture, an empty pack and a pack of two rewards both hide the view.
    const bool isVisible = !prize.PackRewardViewId.empty() || prize.RewardInfos.size() == 1;
    if (isVisible)
        view.Show(prize, nullptr);
    else
        view.Hide();
}

// --- PvpProgressRewardItem

void PvpProgressRewardItem::Describe(Base::Fields& f) { FIELDS(f, chest, claimedRoot, targetWinsCountText, button); }

void PvpProgressRewardItem::Created() {
    click = button->Clicked.Subscribe([this] { Clicked.Raise(); });
}

void PvpProgressRewardItem::Show(const FeatureRewardPackConfig& pack, int winsCount, bool isClaimed) {
    // SetClaimed() builds the name of the sprite from this, so it must be set first. It is kept
    // because PlayClaimed() loads the opened picture long after this call.
    view = pack.PackRewardViewId;
    targetWinsCountText->SetText(std::to_string(winsCount));
    SetClaimed(isClaimed);
}

// The opened picture has the name of the closed one with "Open" at the end, so both must exist for
// each pack. A claimed chest takes no more clicks, therefore its rewards are no longer listed.
void PvpProgressRewardItem::SetClaimed(bool isClaimed) const {
    chest->SetSprite(App().content.Load<Engine::Sprite>(view + (isClaimed ? "Open" : "")));
    claimedRoot->SetActive(isClaimed);
    button->SetInteractable(!isClaimed);
}

Engine::SceneObject& PvpProgressRewardItem::Chest() const { return chest->Object(); }

// Switches to the opened picture before the chest becomes visible, so that the closed one does not
// flash up. The claimed mark starts 0.3 seconds later, when the chest has almost reached its size.
void PvpProgressRewardItem::PlayClaimed() const {
    SetClaimed(true);
    chest->Object().SetActive(true);
    Engine::PopIn(chest->Object(), 0.35f).TieTo(Object());
    Engine::PopIn(*claimedRoot, 0.35f).SetDelay(0.3f).TieTo(Object());
}

// --- PvpProgressRewardsController

void PvpProgressRewardsController::Describe(Base::Fields& f) {
    FIELDS(f, rewardsRoot, rewardItemPrefab, progressBar, medalIconRoot, winsCountText, rewardListTooltip, rewardSample,
           progressItemWidth, progressItemLeftOffset, progressBarFill, toScale, upMedalIconAnimationConfig,
           downMedalIconAnimationConfig);
}

// Rebuilds all chests. The old subscriptions go before the items that they refer to, and the
// tooltip is hidden at once because it may belong to a chest that is about to be destroyed.
void PvpProgressRewardsController::Show(std::vector<PvpMilestone> newMilestones, int claimedCount, int winsCount) {
    milestones = std::move(newMilestones);
    clicks.Clear();
    for (auto& item : items) item->Object().DestroyNow();
    items.clear();
    rewardListTooltip->Hide(true);
    const float width = rewardsRoot->OwnRect().width, cellWidth = width / static_cast<float>(milestones.size());
    for (int i = 0; i < std::ssize(milestones); ++i) {
        const PvpMilestone& milestone = milestones[static_cast<std::size_t>(i)];
        auto& item = Engine::Copy(*rewardItemPrefab, &rewardsRoot->Object());
        // Each chest stands at the right end of its cell, measured from the middle of the root.
        // With a width of 600 and three milestones the cells are 200 wide, and the chests are at
        // -100, 100 and 300.
        item.Object().SetLocalPosition({cellWidth * static_cast<float>(i + 1) - width / 2, 0, 0});
        item.Show(milestone.pack, milestone.winsCount, i < claimedCount);
        // The handler holds references to the milestone and the item, not copies. The vector of
        // milestones must therefore not change while these subscriptions live; a new Show()
        // replaces both together.
        clicks += item.Clicked.Subscribe([&] { ListRewardsOf(milestone, item.Object()); });
        items.emplace_back(&item);
    }
    SetWins(winsCount);
    progressBar->SetValue(CalculatePercent(winsCount));
}

// The text tells how many victories are still needed, counted from the wins last set. With a
// milestone of 6 and 4 wins it says 2, also after FillTo(), which does not rebuild the chests.
void PvpProgressRewardsController::ListRewardsOf(const PvpMilestone& milestone,
                                                 const Engine::SceneObject& chest) const {
    ListRewards(*rewardListTooltip, *rewardSample, milestone.pack.RewardInfos, chest,
                Base::Format(Engine::Translate("pvpnew.activeduel.progressbar.tooltip"), milestone.winsCount - wins));
}

void PvpProgressRewardsController::SetWins(int winsCount) {
    wins = winsCount;
    winsCountText->SetText(wins == 1 ? Engine::Translate("pvpnew.activeduel.1win")
                                     : Base::Format(Engine::Translate("pvpnew.activeduel.multiwins"), wins));
}

/// The bar ends at a chest if the player has won exactly as many duels, otherwise in the gap before the next one.
float PvpProgressRewardsController::CalculatePercent(int winsCount) const {
    // Finds the first milestone that is not below the wins, which requires milestones sorted by
    // their wins. If there is none, the bar is full; this also covers an empty list, before
    // anything is divided by its size.
    const auto nextMilestone = std::ranges::lower_bound(milestones, winsCount, {}, &PvpMilestone::winsCount);
    if (nextMilestone == milestones.end()) return 1;
    const int previousWins = nextMilestone == milestones.begin() ? 0 : std::prev(nextMilestone)->winsCount;
    const float width = rewardsRoot->OwnRect().width, cellWidth = width / static_cast<float>(milestones.size());
    const float start = cellWidth * static_cast<float>(nextMilestone - milestones.begin());
    // Example for all cases, with a width of 600, milestones at 1, 3 and 6 wins, an item width of
    // 100 and an offset of 45: 3 wins give (200 + 200 - 45) / 600, about 0.59, which touches the
    // second chest.
    if (winsCount == nextMilestone->winsCount) return (start + cellWidth - progressItemLeftOffset) / width;
    // Applies before the first victory: wins equal to an earlier milestone would have been found
    // by the search itself. The start is 0 then, so the bar is empty instead of beginning half an
    // item further.
    if (winsCount == previousWins) return start / width;
    const float progress =
        static_cast<float>(winsCount - previousWins) / static_cast<float>(nextMilestone->winsCount - previousWins);
    // Only the gap between two chests is divided, without the half chest at either end. In the
    // example, 4 wins are a third of the way from 3 to 6: (400 + 50 + 100 / 3) / 600, about 0.81.
    return (start + progressItemWidth / 2 + progress * (cellWidth - progressItemWidth)) / width;
}

// The text changes at once, the bar follows. If the bar is already in place, the result is an
// empty tween and no sound is played, so callers must be able to deal with one that has nothing to
// run.
Engine::Tween PvpProgressRewardsController::FillTo(int winsCount) {
    SetWins(winsCount);
    if (std::abs(progressBar->Value() - CalculatePercent(winsCount)) < 0.001f) return {}; // nothing to fill
    // Remembers the value of the previous step between calls, hence mutable. Steps that do not
    // move the bar cause no vibration.
    const auto fill = [this, lastValue = progressBar->Value()](float value) mutable {
        progressBar->SetValue(value);
        if (std::exchange(lastValue, value) != value) App().haptics.Play(Engine::Haptic::Light);
    };
    PlaySound("pinata_progressbar_fill");
    return progressBarFill
        .Run(Engine::Animate([this] { return progressBar->Value(); }, fill, CalculatePercent(winsCount),
                             progressBarFill.duration))
        .TieTo(Object());
}

void PvpProgressRewardsController::InEffect() const {
    Engine::SceneObject& medal = *medalIconRoot;
    PlayEffect("ui/Sparks", medal);
    // Medals can arrive faster than the effect ends. The running one is stopped and the scale
    // restored, otherwise the next one would start from a medal that is already enlarged.
    App().tweens.KillAll(medal);
    medal.SetLocalScale(Vector3::One);
    Engine::NewSequence()
        .Append(upMedalIconAnimationConfig.Scale(medal, toScale))
        .Append(downMedalIconAnimationConfig.Scale(medal, 1))
        .SetTag(medal)
        .TieTo(Object());
}

// --- PvpDuelWindowLives

void PvpDuelWindowLives::Describe(Base::Fields& f) {
    FIELDS(f, livesButton, tooltip, livesRoot, liveItemPrefab, breakVfx);
}

void PvpDuelWindowLives::Created() {
    // The text is made at each click, so it shows the lives that are left now.
    click = livesButton->Clicked.Subscribe([this] {
        tooltip->SetContent(Base::Format(Engine::Translate("pvpnew.shields.hint"), actualLives));
        tooltip->ShowTooltip(livesRoot->Position(), TooltipAlign::Up, 70);
    });
}

void PvpDuelWindowLives::Draw(int number, bool isWhole) const {
    Engine::SceneObject& shield = livesRoot->Child(static_cast<std::size_t>(number));
    const char* sprite = isWhole ? "features/duel/Shield" : "features/duel/ShieldBroken";
    shield.Get<Engine::Image>()->SetSprite(App().content.Load<Engine::Sprite>(sprite));
}

// Removes the old shields immediately, because Draw() addresses shields by their child index: the
// copy made in step i must be child i. A count of 5 with a maximum of 3 is kept as 3 lives.
void PvpDuelWindowLives::Show(int count, int maxCount) {
    actualLives = std::clamp(count, 0, maxCount); // the config may have had more when the event began
    while (livesRoot->ChildCount() > 0) livesRoot->Child(0).DestroyNow();
    for (int i = 0; i < maxCount; ++i) {
        Engine::Copy(*liveItemPrefab, livesRoot.Get());
        Draw(i, i < count);
    }
}

// Whole shields come first, so the lost ones begin at the index that equals the remaining lives.
// With 3 of 5 lives these are children 3 and 4. Only the effect is played; the pictures are
// already broken.
void PvpDuelWindowLives::BurstLost() const {
    for (std::size_t i = static_cast<std::size_t>(actualLives); i < livesRoot->ChildCount(); ++i)
        PlayEffect(breakVfx, livesRoot->Child(i));
}

void PvpDuelWindowLives::AnimateDecreaseLive() {
    if (actualLives == 0) return;
    // Decreases before drawing, so that the new count is also the index of the last whole shield:
    // from 3 lives to 2, child 2 breaks.
    Draw(--actualLives, false);
    auto& shield = livesRoot->Child(static_cast<std::size_t>(actualLives));
    PlayEffect(breakVfx, shield);
    Engine::PunchScale(shield, {0.5f, 0.5f, 0}, 0.5f, 5).TieTo(Object());
    Engine::PunchRotation(shield, {0, 0, 20}, 0.5f, 6).TieTo(Object());
}

// --- PvpDuelWindow

void PvpDuelWindow::AnimationSettings::Describe(Base::Fields& f) {
    FIELDS(f, appearPlayButton, winnerScale, targetFade, decreaseLivesDelay, duelNumberToScale, duelNumberUpTweenConfig,
           duelNumberDownTweenConfig, rewardAppearTweenConfig, vfxRewardAppearTweenConfig, vfxRewardHideTweenConfig,
           duelNumberVfx, rewardAppearVfx, showDuelTryAgainTweenConfig);
}

void PvpDuelWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, player, opponent, lives, progressRewards, duelNumberText, labelButtonText, duelTimer,
           onlinePlayersAmountText, duelReward, playButton, infoButton, bouncingPlayButtonAnimation, idleDuelRewardVfx,
           blockInputArea, idleLightnings, duelTryAgainMessageRoot, winMessageRoot, loseMessageRoot, winFaders,
           loseFaders, rewardPlace, purse, numbers);
}

void PvpDuelWindow::OnInitialize() {
    // A press counts only if the channel can be locked; otherwise it is dropped. The same lock
    // guards both buttons, so one press cannot raise both signals.
    clicks += playButton->Clicked.Subscribe([this] {
        if (Ui().TryToLockChannel()) PlayPressed.Raise();
    });
    clicks += infoButton->Clicked.Subscribe([this] {
        if (Ui().TryToLockChannel()) InfoPressed.Raise();
    });
}

void PvpDuelWindow::SetDuelInfo(int duelNumber, const FeatureRewardPackConfig& prize,
                                std::function<std::string()> timeLeft) {
    duelNumberText->SetText(Base::Format(Engine::Translate("pvpnew.activeduel.title"), duelNumber));
    ShowDuelPrize(*duelReward, prize);
    // PlayNextDuel() starts by shrinking both to nothing, and ShowWinner() shrinks the shine after
    // a defeat. ResetState() does not restore them, so it is done here.
    duelReward->Object().SetLocalScale(Vector3::One);
    idleDuelRewardVfx->SetLocalScale(Vector3::One);
    ShowTime(std::move(timeLeft));
}

void PvpDuelWindow::ShowTime(std::function<std::string()> timeLeft) const { duelTimer->Show(std::move(timeLeft)); }

static const char* LabelOf(PvpDuelWindow::ButtonState state) {
    using enum PvpDuelWindow::ButtonState;
    // There is no default case, so compilers can warn about a new state without a label.
    // SetButtonState() does not ask for the label of None.
    switch (state) {
    case None: break;
    case Start: return "common.start";
    case Play: return "pvp.play";
    case NextLevel: return "pvpnew.winduel.button.nextduel";
    case DuelAgain: return "pvpnew.loseduel.button.duelagain";
    case Finish: return "pvpnew.finishevent.button";
    case NewDuel: return "pvpnew.newduel";
    case Searching: return "pvpnew.search";
    }
    return "";
}

void PvpDuelWindow::SetButtonState(ButtonState state) {
    BouncePlayButton(false);
    auto& button = playButton->Object();
    // Must be read before the button is activated below. Only a button that was hidden pops in; a
    // visible one just changes its label.
    const bool isNew = !button.IsActive() && state != ButtonState::None;
    button.SetActive(state != ButtonState::None);
    if (state != ButtonState::None) {
        // The purse only shrinks here and gives its place to the button. It stays active until
        // ResetState() switches it off.
        if (purse->IsActive()) Engine::ScaleTo(*purse, Vector3::Zero, 0.15f).SetEase(Ease::InSine).TieTo(Object());
        labelButtonText->SetText(Engine::Translate(LabelOf(state)));
    }
    if (!isNew) return;
    numbers.appearPlayButton.PopIn(button).TieTo(Object());
}

void PvpDuelWindow::ShowPurse() const {
    purse->SetActive(true);
    numbers.appearPlayButton.PopIn(*purse).TieTo(Object());
}

void PvpDuelWindow::BouncePlayButton(bool isBouncing) {
    // Without a change nothing may be touched: SetButtonState() comes here each time, and
    // resetting the scale would disturb a button that is still popping in.
    if (bouncingPlayButtonAnimation->IsEnabled() == isBouncing) return;
    bouncingPlayButtonAnimation->SetEnabled(isBouncing);
    bouncingPlayButtonAnimation->ResetValues();
    // A bounce can be stopped at any size, so the normal one is restored.
    if (!isBouncing) bouncingPlayButtonAnimation->Object().SetLocalScale(Vector3::One);
}

void PvpDuelWindow::BlockInput(bool isBlocked) {
    blockInputArea->SetActive(isBlocked);
    // The messages are checked at the moment of the call. After ResetState() has hidden them, the
    // lightnings return only with another call that unblocks the input.
    idleLightnings->SetActive(!isBlocked && !winMessageRoot->IsActive() && !loseMessageRoot->IsActive());
}

// Gives an empty function while input is blocked, so that the back button does not get around the
// area that covers the other buttons.
std::function<void()> PvpDuelWindow::OnCloseRequestedByBackButton() {
    return blockInputArea->IsActive() ? nullptr : BaseFrame::OnCloseRequestedByBackButton();
}

void PvpDuelWindow::SetDuelAgain(bool isTimeOut) {
    SetButtonState(ButtonState::DuelAgain);
    Engine::Tween lastTween =
        Engine::ScaleTo(duelTimer->Object(), Vector3::Zero, 0.35f).SetEase(Ease::InOutBack).TieTo(Object());
    duelTryAgainMessageRoot->SetActive(isTimeOut);
    if (isTimeOut) lastTween = numbers.showDuelTryAgainTweenConfig.PopIn(*duelTryAgainMessageRoot).TieTo(Object());
    // The button bounces only after the timer has gone or, if the time was over, after the message
    // has appeared. Whether input is blocked is checked then, not when the tween starts.
    lastTween.OnComplete([this] { BouncePlayButton(!blockInputArea->IsActive()); });
}

void PvpDuelWindow::HideDuelAgain() {
    duelTryAgainMessageRoot->SetActive(false);
    duelTimer->Object().SetLocalScale(Vector3::One);
}

// The widgets still show the old health, which is compared with the new one. The strikes follow
// each other, the opponent's first. If nobody has lost health, the routine ends without the
// initial pause.
Engine::Routine PvpDuelWindow::PlayDamages(int playerHp, int opponentHp, int maxHp) {
    if (opponentHp < opponent->Hp() || playerHp < player->Hp()) co_await Engine::Seconds(0.55);
    if (opponentHp < opponent->Hp()) co_await opponent->Strike(opponentHp, maxHp);
    if (playerHp < player->Hp()) co_await player->Strike(playerHp, maxHp);
}

Engine::Routine PvpDuelWindow::ShowWinner(bool isPlayer) {
    auto& message = isPlayer ? *winMessageRoot : *loseMessageRoot;
    Ui().SoundManager().Play(isPlayer ? "arena_process_win" : "arena_lose");
    if (isPlayer) App().haptics.Play(Engine::Haptic::Failure); // its long vibration is stronger than that of Success
    if (!isPlayer) numbers.vfxRewardHideTweenConfig.Scale(*idleDuelRewardVfx, 0).TieTo(Object());
    for (const auto& fader : isPlayer ? winFaders : loseFaders) fader->FadeTo(numbers.targetFade, 0.4f);
    auto& winner = (isPlayer ? player : opponent)->Object();
    Engine::ScaleTo(winner, Vector3::One * numbers.winnerScale, 0.4f).SetEase(Ease::OutBack).TieTo(Object());
    message.SetActive(true);
    Engine::PopIn(message, 0.4f).TieTo(Object());
    // Waits for the 0.4 seconds of the animations and a pause: 1 second in all after a victory,
    // and 1.2 after a defeat with the default delay, before the caller goes on.
    co_await Engine::Seconds(0.4f + (isPlayer ? 0.6f : numbers.decreaseLivesDelay));
}

void PvpDuelWindow::EndDimming() {
    for (const auto* faders : {&winFaders, &loseFaders})
        for (const auto& fader : *faders) fader->FadeTo(0);
}

// Returns at once; the fading starts 0.4 seconds later.
void PvpDuelWindow::Brighten() {
    Engine::CallAfter(0.4f, *this, [this] { EndDimming(); });
}

void PvpDuelWindow::ResetState() {
    winMessageRoot->SetActive(false);
    loseMessageRoot->SetActive(false);
    purse->SetActive(false);
    HideDuelAgain();
    for (const auto* faders : {&winFaders, &loseFaders})
        for (const auto& fader : *faders) fader->SetFade(0);
    for (const auto& side : {player, opponent}) side->Object().SetLocalScale(Vector3::One);
}

// All animations run side by side. Waiting for the player's is enough, because the opponent's is
// equally long and the messages shrink in 0.3 seconds. ResetState() must come last, since it would
// cut them all short.
Engine::Routine PvpDuelWindow::StepBack() {
    HideDuelAgain();
    PlaySound("arena_towers_return");
    EndDimming();
    for (const auto& message : {winMessageRoot, loseMessageRoot})
        Engine::ScaleTo(*message, Vector3::Zero, 0.3f).SetEase(Ease::InBack).TieTo(Object());
    const auto stepBack = [this](PvpPlayerWidget& side) {
        return Engine::ScaleTo(side.Object(), Vector3::One, 0.4f).SetEase(Ease::InOutSine).TieTo(Object());
    };
    stepBack(*opponent);
    co_await stepBack(*player);
    ResetState();
}

// Replaces the number while it is largest, then lets the new prize appear as the number shrinks
// back. The shine and the prize run alongside and are awaited at the end, so the routine is over
// only when everything has settled. The timer is not touched; ShowTime() sets it.
Engine::Routine PvpDuelWindow::PlayNextDuel(int duelNumber, const FeatureRewardPackConfig& prize) {
    Engine::SceneObject& number = duelNumberText->Object();
    duelReward->Object().SetLocalScale(Vector3::Zero);
    idleDuelRewardVfx->SetLocalScale(Vector3::Zero);
    co_await Engine::Seconds(0.5);
    PlayEffect(numbers.duelNumberVfx, number);
    PlaySound("arena_label_level_updated");
    const Engine::Tween glow = numbers.vfxRewardAppearTweenConfig.Scale(*idleDuelRewardVfx, 1).TieTo(Object());
    co_await numbers.duelNumberUpTweenConfig.Scale(number, numbers.duelNumberToScale);
    duelNumberText->SetText(Base::Format(Engine::Translate("pvpnew.activeduel.title"), duelNumber));
    PlaySound("arena_booster_updated");
    ShowDuelPrize(*duelReward, prize);
    PlayEffect(numbers.rewardAppearVfx, duelReward->Object());
    const Engine::Tween appearing = numbers.rewardAppearTweenConfig.PopIn(duelReward->Object()).TieTo(Object());
    co_await numbers.duelNumberDownTweenConfig.Scale(number, 1);
    co_await glow;
    co_await appearing;
}

} // namespace Dodi
