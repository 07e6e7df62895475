#include "meta/match3/WinStreakManager.h"

#include "app/storage/StorageManager.h"

#include <algorithm>

namespace Dodi {

void WinStreakStorage::Describe(Base::Fields& f) {
    f("Type", Type)("StreakCount", StreakCount)("IsWinStreakMatchStarted", IsWinStreakMatchStarted);
    f("IsReceivedFromBackToGameBonus", IsReceivedFromBackToGameBonus);
}

WinStreakManager::WinStreakManager(const WinStreakConfig& config, const Match3Progress& progress,
                                   const Analytics& analytics, int announceLevel, int activationLevel)
    : config(config), progress(progress), analytics(analytics), announceLevel(announceLevel),
      activationLevel(activationLevel) {
    if (Data().IsWinStreakMatchStarted) LevelFinished(false);
}

WinStreakStorage& WinStreakManager::Data() { return Storage::GetOrCreate<WinStreakStorage>(); }

int WinStreakManager::GetStepIndex() const { return std::clamp(Data().StreakCount, 0, StepCount()); }

const std::vector<StartBoosterType>& WinStreakManager::Boosters(int victories) const {
    return config.steps.at(static_cast<std::size_t>(victories - 1)).startBoostersPrizes;
}

std::vector<StartBoosterType> WinStreakManager::GetBoosters() const {
    const int step = GetStepIndex();
    if (!IsEnabled() || step == 0) return {};
    return Boosters(step);
}

void WinStreakManager::LevelStarted() {
    Data().IsWinStreakMatchStarted = true;
    Storage::MarkForSaving<WinStreakStorage>();
}

void WinStreakManager::GiveStreak(int count) {
    WinStreakStorage& data = Data();
    data.Type = WinStreakType::Winstreak3;
    data.StreakCount = std::min(count, 3);
    data.IsWinStreakMatchStarted = false;
    data.IsReceivedFromBackToGameBonus = true;
    Storage::MarkForSaving<WinStreakStorage>();
}

void WinStreakManager::LevelFinished(bool hasWon) {
    WinStreakStorage& data = Data();
    data.IsWinStreakMatchStarted = false;
    if (progress.GetMainBranchLevelNumber() > activationLevel) {
        data.StreakCount = hasWon ? data.StreakCount + 1 : 0;
        analytics.SendEvent(
            hasWon ? "winstreak_win" : "winstreak_loose",
            Engine::Json::Object({{"lvl_nm", progress.GetActiveBranchLevelNumber()}, {"streak_step", GetStepIndex()}}));
    }
    Storage::MarkForSaving<WinStreakStorage>();
}

} // namespace Dodi
