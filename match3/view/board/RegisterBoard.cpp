/*
 * Enters the view classes of the board in the engine's table of components, and its config types
 * in the table of configs.
 */
#include "match3/view/board/RegisterBoard.h"

#include "engine/content/Content.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/board/BoardLayout.h"
#include "match3/view/board/BoardMask.h"
#include "match3/view/board/CameraPipeline.h"
#include "match3/view/board/EmptyViews.h"
#include "match3/view/board/Fixtures.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/GravityView.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/board/MoveHintView.h"
#include "match3/view/board/ReshuffleView.h"
#include "match3/view/board/SelectionView.h"
#include "match3/view/board/SortingLayers.h"
#include "match3/view/board/TileBuilder.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/feedback/AudioView.h"
#include "match3/view/feedback/FeedbackTable.h"

namespace Puzzle::Match3 {

// The Add() calls name the classes as template arguments, so a new component needs its header
// above and a place in the list. GrowingAnimationViewComponent isn't in it: its constructor takes
// a view, an animator and an animation. ReshuffleBoardComponentView also asks the component table
// for class names, for its log messages.
void RegisterBoard(Engine::Content& content) {
    content.components
        .Add<GameView, BoardView, TilemapController, TilemapDescription, TileBuilder, MainCamera, CanvasBackgroundView,
             CameraPipeline, LayoutBoardComponentView, LayoutBoardComponentView2, LayoutBoardComponentView3,
             BoardSpriteMask, LayerAutoSetter, ZSortingGroup, SelectionBoardComponentView, MoveHintBoardComponentView,
             ReshuffleBoardComponentView, WallView, GravityBoardComponentView, AudioView, EmptyBoardComponentView,
             EmptyCellComponentView, EmptyBorderObjectView, ViewContext, BoardShakeView, GlowCellView,
             ScreenLightningView, GlassBreakView, BoardShadeComponentView>();
    // Configs have a table of their own; a type added to the components above isn't entered here.
    content.configs.Add<FeedbackTable>().Add<HapticsConfigSO>().Add<PrewarmMap>();
}

} // namespace Puzzle::Match3
