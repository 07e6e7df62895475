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

/// How a surface of cells looks.
class TilemapDescription final : public Engine::Component {
public:
    /// Drawings that are cut into quarters of a cell, for example "match3/Board". With two of them neighbouring cells
    /// differ as on a chessboard: each has a drawing of its own, or the cells of both are coloured so already.
    std::vector<std::string> sheets;
    bool isSheetOfOneCell = false;
    bool keepsOldTiles = true; // where a quarter has no picture; else it is empty then
    /// Which parts the sheets have besides the inside of the cells.
    bool hasOuter = false, hasInner = false, hasCorners = false;
    bool useDiagonalBridge = false, hideStrongQuads = false;
    /// Draws the inside of the cells and what is around them one over the other, or only one of them.
    bool needSplitBorder = false, drawBorder = true, drawBase = true;
    std::shared_ptr<Engine::Material> material;
    Base::Color meshBaseColor;
    Engine::SortingLayer sortingLayer = Engine::SortingLayer::Default;
    int sortingOrder = 0;
    /// In the level editor, where each cell may also be one sprite in one of its quarters.
    float levelEditorOpacity = 1;
    std::shared_ptr<Engine::Sprite> singleSprite;
    TileInCellPosition singleSpriteSelector = TileInCellPosition::LeftDown;

    void Describe(Base::Fields& f) override;
};

/// Draws some cells of the board as one surface with rounded corners, whatever shape they have together. Each quarter
/// of a cell looks at its neighbours, and those are drawn again when a cell comes or goes.
class TilemapController final : public Engine::Component {
public:
    /// Begins anew. The description on the same object says how it looks.
    void UpdateConfiguration(int newWidth, int newHeight);

    bool IsOn(CellPosition cell) const;
    void OnTryChange(CellPosition cell, bool isOn);
    /// Switches a cell off and leaves nothing of it behind. A quarter between two cells that touch only at their
    /// corners may have no picture, and would keep the one that it had.
    void TakeAway(CellPosition cell);
    bool IsCompletelyDisabled() const;

    /// Draws what has changed; happens by itself in the next frame.
    void Rebuild();
    bool DoesNeedAnyRebuild() const { return needsRebuild; }
    void ClearMap();
    /// So that it is there when a view with tiles begins.
    static void LoadTilesOf(const Engine::SceneObject& view);
    /// In the level editor it looks as the description says for there.
    void SetEditorMode(bool value);

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    struct Cell {
        bool isOn = false, isOld = true;
    };
    using Sheet = std::vector<std::shared_ptr<Engine::Sprite>>; // of 8 x 8
    struct Layer {
        Engine::TileMap* map;
        bool hasInside, hasRest;
    };

    void AddLayer(const char* layerName, bool hasInside, bool hasRest);
    static Sheet LoadSheet(const TilemapDescription& look, const std::string& name);
    /// Also of the cells around the area, which are never on.
    Cell& At(int x, int y);
    void DrawCell(int x, int y);
    std::shared_ptr<Engine::Sprite> SpriteFor(int x, int y, SheetPosition position) const;

    int width = 0, height = 0;
    bool fillBoard = false, isEditor = false, needsRebuild = false;
    std::vector<Cell> cells;
    std::vector<Sheet> sheets;
    std::vector<Layer> layers;
    TilePatternCollection patterns{false, false};
    const TilemapDescription* description = nullptr;
};

} // namespace Puzzle::Match3
