/*
 * Shows one cell of a treasure map as a jigsaw piece with its part of a larger picture.
 * SetupView() and CopySetup() only note the picture, the position in it and the index of the
 * shape; LateUpdate() hands them to the renderer once both textures are there. The config is kept
 * as a pointer, so it has to outlive the pieces that use it.
 */
#include "match3/view/elements/PuzzlePieceView.h"

#include "engine/drawing/ShaderValues.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Base::Vector2;

void SetPictureBehind(Engine::ShaderValues& values, const Engine::Sprite& picture, PicturePart part) {
    const Vector2 from = picture.TexturePoint(part.from), to = picture.TexturePoint(part.to);
    values.SetTexture("_Behind", picture.texture);
    values.SetVector("_Part", {from.x, from.y, to.x, to.y});
}

void TreasureMapItemConfig::Describe(Base::Fields& f) {
    f("width", Width)("height", Height);
    FIELDS(f, picture);
    f("widthTexture", WidthTexture)("heightTexture", HeightTexture)("xOffset", XOffset)("yOffset", YOffset);
}

const TreasureMapItemConfig* TreasureMapConfig::GetConfig(int width, int height) const {
    const auto fits = [&](const TreasureMapItemConfig& item) { return item.Width == width && item.Height == height; };
    const auto found = std::ranges::find_if(puzzles, fits);
    return found != puzzles.end() ? &*found : puzzles.empty() ? nullptr : &puzzles.front();
}

/// Returns 0 for the first index, 2 for the last one, and 1 between them.
static int EdgeClass(int index, int count) { return index <= 0 ? 0 : index < count - 1 ? 1 : 2; }

void PuzzlePieceView::SetupView(const TreasureMapItemConfig& newConfig, CellOffset size, CellOffset newPosition) {
    config = &newConfig;
    // Aligns the right edges of map and picture: in a picture 6 cells wide, column 0 of a map 4
    // cells wide becomes column 2.
    position = {newPosition.X + config->WidthTexture - size.X, newPosition.Y};
    // In a map of 4 x 3 cells, the cell (3, 1) gives 2 + 3 * 1 = 5, the right shape of an inner
    // row.
    shape = static_cast<std::size_t>(EdgeClass(newPosition.X, size.X) + 3 * EdgeClass(newPosition.Y, size.Y));
    needsUpdate = true;
}

void PuzzlePieceView::CopySetup(const PuzzlePieceView& source) {
    config = source.config;
    position = source.position;
    // The index is applied to this piece's own `shapes`, which need the same order as those of the
    // source.
    shape = source.shape;
    needsUpdate = true;
}

/// Sets the sprites as soon as they are loaded.
void PuzzlePieceView::LateUpdate() {
    // `needsUpdate` stays set on an early return, so the next frame tries again.
    if (!needsUpdate || !config || !config->picture || !Shape()) return;
    renderer->sprite = Shape();
    const Engine::Sprite &picture = *config->picture, &shapeSprite = *renderer->sprite;
    if (!picture.texture || !shapeSprite.texture) return;
    needsUpdate = false;
    const Vector2 cell(picture.pixelSize.x / static_cast<float>(config->WidthTexture),
                       picture.pixelSize.y / static_cast<float>(config->HeightTexture));
    const Vector2 corner(static_cast<float>(position.X) + config->XOffset,
                         static_cast<float>(position.Y) + config->YOffset);
    Engine::ShaderValues& values = renderer->OwnValues();
    // A shape covers 2 x 2 cells. With 100 pixels per cell and the corner (2, 0), the part runs
    // from (200, 0) to (400, 200).
    SetPictureBehind(values, picture, {corner * cell, (corner + Vector2(2, 2)) * cell});
    const Vector2 from = shapeSprite.TexturePoint({}), to = shapeSprite.TexturePoint(shapeSprite.pixelSize);
    values.SetVector("_Area", {from.x, from.y, to.x, to.y});
}

} // namespace Puzzle::Match3
