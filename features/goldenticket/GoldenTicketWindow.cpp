/*
 * Presents the card and reports through signals when the player starts scratching, has scratched
 * enough, and uses the ticket; saving and opening the bank are left to the subscribers. Show sets
 * the look and the timer, the mask's progress then leads to Revealed, and the button that appears
 * there raises OnUseClicked and hides the window.
 */
#include "features/goldenticket/GoldenTicketWindow.h"

#include "engine/app/Application.h"
#include "engine/motion/Animations.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "widgets/Effects.h"

#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::App;

std::string PercentText(float multiplier) {
    // Rounds before the conversion, because 1.17f * 100 is slightly below 117 and would be cut to
    // "+16%" instead of "+17%".
    return "+" + std::to_string(static_cast<int>(std::nearbyint(multiplier * 100)) - 100) + "%";
}

void GoldenTicketWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, useButton, percent, percentLabelGlareMask, glare, timer, mask, scratchHere, finger, confetti,
           delayBeforeTutorial, confettiEffectShowDelay, buttonAppearDelay, showHapticType, confettiHapticType);
}

void GoldenTicketWindow::OnInitialize() {
    clicks += useButton->Clicked.Subscribe([this] {
        if (!IsActive()) return; // ignores the second of two quick touches
        OnUseClicked.Raise();
        Ui().HideActiveFrame(*this);
    });
    clicks += mask->RevealProgressChanged.Subscribe([this](float progress, bool isRevealed) {
        if (progress <= 0) return; // a new card
        // Progress arrives many times during a scratch, but the start is reported once per card.
        if (!std::exchange(isStarted, true)) {
            finger->SetActive(false);
            OnScratchStarted.Raise();
        }
        if (isRevealed) Revealed();
    });
}

void GoldenTicketWindow::Show(float multiplier, bool isScratched, bool isTutorialWanted,
                              std::function<Base::TimeSpan()> timeLeft) {
    remainingTime = std::move(timeLeft);
    for (const auto& text : {percent, percentLabelGlareMask}) text->SetText(PercentText(multiplier));
    glare->Play("Glare");
    timer->Show([this] { return GetTimeString(remainingTime(), {.forceShowSeconds = true}); });
    // Show may run again on an open window when the ticket is exchanged, so each part is set
    // explicitly, whatever state it was in.
    mask->Object().SetActive(!isScratched);
    mask->Restore();
    scratchHere->SetActive(!isScratched);
    useButton->Object().SetActive(isScratched);
    confetti->SetActive(false);
    finger->SetActive(false);
    // A scratched ticket counts as started, so it can't raise OnScratchStarted again.
    isStarted = isScratched;
    Ui().SoundManager().Play("GoldenTicket_FirstGlare");
    App().haptics.Play(showHapticType);
    if (isScratched) return PlayWin();
    // The player may begin during the delay, so isStarted is read when the time is up, not now.
    if (isTutorialWanted) Engine::CallAfter(delayBeforeTutorial, *this, [this] { finger->SetActive(!isStarted); });
}

void GoldenTicketWindow::PlayWin() const {
    Engine::PunchScale(percent->Object(), Vector3::One * 0.4f, 0.6f, 5).TieTo(percent->Object());
}

void GoldenTicketWindow::Revealed() {
    scratchHere->SetActive(false);
    Ui().SoundManager().Play("GoldenTicket_ScratchFinal");
    Engine::CallAfter(confettiEffectShowDelay, *this, [this] {
        // The window may have been closed during the delay.
        if (!IsActive()) return;
        confetti->SetActive(true);
        Ui().SoundManager().Play("GoldenTicket_Confetti");
        PlayEffect("ui/Confetti", Object());
        App().haptics.Play(confettiHapticType);
    });
    auto& button = useButton->Object();
    button.SetActive(true);
    Engine::PopIn(button, 0.35f)
        .SetDelay(buttonAppearDelay)
        .OnStart([this] {
            if (!IsActive()) return;
            PlayWin();
            Ui().SoundManager().Play("GoldenTicket_ActivateButtonAppear");
        })
        .TieTo(button);
    // Raised without waiting for the delayed effects, so the scratch is recorded even if the
    // window closes before they play.
    OnScratched.Raise();
}

/// Closes the window when the ticket has expired.
void GoldenTicketWindow::Update() {
    // remainingTime is empty until Show has run.
    if (IsActive() && remainingTime && remainingTime() <= Base::TimeSpan()) Ui().HideActiveFrame(*this);
}

} // namespace Dodi
