/*
 * Registers the classes for cells, stability, gravity, movement, walls and portals with one list
 * of data classes. Feature parameters go straight into the list through Add(), while features go
 * through AddFeatures(), grouped by topic. The function keeps no state of its own; all it does is
 * pass types on to `classes`.
 */
#include "match3/rules/board/CellModifiers.h"
#include "match3/rules/board/CellType.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/board/Handling.h"
#include "match3/rules/board/Layout.h"
#include "match3/rules/composition/Registration.h"
#include "match3/rules/movement/Gravity.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Mirror.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/movement/Portal.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/movement/Topology.h"
#include "match3/rules/movement/Wall.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddMovementClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<SwappableFeatureParameter, SwapBlockerFeatureParameter, TapableFeatureParameter,
                TapableOnDragFeatureParameter>();
    // The features are template arguments, so each needs its header above, and a misspelt or
    // removed one stops the build instead of going unnoticed until a level is loaded.
    AddFeatures<CellTypeCellComponentFeature, CellModifierCellComponentFeature, LayoutBoardComponentFeature,
                ChipCellObjectFeature>(classes);
    AddFeatures<StabilityBoardComponentFeature, StabilityLockOnDieCellObjectComponentFeature>(classes);
    AddFeatures<TopologyBoardComponentFeature, GravityFlowCellComponentFeature, GravityBoardComponentFeature>(classes);
    AddFeatures<MoveCellObjectComponentFeature, MassCellObjectComponentFeature,
                MirrorMovementCellObjectComponentFeature, MirrorLifetimeCellObjectComponentFeature>(classes);
    AddFeatures<WallBorderObjectFeature, PortalCellObjectFeature, PortalBoardComponentFeature>(classes);
}

} // namespace Puzzle::Match3
