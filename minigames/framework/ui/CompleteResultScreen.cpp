/*
 * Plays the end of a craft as a timed routine: letters, ribbon, then the button with its text. The
 * callback given to Play() waits in `onContinue` until the click, or is dropped by Hide().
 */
#include "minigames/framework/ui/CompleteResultScreen.h"

#include "engine/scene/SceneObject.h"
#include "ui/widgets/AnimationBehaviours.h"
#include "widgets/ScreenTitle.h"

namespace QuonMinigames {

void CompleteResultScreen::Describe(Base::Fields& f) {
    FIELDS(f, ribbon, wellDone, continueText, continueButton, delayContinueText, leavesWork);
}

void CompleteResultScreen::Created() {
    connections += continueButton->Clicked.Subscribe([this] {
        continueButton->Object().SetActive(false);
        continueText->Rewind();
        // Taken out before the call, so it runs once, and a callback that calls Play() again
        // doesn't lose the new one.
        if (const auto done = std::exchange(onContinue, {})) done();
    });
    Hide();
}

void CompleteResultScreen::PrewarmAnimation() const { wellDone->PrepareAppearAnimation(); }

void CompleteResultScreen::Play(std::function<void()> continuePressed) {
    onContinue = std::move(continuePressed);
    const Engine::Tween appearance = wellDone->PlayAppearAnimation();
    showing.Start(this, [this, appearance]() -> Engine::Routine {
        constexpr float untilLetters = 0.2f; // the ribbon appears together with the first letters
        co_await Engine::Seconds(untilLetters);
        ribbon->Show();
        // The delay counts from the start of Play(), so the time already waited is taken off: 1.5
        // leaves 1.3 seconds.
        if (delayContinueText)
            co_await Engine::Seconds(*delayContinueText - untilLetters);
        else
            co_await Engine::While([&appearance] { return appearance.IsPlaying(); });
        continueButton->Object().SetActive(true);
        continueText->Play();
    });
}

void CompleteResultScreen::Hide() {
    // Stopped first, or the routine could bring the button back later.
    showing.Stop();
    onContinue = {};
    continueButton->Object().SetActive(false);
    continueText->Rewind();
    ribbon->Hide();
}

} // namespace QuonMinigames
