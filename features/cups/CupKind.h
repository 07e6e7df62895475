#pragma once

#include "features/cups/CupConfig.h"

#include <array>

namespace Dodi {

/// How one cup differs from the others. What only one of them does stands in its own classes.
struct CupKind {
    enum class OfflineResult : std::uint8_t { Hidden, Refused, Shown };

    // --- what it is called
    const char* name; // in the log
    const char *startWindow, *leaderboardWindow, *startRewardWindow, *rewardWindow;
    const char* texts;                          // its terms begin with it
    const char* completed = "common.completed"; // said when its time is over
    const char* tableCompleted = nullptr;       // where the table says it in other words
    const char* missingTable = "Invalid leaderboard {0}";
    const char* notifications = nullptr; // their keys begin with it
    const char *startReason, *completeReason;

    // --- when it is
    std::array<CupState, 4> states; // by their numbers in the save; it rests with any other
    bool isAlone = false;           // of those that are, one runs at a time
    bool beginsTogether = false;    // nobody has points then
    bool endsAnywhere = false;      // also in a level

    // --- its windows
    bool canPlayFromTable = false; // the standings lead to the next level,
    bool playsOn = false;          // or the first reward does
    bool opensPrize = false;       // the player sees what lies on top in his chest, and gets the rest unseen
    bool keepsTable = false;       // below his chest until that has come; else it goes at once
    bool endsAtPlayer = false;     // the table stands at his line then; else it glides there

    // --- its button
    bool invitesFromButton = true; // which is there before he takes part, too
    bool callsPlayer = true;       // it has a mark when something is new or waits, until he touches it,
    bool callsAtOnce = true;       // and as soon as the cup ends; else from his next homecoming on
    bool keepsOldPlace = true;     // it says so until the points of the last level have reached it
    bool countsSeconds = false;

    // --- without a network
    bool needsInternet = false; // also to be told of it
    // The player may still see his first reward, the standings, his place on the button, and how it has ended; and take
    // his prize.
    bool givesOffline = false, showsTableOffline = false, showsPlaceOffline = false;
    OfflineResult resultOffline = OfflineResult::Hidden;
    bool paysOffline = false;
    bool closesOffline = false; // its windows go when the network does
};

} // namespace Dodi
