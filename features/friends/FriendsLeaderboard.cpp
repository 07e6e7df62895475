#include "features/friends/FriendsLeaderboard.h"

#include "engine/ui/Button.h"
#include "features/friends/FriendsLeaderboardController.h"
#include "features/leaderboards/LeaderBoardsWidget.h"

namespace Dodi {

void FriendsLeaderboard::Describe(Base::Fields& f) { FIELDS(f, logInFrame, playersList, logInButton); }

void FriendsLeaderboard::Created() {
    connections += logInButton->Clicked.Subscribe([this] {
        if (observer) observer->TryLogIn();
    });
}

void FriendsLeaderboard::SetObserver(FriendsLeaderboardController* newObserver) {
    observer = newObserver;
    changes = {};
    if (observer) changes = observer->Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

void FriendsLeaderboard::Refresh() const {
    const bool isIn = observer && observer->IsLoggedIn();
    logInFrame->SetActive(!isIn);
    playersList->Object().SetActive(isIn);
    if (isIn) playersList->Show(observer->GetPlayersData());
}

} // namespace Dodi
