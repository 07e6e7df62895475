/*
 * Builds a mask from a list of cells, using a small texture with one pixel for each cell of their
 * bounding box and white pixels at the listed cells.
 */
#include "match3/view/board/BoardMask.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteMask.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Puzzle::Match3 {

void BoardSpriteMask::Cover(const std::vector<CellPosition>& cells) {
    Object().SetActive(!cells.empty());
    // The calls of minmax() below need at least one cell.
    if (cells.empty()) return;
    const auto [left, right] = std::ranges::minmax(cells, {}, &CellPosition::X);
    const auto [bottom, top] = std::ranges::minmax(cells, {}, &CellPosition::Y);
    const auto texture =
        std::make_shared<Engine::Texture>(right.X - left.X + 1, top.Y - bottom.Y + 1, Engine::Texture::Format::Alpha);
    // Smoothing would blur the mask across the borders of cells.
    texture->smooth = false;
    for (const CellPosition cell : cells) texture->SetPixel(cell.X - left.X, cell.Y - bottom.Y, Base::Color::White);

    auto& mask = Object().GetOrAdd<Engine::SpriteMask>();
    mask.sprite = std::make_shared<Engine::Sprite>(texture, 1); // one pixel for each cell
    mask.sprite->pivot = {0, 0};
    // Cells are centred on whole coordinates, so a mask that starts at cell (2, 3) has its lower
    // left corner at (1.5, 2.5).
    Object().SetLocalPosition({static_cast<float>(left.X) - 0.5f, static_cast<float>(bottom.Y) - 0.5f});
}

} // namespace Puzzle::Match3
