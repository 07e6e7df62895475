#pragma once

#include "engine/scene/Ref.h"
#include "features/tournaments/TournamentManager.h"
#include "ui/frames/FrameManager.h"

namespace Dodi {

class TournamentRatingWindowController;
class TournamentScreen;
struct TournamentCardData;

/// Screen with all tournaments, from which the player joins one of them.
class TournamentScreenController {
public:
    TournamentScreenController(MainManager& game, TournamentManager& tournaments, const TournamentFeatureConfig& config,
                               TournamentsStorage& save, TournamentRatingWindowController& rating);

    void ShowScreen(ShowingQueueType queueType = ShowingQueueType::ReplaceServed);
    /// Returns true if the screen is open or waits in the queue.
    bool IsOpen() const;
    void Refresh();
    /// Shows how the fee flies to the tournament, and then lets the player join; the fee is paid when the tournament
    /// begins. Opens the bank if the player has too few coins.
    void TryPlayTournament(const TournamentModel& model);

private:
    void FillCards();
    std::vector<TournamentCardData> HistoryCards() const;
    TournamentCardData CardOf(const TournamentModel& model) const;
    TournamentCardData CardOf(const TournamentInfo& tournament) const;
    void CardClicked(int id);
    void ActionClicked(int id);
    void ShowDetails(const TournamentModel& model);
    void ShowBank() const;

    MainManager& game;
    TournamentManager& tournaments;
    const TournamentFeatureConfig& config;
    TournamentsStorage& save;
    TournamentRatingWindowController& rating;

    Engine::Ref<TournamentScreen> screen;
    Base::Connections screenEvents, popupEvents;
};

} // namespace Dodi
