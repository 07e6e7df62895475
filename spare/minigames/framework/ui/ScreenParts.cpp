/*
 * Counts clicks that follow each other quickly, and fades an image after the first click of a
 * series.
 */
#include "spare/minigames/framework/ui/ScreenParts.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

void DebugPanelLauncher::Describe(Base::Fields& f) {
    f("ownButton", ownButton, {.child = "."})("ownImage", ownImage, {.child = "."});
    FIELDS(f, fastClickDTime, fastClicksCount, viewBrightnessSpeed);
}

void DebugPanelLauncher::Created() {
    connections += ownButton->Clicked.Subscribe([this] {
        const double now = Engine::App().clock.RealSinceStart();
        // A late click starts a new series and counts as its first; a full series stays full until
        // then.
        if (fastClicksCounter == 0 || now - lastClickTime > fastClickDTime) {
            fastClicksCounter = 0;
            viewBrightness = 1;
        }
        ++fastClicksCounter;
        lastClickTime = now;
    });
}

void DebugPanelLauncher::Update() {
    // The initial 0 still passes, so without a click the first update makes the image transparent.
    if (viewBrightness < 0) return;
    ownImage->SetColor(Base::Color::White.WithAlpha(viewBrightness));
    viewBrightness -= Engine::App().clock.Delta() * viewBrightnessSpeed;
}

} // namespace QuonMinigames
