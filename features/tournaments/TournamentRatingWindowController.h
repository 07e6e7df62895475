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

/// The window with the table of one tournament: before it begins, while it runs, and when there are prizes.
class TournamentRatingWindowController {
public:
    TournamentRatingWindowController(MainManager& game, TournamentManager& tournaments,
                                     const TournamentFeatureConfig& config, TournamentsStorage& save,
                                     std::function<void()> playLevel);

    /// For a prize: nobody has asked for it.
    void Show(int tournamentInstanceId, ShowingQueueType way = ShowingQueueType::ReplaceServed,
              bool isForPrize = false);
    /// The player sees whom he plays against, and it begins.
    void Join(const TournamentModel& model);
    /// It is seen, or will be.
    bool IsOpen() const;
    void Refresh();

    /// Places that nobody has taken yet are seen for as long as somebody may come.
    std::vector<LeaderboardPlayerResultInfo> PlayersOf(const TournamentInfo& tournament) const;
    /// What the player has won flies to this counter.
    void Claim(int tournamentInstanceId, MetaScreenStatisticsContainer& counter);

private:
    void Open(ShowingQueueType way);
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
    const TournamentModel* joining = nullptr; // it has not begun
    Base::Connections events;
    Base::Lifetime lifetime;
};

} // namespace Dodi
