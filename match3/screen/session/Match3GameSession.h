#pragma once

#include "base/Lifetime.h"
#include "engine/scene/Component.h"
#include "match3/screen/session/LevelReports.h"
#include "match3/screen/session/SessionData.h"
#include "match3/screen/session/VictoryPay.h"
#include "match3/screen/windows/Match3GameUI.h"
#include "match3/view/binding/ViewContext.h"

#include <optional>

namespace Puzzle {
class Level;
class LevelChain;
} // namespace Puzzle

namespace Puzzle::Match3 {

class ILevelObjectivesBoardComponent;
class Match3Service;

/// Plays one level, from its goals to its victory, its loss or the player's leave. Another try is another session.
class Match3GameSession final : public Engine::Component, public IMatch3Session, public IGameController {
public:
    Match3GameSession();
    ~Match3GameSession() override;

    void Init(Match3Service& newService, bool newIsCheat) {
        service = &newService;
        isCheat = newIsCheat;
    }

    void StartSession(IMatch3SessionsController& sessionsController, std::shared_ptr<IMatch3SessionData> data) override;
    void StopSession() override;

    /// The player leaves, and has lost unless he has won already.
    void Quit();

    /// Null before the start.
    const Puzzle::Game* GetGame() const { return game.get(); }
    const std::shared_ptr<IMatch3SessionData>& SessionData() const { return data; }
    /// 0 is a simple level.
    int Difficulty() const;

    void Tick(DeltaTime dTime) override;
    void Action(std::shared_ptr<const ICommand> command) override;
    void Stop() override;

    // Of another level, or this one where there is none.

    std::shared_ptr<IMatch3SessionData> GetNextLevelSessionData() const;
    std::shared_ptr<IMatch3SessionData> GetPrevLevelSessionData() const;
    std::shared_ptr<IMatch3SessionData> GetLevelSessionData(const std::string& levelUid) const;

    // Buttons of templates can do these, too.

    void PlayNextLevelSession() { LaunchNextGameSession(GetNextLevelSessionData()); }
    void RestartSession() { LaunchNextGameSession(data); }
    void SendStartLevelEvent() const { reports->SendStart(); }
    /// In a moment.
    void StartNextLevelAfterTime();

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    enum class End { None, Won, Lost, Told };

    /// The means of the player, and what this level is worth.
    void UpdateMetaGame();
    void FollowFinish();
    void OfferMoves();
    void PurchaseMoves();
    const ILevelObjectivesBoardComponent& Objectives() const;

    std::shared_ptr<const LevelData> LoadLevelData() const;
    void TakeGame();
    void FollowGame();
    void ShowBoard();
    void SetupInput();
    void EscapeClicked();
    void SetupUI();
    void ShowStart(bool isRunning);
    template <class T>
    void Send(T command) {
        Action(std::make_shared<T>(std::move(command)));
    }
    /// Answers the coins besides what the level itself is worth.
    int AwardVictory();
    void CompleteLevel();
    Match3GameSessionArgs& Args() const { return dynamic_cast<Match3GameSessionArgs&>(data->SessionArgs()); }
    /// The level is lost: once more?
    void RestartLevelPanel(bool byMenu = false);
    void GiveUp();
    void DestroyGameView();
    void Leave();
    /// Whoever cheats goes on with it.
    std::shared_ptr<IMatch3SessionData> ConstructSessionData(const std::string& levelUid) const;
    /// Of the one that the first chain finds.
    std::shared_ptr<IMatch3SessionData> DataOf(const Level* (LevelChain::*find)(std::string_view),
                                               const std::string& levelUid) const;
    void LaunchNextGameSession(std::shared_ptr<IMatch3SessionData> next) const {
        LaunchLevel(*controller, std::move(next));
    }

    Match3Service* service = nullptr;
    bool isCheat = false;
    IMatch3SessionsController* controller = nullptr;
    std::shared_ptr<IMatch3SessionData> data;
    std::shared_ptr<Puzzle::Game> game;
    std::unique_ptr<IGameController> passesOn; // what the game is told, where developers listen
    std::optional<LevelReports> reports;
    std::optional<Match3GameUI> ui;
    Base::Connections events;
    End end = End::None;
    VictoryPay pay;
    bool isFinished = false; // the board has celebrated; what was collected may still be on its way
    double completesAt = 0;  // by the engine's clock, at the earliest
    Base::Lifetime lifetime; // the last member, for the game may outlive the session
};

} // namespace Puzzle::Match3
