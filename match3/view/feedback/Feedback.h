#pragma once

#include <string_view>

namespace Puzzle {
struct EntityTypeId;
}

namespace Puzzle::Match3 {

/// What the player hears and feels during a level. Views only say what happens; a table of the designer says what goes
/// with it.
class IFeedback {
public:
    virtual ~IFeedback() = default;

    /// "SwapSuccess", "CollectFinished": the same for all pieces.
    virtual void Play(std::string_view moment) = 0;
    /// "Tap", "Destroy", "GravityFallFinish" of one kind of piece. A kind without an entry for it is silent.
    /// "Damage 1", with the health that is left, sounds like "Damage" unless it has an entry of its own.
    virtual void Play(const EntityTypeId& kind, std::string_view moment) = 0;
    virtual bool Knows(const EntityTypeId& /*kind*/, std::string_view /*moment*/) const { return false; }
};

} // namespace Puzzle::Match3
