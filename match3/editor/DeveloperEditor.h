#pragma once

#include "match3/editor/LevelEditor.h"
#include "match3/editor/bot/BotRun.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/tools/DeveloperTools.h"

#include <optional>

namespace Puzzle::Match3 {

/// Gives the cheats of every level two more buttons: one opens the level in the editor, the other lets a bot play.
class DeveloperEditor final {
public:
    DeveloperEditor(LevelPlayer& player, DeveloperTools& tools);

    /// The editor by itself. Without a folder its levels are those of the last time. Whoever tries a level comes back.
    void Begin(IBrixMetaGame& host, const std::string& folder, std::function<void()> closed);

private:
    /// Back to the level in work. One that was played instead is opened, unless something is still to be saved.
    void Edit(const PlayedLevel& level);
    LevelEditor& Make();

    LevelPlayer& player;
    std::optional<LevelEditor> editor;
    Base::Connection changing;
    BotRun bot;
    std::function<void()> goOn; // after a trial
};

} // namespace Puzzle::Match3
