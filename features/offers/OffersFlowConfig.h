#pragma once

#include "base/Curve.h"
#include "engine/content/Config.h"

namespace Dodi {

/// How packs come onto the offers screen, how what was bought leaves its card, and how the others make room. Times are
/// seconds.
class OffersFlowConfig final : public Engine::Config {
public:
    static constexpr auto RecordItemClass = "OffersFlowConfig";
    /// Where there is none, everything just happens.
    static const OffersFlowConfig& Instance();

    // Cards come from the side, one after the other; from a number on all together.
    Base::Curve screenSlideShowEase = Base::Curve::Linear(), screenSlideHideEase = Base::Curve::Linear();
    int itemsShowDelayApplied = 0;
    float showDelay = 0, itemsShowDelayStep = 0, itemShowDuration = 0, itemHideDuration = 0;

    // The price of a bought card becomes a tick, and the lock of the next one breaks.
    Base::Curve buyButtonSwitchEase = Base::Curve::Linear(), buyButtonCheckmarkSwitchEase = Base::Curve::Linear();
    float buyButtonToCheckMarkDuration = 0, buyButtonLockHideDelay = 0;

    // What was in it pops up and flies away. The first one goes ahead by the delay.
    Base::Curve rewardShowUpScaleEase = Base::Curve::Linear();
    Base::Curve rewardFlyUpMoveEase = Base::Curve::Linear(), rewardFlyUpFadeEase = Base::Curve::Linear();
    float rewardsShowUpDuration = 0, rewardsShowUpDelay = 0, rewardsFlyUpDuration = 0, rewardsFlyUpItemDelay = 0;

    // It shrinks away, and the others move up: in a row, or along a snake where each starts before the last has come.
    float itemScaleUpDownDuration = 0, itemScaleDownDelay = 0, itemColorChangeDuration = 0;
    float itemShiftDuration = 0, itemShiftDelay = 0;
    float itemShiftDurationSnake = 0, itemShiftDelaySnake = 0, itemShiftPrependPowerSnake = 0;

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
