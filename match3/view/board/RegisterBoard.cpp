#include "match3/view/board/RegisterBoard.h"

#include "engine/content/Content.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/TilemapController.h"

namespace Puzzle::Match3 {

void RegisterBoard(Engine::Content& content) {
    content.components.Add<GameView, BoardView, TilemapController, TilemapDescription>();
}

} // namespace Puzzle::Match3
