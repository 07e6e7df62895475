/*
 * Builds what the windows before a level need, with a preview of the host's current level as their
 * game.
 */
#include "match3/screen/host/LevelBriefing.h"

#include "match3/screen/host/LevelPlayer.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/binding/ViewContext.h"
#include "puzzle/game/Game.h"

namespace Puzzle::Match3 {

// Members are initialized in the order of their declaration, so `assets` exists before `icons`
// uses it, and `windows` comes last and is destroyed first.
LevelBriefing::LevelBriefing(const LevelPlayer& player, IBrixMetaGame& host, Engine::SceneObject& canvas)
    : game(player.Preview(host.CurrentLevelData().LevelUid)),
      icons(MakeIconFactory(*Engine::App().content.Load<ViewContext>("match3/ViewContext"), assets)),
      factory(canvas, host, assets, texts), windows(factory, *icons, *game) {}

LevelBriefing::~LevelBriefing() = default;

} // namespace Puzzle::Match3
