#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

#include <string>
#include <vector>

namespace ZephOnline {
struct SocialTournamentsScoredUser;
}

namespace Dodi {

class MainManager;

struct FriendsLeaderboardPlayer {
    std::string Name, Id, AvatarId; // the last one is of the social network, or empty
    std::int32_t Level = 0;
    bool IsLocal = false;
};

/// Knows the player's friends who play, too.
class IFriendsLeaderboardServer {
public:
    explicit IFriendsLeaderboardServer(MainManager& game) : game(game) {}
    virtual ~IFriendsLeaderboardServer() = default;

    Base::Signal<> PlayersListChanged;

    /// With the player himself, who comes first. None before anything is known.
    const std::vector<FriendsLeaderboardPlayer>& Players() const { return players; }

    /// Signed in to the social network.
    virtual bool LoggedIn() const = 0;
    virtual void LogIn() = 0;
    /// Those that are known are new enough for a while.
    virtual void RequestPlayers() = 0;

protected:
    FriendsLeaderboardPlayer LocalPlayer() const;
    void Change(std::vector<FriendsLeaderboardPlayer> newPlayers);

    MainManager& game;

private:
    std::vector<FriendsLeaderboardPlayer> players;
};

class FriendsLeaderboardServer final : public IFriendsLeaderboardServer {
public:
    static constexpr int FetchFriendsMinDelaySeconds = 120;
    static constexpr int HighestLevel = 20'000; // more than anybody can have played

    using IFriendsLeaderboardServer::IFriendsLeaderboardServer;
    bool LoggedIn() const override;
    void LogIn() override;
    void RequestPlayers() override;

private:
    void FetchFriends();
    void RenewPlayer();
    void FriendsCame(const std::vector<ZephOnline::SocialTournamentsScoredUser>& friends);

    bool isFetching = false;
    double nextFetch = 0;
    Base::Lifetime lifetime; // the server may answer later
};

/// For a game without a server: friends who are made up. It takes as long as a server, and all of them know the same.
class FriendsLeaderboardServerMock final : public IFriendsLeaderboardServer {
public:
    using IFriendsLeaderboardServer::IFriendsLeaderboardServer;
    bool LoggedIn() const override;
    void LogIn() override;
    void RequestPlayers() override;

private:
    Engine::OwnRoutines answers;
};

} // namespace Dodi
