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

/// The part of a picture, in its pixels, that a renderer with the shader "PictureBehind" shows.
struct PicturePart {
    Base::Vector2 from, to;
};
void ShowBehind(Engine::ShaderValues& values, const Engine::Sprite& picture, PicturePart part);

/// The picture of treasure maps of one size.
struct TreasureMapItemConfig {
    int Width = 0, Height = 0; // of the map, in cells
    std::shared_ptr<Engine::Sprite> picture;
    int WidthTexture = 1, HeightTexture = 1; // of the picture, in cells; a smaller map shows its lower right
    float XOffset = 0, YOffset = 0;          // by which that part is moved, in cells

    void Describe(Base::Fields& f);
};

class TreasureMapConfig final : public Engine::Config {
public:
    /// The first one where there is none of that size. Null when there are none at all.
    const TreasureMapItemConfig* GetConfig(int width, int height) const;

    void Describe(Base::Fields& f) override { FIELDS(f, puzzles); }

private:
    std::vector<TreasureMapItemConfig> puzzles;
};

/// A piece of a jigsaw. It shows its part of the picture, with tabs that reach into its neighbours; at the edges of the
/// whole it is straight.
class PuzzlePieceView final : public Engine::Component {
public:
    void SetupView(const TreasureMapItemConfig& newConfig, CellOffset size, CellOffset place);
    /// Shows the same.
    void CopySetup(const PuzzlePieceView& source);
    std::shared_ptr<Engine::Sprite> Shape() const { return shape < shapes.size() ? shapes[shape] : nullptr; }

    void Describe(Base::Fields& f) override { FIELDS(f, renderer, shapes); }

protected:
    void LateUpdate() override;

private:
    // --- what the designer sets
    Engine::Ref<Engine::SpriteRenderer> renderer;
    /// Two cells wide and high: the left, the inner and the right ones of the lowest row, then the others.
    std::vector<std::shared_ptr<Engine::Sprite>> shapes;

    const TreasureMapItemConfig* config = nullptr;
    CellOffset place; // of the piece in the picture
    std::size_t shape = 0;
    bool isSetUp = false;
};

} // namespace Puzzle::Match3
