#include "features/common/EventControllerConfig.h"

namespace Dodi {

void EventControllerConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    f.Remote("MetaWidgetConfig", Button.MetaWidgetConfig, common);
    f.Remote("IsInUnlockableSequence", Button.IsInUnlockableSequence, common);
    f.Remote("ApplyRewardPriority", ApplyRewardPriority, common).Remote("ShowPriority", ShowPriority, common);
    f.Remote("EndLevelAnimationOrder", EndLevelAnimationOrder, common);
    f.Remote("UnlockTriggerData", UnlockTriggerData, common);
    f.Remote("PushNotificationsConfig", PushNotificationsConfig, common);
}

} // namespace Dodi
