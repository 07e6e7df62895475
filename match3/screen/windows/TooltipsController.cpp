#include "match3/screen/windows/TooltipsController.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "match3/screen/windows/WindowControls.h"

#include <utility>

namespace Puzzle::Match3 {

void TooltipsController::RegisterTooltip(ITooltipWindowControl& tooltip) { tooltips.push_back(&tooltip); }

void TooltipsController::Update() {
    if (tooltips.empty() || !Engine::App().input.AnythingWentDown()) return;
    for (auto& tooltip : std::exchange(tooltips, {}))
        if (tooltip) tooltip->Destroy();
}

} // namespace Puzzle::Match3
