#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"

#include <string>
#include <vector>

namespace ZephOnline {
struct SocialTournamentsScoredUser;
}

namespace Dodi {

class MainManager;

struct FriendsLeaderboardPlayer {
    std::string Name, Id, AvatarId; // AvatarId belongs to the social network; may be empty
    std::int32_t Level = 0;
    bool IsLocal = false;
};

/// Source of the player's friends who play the game, too.
class IFriendsLeaderboardServer {
public:
    explicit IFriendsLeaderboardServer(MainManager& game) : game(game) {}
    virtual ~IFriendsLeaderboardServer() = default;

    Base::Signal<> PlayersListChanged;

    /// Returns the player, and then the friends. Empty before the first answer.
    const std::vector<FriendsLeaderboardPlayer>& Players() const { return players; }

    /// Returns true if the player is signed in to the social network.
    virtual bool LoggedIn() const = 0;
    virtual void LogIn() = 0;
    /// Loads the friends. Does nothing if the last answer is still recent.
    virtual void RequestPlayers() = 0;

protected:
    FriendsLeaderboardPlayer LocalPlayer() const;
    void SetPlayers(std::vector<FriendsLeaderboardPlayer> newPlayers);

    MainManager& game;

private:
    std::vector<FriendsLeaderboardPlayer> players;
};

class FriendsLeaderboardServer final : public IFriendsLeaderboardServer {
public:
    static constexpr int FetchFriendsMinDelaySeconds = 120;
    static constexpr int HighestLevel = 20'000; // higher levels are cut off as impossible

    using IFriendsLeaderboardServer::IFriendsLeaderboardServer;
    bool LoggedIn() const override;
    void LogIn() override;
    void RequestPlayers() override;

private:
    void FetchFriends();
    void RefreshLocalPlayer();
    void SetFriends(const std::vector<ZephOnline::SocialTournamentsScoredUser>& friends);

    bool isFetching = false;
    double nextFetchTime = 0;
    Base::Lifetime lifetime; // the server may answer after this object is gone
};

} // namespace Dodi
