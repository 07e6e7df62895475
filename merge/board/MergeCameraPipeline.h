#pragma once

#include "match3/view/board/CameraPipeline.h"

namespace MergeGame {

/// Lets the camera on the same object combine pictures of the board that other cameras have drawn. On weak devices,
/// these may be smaller than the screen.
class MergeCameraPipeline final : public Puzzle::Match3::CameraPipeline {
public:
    MergeCameraPipeline() { showsOnlyImages = true; }
};

} // namespace MergeGame
