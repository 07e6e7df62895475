#pragma once

#include "match3/rules/elements/BoardEffects.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

/// Plays sounds and vibration for events of the whole board. Views of pieces play their own.
class AudioView final : public BoardComponentView<IAudioBoardComponent> {
protected:
    void OnInit() override;
};

} // namespace Puzzle::Match3
