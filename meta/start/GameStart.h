#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "meta/start/LoadingTime.h"
#include "sdk/flow/AppFlowGraph.h"

namespace Dodi {

class LoadingTask;
class MainManager;

/// Brings the game up, from its first picture until the player is at home. "meta/StartFlow" draws which of the steps
/// wait for which.
class GameStart final {
public:
    explicit GameStart(MainManager& game);
    void Begin();

private:
    using Done = AppFlow::Done;

    void ShowLoadingScreen(const Done& done);
    void InitZephOnline(const Done& done);
    void InitMetagame(const Done& done);
    /// It may have to come over the network first.
    Engine::Routine BringRoom();
    /// Home, or what a new player is to see first.
    void ShowFirstScreen(std::function<void()> isThere);
    /// A part of the loading screen's bar.
    std::shared_ptr<LoadingTask> AddPart(float weight) const;
    /// Until the player can touch something.
    Engine::Routine WatchFirstScreen();
    void Finish();

    MainManager& game;
    const std::shared_ptr<const AppFlow::AppFlowGraph> flow;
    AppFlow::Steps steps;
    const std::shared_ptr<LoadingTask> loading; // all of it, in two halves
    const std::shared_ptr<LoadingTask> basics;
    std::shared_ptr<LoadingTask> firstScreen;
    LoadingTime time;
    Engine::OwnRoutine running, watching;
    Base::Connections events;
    Base::Lifetime lifetime;
};

} // namespace Dodi
