/*
 * Keeps the player's daily wins and owns the competitions that are under way. CompleteMatch3()
 * adds each won level to the saved statistics, and LevelDifficulty() turns them into an average
 * per day unless a developer has set a fixed value. InitializeLeaderboard() stores a leaderboard
 * under its id, where Update() and changes of the internet status reach the local ones until
 * DisposeLeaderboard() removes it. Remote leaderboards share the map, but creating one returns
 * null.
 */
#include "features/leaderboards/LeaderboardsManager.h"

#include "app/network/InternetManager.h"
#include "app/player/PlayerConfigs.h"
#include "app/storage/StorageManager.h"
#include "app/time/CheckedTime.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "meta/MainManager.h"
#include "sdk/log/CustomDebug.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

// --- how well the player plays

void FeatureLeaderboardBalanceSave::AddWin(Base::DateTime now, int daysLength) {
    // Without a valid clock the win could not be assigned to a day, so it is not counted.
    if (!IsClockSet(now)) return;
    std::erase_if(Statistics, [now](auto& record) { return record.Day > now; }); // the clock was ahead
    auto today = std::ranges::find(Statistics, now.Date(), [](auto& record) { return record.Day.Date(); });
    if (today == Statistics.end()) today = Statistics.insert(today, {now.Date()});
    // Has to happen before the sort, which moves the records and leaves the iterator on a
    // different one.
    ++today->WinsAmount;
    std::ranges::stable_sort(Statistics, std::greater(), &BalanceRecord::Day);
    // The newest days come first, so the cut drops the oldest. Today counts too: with a length of
    // 7, today and at most six earlier days remain. The minimum of 1 keeps today's record even for
    // a length of 0.
    if (std::ssize(Statistics) > daysLength) Statistics.resize(static_cast<std::size_t>(std::max(daysLength, 1)));
}

int FeatureLeaderboardBalanceSave::Average(Base::DateTime now, int daysLength) const {
    std::vector<BalanceRecord> days = Statistics;
    std::ranges::stable_sort(days, std::greater(), &BalanceRecord::Day);
    // Today is not over yet, so its wins count only from tomorrow on.
    std::erase_if(days, [&](auto& record) { return record.Day.Date() == now.Date(); });
    if (std::ssize(days) > daysLength) days.resize(static_cast<std::size_t>(std::max(daysLength, 0)));
    if (days.empty()) return 0;
    double wins = 0;
    for (auto& day : days) wins += day.WinsAmount;
    // Divides by the recorded days and not by daysLength. Days without a win have no record and do
    // not lower the average: 4 and 5 wins on two days of a week give 4.5, which is rounded to the
    // even 4.
    return static_cast<int>(std::nearbyint(wins / static_cast<double>(days.size())));
}

static int DaysLength() {
    const auto* config = FeatureLeaderboardBalanceConfig::Instance();
    return config ? config->DaysLength : 7;
}

int LeaderboardsManager::LevelDifficulty() const {
    // The developer's value replaces the average completely, and 0 is a valid choice, since only
    // an empty optional means "not set".
    if (cheatBalance) return *cheatBalance;
    return game.storage.GetOrCreateItem<FeatureLeaderboardBalanceSave>().Average(game.now(), DaysLength());
}

void LeaderboardsManager::CompleteMatch3(bool isWin, int) {
    if (!isWin) return;
    game.storage.GetOrCreateItem<FeatureLeaderboardBalanceSave>().AddWin(game.now(), DaysLength());
    game.storage.MarkForSaving<FeatureLeaderboardBalanceSave>();
    CustomDebug::LogWarningFormat("LevelDifficulty {0}", LevelDifficulty());
}

/// Writes the developer's choice to the preferences. The game never reads it: each start begins without one.
static void WriteCheatBalance(int value, bool isOn) {
    auto& preferences = Engine::App().preferences;
    preferences.SetInteger("balanceManager_CheatValue", value);
    preferences.SetInteger("balanceManager_CheatOn", isOn);
    preferences.Save();
}

std::vector<DeveloperCommand> LeaderboardsManager::DeveloperCommands() {
    std::vector<DeveloperCommand> commands{{"Opponents: default", [this] { ResetCheatBalance_Cheat(); }},
                                           {"Reset win statistics", [this] { ClearSaves_Cheat(); }}};
    // The number is captured by value, because each command runs long after its turn of the loop
    // has ended.
    for (const int levels : {0, 5, 20, 100})
        commands.push_back(
            {Base::Format("Opponents: {0} levels a day", levels), [this, levels] { SetCheatBalance(levels); }});
    return commands;
}

void LeaderboardsManager::SetCheatBalance(int value) {
    // Set before the signal, so that listeners who ask for LevelDifficulty() already get the new
    // value.
    cheatBalance = value;
    WriteCheatBalance(value, true);
    CheatBalanceChanged.Raise();
}

void LeaderboardsManager::ResetCheatBalance_Cheat() {
    cheatBalance.reset();
    WriteCheatBalance(0, false);
    CheatBalanceChanged.Raise();
}

void LeaderboardsManager::ClearSaves_Cheat() {
    // LevelDifficulty() then falls back to 0, unless a developer's value is set, until a day with
    // new wins is over.
    game.storage.GetOrCreateItem<FeatureLeaderboardBalanceSave>().Statistics.clear();
    game.storage.MarkForSaving<FeatureLeaderboardBalanceSave>();
}

// --- competitions

LeaderboardsManager::LeaderboardsManager(MainManager& game, const LeaderboardsConfig& config)
    : GameFeature("LeaderboardsManager", game, config), bots(NamesConfig::Instance(), AvatarsConfig::Instance()) {
    network = game.internet.InternetStatusChanged.Subscribe([this](bool isOnline) {
        for (auto& [id, leaderboard] : leaderboards)
            if (auto* local = GetLeaderboardInstance(id)) local->InternetStatusChanged(isOnline);
    });
}

LocalLeaderboard* LeaderboardsManager::InitializeLeaderboard(const std::string& id, LocalLeaderboard::Period period,
                                                             bool isRunning, LeaderboardOrder order) {
    // A second call changes nothing: the period, state and order passed with it are ignored, and
    // the existing leaderboard is returned.
    if (const auto running = leaderboards.find(id); running != leaderboards.end()) {
        Engine::Log::Warning(Base::Format("leaderboard {0} is already initialized", id));
        return GetLeaderboardInstance(id);
    }
    const LeaderboardInfo* info = config.GetLeaderboardInfo(id);
    if (!info) {
        Engine::Log::Warning(
            Base::Format("Leaderboard '{0}' config not found, please add it to LeaderboardsConfig", id));
        // A competition that has begun is played to its end and paid, even without rules. Only its opponents rest.
        static const LeaderboardInfo resting{.leaderboardType = LeaderboardType::Sum, .isLocal = true};
        // Only a competition with saved standings goes on without rules; an unknown one is refused
        // with null.
        const auto* saved = game.storage.GetItem<LocalLeaderboardsStorage>();
        if (!saved || !saved->Leaderboards.contains(id)) return nullptr;
        info = &resting;
    }
    // Null is the normal result here and no failure. The check comes before the one for the
    // period, so remote leaderboards need no dates.
    if (!info->isLocal) {
        leaderboards[id] = std::make_unique<RemoteLeaderboard>(id);
        return nullptr;
    }
    // A default DateTime means that the caller has not set this end of the period.
    if (period.start == Base::DateTime() || period.end == Base::DateTime()) {
        Engine::Log::Error(Base::Format("Local Leaderboard '{0}' needs StartTime & EndTime", id));
        return nullptr;
    }
    auto leaderboard = std::make_unique<LocalLeaderboard>(id, *info, period, isRunning, order, game.now, bots);
    // The subscription in the constructor reaches only leaderboards that are already in the map,
    // so a new one has to be told the current status.
    leaderboard->InternetStatusChanged(game.internet.IsInternetAvailable());
    // Taken before the move, which empties the unique_ptr. The map owns the object, and the
    // returned pointer is valid until DisposeLeaderboard().
    LocalLeaderboard* created = leaderboard.get();
    leaderboards[id] = std::move(leaderboard);
    return created;
}

void LeaderboardsManager::DisposeLeaderboard(const std::string& id) {
    const auto found = leaderboards.find(id);
    if (found == leaderboards.end())
        return Engine::Log::Warning(Base::Format("Leaderboard '{0}' is not initialized", id));
    // Needs the object alive, so it comes before the erase. After that, pointers handed out for
    // this id are invalid.
    if (auto* local = GetLeaderboardInstance(id)) local->Forget();
    leaderboards.erase(found);
}

/// Updates the opponents once a second.
void LeaderboardsManager::Update() {
    if (!updates.TakeTurn(game.now())) return;
    // The loop stands on the entry that it updates, so a leaderboard must not be disposed of from
    // within its own Update().
    for (auto& [id, leaderboard] : leaderboards)
        if (auto* local = GetLeaderboardInstance(id)) local->Update();
}

} // namespace Dodi
