/*
 * Replays a won level's start and completion on the event itself, once per point; zero or negative
 * scores do nothing.
 */
#include "app/features/Hooks.h"

namespace Dodi {

void IDeveloperEvent::AddScore_ByCheats(int score) {
    for (; score > 0; --score) {
        if (auto* feature = dynamic_cast<IMatch3LevelStartHandler*>(this)) feature->StartMatch3();
        if (auto* feature = dynamic_cast<IMatch3LevelCompleteHandler*>(this)) feature->CompleteMatch3(true, 1);
    }
}

} // namespace Dodi
