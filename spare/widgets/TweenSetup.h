#pragma once

#include "widgets/TweenConfig.h"

/// Settings of movements that are taken over from each other while the game runs; in the game each has its own.
namespace Dodi {

/// From now on it runs as the other one does, but for its loops.
inline void SetupData(TweenConfig& own, const TweenConfig& other) {
    own.duration = other.duration;
    own.ease = other.ease;
    own.delay = other.delay;
    own.shouldUseUnscaledDeltaTime = other.shouldUseUnscaledDeltaTime;
}

/// Between the same values, too.
template <class T>
void SetupData(ValueAnimation<T>& own, const ValueAnimation<T>& other) {
    SetupData(static_cast<TweenConfig&>(own), static_cast<const TweenConfig&>(other));
    own.beginValue = other.beginValue;
    own.endValue = other.endValue;
}

} // namespace Dodi
