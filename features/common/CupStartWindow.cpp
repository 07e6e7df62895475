/*
 * Fills the start window of an event from the caller's data, and shows the player's place as a
 * medal or as a number on a plate. Show() of the window switches between an open and a locked
 * look, and can be called again with other data because it sets the visibility of both looks each
 * time. Pressing the button only raises PlayPressed; what follows is up to the subscriber.
 */
#include "features/common/CupStartWindow.h"

#include "app/configs/FeatureRecords.h"
#include "base/Text.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/text/TermText.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "features/common/PrizeView.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"

namespace Dodi {

void CupStartWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, timer, playButton, playText, lockedText, lockedTerm, playTerm, lockedPlayTerm, lockedSound, hint, lock,
           prizeViews, tooltip);
}

void CupStartWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] {
        // A press is dropped if the channel cannot be locked, so PlayPressed is raised only with
        // the lock taken.
        if (Ui().TryToLockChannel()) PlayPressed.Raise();
    });
}

void CupStartWindow::Show(std::function<std::string()> timeLeft, int unlockLevel,
                          std::span<const FeatureRewardPackConfig> prizes, const std::string& text) {
    const bool isLocked = unlockLevel > 0;
    timer->Show(std::move(timeLeft));
    timer->Object().SetActive(!isLocked);
    lockedText->Object().SetActive(isLocked);
    lockedText->SetText(Base::Format(Engine::Translate(lockedTerm), unlockLevel));
    hint->Object().SetActive(!isLocked);
    if (!text.empty()) hint->SetText(text);
    playText->SetTerm(isLocked ? lockedPlayTerm : playTerm);
    if (lock) lock->SetActive(isLocked);
    if (isLocked && !lockedSound.empty()) Ui().SoundManager().Play(lockedSound);
    // Runs over the views, not the prizes, to hide leftover ones: with three views and two prizes,
    // the third view is hidden.
    for (std::size_t i = 0; i < prizeViews.size(); ++i) {
        if (i < prizes.size())
            prizeViews[i]->Show(prizes[i], tooltip.Get());
        else
            prizeViews[i]->Hide();
    }
}

void CupPlace::Describe(Base::Fields& f) { FIELDS(f, plate, text, medals, nonActiveIcon); }

void CupPlace::Show(int place) {
    // With three medals, place 2 activates medals[1], while place 4 gets the plate. Place 0
    // matches no medal and hides the plate too.
    const bool hasMedal = place > 0 && place <= std::ssize(medals);
    for (std::size_t i = 0; i < medals.size(); ++i) medals[i]->SetActive(static_cast<int>(i) == place - 1);
    plate->SetActive(place > 0 && !hasMedal);
    if (nonActiveIcon) nonActiveIcon->SetActive(place <= 0);
    text->SetText(std::to_string(place));
    // Pulses only when one real place replaces another: 5 to 3 does, but 0 to 5 and 5 to 0 don't.
    if (const int previousPlace = std::exchange(shownPlace, place);
        previousPlace > 0 && place > 0 && previousPlace != place)
        Engine::Pulse(Object());
}

} // namespace Dodi
