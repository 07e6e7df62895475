#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "meta/start/LoadingTime.h"
#include "sdk/flow/AppFlowGraph.h"

namespace Dodi {

class LoadingTask;
class MainManager;

/// Starts the game, from the loading screen until the player can act. The config "meta/StartFlow" says in which order
/// the steps run.
class GameStart final {
public:
    explicit GameStart(MainManager& game);
    void Begin();

private:
    using Done = AppFlow::Done;

    void ShowLoadingScreen(const Done& done);
    void InitZephOnline(const Done& done);
    void InitMetagame(const Done& done);
    /// Downloads the current room if it is missing.
    Engine::Routine DownloadRoom();
    /// Opens home or, for new players, the first level or craft.
    void ShowFirstScreen(std::function<void()> onShown);
    /// Adds a part to the progress bar of the loading screen.
    std::shared_ptr<LoadingTask> AddPart(float weight) const;
    /// Waits until the player can act. From then on the remote configs count as harmless, and will be used again.
    Engine::Routine WatchFirstScreen();
    void Finish();

    MainManager& game;
    const std::shared_ptr<const AppFlow::AppFlowGraph> flow;
    AppFlow::Steps steps;
    // progress of the whole start; `basics` and `firstScreen` are its halves
    const std::shared_ptr<LoadingTask> loading;
    const std::shared_ptr<LoadingTask> basics;
    std::shared_ptr<LoadingTask> firstScreen;
    LoadingTime time;
    Engine::OwnRoutine running, watching;
    Base::Connections events;
    Base::Lifetime lifetime;
};

} // namespace Dodi
