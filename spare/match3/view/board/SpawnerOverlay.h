#pragma once

#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Image;
class MeshRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

/// Covers the cells of spawners with the background, so that new pieces seem to come from behind it. The game's boards
/// hide the pieces there with a BoardSpriteMask instead.
class SpawnerOverlay final : public Engine::Component {
public:
    using Grid = std::vector<std::vector<bool>>; // [x][y], true = covered

    void SetSpawners(Grid newGrid);
    void SetParent(Engine::SceneObject& parent);
    /// Sets the object of the board whose cells are covered.
    void SetGridTransform(Engine::SceneObject& newGridTransform) { gridTransform = &newGridTransform; }
    void Generate();
    void Show();
    void Hide();
    /// Must be called when the screen or the background has changed.
    void RecalculateUV();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void BuildMesh() const;
    /// Calculates currentUvScale and, unless it is overridden, uvOffset.
    void CalculateUvTransform();
    /// uvOffset is divided by `offsetDivisor`: 10 in Generate(), and half the height of the view in RecalculateUV().
    void UpdateTextureCoordinates(float offsetDivisor);

    // --- set in the template
    Engine::Ref<Engine::Image> bg;
    Base::Vector2 baseSize{1152, 2048}; // size of the background, in pixels
    float referenceOrtho = 10.23454f;   // half the height of the view for which the background was painted
    float ppu = 100;                    // pixels of the background per unit of the world
    bool enableRatioUvScale = true, overrideUvOffset = false;
    Base::Vector2 uvOffsetAnchor{0.5f, 0.5f}, uvOffset;

    Engine::Ref<Engine::MeshRenderer> renderer;
    Engine::Ref<Engine::SceneObject> gridTransform;
    Grid holes;                     // the covered cells
    Base::Vector2 fieldSize{8, 10}; // in cells
    Base::Vector2 ratioUvScale{1, 1}, currentUvScale{1, 1};
};

} // namespace Puzzle::Match3
