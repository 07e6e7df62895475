#pragma once

#include "engine/content/Config.h"
#include "engine/scene/Component.h"
#include "puzzle/geometry/CellPosition.h"

#include <memory>
#include <vector>

namespace Engine {
class ShaderValues;
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

/// Part of a picture, in pixels.
struct PicturePart {
    Base::Vector2 from, to;
};
/// Sets what a renderer with the shader "PictureBehind" shows. `values` are those of the renderer.
void SetPictureBehind(Engine::ShaderValues& values, const Engine::Sprite& picture, PicturePart part);

/// Picture for treasure maps of one size.
struct TreasureMapItemConfig {
    int Width = 0, Height = 0; // of the map, in cells
    std::shared_ptr<Engine::Sprite> picture;
    int WidthTexture = 1, HeightTexture = 1; // of the picture, in cells; a smaller map shows its lower right part
    float XOffset = 0, YOffset = 0;          // shift of the shown part, in cells

    void Describe(Base::Fields& f);
};

class TreasureMapConfig final : public Engine::Config {
public:
    /// Returns the picture for a size, or the first one if there is none. Returns null if there are no pictures at all.
    const TreasureMapItemConfig* GetConfig(int width, int height) const;

    void Describe(Base::Fields& f) override { FIELDS(f, puzzles); }

private:
    std::vector<TreasureMapItemConfig> puzzles;
};

/// Part of a jigsaw. Shows its part of the picture, with tabs that reach into its neighbours. The outer edges are
/// straight.
class PuzzlePieceView final : public Engine::Component {
public:
    void SetupView(const TreasureMapItemConfig& newConfig, CellOffset size, CellOffset position);
    /// Shows the same part as another piece.
    void CopySetup(const PuzzlePieceView& source);
    std::shared_ptr<Engine::Sprite> Shape() const { return shape < shapes.size() ? shapes[shape] : nullptr; }

    void Describe(Base::Fields& f) override { FIELDS(f, renderer, shapes); }

protected:
    void LateUpdate() override;

private:
    // --- fields of the template
    Engine::Ref<Engine::SpriteRenderer> renderer;
    /// Shapes of 2 x 2 cells: first the left, inner and right ones of the lowest row, then those of the inner rows and
    /// of the top row.
    std::vector<std::shared_ptr<Engine::Sprite>> shapes;

    const TreasureMapItemConfig* config = nullptr;
    CellOffset position; // position in the picture, in cells
    std::size_t shape = 0;
    bool needsUpdate = false; // until LateUpdate() has set the sprites
};

} // namespace Puzzle::Match3
