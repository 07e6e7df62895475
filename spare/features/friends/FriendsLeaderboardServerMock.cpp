/*
 * Plays the social network for the friends' leaderboard: the login state and the players live in
 * one object of the application, and answers come from delayed routines. A request made before the
 * login has finished gets no answer.
 */
#include "spare/features/friends/FriendsLeaderboardServerMock.h"

#include "base/Guid.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "meta/MainManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

namespace {

/// Made-up state of the social network, until the game is closed.
struct InventedNetwork {
    bool isLoggedIn = false;
    std::vector<FriendsLeaderboardPlayer> players;
};

// Takes the callback by value, so that the coroutine keeps its own copy during the wait.
Engine::Routine AfterASecond(std::function<void()> callback) {
    co_await Engine::Seconds(1);
    callback();
}

} // namespace

bool FriendsLeaderboardServerMock::LoggedIn() const { return App().The<InventedNetwork>().isLoggedIn; }

void FriendsLeaderboardServerMock::LogIn() {
    responses.Start([] { return AfterASecond([] { App().The<InventedNetwork>().isLoggedIn = true; }); });
}

void FriendsLeaderboardServerMock::RequestPlayers() {
    constexpr int friendsCount = 9, levelSpread = 20;
    const auto respond = [this] {
        auto& inventedPlayers = App().The<InventedNetwork>().players;
        const int level = game.progress.CurrentMatch3LevelIndex();
        const auto& account = game.online.Authorization();
        // The list is filled once, so later answers repeat the same names and levels.
        if (inventedPlayers.empty())
            inventedPlayers.push_back(
                {.Name = account.UserName(), .Id = account.UserID(), .Level = level, .IsLocal = true});
        // The local player is in the list too, so `<=` gives ten entries: the player and nine
        // friends.
        while (std::ssize(inventedPlayers) <= friendsCount) {
            const std::string id = Base::NewGuid();
            // At level 5 the lower bound is 0 instead of -15.
            const int friendLevel = App().random.Integer(std::max(0, level - levelSpread), level + levelSpread);
            inventedPlayers.push_back({.Name = "Player " + id.substr(0, 4), .Id = id, .Level = friendLevel});
        }
        SetPlayers(inventedPlayers);
    };
    if (LoggedIn()) responses.Start([respond] { return AfterASecond(respond); });
}

} // namespace Dodi
