#include "widgets/RegisterWidgets.h"

#include "engine/content/Content.h"
#include "widgets/Backdrop.h"
#include "widgets/Counter.h"
#include "widgets/Flights.h"
#include "widgets/ScreenTitle.h"

namespace Dodi {

void RegisterWidgets(Engine::Content& content) {
    content.components
        .Add<Backdrop, MetaScreenStatisticsContainer, UiFlyingTarget, FloatingCount, ScreenTitleLocalize>();
    content.configs.Add<TrajectoryConfig>();
}

} // namespace Dodi
