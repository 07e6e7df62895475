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

void LeaderboardPlayerResultInfo::Describe(Base::Fields& f) {
    f("userId", userId)("userName", userName)("countryCode", countryCode)("avatarId", avatarId);
    f("userFrameColor", userFrameColor)("userNameColor", userNameColor)("position", position)("score", score);
    f("scoreChangedDate", scoreChangedDate)("isScoreFrozen", isScoreFrozen);
}

void DedicatedBot::Describe(Base::Fields& f) {
    f("initialPosition", initialPosition)("userId", userId)("actionsRemaingCount", actionsRemaingCount);
    f("breakthroughsRemaingCount", breakthroughsRemaingCount)("loosesToBreakthroughsCount", loosesToBreakthroughsCount);
    f("winsToBreakthroughsCount", winsToBreakthroughsCount)("isActive", isActive);
    f("isBreakthroughMode", isBreakthroughMode)("isOnCooldown", isOnCooldown)("endCooldownTicks", endCooldownTicks);
    f("botMultiplyScoreTrigger", botMultiplyScoreTrigger);
}

void LocalLeaderboardData::Describe(Base::Fields& f) {
    f("players", players)("snapshot", snapshot)("dedicatedBots", dedicatedBots)("cooldownTimes", cooldownTimes);
    f("logicRepeatCounts", logicRepeatCounts)("leaderboardLevelDifficulty", leaderboardLevelDifficulty);
    f("leaderboardWinDifficulty", leaderboardWinDifficulty)("lastLocalPlayerScore", lastLocalPlayerScore);
    f("lastScoreToWin", lastScoreToWin)("lastTimeRefreshedSinceEventStarted", lastTimeRefreshedSinceEventStarted);
    f("lastTimeRefreshedSincePlayerScore", lastTimeRefreshedSincePlayerScore);
    f("lastTimeUserScoreRefreshed", lastTimeUserScoreRefreshed);
    f("randomMinutesOnEventStartedIndexes", randomMinutesOnEventStartedIndexes)("lastBotIndex", lastBotIndex);
}

bool LocalLeaderboardsStorage::MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) {
    const auto* old = dynamic_cast<const LocalLeaderboardsStorageV1*>(&previous);
    if (!old) return false;
    const auto* common = manager.GetItem<CommonStorage>();
    const std::string playerId = common ? common->UserId : "";
    constexpr int botCount = 2252;
    const std::pair<const char*, int> fixedStarts[] = {
        {"world_lb", 0}, {"region_lb", 1101}, {"tournament_local_lb", 2101}};
    Leaderboards = old->Leaderboards;
    for (auto& [id, data] : Leaderboards) {
        const auto* fixed =
            std::ranges::find_if(fixedStarts, [&](auto& start) { return id.find(start.first) != std::string::npos; });
        int next = fixed != std::end(fixedStarts) ? fixed->second : Engine::App().random.Whole(0, botCount - 50);
        std::map<std::string, std::string> newIds;
        for (auto& player : data.players) {
            data.lastBotIndex = next;
            if (player.userId != playerId) player.userId = newIds[player.userId] = std::to_string(next);
            next = (next + 1) % botCount;
        }
        // One who stands in no row would join as a new one.
        std::erase_if(data.dedicatedBots, [&](auto& bot) { return !newIds.contains(bot.userId); });
        for (auto& bot : data.dedicatedBots) bot.userId = newIds[bot.userId];
    }
    return true;
}

// --- the competition

LocalLeaderboard::LocalLeaderboard(std::string newId, const LeaderboardInfo& info, Period period, bool isRunning,
                                   LeaderboardOrder order, CheckedTime now, const BotsService& bots)
    : id(std::move(newId)), info(info), period(period), order(order), now(std::move(now)), bots(bots),
      isRunning(isRunning) {
    auto& all = Storage::GetOrCreate<LocalLeaderboardsStorage>().Leaderboards;
    if (all.try_emplace(id).second) {
        if (info.localLeaderboardInfo.isAutoPopulateOnInitialize) Populate();
        Data().lastTimeRefreshedSinceEventStarted = this->now();
        Save();
    }
    Update();
}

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

int LocalLeaderboard::GetNextBotIndex() {
    const int count = std::max(static_cast<int>(bots.BotNameCount()), 1);
    int& last = Data().lastBotIndex;
    const int start = info.startBotIndex >= 0 ? info.startBotIndex
                                              : Engine::App().random.Whole(0, std::max(count - info.maxCapacity, 1));
    return last = (last < 0 ? start : last + 1) % count;
}

void LocalLeaderboard::Populate() {
    LocalLeaderboardData& data = Data();
    for (int i = 1; i < info.maxCapacity; ++i) data.players.push_back({std::to_string(GetNextBotIndex())});
    data.players.push_back({PlayerId()});
    SortPlayers(data.players);
    HasScored(PlayerId(), 0);
}

// --- scores

bool LocalLeaderboard::Add(LeaderboardPlayerInfo& player, int score) const {
    using enum LeaderboardType;
    const int old = player.score;
    player.score = info.leaderboardType == Minimum   ? std::min(old, score)
                   : info.leaderboardType == Maximum ? std::max(old, score)
                   : info.leaderboardType == Sum     ? old + score
                                                     : score;
    return player.score != old;
}

bool LocalLeaderboard::Submit(Players& players, const std::string& userId, int score) const {
    auto player = std::ranges::find(players, userId, &LeaderboardPlayerInfo::userId);
    if (player == players.end()) player = players.insert(player, {userId});
    const bool hasChanged = Add(*player, score);
    SortPlayers(players);
    return hasChanged;
}

void LocalLeaderboard::SubmitScore(const std::string& userId, int score) {
    if (isForgotten) return;
    LocalLeaderboardData& data = Data();
    Submit(data.players, userId, score);
    if (userId == PlayerId() && !data.snapshot.empty()) Submit(data.snapshot, userId, score);
    HasScored(userId, score);
}

void LocalLeaderboard::SetScore(const std::string& userId, int score) {
    if (isForgotten) return;
    LocalLeaderboardData& data = Data();
    for (Players* players : {&data.players, &data.snapshot}) {
        if (players == &data.snapshot && (data.snapshot.empty() || userId != PlayerId())) continue;
        auto player = std::ranges::find(*players, userId, &LeaderboardPlayerInfo::userId);
        if (player == players->end()) player = players->insert(player, {userId});
        player->score = score;
        player->scoreChangedDate = 0;
        SortPlayers(*players);
    }
    HasScored(userId, score);
}

void LocalLeaderboard::HasScored(const std::string& userId, int score) {
    if (!isRunning) return Save();
    LocalLeaderboardData& data = Data();
    if (userId == PlayerId()) {
        data.lastLocalPlayerScore = score;
        data.lastTimeUserScoreRefreshed = data.lastTimeRefreshedSincePlayerScore = now();
        if (data.dedicatedBots.empty()) TakeDedicatedBots();
        for (auto& bot : data.dedicatedBots) bot.nextBreakthrough = {};
    }
    CheckActivationDedicatedBots();
    Save();
}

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
        for (auto& player : *players)
            if (player.userId == userId) player.scoreChangedDate = time.Ticks(), isKnown = true;
        SortPlayers(*players);
    }
    if (!isKnown)
        Engine::Log::Warning(
            Base::Format("Trying to set refreshed data for non-existing user with userId '{0}'", userId));
    Save();
}

void LocalLeaderboard::SortPlayers(Players& players) const {
    const std::string playerId = PlayerId();
    std::ranges::stable_sort(players, {}, [&](auto& player) {
        return std::tuple(-static_cast<std::int64_t>(player.score),
                          order == LeaderboardOrder::ScoreAndDate ? player.scoreChangedDate : 0,
                          player.userId != playerId);
    });
}

void LocalLeaderboard::Sort() { SortPlayers(Data().players); }

// --- what is seen

const LocalLeaderboard::Players& LocalLeaderboard::Shown() const {
    const LocalLeaderboardData& data = Data();
    return data.snapshot.empty() ? data.players : data.snapshot;
}

LeaderboardPlayerResultInfo LocalLeaderboard::ToResult(const LeaderboardPlayerInfo& player, int position) const {
    LeaderboardPlayerResultInfo result{player.userId};
    result.countryCode = "EN";
    result.position = position;
    result.score = player.score;
    result.scoreChangedDate = player.scoreChangedDate;
    result.isScoreFrozen = player.isScoreFrozen;
    if (player.userId == PlayerId()) {
        result.userName = CommonSavedData::ProfileName();
        result.avatarId = CommonSavedData::ProfileAvatar();
        result.userFrameColor = CommonSavedData::ProfileFrame();
        result.userNameColor = CommonSavedData::ProfileNameColor();
    } else {
        const BotPlayer bot = bots.GetOrCreateBot(player.userId);
        result.userName = bot.Name();
        result.avatarId = bot.AvatarId();
        result.userFrameColor = bot.PlayerFrameColor();
        result.userNameColor = bot.PlayerNameColor();
    }
    return result;
}

std::vector<LeaderboardPlayerResultInfo> LocalLeaderboard::GetLeaderboard(int startPosition,
                                                                          int maxResultsCount) const {
    std::vector<LeaderboardPlayerResultInfo> results;
    const Players& players = Shown();
    const int end = std::min(static_cast<int>(players.size()), startPosition + maxResultsCount);
    for (int i = startPosition; i < end; ++i) results.push_back(ToResult(players[static_cast<std::size_t>(i)], i + 1));
    return results;
}

LeaderboardPlayerResultInfo LocalLeaderboard::GetPlayer(const std::string& userId) const {
    const Players& players = Shown();
    const auto player = std::ranges::find(players, userId, &LeaderboardPlayerInfo::userId);
    if (player == players.end()) return {};
    return ToResult(*player, static_cast<int>(player - players.begin()) + 1);
}

void LocalLeaderboard::InternetStatusChanged(bool isThere) {
    LocalLeaderboardData& data = Data();
    if (isThere == data.snapshot.empty()) return;
    data.snapshot = isThere ? Players() : data.players;
    Save();
}

// --- opponents

void LocalLeaderboard::SetDifficulty(int levelDifficulty, int winDifficulty) {
    Data().leaderboardLevelDifficulty = levelDifficulty;
    Data().leaderboardWinDifficulty = winDifficulty;
    Save();
}

void LocalLeaderboard::SetScoreToWin(int score) {
    Data().lastScoreToWin = score;
    Save();
}

void LocalLeaderboard::SetForceWinsToBreakthroughsCount(const std::string& botId, int winsCount) {
    for (auto& bot : Data().dedicatedBots)
        if (bot.userId == botId) bot.winsToBreakthroughsCount = winsCount;
    Save();
}

const LogicInfoByDifficulty* LocalLeaderboard::GetLogicInfoByDifficulty() const {
    const auto& all = info.localLeaderboardInfo.logicInfosByDifficulty;
    const LocalLeaderboardData& data = Data();
    for (auto& rules : all)
        if (rules.levelRangeDifficulty.Contains(data.leaderboardLevelDifficulty) &&
            rules.winPositionDifficulty == data.leaderboardWinDifficulty)
            return &rules;
    return all.empty() ? nullptr : &all.back();
}

int LocalLeaderboard::CalculateScore(const ScoringLogic& logic) const {
    return logic.Calculate(Data().lastLocalPlayerScore, Data().lastScoreToWin);
}

void LocalLeaderboard::RefreshLeaderboard(bool isWin, int multiplyScoreFactor) {
    if (isForgotten) return;
    LocalLeaderboardData& data = Data();
    const auto* rules = GetLogicInfoByDifficulty();
    const bool takesPart =
        std::ranges::find(data.players, PlayerId(), &LeaderboardPlayerInfo::userId) != data.players.end();
    if (isRunning && rules && takesPart) {
        for (auto& logic : rules->leaderboardLogics) MoveOpponents(logic, isWin);
        RefreshDedicatedBots(isWin, multiplyScoreFactor, rules->botLogics);
        Sort();
        CheckActivationDedicatedBots();
    }
    Save();
    Refreshed.Raise();
}

bool LocalLeaderboard::IsResting(const LeaderboardLogic& logic, LocalLeaderboardData::LogicRepeatCount& repeats) const {
    if (repeats.count > 0) return false;
    const auto& cooldowns = Data().cooldownTimes;
    const auto rest = std::ranges::find_if(cooldowns, [&](auto& time) { return time == logic.positionRange; });
    if (rest != cooldowns.end() && now() < rest->time) return true;
    repeats.count = logic.opponentUpdateScoreLogic.logicRepeatCount;
    return false;
}

void LocalLeaderboard::MoveOpponents(const LeaderboardLogic& logic, bool isWin) {
    LocalLeaderboardData& data = Data();
    const auto& update = logic.opponentUpdateScoreLogic;
    const PositionRange range = logic.positionRange;
    const auto isOfRange = [&](auto& record) { return record == range; };
    auto repeats = std::ranges::find_if(data.logicRepeatCounts, isOfRange);
    if (repeats == data.logicRepeatCounts.end())
        repeats = data.logicRepeatCounts.insert(repeats, {{range}, update.logicRepeatCount});
    if (IsResting(logic, *repeats)) return;

    std::vector<std::size_t> places;
    for (int place = std::max(range.startRange, 1); place <= std::min(range.endRange, int(data.players.size()));
         ++place)
        places.push_back(static_cast<std::size_t>(place - 1));
    if (places.empty())
        return Engine::Log::Error(Base::Format(
            "Error in '{0}' logic with wrong leaderboardLogic.levelRange.startRange '{1}'", id, range.startRange));
    const auto scoring = std::ranges::find(update.scoringLogicByResults, isWin, &ScoringLogicByResult::isWin);
    if (scoring == update.scoringLogicByResults.end())
        Engine::Log::Error(
            Base::Format("Error in '{0}' logic with scoringLogicByResult isWin='{1}' doesn't exist", id, isWin));
    else if (update.opponentsCount > 0)
        for (const std::size_t place :
             Engine::App().random.Pick(places, static_cast<std::size_t>(update.opponentsCount))) {
            auto& player = data.players[place];
            const auto rival = std::ranges::find(data.dedicatedBots, player.userId, &DedicatedBot::userId);
            const bool isRival = rival != data.dedicatedBots.end() && rival->isActive;
            if (!player.isScoreFrozen && !isRival && player.userId != PlayerId())
                Add(player, CalculateScore(scoring->scoringLogic));
        }
    Sort();

    if (--repeats->count > 0) return;
    auto rest = std::ranges::find_if(data.cooldownTimes, isOfRange);
    if (rest == data.cooldownTimes.end()) rest = data.cooldownTimes.insert(rest, {{range}, {}});
    rest->time = now() + TimeSpan::FromMinutes(update.minutesCooldown);
}

// --- rivals

void LocalLeaderboard::TakeDedicatedBots() {
    const auto* rules = GetLogicInfoByDifficulty();
    if (!rules) return;
    LocalLeaderboardData& data = Data();
    for (const BotLogic& logic : rules->botLogics) {
        std::size_t place = static_cast<std::size_t>(std::max(logic.position, 1) - 1);
        if (place < data.players.size() && data.players[place].userId == PlayerId()) place = place > 0 ? place - 1 : 1;
        if (place >= data.players.size()) {
            Engine::Log::Error(Base::Format(
                "Error on takes dedicated bots due botLogic.position: '{0}' out of range players list", place));
            continue;
        }
        DedicatedBot bot{logic.position, data.players[place].userId, logic.actionsCountAfterActivate,
                         logic.breakthroughsCount, logic.looseToBreakthroughsCount};
        data.dedicatedBots.push_back(std::move(bot));
    }
}

void LocalLeaderboard::CheckActivationDedicatedBots() {
    LocalLeaderboardData& data = Data();
    const auto placeOf = [&](const std::string& userId) {
        return std::ranges::find(data.players, userId, &LeaderboardPlayerInfo::userId) - data.players.begin();
    };
    const auto player = placeOf(PlayerId());
    for (auto& bot : data.dedicatedBots) bot.isActive = player < placeOf(bot.userId) && !bot.isOnCooldown;
}

void LocalLeaderboard::RefreshDedicatedBots(bool isWin, int multiplyScoreFactor, std::span<const BotLogic> botLogics) {
    for (auto& bot : Data().dedicatedBots) {
        const auto logic = std::ranges::find(botLogics, bot.initialPosition, &BotLogic::position);
        if (logic == botLogics.end()) continue;
        MoveDedicatedBot(bot, *logic, isWin);
        const int delay = logic->actionsCountToMultiplyScore;
        if (multiplyScoreFactor < 2 || delay < 1) continue;
        auto& triggers = bot.botMultiplyScoreTrigger;
        auto trigger = std::ranges::find(triggers, delay, &DedicatedBot::BotMultiplyScoreTrigger::actionsToActivate);
        if (trigger == triggers.end()) trigger = triggers.insert(trigger, {delay});
        trigger->multiplyAmount = multiplyScoreFactor;
    }
}

void LocalLeaderboard::MoveDedicatedBot(DedicatedBot& bot, const BotLogic& logic, bool isWin) {
    if (bot.isActive) {
        const bool hasEnoughWins =
            logic.isEnableWinsToBreakthroughsCount && bot.winsToBreakthroughsCount >= logic.winsToBreakthroughsCount;
        const auto scoring = std::ranges::find(logic.scoringLogicByResults, isWin, &ScoringLogicByResult::isWin);
        int score = 0;
        if (hasEnoughWins)
            score = CalculateScore(logic.scoringLogicToWinBreakthroughs);
        else if (scoring != logic.scoringLogicByResults.end())
            score = CalculateScore(scoring->scoringLogic);
        for (auto& trigger : bot.botMultiplyScoreTrigger)
            if (--trigger.actionsToActivate < 1) score *= trigger.multiplyAmount;
        std::erase_if(bot.botMultiplyScoreTrigger, [](auto& trigger) { return trigger.actionsToActivate < 1; });
        Submit(Data().players, bot.userId, score);
        if (!isWin && !bot.isBreakthroughMode && bot.loosesToBreakthroughsCount > 0)
            bot.isBreakthroughMode = --bot.loosesToBreakthroughsCount == 0;
        if (--bot.actionsRemaingCount > 0) return;
        bot.isOnCooldown = true;
        bot.isActive = false;
        bot.endCooldownTicks = (now() + TimeSpan::FromMinutes(logic.cooldownMinutes)).Ticks();
    } else if (bot.isOnCooldown && now().Ticks() >= bot.endCooldownTicks) {
        bot.isOnCooldown = bot.isBreakthroughMode = false;
        bot.endCooldownTicks = 0;
        bot.actionsRemaingCount = logic.actionsCountAfterActivate;
        bot.breakthroughsRemaingCount = logic.breakthroughsCount;
        bot.loosesToBreakthroughsCount = logic.looseToBreakthroughsCount;
    }
}

void LocalLeaderboard::RefreshBotBreakthroughMode() {
    const auto* rules = GetLogicInfoByDifficulty();
    if (!rules) return;
    for (auto& bot : Data().dedicatedBots) {
        const auto logic = std::ranges::find(rules->botLogics, bot.initialPosition, &BotLogic::position);
        if (!bot.isBreakthroughMode || bot.isOnCooldown || logic == rules->botLogics.end()) continue;
        const bool isWaiting = bot.nextBreakthrough != DateTime();
        if (isWaiting && now() < bot.nextBreakthrough) continue;
        bot.nextBreakthrough = now() + TimeSpan::FromMinutes(logic->minutesToOneBreakthrough);
        if (!isWaiting || !bot.isActive) continue;
        Submit(Data().players, bot.userId, CalculateScore(logic->scoringLogicToBreakthroughs));
        if (--bot.breakthroughsRemaingCount <= 0) bot.isBreakthroughMode = false;
        CheckActivationDedicatedBots();
        Save();
    }
}

// --- timetables

namespace {

struct Due {
    DateTime time;
    bool isWin;
};

/// After the last time of the table its length comes again and again.
std::vector<Due> FindDue(const std::vector<RefreshByElapsedTimeInfo>& table, DateTime base, DateTime after,
                         DateTime until) {
    std::vector<Due> due;
    if (table.empty() || base == DateTime::Never) return due;
    const double period = table.back().elapsedMinutes;
    for (std::size_t i = 0;; ++i) {
        const bool isInTable = i < table.size();
        if (!isInTable && period <= 0) return due;
        const double minutes = isInTable ? table[i].elapsedMinutes : period * static_cast<double>(i - table.size() + 2);
        const DateTime time = base + TimeSpan::FromMinutes(minutes);
        if (time > until) return due;
        if (time > after) due.push_back({time, table[std::min(i, table.size() - 1)].isWinRefresh});
    }
}

} // namespace

/// Each turn uses all of them once.
void LocalLeaderboard::ShuffleTimes(std::size_t count) {
    std::vector<std::int32_t> turn;
    for (std::size_t i = 0; i < count; ++i) turn.push_back(static_cast<std::int32_t>(i));
    Engine::App().random.Shuffle(turn);
    auto& order = Data().randomMinutesOnEventStartedIndexes;
    order.insert(order.end(), turn.begin(), turn.end());
    Save();
}

std::optional<DateTime> LocalLeaderboard::NextRefresh() const {
    const auto& local = info.localLeaderboardInfo;
    const DateTime time = now();
    std::optional<DateTime> next;
    for (auto& [table, base] :
         {std::pair(&local.refreshesByElapsedTimeSincePlayerScoreLastUpdated, Data().lastTimeUserScoreRefreshed),
          std::pair(&local.refreshesByElapsedTimeSinceEventStarted, period.start)})
        if (const auto due = FindDue(*table, base, time, period.end); isRunning && !due.empty())
            next = std::min(next.value_or(due.front().time), due.front().time);
    return next;
}

void LocalLeaderboard::Update() {
    if (isForgotten || !isRunning) return;
    const auto& local = info.localLeaderboardInfo;
    const DateTime until = std::min(now(), period.end);
    LocalLeaderboardData& data = Data();
    for (auto [time, isWin] : FindDue(local.refreshesByElapsedTimeSincePlayerScoreLastUpdated,
                                      data.lastTimeUserScoreRefreshed, data.lastTimeRefreshedSincePlayerScore, until)) {
        data.lastTimeRefreshedSincePlayerScore = time;
        RefreshLeaderboard(isWin);
    }

    const DateTime last = data.lastTimeRefreshedSinceEventStarted;
    std::vector<Due> due = FindDue(local.refreshesByElapsedTimeSinceEventStarted, period.start, last, until);
    const auto& shuffled = local.refreshesByElapsedTimeRandomSincePlayerScoreLastUpdated;
    const bool canShuffle = period.start != DateTime() && // else a damaged save has lost it
                            std::ranges::any_of(shuffled, [](auto& entry) { return entry.elapsedMinutes > 0; });
    DateTime time = period.start;
    for (std::size_t i = 0; canShuffle && time <= until; ++i) {
        if (i == data.randomMinutesOnEventStartedIndexes.size()) ShuffleTimes(shuffled.size());
        const auto index = static_cast<std::size_t>(data.randomMinutesOnEventStartedIndexes[i]);
        const auto& entry = shuffled[std::min(index, shuffled.size() - 1)];
        time += TimeSpan::FromMinutes(std::max(entry.elapsedMinutes, 0.0));
        if (time > last && time <= until) due.push_back({time, entry.isWinRefresh});
    }
    std::ranges::stable_sort(due, {}, &Due::time);
    for (auto [moment, isWin] : due) {
        data.lastTimeRefreshedSinceEventStarted = moment;
        RefreshLeaderboard(isWin);
    }
    RefreshBotBreakthroughMode();
}

} // namespace Dodi
