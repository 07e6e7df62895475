/*
 * Draws a grid of cells that are on or off as tiles of half a cell, choosing each quarter's sprite
 * from the cells around it. UpdateConfiguration() must come first: it finds the description,
 * creates the layers, loads the sheets and sizes the grid. Later OnTryChange() flips a cell and
 * marks it and its neighbours, and the next Update() or a direct Rebuild() draws the marked cells.
 * Drawing needs both flags, `needsRebuild` for the map and `needsRedraw` for the cell.
 */
#include "match3/view/board/TilemapController.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/TileMap.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

constexpr int SheetSize = 8;     // tiles in each direction
constexpr float TileSize = 0.5f; // in cells
// Leaves room for one cell on each side, where outer borders are drawn. Cell -1 starts at tile 2 *
// -1 + 2 = 0, and cell `width` ends at tile 2 * width + 3, the last of 2 * (width + 2).
constexpr int Margin = 2;        // tiles around the area

struct Quarter {
    TileInCellPosition position;
    int tileX, tileY;     // within the cell
    CellPosition side[3]; // neighbouring cells, clockwise
};

// `side[1]` is the diagonal neighbour; for LeftDown the three are below, below left and left.
// DrawCell() hands them to TileNeighbors in this order.
constexpr Quarter quarters[] = {
    {TileInCellPosition::LeftDown, 0, 0, {{0, -1}, {-1, -1}, {-1, 0}}},
    {TileInCellPosition::LeftUp, 0, 1, {{-1, 0}, {-1, 1}, {0, 1}}},
    {TileInCellPosition::RightUp, 1, 1, {{0, 1}, {1, 1}, {1, 0}}},
    {TileInCellPosition::RightDown, 1, 0, {{1, 0}, {1, -1}, {0, -1}}},
};

} // namespace

void TilemapDescription::Describe(Base::Fields& f) {
    FIELDS(f, sheets, isSheetOfOneCell, keepsOldTiles, hasOuter, hasInner, hasCorners, useDiagonalBridge,
           hideStrongQuads, needSplitBorder, drawBorder, drawBase, material, meshBaseColor, sortingLayer, sortingOrder,
           levelEditorOpacity, singleSprite, singleSpriteSelector);
}

void TilemapController::Describe(Base::Fields& f) { FIELDS(f, fillBoard); }

void TilemapController::UpdateConfiguration(int newWidth, int newHeight) {
    width = newWidth;
    height = newHeight;
    description = &Object().GetOrAdd<TilemapDescription>();
    const TilemapDescription& style = *description;
    // Layers are created once and then kept. A later call resizes them, but a changed split,
    // material or sorting in the description doesn't reach them.
    if (layers.empty()) {
        if (!style.needSplitBorder) AddLayer("Tiles", true, true);
        if (style.needSplitBorder && style.drawBase) AddLayer("Base", true, false);
        if (style.needSplitBorder && style.drawBorder) AddLayer("Border", false, true);
    }
    sheets.clear(); // the description may have changed
    for (const std::string& name : style.sheets) sheets.push_back(LoadSheet(style, name));
    patterns = TilePatternCollection(style.useDiagonalBridge, style.hideStrongQuads);
    for (const Layer& layer : layers) layer.map->Resize(2 * (width + Margin), 2 * (height + Margin));
    // The extra cells around the area stay off and let the neighbours of edge cells be marked
    // without a range check. New cells start with `needsRedraw` set, so everything is drawn.
    cells.assign(std::size_t((width + 2) * (height + 2)), {});
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) At(x, y).isOn = fillBoard;
    needsRebuild = true;
}

void TilemapController::AddLayer(const char* layerName, bool hasInside, bool hasBorder) {
    auto& object = Object().AddChild(layerName);
    object.SetLayer(Object().Layer());
    // A cell's position is its centre, where its four quarters meet.
    object.SetLocalPosition({-(TileSize * Margin + TileSize), -(TileSize * Margin + TileSize), 0});
    auto& map = object.Add<Engine::TileMap>();
    map.SetTileSize({TileSize, TileSize});
    map.SetLayer(description->sortingLayer);
    map.SetOrder(description->sortingOrder);
    if (description->material) map.SetMaterial(description->material);
    layers.push_back({&map, hasInside, hasBorder});
}

void TilemapController::LoadTilesOf(const Engine::SceneObject& view) {
    for (const auto* style : view.GetAllBelow<TilemapDescription>(Engine::Inactive::Too))
        for (const std::string& name : style->sheets) LoadSheet(*style, name);
}

TilemapController::Sheet TilemapController::LoadSheet(const TilemapDescription& style, const std::string& name) {
    const bool hasPart[] = {true, style.hasOuter, style.hasCorners, style.hasInner}; // by SheetPart
    Sheet sheet(SheetSize * SheetSize);
    int next = 0;
    // Sprites are numbered from row 7 down to row 0, and positions of absent parts use up no
    // number. Those positions stay null, which DrawCell() treats as a quarter without a sprite.
    for (int y = SheetSize; y-- > 0;)
        for (int x = 0; x < SheetSize; ++x)
            if (hasPart[static_cast<std::size_t>(PartOf({x, y}))])
                sheet[std::size_t(x + y * SheetSize)] =
                    Engine::App().content.Load<Engine::Sprite>(name + " " + std::to_string(next++));
    return sheet;
}

bool TilemapController::IsInside(CellPosition cell) const {
    return cell.X >= 0 && cell.Y >= 0 && cell.X < width && cell.Y < height;
}

std::size_t TilemapController::IndexOf(int x, int y) const { return std::size_t(x + 1 + (y + 1) * (width + 2)); }

bool TilemapController::IsOn(CellPosition cell) const { return IsInside(cell) && cells[IndexOf(cell.X, cell.Y)].isOn; }

bool TilemapController::IsCompletelyDisabled() const { return std::ranges::none_of(cells, &Cell::isOn); }

void TilemapController::OnTryChange(CellPosition cell, bool isOn) {
    if (!IsInside(cell) || IsOn(cell) == isOn) return;
    At(cell.X, cell.Y).isOn = isOn;
    needsRebuild = true;
    // Quarters also depend on diagonal neighbours, so all nine cells may look different now. At an
    // edge this reaches cell -1 or `width`, which IndexOf() allows.
    for (int y = cell.Y - 1; y <= cell.Y + 1; ++y)
        for (int x = cell.X - 1; x <= cell.X + 1; ++x) At(x, y).needsRedraw = true;
}

void TilemapController::RemoveCell(CellPosition cell) {
    OnTryChange(cell, false);
    std::vector<CellPosition> neighbors;
    for (const CellPosition neighbor : {CellPosition(cell.X + 1, cell.Y), CellPosition(cell.X - 1, cell.Y),
                                        CellPosition(cell.X, cell.Y + 1), CellPosition(cell.X, cell.Y - 1)})
        if (IsOn(neighbor)) neighbors.push_back(neighbor);
    // The first pass draws with the neighbours off, so quarters with no cell left around them are
    // cleared even if `keepsOldTiles` is set. The second brings the neighbours back. With a single
    // Rebuild() at the end, the state in between would not be drawn.
    for (const bool isOn : {false, true}) {
        for (const CellPosition neighbor : neighbors) OnTryChange(neighbor, isOn);
        Rebuild();
    }
}

void TilemapController::Update() {
    if (needsRebuild) Rebuild();
}

void TilemapController::Rebuild() {
    needsRebuild = false;
    // Outer borders lie in cells that are off, so the cells around the area are visited only if
    // the sheets have such parts.
    const int margin = description->hasOuter ? 1 : 0;
    for (int y = -margin; y < height + margin; ++y)
        for (int x = -margin; x < width + margin; ++x)
            if (std::exchange(At(x, y).needsRedraw, false)) DrawCell(x, y);
}

void TilemapController::DrawCell(int x, int y) {
    Base::Color color = description->meshBaseColor;
    if (isEditor) color.a = description->levelEditorOpacity;
    const auto clear = [this](int tileX, int tileY) {
        for (const Layer& layer : layers) layer.map->Set(tileX, tileY, {});
    };
    for (const Quarter& quarter : quarters) {
        const auto isOn = [&](CellPosition step) { return IsOn({x + step.X, y + step.Y}); };
        const TileNeighbors neighbors{isOn({0, 0}), isOn(quarter.side[0]), isOn(quarter.side[1]),
                                      isOn(quarter.side[2])};
        const int tileX = 2 * x + Margin + quarter.tileX, tileY = 2 * y + Margin + quarter.tileY;
        if (neighbors.IsEmpty()) {
            clear(tileX, tileY);
            continue;
        }
        if (isEditor && description->singleSprite) {
            const bool isShown = neighbors.host && quarter.position == description->singleSpriteSelector;
            if (!description->keepsOldTiles) clear(tileX, tileY);
            if (isShown && !layers.empty()) layers.front().map->Set(tileX, tileY, {description->singleSprite, color});
            continue;
        }
        const auto position = patterns.Find(quarter.position, neighbors);
        const auto sprite = position ? SpriteFor(x, y, *position) : nullptr;
        if (!sprite) {
            if (!description->keepsOldTiles) clear(tileX, tileY);
            continue;
        }
        // With split layers, inside sprites go to "Base" and the other parts to "Border"; "Tiles"
        // takes both. A part whose layer was not created isn't drawn.
        for (const Layer& layer : layers)
            if (PartOf(*position) == SheetPart::Inside ? layer.hasInside : layer.hasBorder)
                layer.map->Set(tileX, tileY, {sprite, color});
    }
}

std::shared_ptr<Engine::Sprite> TilemapController::SpriteFor(int x, int y, SheetPosition position) const {
    if (sheets.empty()) return nullptr;
    // The cells within a sheet alternate like on a chessboard, too.
    const std::size_t count = sheets.size();
    // Cells within a sheet are shifted by one tile: positions 1 and 2 give 1, 3 and 4 give 2. For
    // cell (0, 0) and position (3, 2) the offset is 2 + 1 = 3, so of two sheets (0 + 0 + 2 + 3) %
    // 2 = 1 is taken.
    const int quarterOffset = description->isSheetOfOneCell ? 0 : (position.x + 1) / 2 + (position.y + 1) / 2;
    const auto sheet = std::size_t(x + y + 2 + quarterOffset) % count; // + 2, because x and y begin at -1
    return sheets[sheet][std::size_t(position.x + position.y * SheetSize)];
}

// Leaves the cells' states and flags alone, so a cell that is on stays invisible until something
// marks it for redrawing.
void TilemapController::ClearMap() {
    for (const Layer& layer : layers) layer.map->Clear();
}

void TilemapController::SetEditorMode(bool value) {
    if (std::exchange(isEditor, value) == value) return;
    needsRebuild = true;
    for (Cell& cell : cells) cell.needsRedraw = true;
}

} // namespace Puzzle::Match3
