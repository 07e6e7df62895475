/*
 * Switches a list of objects on or off as the device's quality class changes, checked at intervals
 * instead of in each frame.
 */
#include "ui/widgets/UiAdaptivePerfomanceHandler.h"

#include "app/device/MemoryUsage.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace Dodi {

void UiAdaptivePerfomanceHandler::Update() {
    const double now = Engine::App().clock.UnscaledNow();
    if (now < nextRefresh) return;
    nextRefresh = now + refreshTime;
    // The flag starts as true, so on a high quality device the items keep the state of their
    // template.
    if (IsHighQualityDevice() == currentQualityIsHigh) return;
    currentQualityIsHigh = !currentQualityIsHigh;
    for (auto& item : items)
        if (item) item->SetActive(currentQualityIsHigh);
}

} // namespace Dodi
