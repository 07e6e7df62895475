/*
 * Copies achievement, score and profile data out of plain records and into the types the rest of
 * the module works with. Each record carries the raw values, a conversion method that builds or
 * fills the module's object, a text for the log and a field list. Times stay as raw milliseconds
 * in the records and become dates only during conversion. The conversions are const, so a record
 * can be converted again with the same result.
 */
#pragma once

#include "base/Fields.h"
#include "base/Text.h"
#include "sdk/gameservices/GpgsAccount.h"

namespace Modules::General::GooglePlayGameServices {

// Counts from midnight of 1 January 1970 in UTC, after scaling milliseconds to ticks. For example,
// 1000 gives one second past that midnight, a negative number gives a time before it, and 0, the
// default in the records below, gives the midnight itself.
inline Base::DateTime FromUnixMilliseconds(std::int64_t milliseconds) {
    return Base::DateTime(1970, 1, 1).As(Base::DateKind::Utc) +
           Base::TimeSpan(milliseconds * Base::TimeSpan::TicksPerMillisecond);
}

/// Achievement as the phone's library describes it, for code that connects that library.
struct NativeAchievement {
    std::string id, name, description, revealedImageUri, unlockedImageUri;
    std::int64_t xpValue = 0, lastUpdatedTimestamp = 0; // time: milliseconds since 1970
    AchievementState state{};
    AchievementType type{};
    std::int32_t currentSteps = 0, totalSteps = 0;

    AchievementGpgs Achievement() const {
        // The values are matched by position, so their order must follow the members of
        // AchievementGpgs. The two image addresses are not passed on, and xpValue is narrowed from
        // 64 bits to int.
        AchievementGpgs achievement{id,
                                    name,
                                    description,
                                    state,
                                    type,
                                    currentSteps,
                                    totalSteps,
                                    static_cast<int>(xpValue),
                                    FromUnixMilliseconds(lastUpdatedTimestamp)};
        // Computed last, because CountPercent is called on the finished object and not on this
        // record.
        achievement.percentCompleted = achievement.CountPercent();
        return achievement;
    }
    /// Returns a text for the log.
    std::string ToText() const {
        return Base::Format("LNativeAchievement] id={0}, name={1}, description={2}, xpValue={3}, state={4}, type={5}, "
                            "lastUpdatedTimestamp={6}, steps={7}/{8}, revealedImageUri={9}, unlockedImageUri={10}.",
                            id, name, description, xpValue, state, type, lastUpdatedTimestamp, currentSteps, totalSteps,
                            revealedImageUri, unlockedImageUri);
    }
    void Describe(Base::Fields& f) {
        FIELDS(f, id, name, description, xpValue, state, type, lastUpdatedTimestamp, currentSteps, totalSteps);
        FIELDS(f, revealedImageUri, unlockedImageUri);
    }
};

/// Score as the phone's library describes it.
struct NativeScore {
    std::int64_t score = 0, timestampMillis = 0, rank = 0;
    std::string displayScore, playerId;

    ScoreGpgs Score() const {
        // Matched by position too. The rank is narrowed to int, while the score keeps its 64 bits.
        return {playerId, score, FromUnixMilliseconds(timestampMillis), static_cast<int>(rank), displayScore};
    }
    std::string ToText() const {
        return Base::Format("[NativeScore] score={0}, timestampMillis={1}, displayScore={2}, playerId={3}, rank={4}.",
                            score, timestampMillis, displayScore, playerId, rank);
    }
    void Describe(Base::Fields& f) { FIELDS(f, score, timestampMillis, displayScore, playerId, rank); }
};

/// Profile of the signed-in player as the phone's library describes it.
struct NativeUserProfile {
    std::string id, name, displayName, title, iconImageUri, hiResImageUri;

    // Sets two members and leaves the others of the account as they were, so an account that is
    // already in use can be passed.
    void FillIn(GpgsAccount& account) const { account.id = id, account.displayName = displayName; }
    std::string ToText() const {
        return Base::Format("[NativeUserProfile] id = {0}, name = {1}, displayName = {2}, title = {3}, "
                            "iconImageUri = {4}, hiResImageUri = {5}.",
                            id, name, displayName, title, iconImageUri, hiResImageUri);
    }
    void Describe(Base::Fields& f) { FIELDS(f, id, name, displayName, title, iconImageUri, hiResImageUri); }
};

} // namespace Modules::General::GooglePlayGameServices
