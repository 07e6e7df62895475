#pragma once

#include "match3/view/board/CameraPipeline.h"

namespace MergeGame {

/// Lets the camera beside it show the board in parts: other cameras draw them into pictures, which may be smaller than
/// the screen on weak devices, and it lays these over each other.
class MergeCameraPipeline final : public Puzzle::Match3::CameraPipeline {
public:
    MergeCameraPipeline() { showsOnlyPictures = true; }
};

} // namespace MergeGame
