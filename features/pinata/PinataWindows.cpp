/*
 * Animates the pinata on the event's button and fills the main window with the state of the event.
 * Show and ShowLocked set up the same window for a started and an announced event, and both
 * rebuild the row of small pinatas through ShowChain. The window changes no progress itself: it
 * reads the config and the save, and reports the main button through ActionPressed. Since an open
 * window can be filled again, each fill has to set whatever the other one may have changed.
 */
#include "features/pinata/PinataWindows.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "features/pinata/Pinata.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// --- PinataWidgetController

void PinataWidgetController::Describe(Base::Fields& f) { FIELDS(f, picture, idleDelay, openDelay); }

// Restarts the wait only when the style changes; otherwise frequent refreshes of the button would
// keep putting off the next swing.
void PinataWidgetController::SetStyle(bool isNowReady) {
    if (std::exchange(isReady, isNowReady) != isNowReady) timeSinceSwing = 0;
}

void PinataWidgetController::Update() {
    timeSinceSwing += App().clock.Delta();
    if (timeSinceSwing >= (isReady ? openDelay : idleDelay)) Swing();
}

// Also restarts the wait, so a swing caused by a candy hit is not followed at once by a timed one.
void PinataWidgetController::Swing() {
    timeSinceSwing = 0;
    // Brings a running swing to its end first, so that the new one does not start from a tilted
    // picture. The tag set below is what lets this call find it.
    App().tweens.CompleteAll(*picture);
    Engine::PunchRotation(*picture, {0, 0, isReady ? 22.0f : 12.0f}, 1.2f, 5).SetTag(*picture).TieTo(*picture);
}

void PinataWidgetController::PlayScoreHit() { Swing(); }

// --- PinataSmallObject

void PinataSmallObject::Describe(Base::Fields& f) { FIELDS(f, icon, glow, button); }

void PinataSmallObject::Created() {
    click = button->Clicked.Subscribe([this] { Clicked.Raise(); });
}

void PinataSmallObject::Show(const std::string& sprite, bool isFull) const {
    icon->SetSprite(App().content.Load<Engine::Sprite>(sprite));
    glow->SetActive(isFull);
}

// --- PinataMainWindow

void PinataMainWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, pinata, infoText, playButtonText, timer, progressBar, smallPinatasParent, lock, smallPinata,
           rewardListTooltip, rewardSample, playButton, grayscaleMaterial, progressBarFill);
}

// Gives no handler while the close button is hidden, as it is after the end of the event, so the
// back button cannot bypass the main button.
std::function<void()> PinataMainWindow::OnCloseRequestedByBackButton() {
    return closeButton->Object().IsActive() ? BaseFrame::OnCloseRequestedByBackButton() : nullptr;
}

void PinataMainWindow::SetFailed(bool isFailed) const {
    // Includes inactive images, so that parts of the bar that appear later have the right material
    // too.
    for (auto* image : progressBar->Object().GetAllBelow<Engine::Image>(Engine::Inactive::Too))
        image->SetMaterial(isFailed ? grayscaleMaterial : nullptr);
}

void PinataMainWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] {
        // A press that cannot lock the channel is dropped, so ActionPressed is not raised for it.
        if (Ui().TryToLockChannel()) ActionPressed.Raise();
    });
}

void PinataMainWindow::Show(const PinataConfig& config, const PinataStorage& save,
                            std::function<std::string()> timeLeft) {
    const PinataChain chain(config.PinataInfos, save);
    const bool isOver = save.StateType == PinataState::Completed;
    // The order matters. A full pinata can still be claimed after the end, and breaking the last
    // one also completes the event, so both cases must come before the failure text.
    const char* info = chain.IsReady()       ? "pinata.info.claim"
                       : chain.IsAllBroken() ? "pinata.info.complete"
                       : isOver              ? "pinata.info.fail"
                                             : "pinata.info.general";
    // With pinatas of 10 and 20 candies, the first one broken and 18 collected, 8 of 20 are earned
    // and the text gets 12.
    infoText->SetText(Base::Format(Engine::Translate(info), chain.Needed() - chain.Earned()));
    playButtonText->SetText(Engine::Translate(chain.IsReady() ? "pinata.break"
                                              : isOver        ? "pinata.continue"
                                                              : "pinata.play"));
    timer->Object().SetActive(true);
    timer->Show(std::move(timeLeft));
    lock->SetActive(false);
    ShowChain(config, save);
    closeButton->Object().SetActive(!isOver);
    SetFailed(isOver && !chain.IsReady() && !chain.IsAllBroken());

    // The lower limit of 1 avoids a division by zero if the pinatas need no candies.
    const auto fractionOf = [&](int candies) {
        return static_cast<float>(candies) / static_cast<float>(std::max(chain.Total(), 1));
    };
    // Starts at the value from before the candies gained since the last opening. With 35 of 60
    // candies, 10 of them new, the bar runs from 25/60 to 35/60. The caller must reset
    // LastMainWindowScoreScore after this method, not before.
    progressBar->SetValue(fractionOf(save.CandiesProgress - save.LastMainWindowScoreScore));
    // Hidden only when the event is over, the candies suffice for all pinatas and none is left to
    // break.
    progressBar->Object().SetActive(!isOver || chain.IsReady() || save.CandiesProgress < chain.Total());
    if (save.LastMainWindowScoreScore <= 0) return;
    PlaySound("pinata_progressbar_fill");
    progressBarFill
        .Run(Engine::Animate(*progressBar, &PaddingProgressBar::Value, &PaddingProgressBar::SetValue,
                             fractionOf(save.CandiesProgress), progressBarFill.duration))
        .TieTo(Object(), Engine::WhenGone::KillWhenNotLive);
}

void PinataMainWindow::ShowLocked(const PinataConfig& config, int level) {
    infoText->SetText(Base::Format(Engine::Translate("eventsannouncer.info"), level));
    playButtonText->SetText(Engine::Translate("pinata.play"));
    timer->Object().SetActive(false);
    lock->SetActive(true);
    // An empty save shows the whole row from the first pinata on, with no progress.
    ShowChain(config, {});
    closeButton->Object().SetActive(true);
    SetFailed(false);
    progressBar->Object().SetActive(true);
    progressBar->SetValue(0);
}

/// Places the pinatas along the bar, by the candies that they need.
void PinataMainWindow::ShowChain(const PinataConfig& config, const PinataStorage& save) {
    const PinataChain chain(config.PinataInfos, save);
    pinata->SetSprite(App().content.Load<Engine::Sprite>(config.At(chain.Current()).Id));
    // The tooltip may belong to one of the small pinatas destroyed below, so it goes first.
    rewardListTooltip->Hide(true);
    // The click handlers refer to the old small pinatas and must be gone before them. The loop
    // below ends only because DestroyNow removes the child at once.
    smallClicks.Clear();
    while (smallPinatasParent->ChildCount() > 0) smallPinatasParent->Child(0).DestroyNow();
    const float width = smallPinatasParent->Get<Engine::RectTransform>()->OwnRect().width;
    for (int i = std::max(save.PinataProgress, 0); i < chain.Count(); ++i) { // broken ones are not shown
        const PinataInfo& info = config.At(i);
        auto& smallObject = Engine::Copy(*smallPinata, smallPinatasParent.Get());
        const float fraction = static_cast<float>(chain.Threshold(i)) / static_cast<float>(std::max(chain.Total(), 1));
        // Positions run from minus half the width to plus half. With thresholds of 10, 30 and 60
        // and a width of 600, the pinatas stand at -200, 0 and 300.
        smallObject.Object().SetLocalPosition({width * (fraction - 0.5f), 0, 0});
        smallObject.Show(info.Id, save.CandiesProgress >= chain.Threshold(i));
        // Holds references to the config entry and the small pinata, so PinataInfos must not be
        // changed while these handlers exist.
        smallClicks += smallObject.Clicked.Subscribe([this, &info, &smallObject] {
            ListRewards(*rewardListTooltip, *rewardSample, info.RewardInfos, smallObject.Object());
        });
    }
}

} // namespace Dodi
