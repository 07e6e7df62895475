#pragma once

#include "features/cups/CupScreens.h"
#include "features/leaderboards/StandingsPanel.h"

namespace Dodi {

class TicketsTournamentEventConfig;
class TicketsTournamentEventController;

/// Screens of the ticket event. A player who accepts the invitation gets a gift at once, and then sees the standings,
/// also in a panel below the windows of levels.
class TicketsScreens final : public CupScreens {
public:
    TicketsScreens(MainManager& game, TicketsTournamentEventController& tickets, EventButton& button,
                   const TicketsTournamentEventConfig& config);

    /// Starts the event without an invitation.
    void Begin_ByCheats() {
        Play([this] { return Begin({}); });
    }
    void ShowPanel(LevelWindow window, Engine::SceneObject& place);
    std::vector<std::string> Windows() const override;

private:
    Engine::Routine Join(Engine::Completion<Shown> done) override;
    Engine::Routine Begin(Engine::Completion<Shown> done);
    void ShowInfo(std::function<void()> onPlay) override;
    bool HasRules() const override { return true; }
    void FillPanel(LevelWindow window, StandingsPanel::Content& content) const;

    TicketsTournamentEventController& tickets;
    const TicketsTournamentEventConfig& config;
    Base::Connections panelEvents;
};

} // namespace Dodi
