#pragma once

#include "features/GameFeature.h"
#include "features/friends/FriendsLeaderboardServer.h"
#include "features/leaderboards/LocalLeaderboard.h"

namespace Dodi {

class FriendsLeaderboardConfig final : public RemoteConfigForControllerWithInstance<FriendsLeaderboardConfig> {};

class FriendsLeaderboardStateStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "FriendsLeaderboard";
    static constexpr int StorageVersion = 1;
    void Describe(Base::Fields&) override {}
};

/// Who of the player's friends has come how far? It is shown in his profile and among the other leaderboards.
class FriendsLeaderboardFeatureController final
    : public GameFeature<FriendsLeaderboardConfig, FriendsLeaderboardStateStorage>,
      public IFriendsHandler,
      public IUpdatable,
      public IEnterMetaHandler,
      public IMatch3LevelCompleteHandler {
public:
    FriendsLeaderboardFeatureController(MainManager& game, const FriendsLeaderboardConfig& config);

    /// Somebody has signed in or out, has come further, or is called differently.
    Base::Signal<> Changed;

    bool IsLoggedIn() const { return server->LoggedIn(); }
    void TryLogIn() { server->LogIn(); }
    /// The one who has come furthest is the first; of equal ones it is the player.
    std::vector<LeaderboardPlayerResultInfo> GetPlayersData() const;

    // --- moments of the game
    void Update() override;
    void EnterMeta(GameState from) override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;

private:
    void RequestAvatars() const;

    const std::unique_ptr<IFriendsLeaderboardServer> server;
    bool wasLoggedIn = false;
    double nextLook = 0;
    Base::Connections events;
};

} // namespace Dodi
