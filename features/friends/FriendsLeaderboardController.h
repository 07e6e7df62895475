#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/friends/FriendsLeaderboardServer.h"

namespace Dodi {

struct LeaderboardPlayerResultInfo;

/// Levels of the player's friends, for a page that shows them. Each page has its own controller, which sends its own
/// requests.
class FriendsLeaderboardController {
public:
    explicit FriendsLeaderboardController(MainManager& game);
    FriendsLeaderboardController(const FriendsLeaderboardController&) = delete;

    /// Raised when the player has signed in or out, when friends were loaded, and when the player's own row has
    /// changed.
    Base::Signal<> Changed;

    bool IsLoggedIn() const { return server.LoggedIn(); }
    void TryLogIn() { server.LogIn(); }
    void RequestPlayers() { server.RequestPlayers(); }
    /// Returns the player and their friends, the highest level first. Of equal levels the player comes first.
    std::vector<LeaderboardPlayerResultInfo> GetPlayersData() const;

private:
    Engine::Routine MonitorSignIn();
    void RequestAvatars() const;

    MainManager& game;
    FriendsLeaderboardServer server;
    Engine::OwnRoutine monitor;
    Base::Connections events;
};

} // namespace Dodi
