#pragma once

#include "engine/scene/Ref.h"
#include "features/tournaments/TournamentManager.h"
#include "ui/frames/FrameManager.h"

namespace Dodi {

class TournamentRatingWindowController;
class TournamentScreen;
struct TournamentCardData;

/// The screen with all tournaments, and the way into one of them.
class TournamentScreenController {
public:
    TournamentScreenController(MainManager& game, TournamentManager& tournaments, const TournamentFeatureConfig& config,
                               TournamentsStorage& save, TournamentRatingWindowController& rating);

    void ShowScreen(ShowingQueueType way = ShowingQueueType::ReplaceServed);
    /// It is seen, or will be.
    bool IsOpen() const;
    void Refresh();
    /// He pays, is shown whom he plays against, and begins. Without the coins he comes to the bank.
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
