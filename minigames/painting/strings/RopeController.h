#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/drawing/Sprite.h"
#include "minigames/painting/strings/DrawingController.h"
#include "minigames/painting/strings/Rope.h"

namespace QuonMinigames::StringPull {

/// Shows the string with its shadow, and lets it leave colour on the canvas. Its template says how it looks.
class RopeController final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Init(const RopeConfig& config, const Contour& contour, PaintingMinigames::Canvas& canvas);
    StringPull::Rope& Rope() { return *rope; }

    void UpdateGradient(const Base::Gradient& gradient);
    /// From now on the string leaves colour on the canvas.
    void StartDrawing(const DrawingConfig& config);
    /// Lay() moves the upper end of the string, Pull() the point at which it is held. Fast movements are divided into
    /// small steps.
    void Lay(Base::Vector3 offset, float dragAwayDistance);
    void Pull(Base::Vector3 offset);
    /// Updates the look of the string. Must be called after Rope() was changed directly.
    void Refresh();
    /// Returns the position of a point of the string in the world.
    Base::Vector3 PointAt(int index) const;
    /// Returns the point of the string that is nearest to a touch, or nothing if none is near enough.
    std::optional<int> FindPointNear(Base::Vector2 touch, const Engine::Camera& camera) const;

    void Describe(Base::Fields& f) override {
        FIELDS(f, strands, glossiness, roundDivisions, segmentVerticalDivisions, capDivisions);
    }

private:
    void MoveInSteps(Base::Vector3 offset, const std::function<void(Base::Vector3)>& move);
    void Draw();

    /// Texture along the string; null = it is smooth.
    std::shared_ptr<Engine::Sprite> strands;
    float glossiness = 0.35f;
    /// Number of sides, of rings from one point to the next, and of rings at each end.
    int roundDivisions = 8, segmentVerticalDivisions = 1, capDivisions = 2;

    const RopeConfig* config = nullptr;
    Engine::Ref<PaintingMinigames::Canvas> canvas;
    std::optional<StringPull::Rope> rope;
    std::optional<DrawingController> drawing;
    Base::Gradient colors;
    Engine::Ref<Engine::Line> shadow;
};

} // namespace QuonMinigames::StringPull
