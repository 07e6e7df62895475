#pragma once

#include "engine/scene/Ref.h"
#include "engine/time/Routine.h"
#include "game/MergeCheats.h"
#include "match3/tools/DeveloperTools.h"
#include "match3/tools/ToolWindow.h"

namespace Dodi {
class MainManager;
}

/// What developers find in the whole game: the cheats of levels, a clock that they can turn, and the log.
class DeveloperPanel final {
public:
    /// In this build, as it was started.
    static bool IsWanted();
    explicit DeveloperPanel(Dodi::MainManager& game);
    ~DeveloperPanel() { watching.Stop(); }

private:
    void Fill();
    void FillMergeEvent();
    void ShowLog();
    void TurnClock(int minutes);
    Engine::Routine WatchDownloads();

    Dodi::MainManager& game;
    Puzzle::Match3::DeveloperTools levelTools;
    Puzzle::Match3::ToolWindow menu, log;
    MergeCheats mergeCheats;
    Engine::Ref<Engine::SceneObject> downloads; // is seen while there are any
    Engine::RoutineHandle watching;
    Base::Connection toggling;
};
