/*
 * Raises chosen objects above a dimming overlay by giving them canvases of their own, and takes
 * these away after hiding. Show() starts a step, Update() waits for the reading time and a press,
 * and Hide() starts the fade, reports completion at once and cleans up 0.2 seconds later.
 */
#include "sdk/effects/TutorialStepOverlay.h"

#include "engine/app/Application.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/motion/Animations.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiMoves.h"

#include <utility>

namespace Modules::General {

namespace {
constexpr float FadeSeconds = 0.05f, SecondsToHide = 0.2f;
}

void TutorialStepOverlay::Show(std::function<void()> newOnCompleted) {
    // Has to come before SetActive(true), as the end of hiding switches the object off.
    hiding.Complete(); // if an earlier step is still being hidden
    Object().SetActive(true);
    onCompleted = std::move(newOnCompleted);
    reading.Begin();
    for (auto& [target, order] : foregroundObjects) {
        // An object that already has a canvas keeps it and its order; it is not listed in `added`,
        // so hiding does not remove it.
        if (!target || target->Get<Engine::Canvas>()) continue;
        auto& canvas = target->Add<Engine::Canvas>();
        canvas.SetOwnOrder(order);
        added.emplace_back(&canvas);
        added.emplace_back(&target->Add<Engine::HitTester>());
    }
    Fade("Show", 1);
}

void TutorialStepOverlay::Update() {
    if (!onCompleted || !reading.IsOver() || !Engine::App().input.WentDown()) return;
    Engine::EventDispatcher::CountPressAsClick();
    Hide();
}

void TutorialStepOverlay::Hide() {
    Fade("Hide", 0);
    hiding.Kill();
    hiding = Engine::CallAfter(SecondsToHide, *this, [this] {
        for (auto& component : std::exchange(added, {}))
            if (component) component->Destroy();
        Object().SetActive(false);
    });
    // Emptied before the call, so the callback runs once and may itself call Show() with a new
    // one.
    if (const auto completed = std::exchange(onCompleted, nullptr)) completed();
}

void TutorialStepOverlay::Fade(const char* clip, float alpha) {
    if (auto* player = Object().Get<Engine::ClipPlayer>(); player && player->Play(clip)) return;
    if (auto* group = Object().Get<Engine::CanvasGroup>()) FadeTo(*group, alpha, FadeSeconds);
}

} // namespace Modules::General
