#pragma once

#include "widgets/TweenConfig.h"

// Copies settings from one animation to another at run time. In the game each animation has its own settings.
namespace Dodi {

/// Copies all settings except the loops.
inline void SetupData(TweenConfig& target, const TweenConfig& source) {
    target.duration = source.duration;
    target.ease = source.ease;
    target.delay = source.delay;
    target.shouldUseUnscaledDeltaTime = source.shouldUseUnscaledDeltaTime;
}

/// Also copies the first and the last value.
template <class T>
void SetupData(ValueAnimation<T>& target, const ValueAnimation<T>& source) {
    SetupData(static_cast<TweenConfig&>(target), static_cast<const TweenConfig&>(source));
    target.beginValue = source.beginValue;
    target.endValue = source.endValue;
}

} // namespace Dodi
