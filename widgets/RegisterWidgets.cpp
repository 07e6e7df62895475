/*
 * Passes component types and config types to two separate registries of the content, as template
 * arguments, so each type needs its header here and a place in the right list.
 */
#include "widgets/RegisterWidgets.h"

#include "engine/content/Content.h"
#include "widgets/Backdrop.h"
#include "widgets/Counter.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"
#include "widgets/LeastHeight.h"
#include "widgets/LingeringDark.h"
#include "widgets/OfferStrip.h"
#include "widgets/PanelSwitcher.h"
#include "widgets/SafeArea.h"
#include "widgets/SafeAreaExtrapolation.h"
#include "widgets/ScreenTitle.h"
#include "widgets/Vibrations.h"

namespace Dodi {

void RegisterWidgets(Engine::Content& content) {
    // Of the panel types only PopInPanel is listed: Panel is abstract, and PanelSwitcher is no
    // component.
    content.components
        .Add<Backdrop, EffectSound, MetaScreenStatisticsContainer, UiFlyingTarget, FloatingCount, LeastHeight,
             LingeringDark, OfferStrip, PopInPanel, SafeArea, SafeAreaExtrapolation, ScreenTitleLocalize>();
    content.configs.Add<TrajectoryConfig>().Add<VibrationSequenceConfig>().Add<MinigameTapticSettings>();
}

} // namespace Dodi
