/*
 * Runs an alpha curve on an image, frame by frame, and calls back once when the curve ends or
 * another fade replaces it.
 */
#include "minigames/framework/ui/FadeImage.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames {

void FadeImageCurved::SetValue(float alpha) {
    constexpr float minVisibleAlpha = 0.005f;
    auto& image = *Object().Get<Engine::Image>();
    image.SetAlpha(alpha);
    image.SetEnabled(alpha > minVisibleAlpha);
}

void FadeImageCurved::MakeFade(const Base::Curve& newCurve, std::function<void()> newOnFinished) {
    curve = newCurve;
    workingTime = 0;
    isWorking = true;
    SetValue(curve.At(0));
    // Comes last: the new fade is already complete, so the old callback may begin yet another one.
    if (const auto previousOnFinished = std::exchange(onFinished, std::move(newOnFinished))) previousOnFinished();
}

void FadeImageCurved::Update() {
    if (!isWorking) return;
    // Clamped, so the last step shows exactly the end of the curve.
    workingTime = std::min(workingTime + Engine::App().clock.Delta(), curve.Duration());
    SetValue(curve.At(workingTime));
    if (workingTime < curve.Duration()) return;
    isWorking = false;
    if (const auto done = std::exchange(onFinished, {})) done();
}

} // namespace QuonMinigames
