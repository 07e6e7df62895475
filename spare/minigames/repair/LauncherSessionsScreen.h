#pragma once

#include "match3/tools/ToolWindow.h"
#include "minigames/repair/Task.h"

#include <optional>

/// For developers who look at one repair after the other, without the game around them.
namespace Minigames {

/// Lists all sessions that a minigame has. One is chosen, then started.
class LauncherSessionsScreen final : public Engine::Component {
public:
    using StartAction = std::function<void(const std::shared_ptr<const Screws::Task>&)>;

    void Init(std::shared_ptr<const Screws::MinigameConfig> config, std::function<void()> onCancel,
              StartAction onStart);
    /// The one that is marked. Nothing happens when there is none.
    void StartMinigame();
    void Close() { Object().Destroy(); }

private:
    void Fill();

    std::shared_ptr<const Screws::MinigameConfig> minigameConfig;
    std::function<void()> onCancel;
    StartAction startAction;
    std::string selectedVariant;
    std::optional<Puzzle::Match3::ToolWindow> window;
};

} // namespace Minigames
