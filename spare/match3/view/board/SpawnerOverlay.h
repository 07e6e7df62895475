#pragma once

#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Image;
class MeshRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

/// For boards that let pieces come out from behind something: covers these cells with the background, as it lies behind
/// them. Boards of the game hide their spawners with a BoardSpriteMask.
class SpawnerOverlay final : public Engine::Component {
public:
    using Grid = std::vector<std::vector<bool>>; // a column for each x

    void SetSpawners(Grid newGrid);
    void SetParent(Engine::SceneObject& parent);
    /// The board's, whose cells it covers.
    void SetGridTransform(Engine::SceneObject& newGridTransform) { gridTransform = &newGridTransform; }
    void Generate();
    void Show();
    void Hide();
    /// The screen or the background has changed.
    void RecalculateUV();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void BuildMesh() const;
    void CalculateScale();
    void PlacePicture(float offsetDivisor);

    // --- what the designer sets
    Engine::Ref<Engine::Image> bg;
    Base::Vector2 baseSize{1152, 2048}; // of the background, in pixels
    float referenceOrtho = 10.23454f;   // half the height that the background was painted for, in units
    float ppu = 100;
    bool enableRatioUvScale = true, overrideUvOffset = false;
    Base::Vector2 uvOffsetAnchor{0.5f, 0.5f}, uvOffset;

    Engine::Ref<Engine::MeshRenderer> renderer;
    Engine::Ref<Engine::SceneObject> gridTransform;
    Grid holes;
    Base::Vector2 fieldSize{8, 10};
    Base::Vector2 ratioUvScale{1, 1}, currentUvScale{1, 1};
};

} // namespace Puzzle::Match3
