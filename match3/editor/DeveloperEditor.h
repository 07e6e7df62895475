#pragma once

#include "match3/editor/LevelEditor.h"
#include "match3/editor/bot/BotRun.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/tools/DeveloperTools.h"

#include <optional>

namespace Puzzle::Match3 {

/// Adds two buttons to the cheats of each level: one opens the level in the editor, the other lets a bot play it.
class DeveloperEditor final {
public:
    DeveloperEditor(LevelPlayer& player, DeveloperTools& tools);

    /// Opens the editor without a level being played before. If `folder` is empty, the editor uses the folder of the
    /// last time. `closed` is called when the designer closes the editor; from a trial of a level they come back to it.
    void Begin(IBrixMetaGame& host, const std::string& folder, std::function<void()> closed);

private:
    /// Returns to the level that is open in the editor. If another level was played, the editor opens that one, after
    /// asking whether to save changes.
    void Edit(const PlayedLevel& level);
    LevelEditor& MakeEditor();

    LevelPlayer& player;
    std::optional<LevelEditor> editor;
    Base::Connection repositoryChange;
    BotRun bot;
};

} // namespace Puzzle::Match3
