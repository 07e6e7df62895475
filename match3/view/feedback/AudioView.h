#pragma once

#include "match3/rules/elements/BoardEffects.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

/// Lets the player hear and feel what happens on the board as a whole. Each piece sees to its own moments.
class AudioView final : public BoardComponentView<IAudioBoardComponent> {
protected:
    void OnInit() override;
};

} // namespace Puzzle::Match3
