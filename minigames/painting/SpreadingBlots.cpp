#include "minigames/painting/SpreadingBlots.h"

#include "engine/drawing/Material.h"

#include <utility>

namespace QuonMinigames::PaintingMinigames {

void SpreadingBlots::CheckRefresh(DrawableSurface& surface, float seconds) {
    refreshTimer += seconds;
    if (refreshTimer < minimalDelay) return;
    Engine::Material step = spreadingMaterial ? *spreadingMaterial : Engine::Material(spreadingBlotsShader);
    step.SetFloat("_BlotSpeed", blotSpeed);
    step.SetFloat("_StepTime", std::exchange(refreshTimer, 0.0f));
    if (const auto rect = std::exchange(requestedBlot, std::nullopt)) {
        step.SetTexture("_BlotTexture", blotTexture);
        step.SetVector("_BlotParams", {rect->x, rect->y, rect->width, rect->height});
        step.SetFloat("_NeedBlot", 1);
    }
    surface.ApplySpreading(step);
}

} // namespace QuonMinigames::PaintingMinigames
