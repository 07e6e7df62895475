#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/drawing/Sprite.h"
#include "minigames/painting/strings/DrawingController.h"
#include "minigames/painting/strings/Rope.h"

namespace QuonMinigames::StringPull {

/// The string on the screen, with its shadow and the colour that it leaves. How it looks belongs to its template.
class RopeController final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Init(const RopeConfig& config, const Contour& contour, PaintingMinigames::Canvas& canvas);
    StringPull::Rope& Rope() { return *rope; }

    void UpdateGradient(const Base::Gradient& gradient);
    /// From now on it leaves its colour.
    void StartDrawing(const DrawingConfig& config);
    /// The hand moves its upper end while it is laid, or the point at which it is held. However fast that is, the
    /// string goes all the way.
    void Lay(Base::Vector3 way, float dragAwayDistance);
    void Pull(Base::Vector3 way);
    /// After each other movement.
    void Refresh();
    /// Where a point of it is, in the world.
    Base::Vector3 PointAt(int index) const;
    /// Its point that a finger takes there on the screen; none: there is none near enough.
    std::optional<int> TakenBy(Base::Vector2 touch, const Engine::Camera& camera) const;

    void Describe(Base::Fields& f) override {
        FIELDS(f, strands, glossiness, roundDivisions, segmentVerticalDivisions, capDivisions);
    }

private:
    void Go(Base::Vector3 way, const std::function<void(Base::Vector3)>& move);
    void Draw();

    /// Runs along it; none: it is smooth.
    std::shared_ptr<Engine::Sprite> strands;
    float glossiness = 0.35f;
    /// Its sides, the rings from one point to the next, and those of each of its ends.
    int roundDivisions = 8, segmentVerticalDivisions = 1, capDivisions = 2;

    const RopeConfig* config = nullptr;
    Engine::Ref<PaintingMinigames::Canvas> canvas;
    std::optional<StringPull::Rope> rope;
    std::optional<DrawingController> drawing;
    Base::Gradient colors;
    Engine::Ref<Engine::Line> shadow;
};

} // namespace QuonMinigames::StringPull
