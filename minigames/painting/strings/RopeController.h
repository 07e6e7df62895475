#pragma once

#include "engine/drawing/Mesh.h"
#include "minigames/painting/strings/DrawingController.h"
#include "minigames/painting/strings/Rope.h"

namespace QuonMinigames::StringPull {

/// The string on the screen, with its shadow and the colour that it leaves.
class RopeController final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Init(const RopeConfig& config, const Contour& contour, PaintingMinigames::Canvas& canvas);
    StringPull::Rope& Rope() { return *rope; }

    void UpdateGradient(const Base::Gradient& gradient);
    /// From now on it leaves its colour.
    void StartDrawing(const DrawingConfig& config);
    /// After each movement.
    void Refresh();
    /// In the middle of one: only its colour.
    void Draw();
    /// Where a point of it is, in the world.
    Base::Vector3 PointAt(int index) const;

protected:
    void LateUpdate() override;

private:
    const RopeConfig* config = nullptr;
    Engine::Ref<PaintingMinigames::Canvas> canvas;
    std::optional<StringPull::Rope> rope;
    std::optional<DrawingController> drawing;
    Base::Gradient colors;
    Engine::Ref<Engine::Line> shadow;
};

} // namespace QuonMinigames::StringPull
