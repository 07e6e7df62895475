#pragma once

#include "meta/screens/LevelCompletePopup.h"

namespace Dodi {

/// What a level that was begun at the merge board has brought flies to its counters there: coins and energy.
class MergeLevelCompletePopup final : public LevelCompletePopup {
public:
    /// One star flies along, for which the board has no counter.
    void AnimateStars(Engine::Ref<Engine::SceneObject> target, std::function<void()> onComplete) {
        Add({1, std::move(target), {}, std::move(onComplete)}, "flights/WonStars", "ui/Star", 0);
    }
};

} // namespace Dodi
