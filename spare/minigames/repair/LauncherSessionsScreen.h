#pragma once

#include "match3/tools/ToolWindow.h"
#include "minigames/repair/Task.h"

#include <optional>

// Starts repairs without the rest of the game, for developers.
namespace Minigames {

/// Lists all sessions of a minigame. The developer selects one and starts it.
class LauncherSessionsScreen final : public Engine::Component {
public:
    using StartAction = std::function<void(const std::shared_ptr<const Screws::Task>&)>;

    void Init(std::shared_ptr<const Screws::MinigameConfig> config, std::function<void()> onCancel,
              StartAction onStart);
    /// Starts the selected session. Does nothing if none is selected.
    void StartMinigame();
    void Close() { Object().Destroy(); }

private:
    void Fill();

    std::shared_ptr<const Screws::MinigameConfig> minigameConfig;
    std::function<void()> onCancel;
    StartAction startAction;
    std::string selectedVariant; // id of the selected session; empty = none
    std::optional<Puzzle::Match3::ToolWindow> window;
};

} // namespace Minigames
