#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/tools/ObjectControls.h"

#include <memory>
#include <string>
#include <vector>

// Commands with which developers and designers change a running board.
namespace Puzzle::Match3 {

/// Removes all objects from a cell, except those with a DoNotCleanParameter.
class CleanCellCommand : public Command<CleanCellCommand> {
public:
    static constexpr std::string_view FeatureName = "CleanCell", Guid = "A8ABE070-E5BA-46E5-B3F3-5235191FBDF0",
                                      FeatureGuid = "4CDF0AEA-ADB1-4B7E-BD06-2ACC775CC8DD";
    CellPosition Cell;

    CleanCellCommand() = default;
    explicit CleanCellCommand(CellPosition cell) : Cell(cell) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Cell); }
    void Execute(Game& game) const;
};

/// Puts a new object into a cell, if the object accepts that cell.
class CreateObjectInCellCommand : public Command<CreateObjectInCellCommand> {
public:
    static constexpr std::string_view FeatureName = "CreateObjectCommand",
                                      Guid = "D80CB3D4-7724-4267-BCD2-86195A338584",
                                      FeatureGuid = "7B0F4A72-80F9-41A9-8570-7B4B2D7D32B8";
    std::shared_ptr<ICellObjectData> Data;
    Puzzle::CellPosition CellPosition;

    CreateObjectInCellCommand() = default;
    CreateObjectInCellCommand(std::shared_ptr<ICellObjectData> data, Puzzle::CellPosition position)
        : Data(std::move(data)), CellPosition(position) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Data, CellPosition); }
    void Execute(Game& game) const;
};

enum class CellCommandType : std::uint8_t { Invalid = 0, Inc = 1, Dec = 2 };

/// Uses a tool of the level editor on a cell.
class EditorCheatCellCommand : public Command<EditorCheatCellCommand> {
public:
    static constexpr std::string_view FeatureName = "EditorCheat", Guid = "F8C58891-E7EE-4D7B-BFD2-F8568B4EC409",
                                      FeatureGuid = "3A88373F-9723-4649-BBCC-9F53371EAFD4";
    FeatureControlId Target;
    CellCommandType CommandType = CellCommandType::Invalid;
    CellPosition Cell;

    EditorCheatCellCommand() = default;
    EditorCheatCellCommand(FeatureControlId target, CellCommandType commandType, CellPosition cell)
        : Target(std::move(target)), CommandType(commandType), Cell(cell) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Target, CommandType, Cell); }
    void Execute(Game& game) const;
};

/// Version of the level editor that has saved the level. The game itself does not use it.
class LevelEditorBoardComponentData : public BoardComponentData<LevelEditorBoardComponentData> {
public:
    static constexpr std::string_view Name = "LevelEditor", Guid = "7C1E5D0B-6A0E-4B86-9C55-2F1D8A3B9E47";
    std::string EditorVersion;

    explicit LevelEditorBoardComponentData(std::string version = {}) : EditorVersion(std::move(version)) {}
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        if (s.Version() > 0) s.Add(EditorVersion);
    }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Argument of a click in the editor that asks a tool for its quick settings.
class FastConfigurateCellAction : public OrderedSerializer::DataClass<FastConfigurateCellAction, ICellActionArgument> {
public:
    static constexpr std::string_view Guid = "AB30CA12-ADDA-44DC-8EC0-FB5954F10EE4";
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

/// Tool of the level editor for special pieces: places one, or removes one piece of each of the `bonusKinds` from a
/// cell.
class BonusOnOffCellObjectFeatureControl : public OnOffCellObjectFeatureControl {
public:
    BonusOnOffCellObjectFeatureControl(EntityTypeId kind, std::shared_ptr<ICellObjectData> data, std::string hint,
                                       std::vector<EntityTypeId> bonusKinds)
        : OnOffCellObjectFeatureControl(std::move(kind), std::move(data), std::move(hint)),
          bonusKinds(std::move(bonusKinds)) {}

    bool Decrement(Cell& cell) override;

private:
    std::vector<EntityTypeId> bonusKinds;
};

} // namespace Puzzle::Match3
