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

/// Options of a session that shows a replay. `replayRepository` has the other replays to choose from.
struct Match3ReplaySessionArgs final : Match3GameSessionArgs {
    std::shared_ptr<const Replays::ReplayData> replayData;
    int firstSteps = 0; // played at once, at the start
};
std::shared_ptr<IMatch3SessionData> ConstructReplayData(std::shared_ptr<const Replays::ReplayData> replay,
                                                        Replays::ReplayRepository& repository, int firstSteps = 0);

/// Session that shows a replay on the board. Developers can go forwards and backwards, and play the level themselves
/// from the last moment at which the board was at rest. To go back, the session starts again and plays all steps up to
/// the wanted one at once.
class Match3ReplaySession final : public Engine::Component, public IMatch3Session {
public:
    void Init(Match3Service& newService) { service = &newService; }

    void StartSession(IMatch3SessionsController& sessionsController, std::shared_ptr<IMatch3SessionData> data) override;
    void StopSession() override;

    /// Null before StartSession().
    Replays::ReplayPlayer* Player() { return player ? &*player : nullptr; }

    /// Skips a hundred steps forwards or backwards.
    void Forward() { GoTo(player->TickId() + FastForwardSpeed); }
    void Backward() { GoTo(player->TickId() - FastForwardSpeed); }
    /// Plays until the board has come to rest after the next move. BackwardToStable() returns to the last rest.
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
    /// Lets the developer play the level: from the beginning, or after the first `firstSteps` steps of the replay.
    void Play(std::shared_ptr<const LevelData> level, int firstSteps = 0);
    void ShowComplete();
    void ShowControls();
    void OpenReplayList();

    Match3Service* service = nullptr;
    IMatch3SessionsController* controller = nullptr;
    std::shared_ptr<const Replays::ReplayData> replay;
    Replays::ReplayRepository* repository = nullptr;
    std::shared_ptr<const GameRules> rules;
    std::unique_ptr<Puzzle::Game> game;
    std::optional<Replays::ReplayPlayer> player;
    std::vector<int> stabilityMarkers; // steps after which the board came to rest
    std::optional<ToolWindow> controls;
    Engine::Ref<Engine::Text> position, playOrPause;
    Base::Connections gameEvents;
    Engine::Ref<ICompleteWindowControl> completeWindow;
};

} // namespace Puzzle::Match3
