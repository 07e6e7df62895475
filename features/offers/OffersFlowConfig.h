#pragma once

#include "base/Curve.h"
#include "engine/content/Config.h"

namespace Dodi {

/// Animations of the offers screen: how cards appear, how rewards leave a bought card, and how the other cards make
/// room. Durations and delays are in seconds.
class OffersFlowConfig final : public Engine::Config {
public:
    static constexpr auto RecordItemClass = "OffersFlowConfig";
    /// Returns a config without durations if the content has none.
    static const OffersFlowConfig& Instance();

    // Cards slide in one after the other; from the card with the index itemsShowDelayApplied on, all together.
    Base::Curve screenSlideShowEase = Base::Curve::Linear(), screenSlideHideEase = Base::Curve::Linear();
    int itemsShowDelayApplied = 0;
    float showDelay = 0, itemsShowDelayStep = 0, itemShowDuration = 0, itemHideDuration = 0;

    // A check mark replaces the price of the bought card, and the lock of the next card breaks.
    Base::Curve buyButtonSwitchEase = Base::Curve::Linear(), buyButtonCheckmarkSwitchEase = Base::Curve::Linear();
    float buyButtonToCheckMarkDuration = 0, buyButtonLockHideDelay = 0;

    // The rewards pop up and fly away. The first one starts earlier than the others, by the delay.
    Base::Curve rewardShowUpScaleEase = Base::Curve::Linear();
    Base::Curve rewardFlyUpMoveEase = Base::Curve::Linear(), rewardFlyUpFadeEase = Base::Curve::Linear();
    float rewardsShowUpDuration = 0, rewardsShowUpDelay = 0, rewardsFlyUpDuration = 0, rewardsFlyUpItemDelay = 0;

    // The bought card shrinks, and the others move up: in a row, or as a snake in which each card starts before the
    // previous one has arrived.
    float itemScaleUpDownDuration = 0, itemScaleDownDelay = 0, itemColorChangeDuration = 0;
    float itemShiftDuration = 0, itemShiftDelay = 0;
    float itemShiftDurationSnake = 0, itemShiftDelaySnake = 0, itemShiftPrependPowerSnake = 0;

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
