#pragma once

#include "features/GameFeature.h"
#include "features/dailyreward/DailyRewardConfig.h"

namespace Dodi {

/// Rewards for each day on which the player opens the game. The calendar of rewards starts again when they miss a day;
/// the longer progress bar with chests goes on.
class DailyRewardEventController final : public GameFeature<DailyRewardEventConfig, DailyRewardStorage>,
                                         public IEnterMetaShowChainHandler,
                                         public IPushNotificationRegister {
public:
    DailyRewardEventController(MainManager& game, const DailyRewardEventConfig& config);

    // --- moments of the game
    int GetPriority() const override { return config.priority; }
    bool IsNeedLockInputBeforeShowChain() const override { return IsNeedToBeActive() && IsRewardDue(); }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void RegisterPushNotifications() override;

private:
    bool IsNeedToBeActive() const override;
    bool IsStarted() const;
    /// Returns the date by the time zone that is stored for the player, whatever zone the device is in.
    Base::DateTime Today() const;
    int DaysSinceLast() const;

    bool IsCalendarOver() const;
    bool IsProgressOver() const;
    bool IsRewardDue() const { return IsCalendarOver() || DaysSinceLast() > 0; }
    /// Starts the calendar and the progress bar again if they have ended. Returns true if there is a reward today.
    bool PrepareToday() const;
    void RestartCalendar() const;
    void RestartProgress() const;
    template <class Segment>
    std::string PickCollection(const std::vector<Segment>& segments, std::vector<std::string> ids,
                               const std::string& lastId, const char* kind) const;

    const DayRewardsCollection* Calendar() const;
    const ProgressRewardsCollection* Progress() const;

    /// Pays the rewards of the day, and moves the calendar and the progress bar on by a day.
    void Take(std::span<const RewardInfo> rewards, std::span<const RewardInfo> chest) const;
    void ReportRewards(const char* event, std::span<const RewardInfo> rewards, std::span<const RewardInfo> chest) const;

    Base::Connection resuming;
};

} // namespace Dodi
