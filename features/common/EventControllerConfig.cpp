#include "features/common/EventControllerConfig.h"

namespace Dodi {

void EventControllerConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    Button.Describe(f);
    REMOTE_FIELDS(f, ApplyRewardPriority, ShowPriority, EndLevelAnimationOrder, UnlockTriggerData,
                  PushNotificationsConfig);
}

} // namespace Dodi
