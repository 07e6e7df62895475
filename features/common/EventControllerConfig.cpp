#include "features/common/EventControllerConfig.h"

namespace Dodi {

void EventControllerConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    Button.Describe(f);
    f.Remote("ApplyRewardPriority", ApplyRewardPriority);
    f.Remote("ShowPriority", ShowPriority);
    f.Remote("EndLevelAnimationOrder", EndLevelAnimationOrder);
    f.Remote("UnlockTriggerData", UnlockTriggerData);
    f.Remote("PushNotificationsConfig", PushNotificationsConfig);
}

} // namespace Dodi
