/*
 * Turns the server's list of players into sorted rows, and tells the page when to fetch them
 * again. Changed is raised after a new list, a change of the profile, or a sign-in or sign-out
 * found by the monitor. The rows are not stored: GetPlayersData() builds them anew from the list,
 * the saved profile and the level progress.
 */
#include "features/friends/FriendsLeaderboardController.h"

#include "app/storage/CommonStorage.h"
#include "engine/app/Application.h"
#include "features/friends/FacebookAvatarsLibrary.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "meta/MainManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"

#include <algorithm>

namespace Dodi {

FriendsLeaderboardController::FriendsLeaderboardController(MainManager& game) : game(game), server(game) {
    events += server.PlayersListChanged.Subscribe([this] {
        RequestAvatars();
        Changed.Raise();
    });
    auto& profile = CommonSavedData::Events();
    for (auto* changed : {&profile.OnNicknameChanged, &profile.OnAvatarChanged, &profile.OnProfileFrameChanged,
                          &profile.OnProfileNameColorChanged})
        events += changed->Subscribe([this](auto&) { Changed.Raise(); });
    monitor.Start([this] { return MonitorSignIn(); });
}

/// Checks once a second whether the player has signed in or out, which is possible at several places.
Engine::Routine FriendsLeaderboardController::MonitorSignIn() {
    for (bool wasSignedIn = false;; co_await Engine::Seconds(1)) {
        const bool isSignedIn = IsLoggedIn();
        // Starts from false, so a player who is already signed in causes a request on the first
        // pass. `continue` still runs the wait in the loop's header.
        if (std::exchange(wasSignedIn, isSignedIn) == isSignedIn) continue;
        RequestPlayers();
        Changed.Raise();
    }
}

std::vector<LeaderboardPlayerResultInfo> FriendsLeaderboardController::GetPlayersData() const {
    std::vector<LeaderboardPlayerResultInfo> rows;
    for (auto& player : server.Players()) {
        LeaderboardPlayerResultInfo row{player.IsLocal ? LocalLeaderboard::PlayerId() : player.Id, player.Name, "",
                                        player.AvatarId};
        // The player's own level comes from the progress, as the one in the list dates from the
        // last answer.
        row.level = player.IsLocal ? game.progress.CurrentMatch3LevelIndex() : player.Level;
        if (player.IsLocal) {
            // The saved avatar is a substitute for a missing picture from the social network,
            // while a saved name replaces the one in the list.
            if (player.AvatarId.empty()) row.avatarId = CommonSavedData::ProfileAvatar();
            if (const std::string name = CommonSavedData::ProfileName(); !name.empty()) row.userName = name;
            row.userFrameColor = CommonSavedData::ProfileFrame();
            row.userNameColor = CommonSavedData::ProfileNameColor();
        }
        rows.push_back(std::move(row));
    }
    // The sort keeps the player in front of friends with the same level.
    std::ranges::stable_sort(rows, std::greater(), &LeaderboardPlayerResultInfo::level);
    // Equal levels don't share a position: 12, 12 and 7 become 1, 2 and 3.
    for (std::size_t i = 0; i < rows.size(); ++i) rows[i].position = static_cast<int>(i) + 1;
    return rows;
}

void FriendsLeaderboardController::RequestAvatars() const {
    if (!IsLoggedIn()) return;
    // Cheap to repeat, since the library skips empty ids and pictures it has already loaded.
    for (auto& player : server.Players()) FacebookAvatarsLibrary::Instance().RequestAvatar(player.AvatarId);
}

} // namespace Dodi
