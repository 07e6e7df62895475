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
    DeveloperEditor(std::shared_ptr<const GameRules> rules, DeveloperTools& tools);

    /// The editor by itself. Without a folder its levels are those of the last time. Whoever tries a level comes back.
    void Begin(LevelPlayer& player, IBrixMetaGame& host, const std::string& folder, std::function<void()> closed);

private:
    /// Back to the level in work, if that is the one which is being tried.
    void Edit(const PlayedLevel& level);

    const std::shared_ptr<const GameRules> rules;
    std::optional<LevelEditor> editor;
    BotRun bot;
    std::function<void()> goOn; // after a trial
};

} // namespace Puzzle::Match3
