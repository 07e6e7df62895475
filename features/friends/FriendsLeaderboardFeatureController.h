/*
 * Declares the feature behind the friends' tab, which owns the controller that supplies the rows.
 * Its config and its saved state add no fields of their own.
 */
#pragma once

#include "features/GameFeature.h"
#include "features/friends/FriendsLeaderboardController.h"

namespace Dodi {

class FriendsLeaderboardConfig final : public RemoteConfigForControllerWithInstance<FriendsLeaderboardConfig> {};

class FriendsLeaderboardStateStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "FriendsLeaderboard";
    static constexpr int StorageVersion = 1;
    void Describe(Base::Fields&) override {}
};

/// Adds the tab with the player's friends to the leaderboards.
class FriendsLeaderboardFeatureController final
    : public GameFeature<FriendsLeaderboardConfig, FriendsLeaderboardStateStorage>,
      public IFriendsHandler,
      public IEnterMetaHandler,
      public IMatch3LevelCompleteHandler {
public:
    FriendsLeaderboardFeatureController(MainManager& game, const FriendsLeaderboardConfig& config);

    // EnterMeta() gives the tab a pointer to this member, so it must outlive the tab or be
    // replaced there by another SetObserver() call.
    FriendsLeaderboardController Friends;

    void EnterMeta(GameState from) override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
};

} // namespace Dodi
