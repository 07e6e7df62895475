/*
 * Slides a chest in from the side, moves its progress bar to the new count and slides it out
 * again, and also fills the window that explains the chest. The popup runs on one sequence,
 * `sliding`: ShowAdsChest() builds the way in with the bar's animation in the middle, and its end
 * calls SlideOut(), which hides the frame. For a full chest there is a pause in between, marked by
 * `isWaiting`, which Update() can cut short.
 */
#include "ui/shop/AdsChestPopup.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "match3/screen/goals/GoalsPanelControl.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Engine::Ease;

// Three of five ads give 0.6, and seven of five give 1. If `fullCount` is 0, the result is 1
// without a division, in line with SetState(), which takes that chest as full.
static float FilledFraction(int watched, int fullCount) {
    return fullCount > 0 ? std::min(static_cast<float>(watched) / static_cast<float>(fullCount), 1.0f) : 1;
}

// --- AdsChestView

void AdsChestView::Describe(Base::Fields& f) {
    FIELDS(f, bar, counter, chest, fill, claimButton, infoButton, progressBarParticles, appearParticles);
}

void AdsChestView::Created() {
    connections += claimButton->Clicked.Subscribe([this] { OnClaimPressed.Raise(); });
    connections += infoButton->Clicked.Subscribe([this] { OnInfoPressed.Raise(); });
}

// A full chest swaps the bar and the info button for the claim button. The count is capped, so six
// of five reads "5/5".
void AdsChestView::SetState(int count, int fullCount) const {
    const bool isFull = count >= fullCount;
    counter->SetText(Base::Format("{0}/{1}", std::min(count, fullCount), fullCount));
    bar->Object().SetActive(!isFull);
    infoButton->Object().SetActive(!isFull);
    claimButton->Object().SetActive(isFull);
}

/// A bar that is almost empty would only show its ends.
void AdsChestView::SetProgress(float fraction) {
    // One ad of fifty gives 0.02, so the fill stays hidden. As the bar's animation calls this
    // method for each step, the fill appears on the way once it passes the threshold.
    constexpr float Threshold = 0.03f;
    bar->SetValue(fraction);
    fill->SetActive(fraction > Threshold);
}

Engine::Tween AdsChestView::SetData(int countBefore, int count, int fullCount) {
    // With 5 before, 6 now and 5 needed, both counts become 6: the bar doesn't move, no effect is
    // played, and only the pause at the end remains.
    if (countBefore >= fullCount) countBefore = count; // the player has seen it become full
    SetState(countBefore, fullCount);
    SetProgress(FilledFraction(countBefore, fullCount));
    Engine::Sequence filling = Engine::NewSequence();
    if (countBefore != count) {
        filling.Append([this] { PlayEffect(progressBarParticles, bar->Object()); });
        filling.Append(Engine::Animate(
                           *this, [](AdsChestView& view) { return view.bar->Value(); }, &AdsChestView::SetProgress,
                           FilledFraction(count, fullCount), 0.5f)
                           .SetEase(Ease::InSine));
    }
    // The new state is set only after the bar has moved, because SetState() hides the bar of a
    // full chest. The effects are kept for the moment when the chest becomes full.
    filling.Append([this, countBefore, count, fullCount] {
        SetState(count, fullCount);
        if (count < fullCount || countBefore == count) return;
        PlayEffect(appearParticles, *chest);
        Engine::Pulse(*chest);
        Engine::App().haptics.Play(Engine::Haptic::Medium);
    });
    filling.AppendPause(0.6f);
    return filling.TieTo(Object());
}

// --- AdsChestPopup

void AdsChestPopup::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, adsChestView, height, heightInLevels, bounce, step, timeToOpen);
}

void AdsChestPopup::ShowAdsChest(int countBefore, int count, int fullCount, std::function<bool()> isAtHome) {
    this->isAtHome = std::move(isAtHome);
    auto& view = adsChestView->Object();
    sliding.Kill();
    isWaiting = false;
    // Half of both widths puts the chest just beyond the edge, counted from the middle: widths of
    // 1000 and 300 give 650.
    offscreenX = (Object().Rectangle()->Width() + view.Rectangle()->Width()) / 2;
    const bool isInLevel = Engine::App().scenes.Find<Puzzle::Match3::IGoalsPanel>();
    view.Rectangle()->SetAnchoredPosition({offscreenX, isInLevel ? heightInLevels : height});
    sliding = Engine::NewSequence();
    // The chest first goes past its resting place at 0 by `bounce`, then comes back to it.
    sliding.Append(Engine::MoveLocalAxisTo(view, 0, -bounce, step).SetEase(Ease::InSine));
    sliding.Append(Engine::MoveLocalAxisTo(view, 0, 0, step).SetEase(Ease::OutCirc));
    sliding.Append(adsChestView->SetData(countBefore, count, fullCount));
    if (count >= fullCount) {
        // Waiting starts only here, after the bar's animation, so a touch during the way in
        // doesn't send the chest away. If nothing happens within `timeToOpen`, the sequence ends
        // and the chest leaves.
        sliding.Append([this] { isWaiting = true; });
        sliding.AppendPause(timeToOpen);
    }
    sliding.TieTo(view).OnComplete([this] { SlideOut(); });
}

// Comes either from the end of the sequence or early from Update(). Killing the old sequence ends
// the rest of the pause, and clearing `isWaiting` keeps Update() from starting the way out again
// in each frame.
void AdsChestPopup::SlideOut() {
    auto& view = adsChestView->Object();
    sliding.Kill();
    isWaiting = false;
    sliding = Engine::NewSequence();
    sliding.Append(Engine::MoveLocalAxisTo(view, 0, -bounce, step).SetEase(Ease::OutCirc));
    sliding.Append(Engine::MoveLocalAxisTo(view, 0, offscreenX, step).SetEase(Ease::InSine));
    sliding.TieTo(view).OnComplete([this] { Ui().HideActiveFrame(*this); });
}

// Ends the wait if the player isn't at home, touches beside the chest, or has another popup
// waiting. Away from home, a full chest thus leaves as soon as its waiting begins. Touches on the
// chest don't count, which leaves them to its buttons.
void AdsChestPopup::Update() {
    if (!isWaiting) return;
    const Engine::Input& input = Engine::App().input;
    const bool isTouchedBeside = input.WentDown() && !adsChestView->Object().Rectangle()->IsAt(input.PressPosition());
    if (!isAtHome() || isTouchedBeside || Ui().Popups->IsNextWaiting()) SlideOut();
}

void AdsChestPopup::OnHide() {
    // The frame can be hidden in the middle of a move, for instance when the chest is claimed. A
    // sequence that went on would later hide the frame a second time.
    sliding.Kill();
    isWaiting = false;
}

// --- AdsChestInfoWindow

void AdsChestInfoWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, bar, counter, acceptButton);
}

// Subscribes the function returned for the back button, so both ways of closing do the same.
void AdsChestInfoWindow::OnInitialize() { clicks += acceptButton->Clicked.Subscribe(OnCloseRequestedByBackButton()); }

void AdsChestInfoWindow::SetProgress(int count, int fullCount) {
    counter->SetText(Base::Format("{0}/{1}", std::min(count, fullCount), fullCount));
    bar->SetValue(FilledFraction(count, fullCount));
}

} // namespace Dodi
