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

/// The jobs of a session. They stand in the order in which GameSession has them.
namespace Puzzle::Match3 {

class LevelLoadSessionHandler final : public Match3SessionHandler {
public:
    void OnInit() override;
    std::shared_ptr<const Puzzle::LevelData> LevelData;

    /// In the chains of all levels; null when there is none.
    const Level* FindLevel(const std::string& uid) const { return Find(uid, &LevelChain::TryGetLevelByUid); }
    const Level* FindNextLevel(const std::string& uid) const { return Find(uid, &LevelChain::TryGetNextLevel); }
    const Level* FindPrevLevel(const std::string& uid) const { return Find(uid, &LevelChain::TryGetPrevLevel); }

private:
    const Level* Find(const std::string& uid, const Level* (LevelChain::*ask)(std::string_view)) const;
};

class GameRulesSessionHandler final : public Match3SessionHandler {
public:
    void OnInit() override;
    std::shared_ptr<const Puzzle::GameRules> GameRules;
};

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

class CameraSessionHandler final : public Match3SessionHandler {
public:
    void OnInit() override;
};

/// The level knows the player's means as soon as they change.
class UpdateMetaGameSessionHandler final : public Match3SessionHandler {
public:
    void OnInit() override;
    void Dispose() override { refresh = {}; }

private:
    Base::Connection refresh;
};

/// The host hears of what happens, but not when the level begins and ends.
class NotificationsServiceHandler final : public Match3SessionHandler {
public:
    /// With the moves and boosters that the player spends, or without.
    explicit NotificationsServiceHandler(bool hasPlayer) : hasPlayer(hasPlayer) {}
    void OnInit() override;
    void Dispose() override { Reports.reset(); }
    std::optional<LevelReports> Reports;

private:
    const bool hasPlayer;
};

/// What the level has let off falls silent with it.
class SFXSessionHandler final : public Match3SessionHandler {
public:
    void Dispose() override;
};

class InputSessionHandler final : public Match3SessionHandler {
public:
    void OnGameStart() override;
    void Dispose() override;
};

class ViewContextSessionHandler final : public Match3SessionHandler {
public:
    void OnGameStart() override;
};

class IGameUISSessionHandler {
public:
    virtual ~IGameUISSessionHandler() = default;
    virtual IMatch3GameUI& GameUI() = 0;
    /// The player wants to leave, or has lost.
    virtual void Quit() {}
};

class GameUISessionHandler final : public Match3SessionHandler, public IGameUISSessionHandler {
public:
    void OnInit() override;
    void OnAfterGameStart() override;
    void OnUpdate() override { ui->Update(); }
    void Dispose() override;
    IMatch3GameUI& GameUI() override { return *ui; }
    void Quit() override;
    void RestartLevelPanel();

private:
    IMatch3GameUI::Objectives Objectives();

    std::optional<Match3GameUI> ui; // the views of the level ask for it until they go
    Base::Connections events;
};

/// In place of the one before, where nothing is to be seen around the board.
class MockGameUISessionHandler final : public Match3SessionHandler, public IGameUISSessionHandler {
public:
    void OnInit() override { ui.emplace(); }
    IMatch3GameUI& GameUI() override { return *ui; }

private:
    std::optional<MockMatch3GameUI> ui;
};

class GameViewServiceHandler final : public Match3SessionHandler {
public:
    void OnGameStart() override;
    void OnLateUpdate() override;
    void Dispose() override;

private:
    bool needStartController = false;
};

/// Goes from this session to another. It is a part of the one that ends.
class ControllerSessionHandler final : public Match3SessionHandler {
public:
    void StopSession() const { Api().StopCurrentSession(); }
    /// False after the last level. This one ends all the same.
    bool StartNextSession() const;
    void StartPrevSession() const;
    void StartRestartSession() const;

private:
    bool Play(const Level* level) const;
};

/// For tests on a device: shows each level for a while, to the last one.
class TestRunAllLevelsByTimeSessionHandler final : public Match3SessionHandler {
public:
    explicit TestRunAllLevelsByTimeSessionHandler(float delay) : delay(delay) {}
    void OnInit() override;
    void Dispose() override { waiting.Stop(); }

private:
    const float delay; // seconds
    Engine::OwnRoutine waiting;
};

class GameSession : public Session {
protected:
    Handlers BuildHandlers() const override;
};

/// Has nothing to be seen but the background, and may be changed by cheats.
class CheatGameSession final : public Session {
    Handlers BuildHandlers() const override;
};

} // namespace Puzzle::Match3
