/*
 * Decides at the end of a frame whether to draw it, from touches and the frame numbers that Wait()
 * and Hurry() noted.
 */
#include "engine/time/PicturePace.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/time/Clock.h"

namespace Engine {

void PicturePace::Wait() { waitsIn = App().clock.FrameNumber(); }
void PicturePace::Hurry() { hurriesIn = App().clock.FrameNumber(); }

bool PicturePace::IsDue() {
    constexpr double aWhile = 2, pause = 1.0 / 20;
    const Clock& clock = App().clock;
    const Input& input = App().input;
    // Half a frame of tolerance: at 60 frames a second, the third one is drawn even if it comes
    // slightly before 0.05 seconds.
    const double now = clock.UnscaledNow(), nearest = clock.UnscaledDelta() / 2;
    const bool isTouched = input.IsHeld() || input.AnythingWentDown() || !input.Touches().empty();
    if (isTouched || waitsIn != clock.FrameNumber()) busyAt = now;
    const bool isCalm = now - busyAt > aWhile && hurriesIn != clock.FrameNumber();
    if (isCalm && now - drawnAt < pause - nearest) return false;
    drawnAt = now;
    return true;
}

} // namespace Engine
