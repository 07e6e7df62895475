/*
 * Keeps the tables of competitions between the player and simulated opponents, and converts their
 * version 1 saves. The rows live in LocalLeaderboardsStorage under the competition's id, so the
 * object itself holds little more than its rules and clock. A result is applied to the live rows
 * and, if it is the player's own, also to the snapshot that stands in for them without a network.
 * It then goes to OnScored(), which picks rivals and restarts the timing. Reading goes through
 * Shown(), and a row becomes a full profile only at that point.
 */
#include "features/leaderboards/LocalLeaderboard.h"

#include "app/player/Players.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

// --- records

void LeaderboardPlayerInfo::Describe(Base::Fields& f) {
    f("userId", userId)("score", score)("isScoreFrozen", isScoreFrozen)("scoreChangedDate", scoreChangedDate);
}

// Position, score and date keep their defaults here; ToResult() fills them in from the saved row.
LeaderboardPlayerResultInfo LeaderboardPlayerResultInfo::OfPlayer() {
    return {.userId = LocalLeaderboard::PlayerId(),
            .userName = CommonSavedData::ProfileName(),
            .countryCode = "EN",
            .avatarId = CommonSavedData::ProfileAvatar(),
            .userFrameColor = CommonSavedData::ProfileFrame(),
            .userNameColor = CommonSavedData::ProfileNameColor()};
}

LeaderboardPlayerResultInfo LeaderboardPlayerResultInfo::OfBot(const BotPlayer& bot) {
    return {.userId = bot.UserId(),
            .userName = bot.Name(),
            .countryCode = "EN",
            .avatarId = bot.AvatarId(),
            .userFrameColor = bot.PlayerFrameColor(),
            .userNameColor = bot.PlayerNameColor()};
}

// Compares by userId, so that field has to be filled in before the call.
void LeaderboardPlayerResultInfo::RemoveOpponentColors() {
    if (userId != LocalLeaderboard::PlayerId()) userFrameColor = userNameColor = "";
}

void LeaderboardPlayerResultInfo::Describe(Base::Fields& f) {
    f("userId", userId)("userName", userName)("countryCode", countryCode)("avatarId", avatarId)(
        "userFrameColor", userFrameColor)("userNameColor", userNameColor)("position", position)("score", score)(
        "scoreChangedDate", scoreChangedDate)("isScoreFrozen", isScoreFrozen);
}

void DedicatedBot::Describe(Base::Fields& f) {
    f("initialPosition", initialPosition)("userId", userId)("actionsRemaingCount", actionsRemaingCount)(
        "breakthroughsRemaingCount", breakthroughsRemaingCount)(
        "loosesToBreakthroughsCount", loosesToBreakthroughsCount)("winsToBreakthroughsCount", winsToBreakthroughsCount)(
        "isActive", isActive)("isBreakthroughMode", isBreakthroughMode)("isOnCooldown", isOnCooldown)(
        "endCooldownTicks", endCooldownTicks)("botMultiplyScoreTrigger", botMultiplyScoreTrigger);
}

// Both storage versions describe their entries through this function, so a changed key also
// affects how version 1 saves are read.
void LocalLeaderboardData::Describe(Base::Fields& f) {
    f("players", players)("snapshot", snapshot)("dedicatedBots", dedicatedBots)("cooldownTimes", cooldownTimes)(
        "logicRepeatCounts", logicRepeatCounts)("leaderboardLevelDifficulty", leaderboardLevelDifficulty)(
        "leaderboardWinDifficulty", leaderboardWinDifficulty)("lastLocalPlayerScore", lastLocalPlayerScore)(
        "lastScoreToWin", lastScoreToWin)("lastTimeRefreshedSinceEventStarted", lastTimeRefreshedSinceEventStarted)(
        "lastTimeRefreshedSincePlayerScore", lastTimeRefreshedSincePlayerScore)("lastTimeUserScoreRefreshed",
                                                                                lastTimeUserScoreRefreshed)(
        "randomMinutesOnEventStartedIndexes", randomMinutesOnEventStartedIndexes)("lastBotIndex", lastBotIndex);
}

// Gives opponents new ids that are indexes into the list of names, numbered in table order.
// Returns false and changes nothing if the previous item is not of version 1.
bool LocalLeaderboardsStorage::MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) {
    const auto* old = dynamic_cast<const LocalLeaderboardsStorageV1*>(&previous);
    if (!old) return false;
    const auto* common = manager.GetItem<CommonStorage>();
    const std::string playerId = common ? common->UserId : "";
    constexpr int botCount = 2252;
    // The names are searched for anywhere in the competition's id, and the first match decides.
    // Other competitions start at a random index that leaves about 50 indexes before the numbering
    // wraps around to 0.
    const std::pair<const char*, int> fixedStarts[] = {
        {"world_lb", 0}, {"region_lb", 1101}, {"tournament_local_lb", 2101}};
    Leaderboards = old->Leaderboards;
    for (auto& [id, data] : Leaderboards) {
        const auto* fixed =
            std::ranges::find_if(fixedStarts, [&](auto& start) { return id.find(start.first) != std::string::npos; });
        int nextIndex = fixed != std::end(fixedStarts) ? fixed->second : Engine::App().random.Integer(0, botCount - 50);
        std::map<std::string, std::string> newIds;
        // The player's row keeps its id but still uses up an index. With a start of 1101 and the
        // rows opponent, player, opponent, the opponents become 1101 and 1103, and lastBotIndex
        // ends at 1103, so GetNextBotIndex() goes on with 1104.
        for (auto& player : data.players) {
            data.lastBotIndex = nextIndex;
            if (player.userId != playerId) player.userId = newIds[player.userId] = std::to_string(nextIndex);
            nextIndex = (nextIndex + 1) % botCount;
        }
        // A rival who is not in the table would join as a new player.
        std::erase_if(data.dedicatedBots, [&](auto& bot) { return !newIds.contains(bot.userId); });
        // Every rival left after the removal above has an entry in newIds, so this lookup cannot
        // insert an empty id.
        for (auto& bot : data.dedicatedBots) bot.userId = newIds[bot.userId];
    }
    return true;
}

// --- the competition

LocalLeaderboard::LocalLeaderboard(std::string newId, const LeaderboardInfo& info, Period period, bool isRunning,
                                   LeaderboardOrder order, CheckedTime now, const BotsService& bots)
    : id(std::move(newId)), info(info), period(period), order(order), now(std::move(now)), bots(bots),
      isRunning(isRunning) {
    // The info and bots passed in are kept as references and must outlive this object. Only a
    // competition that was not in the save yet is populated; a saved one continues with its rows.
    auto& leaderboards = Storage::GetOrCreate<LocalLeaderboardsStorage>().Leaderboards;
    if (leaderboards.try_emplace(id).second) {
        if (info.localLeaderboardInfo.isAutoPopulateOnInitialize) Populate();
        // The parameter has been moved from by now, so the time must come from the member.
        Data().lastTimeRefreshedSinceEventStarted = this->now();
        Save();
    }
    Update();
}

// Creates an empty entry if the id is missing. That is why SubmitScore() and SetScore() check
// isForgotten first: otherwise a late result would bring a deleted competition back into the save.
LocalLeaderboardData& LocalLeaderboard::Data() const {
    return Storage::GetOrCreate<LocalLeaderboardsStorage>().Leaderboards[id];
}

void LocalLeaderboard::Save() const { Storage::MarkForSaving<LocalLeaderboardsStorage>(); }

void LocalLeaderboard::Forget() {
    isForgotten = true;
    Storage::GetOrCreate<LocalLeaderboardsStorage>().Leaderboards.erase(id);
    Save();
}

std::string LocalLeaderboard::PlayerId() {
    const auto* common = Storage::Get<CommonStorage>();
    return common ? common->UserId : "";
}

// Continues after the last index used and wraps around: with 100 names, 99 is followed by 0. A
// random start is at most the count minus maxCapacity, so a table of 30 starts at 70 at the latest
// and fills up without wrapping. The count is at least 1, so the remainder never divides by zero.
int LocalLeaderboard::GetNextBotIndex() {
    const int count = std::max(static_cast<int>(bots.BotNameCount()), 1);
    int& lastIndex = Data().lastBotIndex;
    const int start = info.startBotIndex >= 0 ? info.startBotIndex
                                              : Engine::App().random.Integer(0, std::max(count - info.maxCapacity, 1));
    Save();
    return lastIndex = (lastIndex < 0 ? start : lastIndex + 1) % count;
}

// Tries each name at most once. The last candidate is returned without being tested, so callers
// must cope with an unsuitable one.
std::string LocalLeaderboard::GetNextBot(const std::function<bool(const std::string& id)>& isSuitable) {
    std::string id = std::to_string(GetNextBotIndex());
    for (std::size_t i = 1; i < bots.BotNameCount() && !isSuitable(id); ++i) id = std::to_string(GetNextBotIndex());
    return id;
}

// Takes maxCapacity - 1 opponents, which leaves one place for the player. The rows are not sorted
// here, since sorting would put the player first among equal scores of 0.
void LocalLeaderboard::Populate() {
    LocalLeaderboardData& data = Data();
    for (int i = 1; i < info.maxCapacity; ++i) data.players.push_back({std::to_string(GetNextBotIndex())});
    data.players.push_back({PlayerId()}); // last until someone scores
    OnScored(PlayerId(), 0);
}

// --- scores

/// Limits the score, so that the difference of two scores fits into an int.
bool LocalLeaderboard::ApplyScore(LeaderboardPlayerInfo& player, int score) const {
    using enum LeaderboardType;
    constexpr std::int64_t MaxScore = 1'000'000'000;
    const int oldScore = player.score;
    // The sum is formed in 64 bits, before the limit applies: 900,000,000 + 200,000,000 becomes
    // 1,000,000,000. Types other than Minimum, Maximum and Sum replace the old score.
    const std::int64_t newScore = info.leaderboardType == Minimum   ? std::min(oldScore, score)
                                  : info.leaderboardType == Maximum ? std::max(oldScore, score)
                                  : info.leaderboardType == Sum     ? std::int64_t{oldScore} + score
                                                                    : score;
    player.score = static_cast<int>(std::clamp(newScore, -MaxScore, MaxScore));
    return player.score != oldScore;
}

// Adding a row may reallocate the list, so references to other rows must not be kept across this
// call.
static LeaderboardPlayerInfo& FindOrAdd(std::vector<LeaderboardPlayerInfo>& players, const std::string& userId) {
    const auto known = std::ranges::find(players, userId, &LeaderboardPlayerInfo::userId);
    return known != players.end() ? *known : players.emplace_back(LeaderboardPlayerInfo{userId});
}

/// Moves a row to the end, so that the next sort places it behind rows with an equal result.
static LeaderboardPlayerInfo& MoveToEnd(std::vector<LeaderboardPlayerInfo>& players, LeaderboardPlayerInfo& player) {
    // The row must be an element of this very list, because its index comes from its address.
    // Moving B in A, B, C, D gives A, C, D, B; the old reference then points to C, so callers must
    // use the returned one.
    const auto row = players.begin() + (&player - players.data());
    std::rotate(row, row + 1, players.end());
    return players.back();
}

bool LocalLeaderboard::Submit(Players& players, const std::string& userId, int score) const {
    const bool hasChanged = ApplyScore(FindOrAdd(players, userId), score);
    // An unchanged score leaves the order alone, so a result of 0 added to a sum does not move the
    // player up from the last place of a new competition.
    if (hasChanged) SortPlayers(players);
    return hasChanged;
}

void LocalLeaderboard::SubmitScore(const std::string& userId, int score) {
    if (isForgotten) return;
    LocalLeaderboardData& data = Data();
    Submit(data.players, userId, score);
    // Only the player's own results reach the snapshot; opponents stay there as they were when the
    // network was lost.
    if (userId == PlayerId() && !data.snapshot.empty()) Submit(data.snapshot, userId, score);
    OnScored(userId, score);
}

void LocalLeaderboard::SubmitPlayerScore(int score) {
    // Must be read before the result is applied, as ResubmitPlayerScore() goes back to this value.
    previousScore = GetPlayer().score;
    SubmitScore(PlayerId(), score);
}

// Restores the earlier score, then applies the new result by the usual rule. With Sum, 100 and a
// result of 20 give 120; resubmitting 30 goes back to 100 and gives 130. It can be repeated, but
// needs an earlier SubmitPlayerScore() on this same object, since previousScore is not saved.
void LocalLeaderboard::ResubmitPlayerScore(int score) {
    SetScore(PlayerId(), previousScore);
    SubmitScore(PlayerId(), score);
}

void LocalLeaderboard::SetScore(const std::string& userId, int score) {
    if (isForgotten) return;
    LocalLeaderboardData& data = Data();
    for (Players* players : {&data.players, &data.snapshot}) {
        if (players == &data.snapshot && (data.snapshot.empty() || userId != PlayerId())) continue;
        LeaderboardPlayerInfo& player = MoveToEnd(*players, FindOrAdd(*players, userId));
        player.score = score;
        // The old date belonged to the old score. With ScoreAndDate, 0 sorts ahead of known dates
        // until SetScoreRefreshedDate() sets a new one.
        player.scoreChangedDate = 0;
        SortPlayers(*players);
    }
    OnScored(userId, score);
}

// The score is the value handed in, not the resulting total: adding 20 to a sum of 100 records 20
// as lastLocalPlayerScore. A competition that is not running only saves, without touching rivals
// or times.
void LocalLeaderboard::OnScored(const std::string& userId, int score) {
    if (!isRunning) return Save();
    LocalLeaderboardData& data = Data();
    if (userId == PlayerId()) {
        data.lastLocalPlayerScore = score;
        // While the device has lost its date, the earlier times are kept, as the current one would
        // lie long before the competition.
        if (!IsDateLost()) data.lastTimeUserScoreRefreshed = data.lastTimeRefreshedSincePlayerScore = now();
        if (data.dedicatedBots.empty()) TakeDedicatedBots();
        for (auto& bot : data.dedicatedBots) bot.nextBreakthrough = {};
    }
    CheckActivationDedicatedBots();
    Save();
}

// Only marks the live row. SubmitScore() and SetScore() do not look at the mark and still change a
// frozen score.
void LocalLeaderboard::FreezeScore(const std::string& userId, bool isFrozen) {
    auto& players = Data().players;
    const auto player = std::ranges::find(players, userId, &LeaderboardPlayerInfo::userId);
    if (player == players.end())
        return Engine::Log::Warning(
            Base::Format("Trying to freeze the score for non-existing user with userId '{0}'", userId));
    player->isScoreFrozen = isFrozen;
    Save();
}

void LocalLeaderboard::SetScoreRefreshedDate(const std::string& userId, DateTime time) {
    bool isKnown = false;
    for (Players* players : {&Data().snapshot, &Data().players}) {
        const auto player = std::ranges::find(*players, userId, &LeaderboardPlayerInfo::userId);
        if (player == players->end()) continue;
        isKnown = true;
        // An unchanged date must not move the row, or repeated calls would push it behind others
        // with an equal result.
        if (player->scoreChangedDate == time.Ticks()) continue;
        MoveToEnd(*players, *player).scoreChangedDate = time.Ticks();
        SortPlayers(*players);
    }
    if (!isKnown)
        Engine::Log::Warning(
            Base::Format("Trying to set refreshed data for non-existing user with userId '{0}'", userId));
    Save();
}

// Compares score, then date if the order asks for it, then puts the player before opponents;
// remaining ties keep their order, on which MoveToEnd() relies. Scores of 70, 50 (opponent) and 50
// (player) end up as 70, player, opponent. The score is negated in 64 bits because the lowest int
// has no positive counterpart, and SetScore() sets no limit.
void LocalLeaderboard::SortPlayers(Players& players) const {
    const std::string playerId = PlayerId();
    std::ranges::stable_sort(players, {}, [&](auto& player) {
        return std::tuple(-static_cast<std::int64_t>(player.score),
                          order == LeaderboardOrder::ScoreAndDate ? player.scoreChangedDate : 0,
                          player.userId != playerId);
    });
}

void LocalLeaderboard::Sort() {
    LocalLeaderboardData& data = Data();
    for (Players* players : {&data.players, &data.snapshot}) SortPlayers(*players);
}

// --- standings

const LocalLeaderboard::Players& LocalLeaderboard::Shown() const {
    // An empty snapshot means that the live standings are shown; there is no separate flag for
    // being offline.
    const LocalLeaderboardData& data = Data();
    return data.snapshot.empty() ? data.players : data.snapshot;
}

LeaderboardPlayerResultInfo LocalLeaderboard::ToResult(const LeaderboardPlayerInfo& player, int position) const {
    const bool isPlayer = player.userId == PlayerId();
    auto result = isPlayer ? LeaderboardPlayerResultInfo::OfPlayer()
                           : LeaderboardPlayerResultInfo::OfBot(bots.GetOrCreateBot(player.userId));
    result.position = position;
    result.score = player.score;
    result.scoreChangedDate = player.scoreChangedDate;
    result.isScoreFrozen = player.isScoreFrozen;
    return result;
}

// startPosition counts from 0 and must not be negative, while the positions in the results count
// from 1. A start at or past the end gives an empty list.
std::vector<LeaderboardPlayerResultInfo> LocalLeaderboard::GetLeaderboard(int startPosition,
                                                                          int maxResultsCount) const {
    std::vector<LeaderboardPlayerResultInfo> results;
    const Players& players = Shown();
    const int end = std::min(static_cast<int>(players.size()), startPosition + maxResultsCount);
    for (int i = startPosition; i < end; ++i) results.push_back(ToResult(players[static_cast<std::size_t>(i)], i + 1));
    return results;
}

std::vector<LeaderboardPlayerResultInfo> LocalLeaderboard::GetLeaderboardAroundPlayer(const std::string& userId,
                                                                                      int maxResultsCount) const {
    const Players& players = Shown();
    const auto player = std::ranges::find(players, userId, &LeaderboardPlayerInfo::userId);
    // For an unknown player the index equals the number of rows, so the result is empty.
    // GetPlayer() and ReportMissing() depend on this.
    return GetLeaderboard(static_cast<int>(player - players.begin()), maxResultsCount);
}

LeaderboardPlayerResultInfo LocalLeaderboard::GetPlayer(const std::string& userId) const {
    const auto rows = GetLeaderboardAroundPlayer(userId, 1);
    return rows.empty() ? LeaderboardPlayerResultInfo() : rows.front();
}

void LocalLeaderboard::ReportMissing(std::initializer_list<std::string> userIds) const {
    for (const std::string& id : userIds)
        if (GetLeaderboardAroundPlayer(id, 1).empty())
            Engine::Log::Error(Base::Format("Leaderboard {0} has no results", Id()));
}

// Stops the opponents first, then drops the snapshot, so that the standings shown are the live
// ones.
void LocalLeaderboard::Settle() {
    SetRunning(false);
    InternetStatusChanged(true);
}

void LocalLeaderboard::InternetStatusChanged(bool isOnline) {
    LocalLeaderboardData& data = Data();
    // Nothing to do if the snapshot already fits the status. A repeated loss of the network
    // therefore keeps the first snapshot instead of replacing it with newer scores.
    if (isOnline == data.snapshot.empty()) return;
    Engine::Log::Warning(Base::Format("InternetManager_InternetStatusChanged: {0}", isOnline));
    data.snapshot = isOnline ? Players() : data.players;
    if (isOnline) Sort();
    Save();
}

} // namespace Dodi
