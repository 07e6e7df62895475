#pragma once

#include "base/Lifetime.h"
#include "engine/scene/Ref.h"
#include "features/tournaments/TournamentManager.h"
#include "ui/frames/FrameManager.h"

namespace Dodi {

class LeaderboardWindow;
class MetaScreenStatisticsContainer;
struct LeaderboardPage;
struct LeaderboardPlayerResultInfo;

/// Window with the standings of one tournament: before it begins, while it runs, and when there are prizes.
class TournamentRatingWindowController {
public:
    TournamentRatingWindowController(MainManager& game, TournamentManager& tournaments,
                                     const TournamentFeatureConfig& config, TournamentsStorage& save,
                                     std::function<void()> playLevel);

    /// With isForPrize, the window has opened by itself to hand over a prize.
    void Show(int tournamentInstanceId, ShowingQueueType queueType = ShowingQueueType::ReplaceServed,
              bool isForPrize = false);
    /// Shows the opponents and a countdown, and then starts the tournament.
    void Join(const TournamentModel& model);
    /// Returns true if the window is open or waits in the queue.
    bool IsOpen() const;
    void Refresh();

    /// Returns the players by their places. Includes free places until the tournament is over.
    std::vector<LeaderboardPlayerResultInfo> PlayersOf(const TournamentInfo& tournament) const;
    /// Pays the prize. The coins fly to `counter`.
    void Claim(int tournamentInstanceId, MetaScreenStatisticsContainer& counter);

private:
    void Open(ShowingQueueType queueType);
    void Fill();
    LeaderboardPage PageOf(const TournamentInfo& tournament) const;

    MainManager& game;
    TournamentManager& tournaments;
    const TournamentFeatureConfig& config;
    TournamentsStorage& save;
    const std::function<void()> playLevel;

    Engine::Ref<LeaderboardWindow> window;
    int shownTournament = -1;
    bool isForPrize = false;
    const TournamentModel* joining = nullptr; // tournament that is about to begin, or null
    Base::Connections events;
    Base::Lifetime lifetime;
};

} // namespace Dodi
