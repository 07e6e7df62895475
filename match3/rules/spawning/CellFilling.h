/*
 * Declares two independent board components: one fills free cells at the start of a level, the
 * other empties a cell on request. For the filling, the level's data holds just the switch, while
 * the feature holds what is shared: the piece to build and the lists that decide which cells count
 * as free. The feature passes itself to its component, which reads these settings in OnInit(), so
 * they must be set before that.
 */
#pragma once

#include "match3/rules/board/CellType.h"
#include "match3/rules/spawning/ReplacerContract.h"
#include "puzzle/game/Features.h"

#include <memory>
#include <string_view>
#include <vector>

namespace Puzzle::Match3 {

// Declared early because the component keeps a reference to its feature, while the feature's base
// class takes the component as an argument.
class FillCellsByDefaultBoardComponentFeature;

/// Elements that can share a cell with a piece. Cells that hold only these are filled, too.
inline constexpr std::string_view CellSharingElements[] = {"Spawner", "ArtifactReceiver", "Grass", "IronChain",
                                                           "Tile",    "PurpleTile"};

class FillCellsByDefaultBoardComponentData : public BoardComponentData<FillCellsByDefaultBoardComponentData> {
public:
    static constexpr std::string_view Name = "FillCellsByDefault", Guid = "302ACDCA-BC0A-4345-966C-F4344F9EE970";
    // Filling is on unless the stored data or SetEnabled() says otherwise.
    bool IsEnabled = true;

    FillCellsByDefaultBoardComponentData() = default;
    explicit FillCellsByDefaultBoardComponentData(bool isEnabled) : IsEnabled(isEnabled) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(IsEnabled); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Puts a piece into each cell that is free when the level starts, so that levels don't have to store these pieces.
class IFillCellsByDefaultBoardComponent : public BoardComponent<FillCellsByDefaultBoardComponentData> {
public:
    IFillCellsByDefaultBoardComponent(const Origin& origin, const FillCellsByDefaultBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

    /// Takes effect at the next start of the level.
    void SetEnabled(bool state) { UpdateData(std::make_shared<FillCellsByDefaultBoardComponentData>(state)); }

protected:
    // Does nothing in the editor, while IsEnabled is false, or without DefaultObjectData. If the
    // factory returns null for a piece, that cell stays empty.
    void OnInit() override;

private:
    bool IsCellEmpty(const Cell& cell) const;

    // Not owned: the feature must live at least as long as this component.
    const FillCellsByDefaultBoardComponentFeature& feature;
};

class FillCellsByDefaultBoardComponentFeature
    : public BoardComponentFeature<FillCellsByDefaultBoardComponentFeature, IFillCellsByDefaultBoardComponent> {
public:
    static constexpr std::string_view Guid = "A60C1BE8-FC2D-4459-8C4B-40A369C22BE5";
    // Piece that is built for each free cell. Null switches the filling off.
    std::shared_ptr<ICellObjectData> DefaultObjectData;
    std::vector<EntityTypeId> IgnoreEntityType; // a cell that holds only these counts as free
    // Cells of these types are never filled, even if they hold no objects.
    std::vector<CellType> AlwaysEmptyCellType;

    // The editor control looks this component up on the board, so it has to exist there, although
    // OnInit() fills nothing in that mode.
    bool WorkInEditor() const override { return true; }
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        BoardComponentFeature::Serialize(s);
        // The two lists above are not serialized here, only the piece is.
        s.AddAny(DefaultObjectData);
    }
};

class CellObjectReplacerBoardComponentData : public BoardComponentData<CellObjectReplacerBoardComponentData> {
public:
    static constexpr std::string_view Name = "CellObjectReplacer", Guid = "E4BE2BBE-76BB-44CD-90C2-5DA80B607191";
};

class CellObjectReplacer : public BoardComponent<CellObjectReplacerBoardComponentData>,
                           public ICellObjectReplacerBoardComponent {
public:
    using BoardComponent::BoardComponent;
    // Releases the objects in the cell except those with DoNotCleanParameter, then disturbs the
    // board's stability if there is a component for it.
    void CleanCell(Cell& cell) override;
};

class CellObjectReplacerBoardComponentFeature
    : public BoardComponentFeature<CellObjectReplacerBoardComponentFeature, CellObjectReplacer> {
public:
    static constexpr std::string_view Guid = "41603D86-C73F-4545-8DC9-DB8434C68C8D";
};

} // namespace Puzzle::Match3
