/*
 * Plain records for achievements, scores and the signed-in player, with conversions into the types
 * that the game services use. Describe() names the fields of a record, while the conversions pass
 * on only a part of them.
 */
#pragma once

#include "base/Fields.h"
#include "sdk/gameservices/GpgsAccount.h"

namespace Modules::General::GooglePlayGameServices {

// The date is marked as UTC before the offset is added, so 86400000 gives 2 January 1970, 00:00
// UTC.
inline Base::DateTime FromUnixMilliseconds(std::int64_t milliseconds) {
    return Base::DateTime(1970, 1, 1).As(Base::DateKind::Utc) +
           Base::TimeSpan(milliseconds * Base::TimeSpan::TicksPerMillisecond);
}

/// An achievement as the phone's library writes it, for whoever connects that.
struct NativeAchievement {
    std::string id, name, description, revealedImageUri, unlockedImageUri;
    std::int64_t xpValue = 0, lastUpdatedTimestamp = 0; // milliseconds since 1970
    AchievementState state{};
    AchievementType type{};
    std::int32_t currentSteps = 0, totalSteps = 0;

    // Fills AchievementGpgs by position, so the order here has to follow that of its members. The
    // image addresses are not passed on, and xpValue is narrowed from 64 bits to int.
    AchievementGpgs Achievement() const {
        return {id,
                name,
                description,
                state,
                type,
                currentSteps,
                totalSteps,
                static_cast<int>(xpValue),
                FromUnixMilliseconds(lastUpdatedTimestamp)};
    }
    void Describe(Base::Fields& f) {
        FIELDS(f, id, name, description, xpValue, state, type, lastUpdatedTimestamp, currentSteps, totalSteps);
        FIELDS(f, revealedImageUri, unlockedImageUri);
    }
};

/// The same for a score.
struct NativeScore {
    std::int64_t score = 0, timestampMillis = 0, rank = 0;
    std::string displayScore, playerId;

    // The record does not name its leaderboard, so the caller has to know which one the score
    // belongs to.
    ScoreGpgs Score() const {
        return {playerId, score, FromUnixMilliseconds(timestampMillis), static_cast<int>(rank), displayScore};
    }
    void Describe(Base::Fields& f) { FIELDS(f, score, timestampMillis, displayScore, playerId, rank); }
};

/// And for the player who has signed in.
struct NativeUserProfile {
    std::string id, name, displayName, title, iconImageUri, hiResImageUri;

    // The account's sign-in state and permissions stay as they were.
    void FillIn(GpgsAccount& account) const { account.id = id, account.displayName = displayName; }
    void Describe(Base::Fields& f) { FIELDS(f, id, name, displayName, title, iconImageUri, hiResImageUri); }
};

} // namespace Modules::General::GooglePlayGameServices
