#pragma once

#include "features/cups/CupConfig.h"

#include <array>

namespace Dodi {

/// How one cup differs from the others. What only one cup does is part of its own classes.
struct CupKind {
    /// What a player without a network gets at home after the end of the cup: nothing, a message that there is no
    /// internet connection, or the result.
    enum class OfflineResult : std::uint8_t { Hidden, Refused, Shown };

    // --- names
    const char* name; // in the log
    const char *startWindow, *leaderboardWindow, *startRewardWindow, *rewardWindow;
    const char* texts;                          // prefix of the keys of its texts
    const char* completed = "common.completed"; // text of the timer after the end
    const char* tableCompleted = nullptr;       // other text in the standings; null = the same
    const char* missingTable = "Invalid leaderboard {0}";
    const char* notifications = nullptr;      // prefix of their keys; null = none
    const char *startReason, *completeReason; // for the start reward and the prize, in analytics

    // --- dates and state
    std::array<CupState, 4> states; // by their number in the save; any other number means Rest
    bool isExclusive = false;       // only one of the cups with this flag runs at a time
    bool allStartAtZero = false;    // else the opponents already have points when the player joins
    bool endsAnywhere = false;      // even while the player is in a level

    // --- its windows
    bool canPlayFromTable = false;     // the standings have a button for the next level
    bool playsOn = false;              // after the start reward, the next level begins
    bool showsFirstRewardOnly = false; // the prize is shown as the first reward of its chest
    bool keepsTable = false;           // the standings stay open while the prize is claimed
    bool resultsBeginAtPlayer = false; // after the end, the standings begin at the player's row

    // --- its button
    bool invitesFromButton = true; // the button exists before the player takes part
    bool showsBadge = true;        // the button has a badge if something is new, until it is pressed
    bool showsBadgeAtOnce = true;  // the badge appears right after the end of the cup; else at the next visit home
    bool keepsOldPlace = true;     // the button shows the old place until the new points arrive
    bool countsSeconds = false;

    // --- without a network
    bool needsInternet = false; // even for the invitation
    // What still works: the start reward, the standings, the place on the button, the result, and claiming the prize.
    bool givesOffline = false, showsTableOffline = false, showsPlaceOffline = false;
    OfflineResult resultOffline = OfflineResult::Hidden;
    bool paysOffline = false;
    bool closesOffline = false; // its windows close when the network is lost
};

} // namespace Dodi
