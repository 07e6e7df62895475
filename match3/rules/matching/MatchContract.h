#pragma once

namespace Puzzle::Match3 {

/// Finds and resolves matches. Implemented by MatchBoardComponent.
class IMatchBoardComponent {
public:
    /// Resolves the matches on the board at once, even if the board is stable or the level has ended.
    virtual void ForceCheckMatch() = 0;

protected:
    ~IMatchBoardComponent() = default;
};

} // namespace Puzzle::Match3
