/*
 * Supplies the timing of the offers screen's animations, read from a content record or, without
 * one, from the defaults in the class.
 */
#include "features/offers/OffersFlowConfig.h"

#include "app/configs/Shipped.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"

namespace Dodi {

const OffersFlowConfig& OffersFlowConfig::Instance() {
    // Static, because the caller gets a reference that must outlive this call.
    static const OffersFlowConfig none;
    // The path is built from RecordItemClass, here "Records/OffersFlowConfig", so the constant and
    // the record's name must match.
    const auto config = LoadRecord<OffersFlowConfig>(std::string("Records/") + OffersFlowConfig::RecordItemClass);
    return config ? *config : none; // configs stay loaded, so the reference remains valid
}

void OffersFlowConfig::Describe(Base::Fields& f) {
    // A field that is added to the class belongs in this list too.
    FIELDS(f, screenSlideShowEase, screenSlideHideEase, itemsShowDelayApplied, itemsShowDelayStep, itemShowDuration,
           itemHideDuration, showDelay, rewardShowUpScaleEase, rewardFlyUpMoveEase, rewardFlyUpFadeEase,
           buyButtonSwitchEase, buyButtonCheckmarkSwitchEase, buyButtonToCheckMarkDuration, buyButtonLockHideDelay,
           rewardsShowUpDuration, rewardsShowUpDelay, rewardsFlyUpDuration, rewardsFlyUpItemDelay,
           itemScaleUpDownDuration, itemColorChangeDuration, itemShiftDuration, itemShiftDurationSnake, itemShiftDelay,
           itemShiftDelaySnake, itemScaleDownDelay, itemShiftPrependPowerSnake);
}

} // namespace Dodi
