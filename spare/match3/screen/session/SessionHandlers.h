#pragma once

#include "engine/time/OwnRoutine.h"
#include "match3/screen/session/LevelReports.h"
#include "match3/screen/windows/Match3GameUI.h"
#include "match3/view/binding/ViewContext.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/LevelRepository.h"
#include "spare/match3/screen/session/Match3Api.h"
#include "spare/match3/screen/windows/MockGameUI.h"

#include <optional>

// Handlers of a session, in the order in which GameSession uses them.
namespace Puzzle::Match3 {

/// Loads the data of the level.
class LevelLoadSessionHandler final : public Match3SessionHandler {
public:
    void OnInit() override;
    std::shared_ptr<const Puzzle::LevelData> LevelData;

    /// These search the chains of all levels. They return null if there is no such level.
    const Level* FindLevel(const std::string& uid) const { return Find(uid, &LevelChain::TryGetLevelByUid); }
    const Level* FindNextLevel(const std::string& uid) const { return Find(uid, &LevelChain::TryGetNextLevel); }
    const Level* FindPrevLevel(const std::string& uid) const { return Find(uid, &LevelChain::TryGetPrevLevel); }

private:
    const Level* Find(const std::string& uid, const Level* (LevelChain::*search)(std::string_view)) const;
};

/// Loads the rules of the level.
class GameRulesSessionHandler final : public Match3SessionHandler {
public:
    void OnInit() override;
    std::shared_ptr<const Puzzle::GameRules> GameRules;
};

/// Creates the game, and passes ticks and commands to it.
class GameConstructSessionHandler final : public Match3SessionHandler, public IGameController {
public:
    explicit GameConstructSessionHandler(bool isCheat) : isCheat(isCheat) {}
    void OnInit() override;
    const Puzzle::Game& GameObserver() const { return *game; }
    void Start() { game->Start(); }

    void Tick(DeltaTime dTime) override { game->Tick(dTime); }
    void Action(std::shared_ptr<const ICommand> command) override { game->Action(std::move(command)); }
    template <class T>
    void Send(T command) {
        Action(std::make_shared<T>(std::move(command)));
    }

private:
    const bool isCheat;
    std::optional<Puzzle::Game> game;
};

/// Sets up the camera and shows the background.
class CameraSessionHandler final : public Match3SessionHandler {
public:
    void OnInit() override;
};

/// Passes changes of the player's boosters and currencies to the level.
class UpdateMetaGameSessionHandler final : public Match3SessionHandler {
public:
    void OnInit() override;
    void Dispose() override { refresh = {}; }

private:
    Base::Connection refresh;
};

/// Reports to the host what happens in the level, except its start, its progress and its end.
class NotificationsServiceHandler final : public Match3SessionHandler {
public:
    /// `hasPlayer` says whether moves and boosters that the player uses are reported, too.
    explicit NotificationsServiceHandler(bool hasPlayer) : hasPlayer(hasPlayer) {}
    void OnInit() override;
    void Dispose() override { Reports.reset(); }
    std::optional<LevelReports> Reports;

private:
    const bool hasPlayer;
};

/// Ends all sounds of the level with the session.
class SFXSessionHandler final : public Match3SessionHandler {
public:
    void Dispose() override;
};

/// Passes touches and the back key to the level.
class InputSessionHandler final : public Match3SessionHandler {
public:
    void OnGameStart() override;
    void Dispose() override;
};

/// Prepares what the views of the level need.
class ViewContextSessionHandler final : public Match3SessionHandler {
public:
    void OnGameStart() override;
};

/// Interface of handlers that show the panels and windows around the board.
class IGameUISSessionHandler {
public:
    virtual ~IGameUISSessionHandler() = default;
    virtual IMatch3GameUI& GameUI() = 0;
    /// Called when the player presses the back key.
    virtual void Quit() {}
};

/// Shows the panels and windows of an ordinary level.
class GameUISessionHandler final : public Match3SessionHandler, public IGameUISSessionHandler {
public:
    void OnInit() override;
    void OnAfterGameStart() override;
    void OnUpdate() override { ui->Update(); }
    void Dispose() override;
    IMatch3GameUI& GameUI() override { return *ui; }
    void Quit() override;
    /// Called when the player gives up. Reports that the level is lost, and offers to play it again.
    void RestartLevelPanel();

private:
    IMatch3GameUI::Objectives Objectives();

    std::optional<Match3GameUI> ui; // exists until the end, because views of the level use it
    Base::Connections events;
};

/// Replaces GameUISessionHandler where nothing is shown around the board.
class MockGameUISessionHandler final : public Match3SessionHandler, public IGameUISSessionHandler {
public:
    void OnInit() override { ui.emplace(); }
    IMatch3GameUI& GameUI() override { return *ui; }

private:
    std::optional<MockMatch3GameUI> ui;
};

/// Creates the views of the board, and starts the game at the end of the first frame.
class GameViewServiceHandler final : public Match3SessionHandler {
public:
    void OnGameStart() override;
    void OnLateUpdate() override;
    void Dispose() override;

private:
    bool isStartPending = false; // the game starts in the next OnLateUpdate()
};

/// Switches to another level. All functions end the session to which this handler belongs.
class ControllerSessionHandler final : public Match3SessionHandler {
public:
    void StopSession() const { Api().StopCurrentSession(); }
    /// Returns false after the last level. The session ends all the same.
    bool StartNextSession() const;
    void StartPrevSession() const;
    void StartRestartSession() const;

private:
    bool Play(const Level* level) const;
};

/// For tests on a device: shows each level for a while, up to the last one.
class TestRunAllLevelsByTimeSessionHandler final : public Match3SessionHandler {
public:
    explicit TestRunAllLevelsByTimeSessionHandler(float delay) : delay(delay) {}
    void OnInit() override;
    void Dispose() override { nextLevelTimer.Stop(); }

private:
    const float delay; // seconds
    Engine::OwnRoutine nextLevelTimer;
};

/// Session of an ordinary level.
class GameSession : public Session {
protected:
    Handlers BuildHandlers() const override;
};

/// Shows only the background, and lets cheats change the board.
class CheatGameSession final : public Session {
    Handlers BuildHandlers() const override;
};

} // namespace Puzzle::Match3
