#include "features/offers/OffersFlowConfig.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"

namespace Dodi {

const OffersFlowConfig& OffersFlowConfig::Instance() {
    static const OffersFlowConfig none;
    const auto config =
        Engine::App().content.Load<OffersFlowConfig>(std::string("Records/") + OffersFlowConfig::RecordItemClass);
    return config ? *config : none; // the content keeps it
}

void OffersFlowConfig::Describe(Base::Fields& f) {
    f("screenSlideShowEase", screenSlideShowEase)("screenSlideHideEase", screenSlideHideEase);
    f("itemsShowDelayApplied", itemsShowDelayApplied)("itemsShowDelayStep", itemsShowDelayStep);
    f("itemShowDuration", itemShowDuration)("itemHideDuration", itemHideDuration)("showDelay", showDelay);
    f("rewardShowUpScaleEase", rewardShowUpScaleEase)("rewardFlyUpMoveEase", rewardFlyUpMoveEase);
    f("rewardFlyUpFadeEase", rewardFlyUpFadeEase)("buyButtonSwitchEase", buyButtonSwitchEase);
    f("buyButtonCheckmarkSwitchEase", buyButtonCheckmarkSwitchEase);
    f("buyButtonToCheckMarkDuration", buyButtonToCheckMarkDuration)("buyButtonLockHideDelay", buyButtonLockHideDelay);
    f("rewardsShowUpDuration", rewardsShowUpDuration)("rewardsShowUpDelay", rewardsShowUpDelay);
    f("rewardsFlyUpDuration", rewardsFlyUpDuration)("rewardsFlyUpItemDelay", rewardsFlyUpItemDelay);
    f("itemScaleUpDownDuration", itemScaleUpDownDuration)("itemColorChangeDuration", itemColorChangeDuration);
    f("itemShiftDuration", itemShiftDuration)("itemShiftDurationSnake", itemShiftDurationSnake);
    f("itemShiftDelay", itemShiftDelay)("itemShiftDelaySnake", itemShiftDelaySnake);
    f("itemScaleDownDelay", itemScaleDownDelay)("itemShiftPrependPowerSnake", itemShiftPrependPowerSnake);
}

} // namespace Dodi
