/*
 * Runs timed competitions on a world board and a region board, and turns their entries into ranked
 * tables. The saved StateType tells whether a competition has its own duration (InProgress) or
 * borrows times and score from the endless rounds (EndContent). EnterMeta() lets SetupBoards() end
 * and begin competitions, then hands both tables to the widget; Update() calls it when the time is
 * over. The tables are computed anew for each request, which may also assign and save levels of
 * opponents.
 */
#include "features/leaderboards/LeaderBoardsFeatureController.h"

#include "app/economy/Amounts.h"
#include "app/features/FeaturesManager.h"
#include "app/network/InternetManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Random.h"
#include "features/cups/EndContent.h"
#include "features/leaderboards/LeaderBoardsWidget.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "meta/match3/Match3Progress.h"

#include <algorithm>
#include <set>

namespace Dodi {

using enum LeaderBoardsEventState;
using Players = std::vector<LeaderboardPlayerResultInfo>;

void LeaderBoardsFeatureConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    REMOTE_FIELDS(f, ApplyRewardPriority, EndLevelAnimationOrder, ShowPriority, SpriteAtlas, WorldLeaderBoardId,
                  RegionLeaderBoardId);
    f.Remote("LevelRandomizer", LevelRandomizer, AnAmount).Remote("LeaderboardsSize", LeaderboardsSize, AnAmount);
    f.Remote("EventDurationTimeInDays", EventDurationTimeInDays, APositiveAmount);
}

void LeaderBoardsStorage::Describe(Base::Fields& f) {
    f("StartTime", StartTime)("EndTime", EndTime)("StateType", StateType)("Levels", Levels);
    f("LeaderBoardsEventId", LeaderBoardsEventId);
}

LeaderBoardsFeatureController::LeaderBoardsFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                                             const LeaderBoardsFeatureConfig& config)
    : GameFeature("LeaderBoardsFeatureController", game, config), leaderboards(leaderboards) {
    // The condition is stored with the application and not with this controller, so the lambda
    // that captures this is wrapped by lifetime. Inside it, this->game is needed because the plain
    // name would mean the constructor's parameter, which is not captured.
    LeaderBoardsWidget::VisibilityCondition() =
        lifetime.Guard([this] { return Activated() && this->game.internet.IsInternetAvailable(); });
}

/// Shows changes of the player's profile in the tables at once.
void LeaderBoardsFeatureController::Begin() {
    // The subscriptions are collected in profileChanges, which End() clears.
    auto& profile = CommonSavedData::Events();
    for (auto* changed : {&profile.OnNicknameChanged, &profile.OnAvatarChanged, &profile.OnProfileFrameChanged,
                          &profile.OnProfileNameColorChanged})
        profileChanges += changed->Subscribe([this](auto&) {
            // Refresh() is used rather than Setup(), so a new nickname does not throw the player
            // back to the first tab.
            if (const auto* boards = LeaderBoardsWidget::Find(game.ui))
                boards->Refresh(WorldPlayers(), RegionPlayers());
        });
}

// --- dates

std::vector<LocalLeaderboard*> LeaderBoardsFeatureController::GetOrInitializeBoards() const {
    std::vector<LocalLeaderboard*> boards;
    for (auto& id : {config.WorldLeaderBoardId, config.RegionLeaderBoardId}) {
        auto* board = leaderboards.GetLeaderboardInstance(id);
        // A missing board is created with the saved dates, so StartTime and EndTime must be set
        // before this method is called for a new competition.
        if (!board) board = leaderboards.InitializeLeaderboard(id, {save.StartTime, save.EndTime});
        // Boards that could not be created are left out, so callers can use the pointers without a
        // check.
        if (board) boards.push_back(board);
    }
    return boards;
}

const EndContentEventController* LeaderBoardsFeatureController::RunningRounds() const {
    const auto* rounds = game.features.FindFeature<EndContentEventController>();
    if (!rounds || rounds->State() != CupState::InProgress) return nullptr;
    const auto& times = game.storage.GetOrCreateItem<EndContentEventStorage>();
    // The start belongs to the event, the end does not: at exactly EndTime the rounds no longer
    // count as running.
    return times.StartTime <= game.now() && game.now() < times.EndTime ? rounds : nullptr;
}

std::vector<RunningEvent> LeaderBoardsFeatureController::RunningEvents() {
    // A competition that follows the endless rounds is not reported here, as its dates are those
    // of another event.
    if (save.StateType != InProgress) return {};
    // The duration is converted to minutes: 7 days are 24 * 60 * 7 = 10080.
    return {{save.EndTime, {.LongestMinutes = 24 * 60 * config.EventDurationTimeInDays}}};
}

void LeaderBoardsFeatureController::SetupBoards() {
    // The rounds are looked up only if the competition does not follow them already. Otherwise the
    // next line would end it at each call while they run.
    const auto* rounds = save.StateType != EndContent ? RunningRounds() : nullptr;
    // EndBoards() sets the state to None, so the code below goes on to begin the next competition
    // in the same call.
    if (save.StateType != None && (rounds || game.now() >= save.EndTime)) EndBoards();
    if (save.StateType != None) {
        GetOrInitializeBoards(); // after a restart of the game, they don't exist yet
        return;
    }

    const auto& times = game.storage.GetOrCreateItem<EndContentEventStorage>();
    // State and dates are written before the boards are requested, because GetOrInitializeBoards()
    // creates them with these dates.
    save.StateType = rounds ? EndContent : InProgress;
    save.StartTime = rounds ? times.StartTime : game.now();
    save.EndTime = rounds ? times.EndTime : game.now() + Base::TimeSpan::FromDays(config.EventDurationTimeInDays);
    for (auto* board : GetOrInitializeBoards()) {
        board->SetDifficulty(leaderboards.LevelDifficulty(), 0);
        // Points won in the rounds before this competition began are credited at once. Without
        // rounds, the player starts at 0 and is ranked by level.
        board->SubmitPlayerScore(rounds ? rounds->GetCurrentScore() : 0);
        board->RefreshLeaderboard(true);
    }
    MarkForSaving();
}

void LeaderBoardsFeatureController::EndBoards() {
    // After a restart, the boards are first created again with the old dates and then disposed of.
    // The id is passed as a string of its own, which does not depend on the board that goes away.
    for (auto* board : GetOrInitializeBoards()) leaderboards.DisposeLeaderboard(std::string(board->Id()));
    save.StateType = None;
    save.Levels.clear();
    ++save.LeaderBoardsEventId;
    MarkForSaving();
}

void LeaderBoardsFeatureController::CompleteMatch3(bool isWin, int) {
    // The board gets the difference between both totals: with 50 points in the rounds and 30 on
    // the board, 20 are submitted. Points missed earlier are thereby made up at the next win.
    const auto* rounds = isWin && save.StateType != None ? RunningRounds() : nullptr;
    if (!rounds) return;
    for (auto* board : GetOrInitializeBoards())
        board->SubmitPlayerScore(rounds->GetCurrentScore() - board->GetPlayer().score);
}

void LeaderBoardsFeatureController::Update() {
    // EnterMeta() sets a new EndTime, so this is false again at the next update. Without a current
    // home, the old competition stays until the meta game is entered.
    const bool isOver = save.StateType != None && game.now() >= save.EndTime;
    if (isOver && game.CurrentHome) EnterMeta({}); // begins the next competition, and shows it
}

// --- standings

void LeaderBoardsFeatureController::EnterMeta(GameState) {
    // The boards must exist before the tables are read, since Rows() returns an empty table for a
    // missing one.
    SetupBoards();
    if (const auto* boards = LeaderBoardsWidget::Find(game.ui)) boards->Setup(WorldPlayers(), RegionPlayers());
}

/// Returns the next level of the player or of an opponent. Opponents with points play the endless rounds, after the
/// last level. The others get a level at the first call, which is saved. It depends on their id, so that they keep it
/// in the next competition if they have no points there either.
int LeaderBoardsFeatureController::GetOrAssignLevel(const LeaderboardPlayerResultInfo& player) const {
    const auto* rounds = game.features.FindFeature<EndContentEventController>();
    const int lastLevel = rounds ? rounds->GetStartLevel() : 0;
    if (player.userId == LocalLeaderboard::PlayerId()) return game.progress.GetMainBranchLevelNumber();
    if (player.score > 0) return lastLevel + 1;
    const auto savedLevel =
        std::ranges::find(save.Levels, player.userId, &LeaderBoardsStorage::LeaderBoardsLevelInfo::Id);
    if (savedLevel != save.Levels.end()) return savedLevel->Level;
    // With a last level of 500 and a LevelRandomizer of 40, the bounds are 460 and 501. Without
    // the endless rounds lastLevel is 0, and both bounds become 1.
    const int level =
        Base::Random(player.userId).Integer(std::max(1, lastLevel - config.LevelRandomizer), lastLevel + 1);
    // Although the method is const, it changes the storage: merely reading a table can add levels
    // that have to be saved.
    save.Levels.push_back({player.userId, level});
    MarkForSaving();
    return level;
}

Players LeaderBoardsFeatureController::Rows(const std::string& id) const {
    const auto* board = leaderboards.GetLeaderboardInstance(id);
    Players rows = board ? board->GetLeaderboard(0, config.LeaderboardsSize) : Players();
    for (auto& row : rows) {
        row.level = GetOrAssignLevel(row);
        row.lowestLevel = config.StartEventTriggerData.Match3LevelIndex;
    }
    return rows;
}

Players LeaderBoardsFeatureController::Rank(Players rows) const {
    // The score outweighs the level: 30 points at level 501 come before 0 points at level 480, and
    // those before 0 points at level 470. On a full tie, the order of the rows is kept.
    std::ranges::stable_sort(rows, std::greater(), [](auto& row) { return std::pair(row.score, row.level); });
    // A size of 100 gives 99 rows. Sizes of 0 or less give 0 rows; without the lower limit, the
    // conversion to an unsigned type would yield a huge number.
    const auto rowCount = static_cast<std::size_t>(std::max(config.LeaderboardsSize, 1) - 1);
    // The minimum keeps resize() from filling a short table with empty rows.
    rows.resize(std::min(rows.size(), rowCount));
    for (std::size_t i = 0; i < rows.size(); ++i) rows[i].position = static_cast<int>(i) + 1;
    return rows;
}

/// Includes the players of the region; no player is listed twice.
Players LeaderBoardsFeatureController::WorldPlayers() const {
    Players rows = Rows(config.RegionLeaderBoardId);
    std::set<std::string> ids;
    for (auto& row : rows) ids.insert(row.userId);
    // insert() reports false for an id that is already present, so the region's row is kept and
    // the one from the world board is dropped. The merged rows are cut to the usual size by
    // Rank().
    std::ranges::copy_if(Rows(config.WorldLeaderBoardId), std::back_inserter(rows),
                         [&](auto& row) { return ids.insert(row.userId).second; });
    return Rank(std::move(rows));
}

Players LeaderBoardsFeatureController::RegionPlayers() const { return Rank(Rows(config.RegionLeaderBoardId)); }

} // namespace Dodi
