#pragma once

#include "features/GameFeature.h"
#include "features/dailyreward/DailyRewardConfig.h"

namespace Dodi {

class MainManager;

/// A present for each day that the player comes. The calendar of presents begins anew when he misses a day; beside it
/// runs a longer way with chests, which forgives that.
class DailyRewardEventController final : public GameFeature<DailyRewardEventConfig, DailyRewardStorage>,
                                         public IEnterMetaShowChainHandler,
                                         public IPushNotificationRegister {
public:
    DailyRewardEventController(MainManager& game, const DailyRewardEventConfig& config);

    // --- moments of the game
    int GetPriority() const override { return config.priority; }
    bool IsNeedLockInputBeforeShowChain() const override { return IsNeedToBeActive() && IsPresentDue(); }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void RegisterPushNotifications() override;

private:
    bool IsNeedToBeActive() const override;
    bool IsStarted() const;
    /// By the player's own calendar, whatever time zone he is in now.
    Base::DateTime Today() const;
    int DaysSinceLast() const;

    bool IsCalendarOver() const;
    bool IsPresentDue() const { return IsCalendarOver() || DaysSinceLast() > 0; }
    /// Begins anew what has ended. Answers whether there is a present today.
    bool PrepareToday() const;
    void RestartCalendar() const;
    void RestartProgress() const;
    template <class Segment>
    std::string Choose(const std::vector<Segment>& segments, std::vector<std::string> ids, const std::string& last,
                       const char* kind) const;

    const DayRewardsCollection* Calendar() const;
    const ProgressRewardsCollection* Progress() const;

    /// Pays and goes on by a day.
    void Take(std::span<const RewardInfo> presents, std::span<const RewardInfo> chest) const;
    void TellOfPresents(const char* event, std::span<const RewardInfo> presents,
                        std::span<const RewardInfo> chest) const;

    Base::Connection resuming;
};

} // namespace Dodi
