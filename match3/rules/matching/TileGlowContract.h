#pragma once

namespace Puzzle::Match3 {

/// Lights up tiles of the board. Nothing else may ask for the player's attention meanwhile.
class ITileGlowBoardComponent {
public:
    virtual bool IsActiveGlow() const = 0;

protected:
    ~ITileGlowBoardComponent() = default;
};

} // namespace Puzzle::Match3
