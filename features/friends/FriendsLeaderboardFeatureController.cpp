/*
 * Connects the friends' tab with its controller on each entry to the meta game, and requests the
 * friends there.
 */
#include "features/friends/FriendsLeaderboardFeatureController.h"

#include "engine/ui/Button.h"
#include "features/friends/FriendsLeaderboard.h"
#include "features/leaderboards/LeaderBoardsWidget.h"
#include "meta/MainManager.h"
#include "meta/account/ZephOnlineManager.h"

namespace Dodi {

FriendsLeaderboardFeatureController::FriendsLeaderboardFeatureController(MainManager& game,
                                                                         const FriendsLeaderboardConfig& config)
    : GameFeature("FriendsLeaderboardFeatureController", game, config), Friends(game) {}

void FriendsLeaderboardFeatureController::EnterMeta(GameState) {
    if (auto* boards = LeaderBoardsWidget::Find(game.ui)) {
        boards->Friends().SetObserver(&Friends);
        boards->SetAvailable(LeaderBoardsWidget::Tab::Friends, game.online.HasServer());
    }
    // May be called at every entry, because the server class ignores requests that come too early.
    Friends.RequestPlayers();
}

void FriendsLeaderboardFeatureController::CompleteMatch3(bool isWin, int) {
    // A win can change the player's own level, which is read anew for the rows, so a redraw is
    // enough and no request is sent.
    if (isWin && Friends.IsLoggedIn()) Friends.Changed.Raise();
}

} // namespace Dodi
