#include "features/friends/FriendsLeaderboardServer.h"

#include "base/Guid.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "features/profile/ChooseAvatarController.h"
#include "meta/MainManager.h"
#include "meta/account/AccountSwitch.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/SettingsScreen.h"
#include "sdk/signin/SocialNetwork.h"

#include <algorithm>

namespace Dodi {

using Engine::App;
using Modules::General::SocialNetwork;

FriendsLeaderboardPlayer IFriendsLeaderboardServer::LocalPlayer() const {
    const auto& account = game.online.Authorization();
    return {ChooseAvatarController::PlayerName(), account.UserID(), account.FacebookAvatar(),
            game.progress.CurrentMatch3LevelIndex(), true};
}

void IFriendsLeaderboardServer::Change(std::vector<FriendsLeaderboardPlayer> newPlayers) {
    players = std::move(newPlayers);
    PlayersListChanged.Raise();
}

// --- with a server

bool FriendsLeaderboardServer::LoggedIn() const {
    return game.online.Authorization().Account().AuthorizedBy == AuthorizedBy::Facebook;
}

void FriendsLeaderboardServer::LogIn() {
    if (!LoggedIn()) game.account.AuthButtonClicked(UiAuthProvider::Facebook);
}

void FriendsLeaderboardServer::RequestPlayers() {
    if (!LoggedIn()) return;
    if (Players().empty()) Change({LocalPlayer()});
    if (isFetching || App().clock.UnscaledNow() < nextFetch) return;
    isFetching = true;
    if (!game.online.Authorization().FacebookFriends.FriendIds().empty()) return FetchFriends();
    game.online.SocialTournaments().TryRefreshFacebookFriends(lifetime.Guard([this](bool) { FetchFriends(); }));
}

void FriendsLeaderboardServer::FetchFriends() {
    game.online.SocialTournaments().GetFriends(lifetime.Guard([this](const auto& answer) {
        isFetching = false;
        if (answer) nextFetch = App().clock.UnscaledNow() + FetchFriendsMinDelaySeconds;
        answer && answer->friends ? FriendsCame(*answer->friends) : RenewPlayer();
    }));
}

/// Updates the player's own row, and keeps the friends.
void FriendsLeaderboardServer::RenewPlayer() {
    auto all = Players();
    std::erase_if(all, &FriendsLeaderboardPlayer::IsLocal);
    all.insert(all.begin(), LocalPlayer());
    Change(std::move(all));
}

/// Takes over the friends from the server. Uses the names of the social network for those who have none.
void FriendsLeaderboardServer::FriendsCame(const std::vector<ZephOnline::SocialTournamentsScoredUser>& friends) {
    const auto& profiles = SocialNetwork::Instance().friends;
    std::vector<FriendsLeaderboardPlayer> all{LocalPlayer()};
    for (auto& user : friends) {
        const auto profile = std::ranges::find(profiles, user.socialId, &Modules::General::SocialProfile::id);
        const bool isNameless = Base::Trim(user.playerName).empty() && profile != profiles.end();
        const bool hasPicture =
            user.avatarType == ZephOnline::TypeOfAvatar::Facebook && !Base::Trim(user.avatar).empty();
        all.push_back({isNameless ? profile->name : user.playerName, user.socialId,
                       hasPicture ? user.avatar : user.socialId, std::clamp(user.level, 0, HighestLevel)});
    }
    Change(std::move(all));
}

// --- without a server

namespace {

/// Made-up state of the social network, until the game is closed.
struct InventedNetwork {
    bool isLoggedIn = false;
    std::vector<FriendsLeaderboardPlayer> players;
};

Engine::Routine AfterASecond(std::function<void()> answer) {
    co_await Engine::Seconds(1);
    answer();
}

} // namespace

bool FriendsLeaderboardServerMock::LoggedIn() const { return App().The<InventedNetwork>().isLoggedIn; }

void FriendsLeaderboardServerMock::LogIn() {
    answers.Start([] { return AfterASecond([] { App().The<InventedNetwork>().isLoggedIn = true; }); });
}

void FriendsLeaderboardServerMock::RequestPlayers() {
    constexpr int friendsCount = 9, spread = 20;
    const auto answer = [this] {
        auto& all = App().The<InventedNetwork>().players;
        const int level = game.progress.CurrentMatch3LevelIndex();
        const auto& account = game.online.Authorization();
        if (all.empty()) all.push_back({account.UserName(), account.UserID(), "", level, true});
        while (std::ssize(all) <= friendsCount) {
            const std::string id = Base::NewGuid();
            const int itsLevel = App().random.Whole(std::max(0, level - spread), level + spread);
            all.push_back({"Player " + id.substr(0, 4), id, "", itsLevel});
        }
        Change(all);
    };
    if (LoggedIn()) answers.Start([answer] { return AfterASecond(answer); });
}

} // namespace Dodi
