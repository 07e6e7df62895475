/*
 * Switches a leaderboard tab between the list of friends and the invitation to sign in.
 * SetObserver() connects it to a controller, whose Changed signal then leads to Refresh().
 */
#include "features/friends/FriendsLeaderboard.h"

#include "engine/ui/Button.h"
#include "features/friends/FriendsLeaderboardController.h"
#include "features/leaderboards/LeaderBoardsWidget.h"

namespace Dodi {

void FriendsLeaderboard::Describe(Base::Fields& f) { FIELDS(f, logInFrame, playersList, logInButton); }

void FriendsLeaderboard::Created() {
    connections += logInButton->Clicked.Subscribe([this] {
        if (friends) friends->TryLogIn();
    });
}

void FriendsLeaderboard::SetObserver(FriendsLeaderboardController* newFriends) {
    friends = newFriends;
    // Drops the old subscription first, so that a former controller can't refresh the tab after a
    // change to null.
    changes = {};
    if (friends) changes = friends->Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

void FriendsLeaderboard::Refresh() const {
    const bool isSignedIn = friends && friends->IsLoggedIn();
    logInFrame->SetActive(!isSignedIn);
    playersList->Object().SetActive(isSignedIn);
    if (isSignedIn) playersList->Show(friends->GetPlayersData());
}

} // namespace Dodi
