#include "widgets/RegisterWidgets.h"

#include "engine/content/Content.h"
#include "widgets/Counter.h"
#include "widgets/Flights.h"

namespace Dodi {

void RegisterWidgets(Engine::Content& content) {
    content.components.Add<MetaScreenStatisticsContainer, UiFlyingTarget, FloatingCount>();
    content.configs.Add<TrajectoryConfig>();
}

} // namespace Dodi
