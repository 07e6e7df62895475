/*
 * Commands that carry one change of a level as plain data, separate from the act of making it. A
 * command is built either with its full constructor by the editor, or with its default constructor
 * and then filled by Serialize() when a stored one is read; Execute() then applies it to the game
 * and the edited level. FeatureControlCommand and BoardLineCommand hold what related commands
 * share, and the other classes derive directly from LevelEditorCommand. The static constants of a
 * class describe it to templates without an object, and a derived class replaces one by declaring
 * it again.
 */
#pragma once

#include "match3/rules/objectives/LevelSettings.h"
#include "puzzle/features/FeatureId.h"
#include "puzzle/geometry/BorderPosition.h"
#include "puzzle/tools/EditorGame.h"

#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace OrderedSerializer {
class DataClasses;
} // namespace OrderedSerializer

namespace Puzzle::AbstractData {
// Incomplete here, which is enough for the shared_ptr in ToolConfiguration. Code that needs the
// members of the class has to include its header.
class StructValue;
}

// All commands with which the editor changes a level.
namespace Puzzle::Match3 {

class EditedLevel;
class GlobalEmitConfigureBoardComponentData;
class GuideStepData;

enum class ChangeEditorMode : std::int32_t { None, Edit, Match3HighlightEdit };

/// Base class of the commands, which execute themselves. `level` has the tools.
class ILevelEditorCommand : public IEditorCommand {
public:
    /// True: the command is a step for undo, even if it has changed nothing.
    static constexpr bool IsStep = false;
    // Const, so executing leaves the command as it was; whatever changes is in `game` or `level`.
    virtual void Execute(EditorGame& game, EditedLevel& level) const = 0;
};

// `Self` is the command's own class, passed to its base, so a new command writes its own name
// here. With another class's name the base would work with the wrong constants.
template <class Self>
using LevelEditorCommand = Command<Self, ILevelEditorCommand>;

/// Registers handlers for all commands in the rules of the editor.
void AddLevelEditorCommands(EditorRules& rules, EditedLevel& level);
/// Registers the classes of all commands, for reading stored ones.
void AddLevelEditorCommands(OrderedSerializer::DataClasses& classes);

// --- commands for a tool

using ToolConfiguration = std::shared_ptr<AbstractData::StructValue>;

// Base for commands that belong to one tool, named by ControlId. Derived classes add where the
// tool is used and with what values.
template <class Self>
class FeatureControlCommand : public LevelEditorCommand<Self> {
public:
    static constexpr std::string_view FeatureName = "LevelEditorController";
    // Hides the false of ILevelEditorCommand, so tool commands are steps unless the derived class
    // declares IsStep again, as SetActivateFeatureControlCommand does.
    static constexpr bool IsStep = true;
    FeatureControlId ControlId;

    // Serves as the default constructor too, which the derived classes need for their own
    // defaulted ones.
    explicit FeatureControlCommand(FeatureControlId control = {}) : ControlId(std::move(control)) {}
};

// The numbers of these values are stored.
enum class GlobalFeatureControlCommandType : std::uint8_t { Invalid, SetActive, SetConfiguration };
// New values belong at the end. One inserted before SetConfiguration, which is 4, would make
// stored commands with 4 mean something else.
enum class CellFeatureControlCommandType : std::uint8_t {
    Invalid,
    IncrementCell,
    DecrementCell,
    DecrementCellForced,
    SetConfiguration,
    EditConfiguration
};
// Not interchangeable with the numbers for cells: there is no forced decrement here, so 3 is
// SetConfiguration, while for cells 3 is DecrementCellForced.
enum class BorderFeatureControlCommandType : std::uint8_t {
    Invalid,
    IncrementBorder,
    DecrementBorder,
    SetConfiguration,
    EditConfiguration
};

/// Selects the tool that clicks use, or none. Tools that only concern the level as a whole can't be selected.
class SetActivateFeatureControlCommand final : public FeatureControlCommand<SetActivateFeatureControlCommand> {
public:
    // The Guids in this header differ only at the end and run from 0F to 1F with no gap, so a new
    // command can't take one from that range.
    static constexpr std::string_view Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D0F";
    // Selecting a tool is no step for undo, unlike the other commands for tools.
    static constexpr bool IsStep = false;
    using FeatureControlCommand::FeatureControlCommand;
    // Not const, because reading fills the same fields through this call. The order of the
    // arguments is part of the stored form.
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(ControlId); }
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

/// Asks the editor to show the config that the tool has for the whole level.
class EditGlobalConfigFeatureControlCommand final
    : public FeatureControlCommand<EditGlobalConfigFeatureControlCommand> {
public:
    static constexpr std::string_view Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D10";
    using FeatureControlCommand::FeatureControlCommand;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(ControlId); }
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

/// Clicks the button of a tool for the whole level, which can be a switch, or sets its config.
class UseGlobalFeatureControlCommand final : public FeatureControlCommand<UseGlobalFeatureControlCommand> {
public:
    static constexpr std::string_view Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D11";
    // Tells which of the two fields below counts: IsActive for SetActive, Configuration for
    // SetConfiguration. The constructors set it to fit their second argument; a
    // default-constructed command stays Invalid until it is read.
    GlobalFeatureControlCommandType Type = GlobalFeatureControlCommandType::Invalid;
    bool IsActive = false;
    ToolConfiguration Configuration;

    UseGlobalFeatureControlCommand() = default;
    // Pass a real bool. A raw pointer would also end up here, since it converts to bool implicitly
    // but not to a shared_ptr.
    UseGlobalFeatureControlCommand(FeatureControlId control, bool isActive)
        : FeatureControlCommand(std::move(control)), Type(GlobalFeatureControlCommandType::SetActive),
          IsActive(isActive) {}
    // Shares the configuration with the caller and does not copy it, so a later change to that
    // object would change this command too.
    UseGlobalFeatureControlCommand(FeatureControlId control, ToolConfiguration configuration)
        : FeatureControlCommand(std::move(control)), Type(GlobalFeatureControlCommandType::SetConfiguration),
          Configuration(std::move(configuration)) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

/// Uses a tool on a cell. DecrementCellForced makes the topmost element one step weaker, or removes it, whatever the
/// tool is.
class UseCellFeatureControlCommand final : public FeatureControlCommand<UseCellFeatureControlCommand> {
public:
    static constexpr std::string_view Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D12";
    // Chosen by the caller, as one constructor serves every type. It does not compare the type
    // with the configuration, so the two have to be matched where the command is made.
    CellFeatureControlCommandType Type = CellFeatureControlCommandType::Invalid;
    CellPosition Position;
    // Null unless the caller passes one, which the increment and decrement types can leave out.
    ToolConfiguration Configuration;

    UseCellFeatureControlCommand() = default;
    UseCellFeatureControlCommand(FeatureControlId control, CellFeatureControlCommandType type, CellPosition position,
                                 ToolConfiguration configuration = nullptr)
        : FeatureControlCommand(std::move(control)), Type(type), Position(position),
          Configuration(std::move(configuration)) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

// The counterpart of UseCellFeatureControlCommand for the borders between cells. It has a type of
// its own, because borders know no forced decrement.
class UseBorderFeatureControlCommand final : public FeatureControlCommand<UseBorderFeatureControlCommand> {
public:
    static constexpr std::string_view Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D13";
    BorderFeatureControlCommandType Type = BorderFeatureControlCommandType::Invalid;
    // Y counts in half rows, as BorderOnLine() in EditorInput.cpp shows: the border at the side of
    // a cell in row 3 has Y 7, the one between rows 2 and 3 has Y 6.
    BorderPosition Position;
    ToolConfiguration Configuration;

    UseBorderFeatureControlCommand() = default;
    UseBorderFeatureControlCommand(FeatureControlId control, BorderFeatureControlCommandType type,
                                   BorderPosition position, ToolConfiguration configuration = nullptr)
        : FeatureControlCommand(std::move(control)), Type(type), Position(position),
          Configuration(std::move(configuration)) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

// Joins two cells with a tool. The pair has a direction, so swapping the positions makes a
// different command.
class ConnectCellsFeatureControlCommand final : public FeatureControlCommand<ConnectCellsFeatureControlCommand> {
public:
    static constexpr std::string_view Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D14";
    CellPosition InCellPosition, OutCellPosition;

    ConnectCellsFeatureControlCommand() = default;
    // `from` becomes InCellPosition and `to` becomes OutCellPosition. Both have the same type, so
    // the compiler won't notice swapped arguments.
    ConnectCellsFeatureControlCommand(FeatureControlId control, CellPosition from, CellPosition to)
        : FeatureControlCommand(std::move(control)), InCellPosition(from), OutCellPosition(to) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(InCellPosition, OutCellPosition); }
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

/// Changes the quick setting of an element in a cell.
class ModifyCellFeatureControlCommand final : public FeatureControlCommand<ModifyCellFeatureControlCommand> {
public:
    static constexpr std::string_view Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D15";
    CellPosition Position;
    // Null in a default-constructed command until Serialize() fills it.
    std::shared_ptr<ICellActionArgument> Argument;

    ModifyCellFeatureControlCommand() = default;
    ModifyCellFeatureControlCommand(FeatureControlId control, CellPosition position);
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Position, Argument); }
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

// --- commands for the whole level

/// True: a level that was saved for another version of the content can't be saved.
class SetEditorLockCommand final : public LevelEditorCommand<SetEditorLockCommand> {
public:
    static constexpr std::string_view FeatureName = "LevelEditorVersion", Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D1D";
    // The state to set, not a request to toggle. The button in EditorPages therefore sends the
    // opposite of IsLocked().
    bool State;

    explicit SetEditorLockCommand(bool state = false) : State(state) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(State); }
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

/// Horizontal: a column. Vertical: a row.
enum class CoordGridDirection : std::uint8_t { Horizontal, Vertical };

// Holds the data and the stored form that adding and removing a line have in common. A change to
// Serialize() here affects the stored commands of both.
template <class Self>
class BoardLineCommand : public LevelEditorCommand<Self> {
public:
    static constexpr std::string_view FeatureName = "ChangeBoardSize";
    CoordGridDirection Direction;
    // The menu in EditorPages sends the line's own number to insert below or to the left of it,
    // and the next number to insert above or to the right. For row 3 these are 3 and 4.
    std::int32_t LineNumber;

    // Without arguments this is column 0, since the first value of CoordGridDirection is
    // Horizontal.
    explicit BoardLineCommand(CoordGridDirection direction = {}, int line = 0)
        : Direction(direction), LineNumber(line) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Direction, LineNumber); }
};
class AddBoardLineCommand final : public BoardLineCommand<AddBoardLineCommand> {
public:
    static constexpr std::string_view Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D16";
    using BoardLineCommand::BoardLineCommand;
    void Execute(EditorGame& game, EditedLevel& level) const override;
};
// LineNumber names the line to delete itself, so the menu sends it without the offset that adding
// may need.
class RemoveBoardLineCommand final : public BoardLineCommand<RemoveBoardLineCommand> {
public:
    static constexpr std::string_view Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D17";
    using BoardLineCommand::BoardLineCommand;
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

// Carries the number of moves. DrawGoals() in EditorPages.cpp shows the one in force, taken from
// the first objective to lose.
class ChangeLoseObjectivesCommand final : public LevelEditorCommand<ChangeLoseObjectivesCommand> {
public:
    static constexpr std::string_view FeatureName = "ChangeObjectives", Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D18";
    std::int32_t Moves;

    explicit ChangeLoseObjectivesCommand(int moves = 0) : Moves(moves) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Moves); }
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

// Carries the settings of the level as one whole, so a caller that wants to change one value has
// to fill in the others as well.
class ChangeLevelDifficultyCommand final : public LevelEditorCommand<ChangeLevelDifficultyCommand> {
public:
    static constexpr std::string_view FeatureName = "LevelSettings", Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D19";
    LevelSettingsBoardComponentData Settings;

    /// For reading: what is not stored is 0.
    ChangeLevelDifficultyCommand() { Settings.SimplifyFactor = 0; }
    // Takes the settings as they are, including SimplifyFactor; the 0 of the default constructor
    // does not apply here.
    explicit ChangeLevelDifficultyCommand(LevelSettingsBoardComponentData settings) : Settings(std::move(settings)) {}
    // The version of the stored form. Raise it together with a change of what Serialize() stores,
    // so that older data can be told apart.
    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

// Switches between random and fixed seeds and can replace the seeds in the same step. The switch
// in EditorPages sends no seeds; the button that applies a typed seed sends a list with that one
// number.
class ChangeSeedCommand final : public LevelEditorCommand<ChangeSeedCommand> {
public:
    static constexpr std::string_view FeatureName = "LevelSeeds", Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D1A";
    bool IsRandom;
    // An empty list is not the same as none: it is a value, and would not count as keeping the
    // present seeds.
    std::optional<std::vector<std::int32_t>> Seeds; // the first one is used; none = keep the present ones

    explicit ChangeSeedCommand(bool isRandom = true, std::optional<std::vector<std::int32_t>> seeds = {})
        : IsRandom(isRandom), Seeds(std::move(seeds)) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(IsRandom, Seeds); }
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

// Carries a whole configuration by pointer. The object is shared with whoever made the command, so
// it must not be edited afterwards.
class ChangeEmissionCommand final : public LevelEditorCommand<ChangeEmissionCommand> {
public:
    static constexpr std::string_view FeatureName = "LevelEmission", Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D1B";
    std::shared_ptr<GlobalEmitConfigureBoardComponentData> Configuration;

    explicit ChangeEmissionCommand(std::shared_ptr<GlobalEmitConfigureBoardComponentData> configuration = nullptr)
        : Configuration(std::move(configuration)) {}
    // Defined outside the header, where the configuration's class, only declared above, can be
    // complete.
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

/// The numbers of these values are stored.
enum class GuideControlCommandType : std::int32_t { Complete, Configurate };

/// Makes clicks on cells belong to the tutorial, whatever `CommandType` is.
class GuideControlCommand final : public LevelEditorCommand<GuideControlCommand> {
public:
    static constexpr std::string_view FeatureName = "GuideEditor", Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D1E";
    // Complete by default, as it has the number 0.
    GuideControlCommandType CommandType;

    explicit GuideControlCommand(GuideControlCommandType type = {}) : CommandType(type) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(CommandType); }
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

/// Selects a cell for the tutorial, or deselects it.
class CellSelectionGuideControlCommand final : public LevelEditorCommand<CellSelectionGuideControlCommand> {
public:
    // Taken from GuideControlCommand, so that both commands stay under one feature name if it is
    // ever changed.
    static constexpr std::string_view FeatureName = GuideControlCommand::FeatureName,
                                      Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D1F";
    CellPosition SelectedCellPosition;

    explicit CellSelectionGuideControlCommand(CellPosition cell = {}) : SelectedCellPosition(cell) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(SelectedCellPosition); }
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

// Carries the full list of steps, not a difference to the present ones. By default the list is
// empty.
class ChangeGuideCommand final : public LevelEditorCommand<ChangeGuideCommand> {
public:
    static constexpr std::string_view FeatureName = "LevelGuide", Guid = "6A0D2C55-0C2B-4C39-8F5E-0E7B1B0C6D1C";
    // The steps are shared with the caller; moving or copying the vector copies only pointers.
    std::vector<std::shared_ptr<GuideStepData>> Steps;

    explicit ChangeGuideCommand(std::vector<std::shared_ptr<GuideStepData>> steps = {}) : Steps(std::move(steps)) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Execute(EditorGame& game, EditedLevel& level) const override;
};

} // namespace Puzzle::Match3
