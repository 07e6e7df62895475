#include "features/common/EventControllerConfig.h"

namespace Dodi {

/// In the remote format, these fields come after those of the event itself.
static constexpr Base::FieldMarks common{.remoteOrder = 0};

void EventControllerConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    f.Remote("MetaWidgetConfig", Button.MetaWidgetConfig, common);
    f.Remote("IsInUnlockableSequence", Button.IsInUnlockableSequence, common);
    f.Remote("ApplyRewardPriority", ApplyRewardPriority, common).Remote("ShowPriority", ShowPriority, common);
    f.Remote("EndLevelAnimationOrder", EndLevelAnimationOrder, common);
    f.Remote("UnlockTriggerData", UnlockTriggerData, common);
    f.Remote("PushNotificationsConfig", PushNotificationsConfig, common);
}

} // namespace Dodi
