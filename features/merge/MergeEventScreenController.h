#pragma once

#include "base/Signal.h"

namespace Dodi {

class MainManager;
class MergeEventScreen;
class MergeFeatureController;
class MergeStateSwitcher;

/// Opens the album over the board, and pays what quest points have brought there.
class MergeEventScreenController {
public:
    MergeEventScreenController(MainManager& game, MergeFeatureController& feature, MergeStateSwitcher& board)
        : game(game), feature(feature), board(board) {}

    void Show();

private:
    /// The player takes what this stage has brought.
    void Claim(int stage, MergeEventScreen& screen);

    MainManager& game;
    MergeFeatureController& feature;
    MergeStateSwitcher& board;
    Base::Connection closed;
};

} // namespace Dodi
