/*
 * Collects the open tooltips and destroys them together on the next input, except for a touch that
 * comes too soon after the latest one was registered.
 */
#include "match3/screen/windows/TooltipsController.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/time/Clock.h"
#include "match3/screen/windows/WindowControls.h"

#include <utility>

namespace Puzzle::Match3 {

void TooltipsController::RegisterTooltip(ITooltipWindowControl& tooltip) {
    tooltips.push_back(&tooltip);
    shownAt = Engine::App().clock.SteadyNow();
}

void TooltipsController::Update() {
    const Engine::Input& input = Engine::App().input;
    if (tooltips.empty() || !input.AnythingWentDown()) return;
    if (input.WentDown() && input.IsTooQuickFor(shownAt)) return;
    // The list is emptied first, so tooltips registered during Destroy() don't disturb the loop.
    for (auto& tooltip : std::exchange(tooltips, {}))
        if (tooltip) tooltip->Destroy();
}

} // namespace Puzzle::Match3
