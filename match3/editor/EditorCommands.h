#pragma once

#include "match3/rules/objectives/LevelSettings.h"
#include "puzzle/features/FeatureId.h"
#include "puzzle/geometry/BorderPosition.h"

#include <memory>
#include <vector>

namespace Puzzle::AbstractData {
class StructValue;
}

/// All that can be done to a level in the editor. EditedLevel::Action() carries it out.
namespace Puzzle::Match3 {

class GlobalEmitConfigureBoardComponentData;
class GuideStepData;

enum class CellFeatureControlCommandType { IncrementCell, DecrementCell, DecrementCellForced, SetConfiguration };
enum class BorderFeatureControlCommandType { IncrementBorder, DecrementBorder, SetConfiguration };

/// Clicks the button of a tool that concerns the whole level. One that can be on or off changes.
struct UseGlobalFeatureControlCommand {
    FeatureControlId ControlId;
};
struct ConfigureFeatureControlCommand {
    FeatureControlId ControlId;
    std::shared_ptr<AbstractData::StructValue> Configuration;
};

/// A forced decrement takes off what lies on top, whatever the tool.
struct UseCellFeatureControlCommand {
    FeatureControlId ControlId;
    CellFeatureControlCommandType Type;
    CellPosition Position;
    std::shared_ptr<AbstractData::StructValue> Configuration = nullptr;
};
struct UseBorderFeatureControlCommand {
    FeatureControlId ControlId;
    BorderFeatureControlCommandType Type;
    BorderPosition Position;
    std::shared_ptr<AbstractData::StructValue> Configuration = nullptr;
};
struct ConnectCellsFeatureControlCommand {
    FeatureControlId ControlId;
    CellPosition InCellPosition, OutCellPosition;
};
/// The quick setting of an element.
struct ModifyCellFeatureControlCommand {
    FeatureControlId ControlId;
    CellPosition Position;
};

/// Horizontal: a column. Vertical: a row.
enum class CoordGridDirection { Horizontal, Vertical };
struct AddBoardLineCommand {
    CoordGridDirection Direction;
    int LineNumber;
};
struct RemoveBoardLineCommand {
    CoordGridDirection Direction;
    int LineNumber;
};

struct ChangeLoseObjectivesCommand {
    int Moves;
};
struct ChangeLevelDifficultyCommand {
    LevelSettingsBoardComponentData Settings;
};
struct ChangeSeedCommand {
    bool IsRandom;
    std::vector<std::int32_t> Seeds;
};
struct ChangeEmissionCommand {
    std::shared_ptr<GlobalEmitConfigureBoardComponentData> Configuration;
};
struct ChangeGuideCommand {
    std::vector<std::shared_ptr<GuideStepData>> Steps;
};

} // namespace Puzzle::Match3
