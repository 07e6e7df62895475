/*
 * Loads the friends who play the game, and keeps them in a list behind the player's own row.
 * RequestPlayers() first makes sure that the friends' ids are known, and FetchFriends() then asks
 * for their levels. The answer ends in SetPlayers(), which replaces the whole list and raises
 * PlayersListChanged. isFetching spans both steps, so that requests don't overlap.
 */
#include "features/friends/FriendsLeaderboardServer.h"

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
    return {.Name = ChooseAvatarController::PlayerName(),
            .Id = account.UserID(),
            .AvatarId = account.FacebookAvatar(),
            .Level = game.progress.CurrentMatch3LevelIndex(),
            .IsLocal = true};
}

void IFriendsLeaderboardServer::SetPlayers(std::vector<FriendsLeaderboardPlayer> newPlayers) {
    players = std::move(newPlayers);
    PlayersListChanged.Raise();
}

bool FriendsLeaderboardServer::LoggedIn() const {
    return game.online.Authorization().Account().AuthorizedBy == AuthorizedBy::Facebook;
}

void FriendsLeaderboardServer::LogIn() {
    if (!LoggedIn()) game.account.AuthButtonClicked(UiAuthProvider::Facebook);
}

void FriendsLeaderboardServer::RequestPlayers() {
    if (!LoggedIn()) return;
    // Gives the page the player's own row at once, before any answer.
    if (Players().empty()) SetPlayers({LocalPlayer()});
    // After an answer at 300 s, the next request is sent from 420 s on. A failed one sets no delay
    // and may be repeated at once.
    if (isFetching || App().clock.UnscaledNow() < nextFetchTime) return;
    isFetching = true;
    if (!game.online.Authorization().FacebookFriends.FriendIds().empty()) return FetchFriends();
    // The result is ignored on purpose of the flow: FetchFriends() must run even after a failure,
    // as its answer is what resets isFetching.
    game.online.SocialTournaments().TryRefreshFacebookFriends(lifetime.Guard([this](bool) { FetchFriends(); }));
}

void FriendsLeaderboardServer::FetchFriends() {
    game.online.SocialTournaments().GetFriends(lifetime.Guard([this](const auto& response) {
        isFetching = false;
        if (response) nextFetchTime = App().clock.UnscaledNow() + FetchFriendsMinDelaySeconds;
        if (response && response->friends)
            SetFriends(*response->friends);
        else
            RefreshLocalPlayer();
    }));
}

/// Updates the player's own row, and keeps the friends.
void FriendsLeaderboardServer::RefreshLocalPlayer() {
    auto newPlayers = Players();
    // The old own row is removed before the new one is inserted, so the player is never listed
    // twice.
    std::erase_if(newPlayers, &FriendsLeaderboardPlayer::IsLocal);
    newPlayers.insert(newPlayers.begin(), LocalPlayer());
    SetPlayers(std::move(newPlayers));
}

/// Takes over the friends from the server. Uses the names of the social network for those who have none.
void FriendsLeaderboardServer::SetFriends(const std::vector<ZephOnline::SocialTournamentsScoredUser>& friends) {
    const auto& profiles = SocialNetwork::Instance().friends;
    // The player must come first, because the stable sort of the rows relies on it for equal
    // levels.
    std::vector<FriendsLeaderboardPlayer> newPlayers{LocalPlayer()};
    for (auto& user : friends) {
        const auto profile = std::ranges::find(profiles, user.socialId, &Modules::General::SocialProfile::id);
        // A name of mere spaces counts as missing. Without a matching profile the server's name
        // stays as it is.
        const bool usesProfileName = Base::Trim(user.playerName).empty() && profile != profiles.end();
        const bool hasPicture =
            user.avatarType == ZephOnline::TypeOfAvatar::Facebook && !Base::Trim(user.avatar).empty();
        // Friends without a chosen picture are looked up by their social id instead. Levels are
        // forced into the range: 25000 becomes 20000, and -3 becomes 0.
        newPlayers.push_back({.Name = usesProfileName ? profile->name : user.playerName,
                              .Id = user.socialId,
                              .AvatarId = hasPicture ? user.avatar : user.socialId,
                              .Level = std::clamp(user.level, 0, HighestLevel)});
    }
    SetPlayers(std::move(newPlayers));
}

} // namespace Dodi
