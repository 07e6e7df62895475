#pragma once

#include <string_view>

namespace Puzzle {
struct EntityTypeId;
}

namespace Puzzle::Match3 {

/// Plays sounds, music and vibration of a level. Views only name the moment; FeedbackTable has what belongs to it.
class IFeedback {
public:
    virtual ~IFeedback() = default;

    /// Plays a moment that all pieces share, such as "SwapSuccess" or "CollectFinished".
    virtual void Play(std::string_view moment) = 0;
    /// Plays a moment of one kind of piece, such as "Tap" or "Destroy". Kinds without an entry are silent. "Damage 1",
    /// with the health that is left, falls back to "Damage" if it has no entry of its own.
    virtual void Play(const EntityTypeId& kind, std::string_view moment) = 0;
    virtual bool HasMoment(const EntityTypeId& /*kind*/, std::string_view /*moment*/) const { return false; }
};

} // namespace Puzzle::Match3
