/*
 * Plays a scale animation: Play() resets the time, and each Update() advances it and applies the
 * curves until progress reaches 1.
 */
#include "match3/screen/windows/ScaleObjectAnimation.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Puzzle::Match3 {

void ScaleObjectAnimation::Describe(Base::Fields& f) {
    FIELDS(f, durationSeconds, unifyScaleByX, scaleX, scaleY, scaleZ);
}

void ScaleObjectAnimation::Play() {
    elapsed = 0;
    isPlaying = true;
}

void ScaleObjectAnimation::TryPlay() {
    if (!isPlaying) Play();
}

void ScaleObjectAnimation::Update() {
    if (!isPlaying) return;
    elapsed += Engine::App().clock.Delta();
    // A duration of zero or less jumps to the end instead of dividing by it. The limit of 1 makes
    // the last update hit the end of the curves exactly.
    const float progress = durationSeconds > 0 ? std::min(elapsed / durationSeconds, 1.0f) : 1;
    const float x = scaleX.At(progress);
    Object().SetLocalScale(unifyScaleByX ? Base::Vector3(x, x, x)
                                         : Base::Vector3(x, scaleY.At(progress), scaleZ.At(progress)));
    isPlaying = progress < 1;
}

} // namespace Puzzle::Match3
