#pragma once

#include "app/time/Pace.h"
#include "features/cups/CupController.h"
#include "features/tickets/TicketsScreens.h"

namespace Dodi {

class TicketsTournamentEventConfig final
    : public ZephOnline::RemoteConfigWithInstance<TicketsTournamentEventConfig, CupConfig> {
public:
    /// Weekly period in which players can begin.
    struct StartEventTimeInfo {
        std::int32_t EventStartDayOfWeek = 0, EventStartHour = 0;                // 0 is Sunday
        std::int32_t EventStartWholeDuration = 0, StartEventMinimunTimeLeft = 0; // minutes
        void Describe(Base::Fields& f);
    };
    std::vector<StartEventTimeInfo> StartEventTimeInfos; // sorted by their time in the week
    std::int32_t StartEventPlayDurationTime = 0;         // minutes, from the player's own start
    BottomContentConfig BriefingConfig;
    std::int32_t PlayersCount = 3; // rows of the panel below the windows of levels

    TicketsTournamentEventConfig() { ItemToShield = "features/tickets/Ticket"; }
    void Describe(Base::Fields& f) override;
};

class TicketsTournamentStorage final : public CupSave {
public:
    static constexpr std::string_view StorageTypeName = "TicketsTournament";
    static constexpr int StorageVersion = 1;

    /// FinishTime: end of the period in which players can begin. StartTime: start of that period, and from the player's
    /// own start on that moment.
    Base::DateTime FinishTime, StartTime;
    std::vector<Base::DateTime> LastDates; // starts of the periods that the player has used
    bool IsFinishSent = false;

    void Describe(Base::Fields& f) override;
};

/// Short cup in which the tickets that players find in levels count. It begins when the player accepts the invitation.
class TicketsTournamentEventController final
    : public CupFeature<TicketsTournamentEventConfig, TicketsTournamentStorage>,
      public ITicketsProvider,
      public IMatch3FinalAwardHandler,
      public IBottomContentHandler,
      public IFeatureStatsHandler {
public:
    TicketsTournamentEventController(MainManager& game, LeaderboardsManager& leaderboards,
                                     const TicketsTournamentEventConfig& config);

    /// Returns true if the player takes part, or has taken part and not closed the result yet.
    bool HasBegun() const { return State() == CupState::InProgress || State() == CupState::Completed; }
    void StartPlaying();

    bool HasTickets() const override { return State() == CupState::InProgress; }
    void Update() override;
    void EnterMeta(GameState from) override;
    void AwardMatch3(bool isWin, int pointsFactor) override;
    int BottomContentPriority(LevelWindow window) const override;
    void SetupBottomContent(LevelWindow window, Engine::SceneObject& place) override;
    void RegisterPushNotifications() override;
    FeatureStats GetStats() const override { return {.eventsWins = save.Wins}; }
    void Reset_ByCheats() override;

private:
    void LevelPlayed(bool isWin, int points) override;
    void Begin_ByCheats() override;
    bool IsStartRewardDue() const override { return false; } // the invitation leads to it
    bool IsOffered() const override { return State() == CupState::PreStarted; }
    EventWindow CurrentWindow() const override;
    void SendAnalytics(const char* event, std::initializer_list<Engine::Json::Member> values) const override;

    std::vector<FeatureStartEventTimeInfo> Times() const;
    CupScreens& Screens() const override { return *screens; }

    const std::unique_ptr<TicketsScreens> screens = std::make_unique<TicketsScreens>(game, *this, button, config);
    int lateTickets = 0;  // tickets from the celebration of the last victory, which count with the next level
    Pace periodChecks{1}; // seconds
};

} // namespace Dodi
