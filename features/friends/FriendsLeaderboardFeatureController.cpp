#include "features/friends/FriendsLeaderboardFeatureController.h"

#include "engine/ui/Button.h"
#include "features/friends/FacebookAvatarsLibrary.h"
#include "features/friends/FriendsLeaderboard.h"
#include "features/leaderboards/LeaderBoardsWidget.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"

#include <algorithm>

namespace Dodi {

static std::unique_ptr<IFriendsLeaderboardServer> MakeServer(MainManager& game) {
    if (game.online.HasServer()) return std::make_unique<FriendsLeaderboardServer>(game);
    return std::make_unique<FriendsLeaderboardServerMock>(game);
}

FriendsLeaderboardFeatureController::FriendsLeaderboardFeatureController(MainManager& game,
                                                                         const FriendsLeaderboardConfig& config)
    : GameFeature("FriendsLeaderboardFeatureController", game, config), server(MakeServer(game)) {
    events += server->PlayersListChanged.Subscribe([this] {
        RequestAvatars();
        Changed.Raise();
    });
    for (auto* changed :
         {&CommonSavedData::Events().OnNicknameChanged, &CommonSavedData::Events().OnProfileNameColorChanged})
        events += changed->Subscribe([this](auto&) { Changed.Raise(); });
}

std::vector<LeaderboardPlayerResultInfo> FriendsLeaderboardFeatureController::GetPlayersData() const {
    std::vector<LeaderboardPlayerResultInfo> rows;
    for (auto& player : server->Players()) {
        LeaderboardPlayerResultInfo row{player.IsLocal ? LocalLeaderboard::PlayerId() : player.Id, player.Name, "",
                                        player.AvatarId};
        row.level = player.IsLocal ? game.progress.CurrentMatch3LevelIndex() : player.Level;
        if (player.IsLocal) {
            if (player.AvatarId.empty()) row.avatarId = CommonSavedData::ProfileAvatar();
            if (const std::string name = CommonSavedData::ProfileName(); !name.empty()) row.userName = name;
            row.userFrameColor = CommonSavedData::ProfileFrame();
            row.userNameColor = CommonSavedData::ProfileNameColor();
        }
        rows.push_back(std::move(row));
    }
    std::ranges::stable_sort(rows, std::greater(), &LeaderboardPlayerResultInfo::level); // the player comes first
    for (std::size_t i = 0; i < rows.size(); ++i) rows[i].position = static_cast<int>(i) + 1;
    return rows;
}

void FriendsLeaderboardFeatureController::RequestAvatars() const {
    if (!IsLoggedIn()) return;
    for (auto& player : server->Players()) FacebookAvatarsLibrary::Instance().RequestAvatar(player.AvatarId);
}

/// The player may sign in and out at several places.
void FriendsLeaderboardFeatureController::Update() {
    const double now = Engine::App().clock.UnscaledNow();
    if (now < nextLook) return;
    nextLook = now + 1;
    const bool isIn = IsLoggedIn();
    if (std::exchange(wasLoggedIn, isIn) == isIn) return;
    server->RequestPlayers();
    Changed.Raise();
}

void FriendsLeaderboardFeatureController::EnterMeta(GameState) {
    if (auto* boards = LeaderBoardsWidget::Find(game.ui)) {
        boards->Friends().SetObserver(this);
        boards->SetAvailable(LeaderBoardsWidget::Tab::Friends, true);
    }
    server->RequestPlayers();
}

void FriendsLeaderboardFeatureController::CompleteMatch3(bool isWin, int) {
    if (isWin && IsLoggedIn()) Changed.Raise();
}

} // namespace Dodi
