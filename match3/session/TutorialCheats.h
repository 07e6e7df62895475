#pragma once

namespace Puzzle::Match3 {

/// For developers. `App().The<TutorialCheats>()` says whether the next levels guide the player.
struct TutorialCheats {
    bool IsEnabled = true;
};

} // namespace Puzzle::Match3
