#pragma once

#include "engine/scene/Component.h"
#include "match3/screen/session/SessionData.h"
#include "match3/tools/ReplayPlayer.h"
#include "match3/tools/ToolWindow.h"
#include "puzzle/game/Game.h"

#include <optional>

namespace Puzzle::Match3 {

class ICompleteWindowControl;
class Match3Service;

/// Its `replayRepository` has the other replays to choose from.
struct Match3ReplaySessionArgs final : Match3GameSessionArgs {
    std::shared_ptr<const Replays::ReplayData> replayData;
    int firstSteps = 0; // made at once
};
std::shared_ptr<IMatch3SessionData> ConstructReplayData(std::shared_ptr<const Replays::ReplayData> replay,
                                                        Replays::ReplayRepository& repository, int firstSteps = 0);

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

    std::unique_ptr<Puzzle::Game> MakeGame(bool isCheat = false) const;
    bool IsStable() const;
    int LastStableStep() const;
    void GoTo(int step);
    /// From the beginning, or going on after so many steps of the replay.
    void Play(std::shared_ptr<const LevelData> level, int from = 0);
    void ShowComplete();
    void ShowControls();
    void ChooseOther();

    Match3Service* service = nullptr;
    IMatch3SessionsController* controller = nullptr;
    std::shared_ptr<const Replays::ReplayData> replay;
    Replays::ReplayRepository* repository = nullptr;
    std::shared_ptr<const GameRules> rules;
    std::unique_ptr<Puzzle::Game> game;
    std::optional<Replays::ReplayPlayer> player;
    std::vector<int> stabilityMarkers; // the steps after which the board came to rest
    std::optional<ToolWindow> controls;
    Engine::Ref<Engine::Text> position, playOrPause;
    Base::Connection stability, completion;
    Engine::Ref<ICompleteWindowControl> complete;
};

} // namespace Puzzle::Match3
