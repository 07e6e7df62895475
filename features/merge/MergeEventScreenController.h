#pragma once

#include "base/Signal.h"

namespace Dodi {

class MainManager;
class MergeEventScreen;
class MergeFeatureController;
class MergeStateSwitcher;

/// Opens the screen of stages and album over the board, and pays the rewards that the player claims there.
class MergeEventScreenController {
public:
    MergeEventScreenController(MainManager& game, MergeFeatureController& feature, MergeStateSwitcher& board)
        : game(game), feature(feature), board(board) {}

    void Show();

private:
    /// Pays the rewards of a stage, when the player claims them.
    void Claim(int stage, MergeEventScreen& screen);

    MainManager& game;
    MergeFeatureController& feature;
    MergeStateSwitcher& board;
    Base::Connection closed;
};

} // namespace Dodi
