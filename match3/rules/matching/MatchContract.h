#pragma once

namespace Puzzle::Match3 {

/// Finds and resolves matches.
class IMatchBoardComponent {
public:
    /// Looks for matches at once, whatever state the board is in.
    virtual void ForceCheckMatch() = 0;

protected:
    ~IMatchBoardComponent() = default;
};

} // namespace Puzzle::Match3
