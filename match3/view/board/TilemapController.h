#pragma once

#include "engine/drawing/Renderer.h"
#include "match3/view/board/Autotile.h"
#include "puzzle/geometry/CellPosition.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {
class Material;
class Sprite;
class TileMap;
} // namespace Engine

namespace Puzzle::Match3 {

/// Describes how a TilemapController on the same object draws its cells.
class TilemapDescription final : public Engine::Component {
public:
    /// Names of sprite sheets that are cut into quarters of a cell, such as "match3/Board". With two sheets,
    /// neighbouring cells alternate like on a chessboard. `isSheetOfOneCell`: all cells within a sheet have the same
    /// colour. If it is false, the sheets themselves are drawn like a chessboard.
    std::vector<std::string> sheets;
    bool isSheetOfOneCell = false;
    bool keepsOldTiles = true; // if the sheet has no sprite for a quarter; false clears it
    /// Parts of the sheets besides the inside of the cells; see SheetPart.
    bool hasOuter = false, hasInner = false, hasCorners = false;
    bool useDiagonalBridge = false, hideStrongQuads = false;
    /// needSplitBorder draws the inside of the cells and their border as two layers; drawBase and drawBorder choose
    /// which of them.
    bool needSplitBorder = false, drawBorder = true, drawBase = true;
    std::shared_ptr<Engine::Material> material;
    Base::Color meshBaseColor;
    Engine::SortingLayer sortingLayer = Engine::SortingLayer::Default;
    int sortingOrder = 0;
    /// Look in the level editor. `singleSprite` replaces the sheets there: each cell shows it in one quarter.
    float levelEditorOpacity = 1;
    std::shared_ptr<Engine::Sprite> singleSprite;
    TileInCellPosition singleSpriteSelector = TileInCellPosition::LeftDown;

    void Describe(Base::Fields& f) override;
};

/// Draws some cells of the board as one area with rounded corners, such as the board's background or ice. The sprite of
/// each quarter of a cell depends on the neighbouring cells.
class TilemapController final : public Engine::Component {
public:
    /// Sets the size in cells and begins anew. Must be called before anything else.
    void UpdateConfiguration(int newWidth, int newHeight);

    bool IsOn(CellPosition cell) const;
    /// Switches a cell on or off. Ignores cells outside the map.
    void OnTryChange(CellPosition cell, bool isOn);
    /// Switches a cell off and redraws its neighbours completely. OnTryChange() alone may leave an old sprite where two
    /// cells touch only at a corner.
    void RemoveCell(CellPosition cell);
    bool IsCompletelyDisabled() const;

    /// Redraws changed cells now instead of in the next frame.
    void Rebuild();
    bool DoesNeedAnyRebuild() const { return needsRebuild; }
    void ClearMap();
    /// Loads the sprite sheets of a template ahead, so that its first copy appears without a delay.
    static void LoadTilesOf(const Engine::SceneObject& view);
    /// Switches to the look in the level editor; see TilemapDescription.
    void SetEditorMode(bool value);

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    struct Cell {
        bool isOn = false, needsRedraw = true;
    };
    using Sheet = std::vector<std::shared_ptr<Engine::Sprite>>; // 8 x 8 sprites
    struct Layer {
        Engine::TileMap* map;
        bool hasInside, hasBorder;
    };

    void AddLayer(const char* layerName, bool hasInside, bool hasBorder);
    static Sheet LoadSheet(const TilemapDescription& style, const std::string& name);
    bool IsInside(CellPosition cell) const;
    /// Also works for the row of cells around the area. Those are never on.
    std::size_t IndexOf(int x, int y) const;
    Cell& At(int x, int y) { return cells[IndexOf(x, y)]; }
    void DrawCell(int x, int y);
    std::shared_ptr<Engine::Sprite> SpriteFor(int x, int y, SheetPosition position) const;

    int width = 0, height = 0;
    /// `fillBoard`: all cells are on at first.
    bool fillBoard = false, isEditor = false, needsRebuild = false;
    std::vector<Cell> cells;
    std::vector<Sheet> sheets;
    std::vector<Layer> layers;
    TilePatternCollection patterns{false, false};
    const TilemapDescription* description = nullptr;
};

} // namespace Puzzle::Match3
