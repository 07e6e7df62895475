#pragma once

#include "widgets/TweenConfig.h"

/// Copies settings from one animation to another at run time. In the game each animation has its own settings.
namespace Dodi {

/// Copies all settings except the loops.
inline void SetupData(TweenConfig& own, const TweenConfig& other) {
    own.duration = other.duration;
    own.ease = other.ease;
    own.delay = other.delay;
    own.shouldUseUnscaledDeltaTime = other.shouldUseUnscaledDeltaTime;
}

/// Also copies the first and the last value.
template <class T>
void SetupData(ValueAnimation<T>& own, const ValueAnimation<T>& other) {
    SetupData(static_cast<TweenConfig&>(own), static_cast<const TweenConfig&>(other));
    own.beginValue = other.beginValue;
    own.endValue = other.endValue;
}

} // namespace Dodi
