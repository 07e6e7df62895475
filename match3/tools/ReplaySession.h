#pragma once

#include "engine/scene/Component.h"
#include "match3/session/Session.h"
#include "match3/tools/ReplayPlayer.h"
#include "match3/tools/ToolWindow.h"
#include "puzzle/game/Game.h"

#include <optional>

namespace Puzzle::Match3 {

class Match3Service;

struct Match3ReplaySessionArgs final : Match3SessionArgs {
    std::shared_ptr<const Replays::ReplayData> replayData;
    int firstSteps = 0; // made before anything is shown
};

class Match3ReplaySessionData final : public IMatch3SessionData {
public:
    Match3ReplaySessionData(std::shared_ptr<const Replays::ReplayData> replay, int firstSteps) {
        args.replayData = std::move(replay);
        args.firstSteps = firstSteps;
    }
    std::string LevelUid() const override { return args.replayData->ReplayMeta->OriginalLevelId; }
    Match3ReplaySessionArgs& SessionArgs() const override { return args; }

private:
    mutable Match3ReplaySessionArgs args;
};

/// Shows a replay on the board, forwards and backwards, and lets the level be played from any moment of it. To go back,
/// it begins anew and hurries to that moment.
class Match3ReplaySession final : public Engine::Component, public IMatch3Session {
public:
    void Init(Match3Service& newService) { service = &newService; }

    void StartSession(IMatch3SessionsController& sessionsController, std::shared_ptr<IMatch3SessionData> data) override;
    void StopSession() override;

    /// Null before the start.
    Replays::ReplayPlayer* Player() { return player ? &*player : nullptr; }

    /// A hundred steps to the past or the future.
    void Forward() { GoTo(player->TickId() + FastForwardSpeed); }
    void Backward() { GoTo(player->TickId() - FastForwardSpeed); }
    /// Through the next move, until the board rests again.
    void ForwardToStable();
    void BackwardToStable();
    void PlayLevel();
    void PlayLevelFromHere();

protected:
    void Update() override;

private:
    static constexpr int FastForwardSpeed = 100;

    std::unique_ptr<Puzzle::Game> MakeGame() const;
    bool IsStable() const;
    int LastStableStep() const;
    void GoTo(int step);
    void Play(std::shared_ptr<const LevelData> level);
    void ShowControls();

    Match3Service* service = nullptr;
    IMatch3SessionsController* controller = nullptr;
    std::shared_ptr<const Replays::ReplayData> replay;
    std::shared_ptr<const GameRules> rules;
    std::unique_ptr<Puzzle::Game> game;
    std::optional<Replays::ReplayPlayer> player;
    std::vector<int> stabilityMarkers; // the steps after which the board came to rest
    std::optional<ToolWindow> controls;
    Engine::Ref<Engine::Text> position;
    Base::Connection stability;
};

} // namespace Puzzle::Match3
