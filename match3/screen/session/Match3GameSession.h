#pragma once

#include "base/Lifetime.h"
#include "engine/scene/Component.h"
#include "match3/screen/session/LevelReports.h"
#include "match3/screen/session/SessionData.h"
#include "match3/screen/session/VictoryPay.h"
#include "match3/screen/windows/Match3GameUI.h"
#include "match3/view/binding/ViewContext.h"

#include <optional>

namespace Engine {
class CanvasGroup;
}

namespace Puzzle {
class Level;
class LevelChain;
} // namespace Puzzle

namespace Puzzle::Match3 {

class ILevelObjectivesBoardComponent;
class Match3Service;

/// Session of one try at a level, from the preview of its goals until the player has won, lost or left. The next try is
/// a new session.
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

    /// Leaves the level at once. It counts as lost, unless it has been won already.
    void Quit();

    /// Null before StartSession().
    const Puzzle::Game* GetGame() const { return game.get(); }
    const std::shared_ptr<IMatch3SessionData>& SessionData() const { return data; }
    /// DifficultyType; 0 = simple
    int Difficulty() const;

    void Tick(DeltaTime dTime) override;
    void Action(std::shared_ptr<const ICommand> command) override;
    void Stop() override;

    // Return the data for a session of another level, or that of this session if there is no such level.

    std::shared_ptr<IMatch3SessionData> GetNextLevelSessionData() const;
    std::shared_ptr<IMatch3SessionData> GetPrevLevelSessionData() const;
    std::shared_ptr<IMatch3SessionData> GetLevelSessionData(const std::string& levelUid) const;

    // These actions can also be called by buttons of templates; see Describe().

    void PlayNextLevelSession() { LaunchNextGameSession(GetNextLevelSessionData()); }
    void RestartSession() { LaunchNextGameSession(data); }
    void SendStartLevelEvent() const { reports->SendStart(); }
    /// Calls PlayNextLevelSession() after 0.3 seconds.
    void StartNextLevelAfterTime();

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    enum class Outcome { None, Won, Lost, Reported };

    /// Updates what the rules know about the player's coins and boosters, and about the reward of this level.
    void UpdateMetaGame();
    void FollowFinish();
    void OfferMoves();
    void PurchaseMoves();
    const ILevelObjectivesBoardComponent& Objectives() const;

    std::shared_ptr<const LevelData> LoadLevelData() const;
    void TakeGame();
    void FollowGame();
    void PayEarly();
    int CollectedCoins() const;
    void ShowBoard();
    void SetupInput();
    void EscapeClicked();
    void SetupUI();
    void ShowStart(bool isRunning);
    template <class T>
    void Send(T command) {
        Action(std::make_shared<T>(std::move(command)));
    }
    /// Reports the victory and pays it. Returns the coins that come on top of the level's own reward.
    int AwardVictory();
    void DimBoard();
    void CompleteLevel();
    Match3GameSessionArgs& Args() const { return dynamic_cast<Match3GameSessionArgs&>(data->SessionArgs()); }
    /// Reports the loss, and offers another try.
    void RestartLevelPanel(bool byMenu = false);
    void GiveUp();
    void DestroyGameView();
    void Leave();
    /// Data for another level; it has cheats if this one has them.
    std::shared_ptr<IMatch3SessionData> ConstructSessionData(const std::string& levelUid) const;
    /// Searches all chains with `find`; the first level found counts.
    std::shared_ptr<IMatch3SessionData> FindSessionData(const Level* (LevelChain::*find)(std::string_view),
                                                        const std::string& levelUid) const;
    void LaunchNextGameSession(std::shared_ptr<IMatch3SessionData> next) const {
        LaunchLevel(*controller, std::move(next));
    }

    Match3Service* service = nullptr;
    bool isCheat = false;
    IMatch3SessionsController* controller = nullptr;
    std::shared_ptr<IMatch3SessionData> data;
    std::shared_ptr<Puzzle::Game> game;
    /// Gets all ticks and commands in place of the game: a recorder of the developer tools, which passes them on, or a
    /// controller that ignores them while a recorded game catches up. Null if there is neither.
    std::unique_ptr<IGameController> interceptor;
    std::optional<LevelReports> reports;
    std::optional<Match3GameUI> ui;
    Base::Connections events;
    Outcome outcome = Outcome::None;
    VictoryPay pay;
    bool isFinished = false;           // the celebration is over, but collected pieces may still be flying
    std::optional<double> completesAt; // time of the victory window, by the engine's clock; set when all have landed
    Engine::Ref<Engine::CanvasGroup> dimming; // over the board, until it disappears
    Base::Lifetime lifetime; // last member: the game may outlive the session, and holds a callback that must end first
};

} // namespace Puzzle::Match3
