/*
 * Shows the levels of a pass with their rewards, and the bank behind them. A level block works out
 * the state and the hint of its two rewards from the pass and hands them to the reward views,
 * which keep them for later touches and animations. Touches are passed on as signals; nothing here
 * changes the pass. The Show() methods set a resting picture at once, while the animations move
 * parts of it, so Show() has to come first: PopUp(), for example, depends on the state stored
 * there.
 */
#include "features/battlepass/BattlePassTrack.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "features/battlepass/BattlePassSkins.h"
#include "features/common/PrizeView.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/ViewUtils.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;
using Engine::WhenGone;
using Track = BattlePassController::Track;

// --- BattlePassRewardView

void BattlePassRewardView::Describe(Base::Fields& f) {
    FIELDS(f, prize, claimButton, touchButton, glow, check, lock, flyQueue, claimPunch, extra);
    FIELDS(f, isPremiumView, claimedRewardAlpha, scaleTime);
}

void BattlePassRewardView::Created() {
    clicks += claimButton->Clicked.Subscribe([this] { Claimed.Raise(); });
    clicks += touchButton->Clicked.Subscribe([this] {
        // The shaking comes in addition to the signal, so listeners hear of touches on locked
        // rewards too.
        if (state == State::Locked) ShakeLock(*lock, "[Pass-Audio] click_locked");
        Touched.Raise();
    });
    clicks += BattlePassSkinChangerManager::Instance().Changed.Subscribe([this] { UpdateNumberFont(); });
}

// The font depends on both the season and the state, so this runs after each Show() and whenever
// the skin changes.
void BattlePassRewardView::UpdateNumberFont() const {
    const auto skins = BattlePassSkinsConfig::Get();
    const std::string season = BattlePassSkinChangeRouter::SeasonAt(Object());
    const auto* font = skins ? skins->Find(season, isPremiumView, state == State::Claimed) : nullptr;
    if (font) font->ApplyTo(prize->Reward().Number());
}

void BattlePassRewardView::PlacePrize() const {
    prize->Object().SetLocalPosition({0, state == State::Ready ? 26.0f : 2.0f, 0});
}

Engine::SceneObject& BattlePassRewardView::ClaimButton() const { return claimButton->Object(); }

void BattlePassRewardView::Show(const FeatureRewardPackConfig& pack, State newState, std::string newHint,
                                RewardListTooltip* tooltip) {
    // Set first, because PlacePrize() and UpdateNumberFont() below read it.
    state = newState;
    hint = std::move(newHint);
    if (pack.PackRewardViewId.empty() && pack.RewardInfos.size() > 1)
        Engine::Log::Error("Multiply base not special rewards"); // only the first one is shown
    // A pack with a view of its own is a chest, whose content is kept for ChestRewards().
    chestRewards = pack.PackRewardViewId.empty() ? std::vector<RewardInfo>() : pack.RewardInfos;
    Object().SetActive(!pack.RewardInfos.empty());
    prize->Show(pack, tooltip);
    PlacePrize();
    claimButton->Object().SetActive(state == State::Ready);
    glow->SetActive(state == State::Ready);
    check->SetActive(state == State::Claimed);
    prize->SetPictureAlpha(state == State::Claimed ? claimedRewardAlpha : 1);
    UpdateNumberFont();
    // After the purchase the state is no longer Locked, but a lock that is just breaking must stay
    // until its animation ends and hides it.
    lock->SetActive(state == State::Locked || breaking.Exists());
}

void BattlePassRewardView::ShowExtra(const std::string& sprite, const std::string& text) const {
    if (!extra) return;
    extra->SetActive(!text.empty());
    if (text.empty()) return;
    extra->GetBelow<Engine::Image>(Engine::Inactive::Too)->SetSprite(App().content.Load<Engine::Sprite>(sprite));
    extra->GetBelow<Engine::Text>(Engine::Inactive::Too)->SetText(text);
}

Engine::Tween BattlePassRewardView::PopUp() const {
    if (state != State::Ready) return {};
    auto& button = claimButton->Object();
    button.SetLocalScale(Vector3::Zero);
    Engine::Sequence appearance = Engine::NewSequence();
    appearance.Append(Engine::ScaleTo(button, Vector3::One, scaleTime)).Append(claimPunch.Scale(button));
    // The button starts at scale zero, so the animation is completed rather than dropped if the
    // button goes out of sight; otherwise it could stay invisible.
    return appearance.TieTo(button, WhenGone::CompleteWhenNotLive);
}

// Takes about 1.5 seconds: 0.15 of delay, 0.82 of shaking, 0.2 of growing and 0.3 of shrinking. It
// may be called before or after Show(), since it switches the lock on itself and Show() respects a
// running animation.
void BattlePassRewardView::BreakLock() {
    lock->SetActive(true);
    breaking = Engine::NewSequence();
    breaking.AppendPause(LockBreakDelay);
    breaking.Append([lock = lock] {
        if (lock) PlayEffect("ui/Sparks", *lock);
    });
    breaking.Append(Engine::PunchRotation(*lock, {0, 0, 20}, 0.82f));
    breaking.Append(Engine::ScaleTo(*lock, Vector3::One * 2, 0.2f));
    breaking.Append(Engine::ScaleTo(*lock, Vector3::Zero, 0.3f).SetEase(Ease::InBack));
    // The scale is zero by now. It is put back so that the lock has its full size when Show()
    // needs it again.
    breaking.TieTo(*lock).OnEnd([lock = lock] {
        if (!lock) return;
        lock->SetLocalScale(Vector3::One);
        lock->SetActive(false);
    });
}

void BattlePassRewardView::PlayRewardsRise(std::span<const RewardInfo> rewards) const {
    Engine::PopIn(*check).TieTo(*check, WhenGone::CompleteWhenNotLive);
    PlayEffect("ui/Sparks", Object());
    flyQueue->Play(rewards);
}
bool BattlePassRewardView::IsRising() const { return flyQueue->IsRising(); }

// --- BattlePassLevelBlock

void BattlePassLevelBlock::Describe(Base::Fields& f) {
    FIELDS(f, freeReward, premiumReward, levelButton, number, completedLevelNumberMaterial, completed, beginning,
           progressBar, marker, currentLevelSelectorTop, levelGlow, currentLevelSelectorBottom, linesAnimationEase,
           selectorAppearingKey, selectorHiddingKey, barFillingKey);
}

// The order of the tests matters. A claimed reward stays Claimed whatever else is true, and
// without the golden pass a premium reward is Locked whether its level is reached or not.
static BattlePassRewardView::State StateOf(const BattlePassController& pass, int level, Track track, bool isReached) {
    using enum BattlePassRewardView::State;
    if (pass.IsClaimed(level, track)) return Claimed;
    if (track == Track::Premium && !pass.Save.IsPremiumActive) return Locked;
    return isReached ? Ready : Waiting;
}

/// Returns an empty text if a touch does something else: it claims the reward, or offers the golden pass on the first
/// level.
static std::string HintOf(const BattlePassController& pass, int level, Track track, bool isReached) {
    using enum BattlePassRewardView::State;
    switch (StateOf(pass, level, track, isReached)) {
    case Claimed: return "battlepass.tooltip.claimed";
    case Waiting:
        return pass.Config.Term(track == Track::Free ? "tooltip.get_more_keys_for_reward"
                                                     : "tooltip.activate_pass_and_get_keys");
    case Locked:
        if (level == 0) return "";
        // On a reached level just the golden pass is missing; on a later one the player needs keys
        // as well.
        return isReached ? "battlepass.tooltip.activate_pass" : pass.Config.Term("tooltip.activate_pass_and_get_keys");
    case Ready: break;
    }
    return "";
}

void BattlePassLevelBlock::Show(const BattlePassController& pass, int level, int completedLevels, bool countsFromOne,
                                RewardListTooltip* tooltip) {
    // `level` counts from 0. With 3 completed levels, rows 0 to 2 are reached and row 3 gets the
    // marker; once all levels are completed, no row has it. Row 3 bears the number 3, or 4 if
    // `countsFromOne` is set.
    const bool isReached = level < completedLevels, isBeginning = level == 0 && !countsFromOne;
    const auto& config = pass.Config.Levels[static_cast<std::size_t>(level)];
    number->SetText(isBeginning ? "" : std::to_string(countsFromOne ? level + 1 : level));
    beginning->SetActive(isBeginning);
    SetCompleted(isReached);
    levelButton->SetInteractable(!isReached);
    // The first row has no previous level from which a bar could come.
    progressBar->Object().SetActive(level > 0);
    progressBar->SetValue(isReached ? 1 : 0);
    PlaceMarker(level == completedLevels ? 1 : 0);
    const auto show = [&](BattlePassRewardView& view, const FeatureRewardPackConfig& pack, Track track) {
        view.Show(pack, StateOf(pass, level, track, isReached), HintOf(pass, level, track, isReached), tooltip);
    };
    show(*freeReward, config.FreeRewards, Track::Free);
    show(*premiumReward, config.PremiumRewards, Track::Premium);
}

void BattlePassLevelBlock::SetCompleted(bool isCompleted) {
    completed->SetActive(isCompleted);
    // Saved before the first change, so that the number can get it back when the row is shown as
    // not completed.
    if (!usualNumberMaterial) usualNumberMaterial = number->SharedMaterial();
    if (completedLevelNumberMaterial)
        number->SetMaterial(isCompleted ? completedLevelNumberMaterial : usualNumberMaterial);
}

void BattlePassLevelBlock::PlaceMarker(float fraction) const {
    marker->SetActive(fraction > 0);
    levelGlow->SetAlpha(fraction);
    // The lines slide in from opposite sides. With a width of 400 and a fraction of 0.25, the top
    // line is at -300 and the bottom one at 300; at 1 both are at 0.
    const auto placeLine = [&](Engine::SceneObject& line, float direction) {
        const float width = line.Rectangle()->OwnRect().width;
        line.SetLocalPosition({direction * width * (1 - fraction), line.LocalPosition().y, 0});
    };
    placeLine(*currentLevelSelectorTop, -1);
    placeLine(*currentLevelSelectorBottom, 1);
}

Engine::Tween BattlePassLevelBlock::MoveMarker(float from, float to, const std::string& sound, float seconds) {
    // Sound and starting position take effect at the call, not when the returned animation starts.
    // Call this when the movement is due, rather than while preparing a longer sequence.
    PlaySound(sound);
    PlaceMarker(from);
    return Engine::Animate([from] { return from; }, [this](float fraction) { PlaceMarker(fraction); }, to, seconds)
        .SetEase(linesAnimationEase)
        .TieTo(Object());
}

Engine::Tween BattlePassLevelBlock::AnimateLevelCompletion(float seconds) {
    return MoveMarker(1, 0, selectorHiddingKey, seconds);
}

Engine::Tween BattlePassLevelBlock::AnimateNewCurrentLevel(float seconds) {
    return MoveMarker(0, 1, selectorAppearingKey, seconds);
}

Engine::Tween BattlePassLevelBlock::AnimateFillBlockProgress(float seconds) {
    PlaySound(barFillingKey);
    return Engine::Over(seconds,
                        [this](float fraction) {
                            progressBar->SetValue(fraction);
                            // Halfway, the row changes to its completed look. SetCompleted()
                            // activates `completed`, which keeps this from happening again in the
                            // frames that follow.
                            if (fraction < 0.5f || completed->IsActive()) return;
                            SetCompleted(true);
                            Engine::Pulse(levelButton->Object());
                        })
        .SetEase(Ease::InOutCubic)
        .TieTo(Object());
}

// --- BattlePassScreenBank

void BattlePassScreenBank::Describe(Base::Fields& f) {
    FIELDS(f, bankNotAvailableState, bankAvailableState, bankLocker, coinsTarget, description, progressValue,
           progressBar, clickHandler, unlockBankVfx, coinCollectedVfx, progressBarFillDuration);
}

void BattlePassScreenBank::Created() {
    click = clickHandler->Clicked.Subscribe([this] { Touched.Raise(); });
}

// The lock object itself holds this state, so the answer is valid once Show() has set it.
bool BattlePassScreenBank::IsLocked() const { return bankLocker->IsActive(); }

void BattlePassScreenBank::Show(const BattlePassController& pass, int gold, bool isOpen) const {
    bankAvailableState->SetActive(isOpen);
    bankNotAvailableState->SetActive(!isOpen);
    bankLocker->SetActive(!isOpen);
    description->SetText(Base::Format(Engine::Translate(pass.Config.Term(isOpen ? "bank.open" : "bank.locked")),
                                      Engine::Translate(pass.Config.NameKey)));
    const int limit = pass.Config.BankGoldLimit;
    // A bank without a limit counts as full, which also avoids a division by zero. With 250 of
    // 1000 coins the bar is at 0.25.
    progressBar->SetValue(limit > 0 ? static_cast<float>(gold) / static_cast<float>(limit) : 1);
    progressValue->SetText(Base::Format("{0}/ {1}", gold, limit));
}

Engine::Tween BattlePassScreenBank::AnimateProgress(int fromBalance, int toBalance, int limit) {
    return AnimationUtils::DOFillProgressAndText(*progressBar, fromBalance, toBalance, std::max(limit, 1),
                                                 progressBarFillDuration, *progressValue);
}

/// The confetti falls above all windows, because the next one may open at once.
void BattlePassScreenBank::AnimateBankUnlock() const {
    if (const auto* ui = UiManager::Instance()) PlayEffect(unlockBankVfx, ui->ScreenEffects->Root());
    Engine::PopIn(*bankAvailableState, 0.4f);
}

void BattlePassScreenBank::AnimateCoinCollected() const {
    PlayEffect(coinCollectedVfx, *coinsTarget);
    Engine::Pulse(*coinsTarget);
}

void BattlePassScreenBank::PlayLockAnimation() {
    // Further touches are ignored while the lock still shakes, so that animations do not pile up.
    if (!shaking.Exists()) shaking = ShakeLock(*bankLocker, "");
}

} // namespace Dodi
