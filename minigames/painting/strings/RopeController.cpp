/*
 * Builds a tube mesh and a shadow line from the points of the string, and hands the same points to
 * the painting. Init() has to come first, because it creates the string and the shadow that the
 * other methods use. Lay() and Pull() pass a movement to the string in small steps; then Refresh()
 * rebuilds mesh and shadow and ends with Draw(). Draw() paints nothing until StartDrawing() was
 * called. That call takes the colours of the moment, so a later UpdateGradient() changes the tube
 * but not the paint.
 */
#include "minigames/painting/strings/RopeController.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/SceneObject.h"
#include "engine/window/Screen.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>
#include <cmath>

namespace QuonMinigames::StringPull {

using Base::Vector3;

namespace {

/// Returns the texture of the shadow: opaque in the middle of a band, soft at its sides.
std::shared_ptr<Engine::Texture> SoftBand() {
    constexpr int height = 32;
    auto band = std::make_shared<Engine::Texture>(1, height);
    for (int y = 0; y < height; ++y) {
        // Samples the middle of the pixel: the outermost rows get an alpha of about 0.002, the two
        // middle rows about 0.998.
        const float side = std::sin(Base::Pi * (float(y) + 0.5f) / height);
        band->SetPixel(0, y, Base::Color::White.WithAlpha(side * side));
    }
    return band;
}

// An outline of points takes precedence over the round or rectangular form.
CanvasBounds BoundsOf(const PaintingMinigames::Canvas& canvas) {
    const Base::Vector2 size(canvas.BoundsSize.x, canvas.BoundsSize.z);
    if (!canvas.points.empty()) return CanvasBounds(canvas.points);
    return canvas.isRound ? CanvasBounds::Ellipse(size) : CanvasBounds::Rectangle(size);
}

} // namespace

void RopeController::Init(const RopeConfig& newConfig, const Contour& contour, PaintingMinigames::Canvas& newCanvas) {
    config = &newConfig;
    canvas = &newCanvas;
    // Raised by one radius, so that the tube of a point at height 0 touches the canvas with its
    // underside.
    Object().SetPosition(canvas->Object().Position() + Vector3::Up * (canvas->UpperPlaneY() + config->radius));
    rope.emplace(newConfig, BoundsOf(*canvas), contour.Points());

    auto& body = *Object().Get<Engine::MeshRenderer>();
    body.mesh = std::make_shared<Engine::Mesh>();
    body.SetOrder(2);
    body.castsShadows = Engine::ShadowCasting::Off; // `shadow` is softer
    if (strands) body.OwnMaterial().SetTexture("_MainTex", CutOut(*strands));
    body.OwnMaterial().SetFloat("_Glossiness", glossiness);
    shadow = &Object().AddChild("Shadow").Add<Engine::Line>();
    shadow->SetOrder(1);
    shadow->texture = SoftBand();
    constexpr float alpha = 0.42f, widthFactor = 5;
    shadow->widthScale = config->radius * widthFactor;
    shadow->colors = Base::Gradient({{{0.2f, 0.1f, 0.05f, 1}, 0}}, {{alpha, 0}, {alpha, 0.7f}, {0, 1}});
    // Comes last, because it already fills the mesh and the shadow.
    UpdateGradient(config->HasChoice() ? config->gradientVariants[0].gradient : config->gradient);
}

void RopeController::UpdateGradient(const Base::Gradient& gradient) {
    colors = gradient;
    Refresh();
}

void RopeController::StartDrawing(const DrawingConfig& drawingConfig) {
    std::vector<Base::Color> corners;
    // 100 points have 99 middles and two outer corners, so they need 101 colours.
    for (int i = 0; i <= config->segmentCount; ++i)
        corners.push_back(colors.At(float(i) / float(config->segmentCount)));
    drawing.emplace(drawingConfig, *canvas, corners, config->radius);
}

void RopeController::MoveInSteps(Vector3 offset, const std::function<void(Vector3)>& move) {
    // In long steps the string would leave its line, and the painted colour would have jagged edges.
    constexpr float maxStep = 0.2f;
    // A movement of 0.5 takes three steps of about 0.167. The minimum of one avoids a division by
    // zero when the offset is zero.
    const int steps = std::max(Base::Truncate(std::ceil(offset.Length() / maxStep)), 1);
    for (int i = 0; i < steps; ++i) move(offset / float(steps));
    Refresh();
}

void RopeController::Lay(Vector3 offset, float dragAwayDistance) {
    MoveInSteps(offset, [&](Vector3 step) { rope->Move(step, dragAwayDistance); });
}

void RopeController::Pull(Vector3 offset) {
    MoveInSteps(offset, [this](Vector3 step) {
        rope->Drag(step);
        // LastLayingSegments() knows just the state before the latest step, so the colour of
        // earlier steps would be missed if this waited for Refresh().
        Draw();
    });
}

void RopeController::Refresh() {
    const std::vector<Vector3> corners = rope->Corners();
    std::vector<Engine::MeshBuilder::Joint> joints;
    const std::size_t ringsPerPoint = std::size_t(std::max(segmentVerticalDivisions, 1)),
                      rings = (corners.size() - 1) * ringsPerPoint;
    for (std::size_t i = 0; i <= rings; ++i) {
        const Vector3 point = Base::PointOnLine(corners, float(i) / float(ringsPerPoint));
        joints.push_back({point, config->radius, colors.At(float(i) / float(rings))});
    }
    Engine::Mesh& mesh = *Object().Get<Engine::MeshRenderer>()->mesh;
    Engine::MeshBuilder(mesh).AddTube(joints, roundDivisions, Engine::MeshBuilder::Ends::Round, capDivisions);
    // The texture follows the length of the string, so that bends don't stretch it.
    const float circumference = 2 * float(roundDivisions) * std::sin(Base::Pi / float(roundDivisions)) * config->radius;
    // Lengths are measured in circumferences of the tube's polygon. With a radius of 0.3, eight
    // sides, one ring per point and segments of 0.8, this is 0.8 / 1.837, about 0.44.
    const float ringLength = config->segmentLength / float(ringsPerPoint) / circumference;
    const float capLength = Base::Pi / 2 * config->radius / float(capDivisions) / circumference;
    for (int corner = 0; auto& [position, normal, uv, color] : mesh.ChangeVertices()) {
        // Relies on the order of the vertices: ring by ring, roundDivisions + 1 in each, the start
        // cap first. With 8 sides and 2 cap rings, vertices 0 to 8 are ring -2, and ring 0 starts
        // at vertex 18.
        const int ring = corner++ / (roundDivisions + 1) - capDivisions;
        const int straight = std::clamp(ring, 0, static_cast<int>(rings));
        uv.y = ringLength * float(straight) + capLength * float(ring - straight);
    }
    // The higher the string hangs, the further aside does its shadow fall.
    shadow->points.clear();
    for (const Vector3 corner : corners) {
        constexpr float maxHeight = 22;
        if (corner.y > maxHeight && shadow->points.empty()) continue; // the player holds the beginning
        // The shadow is one unbroken line, so it ends at the first high corner, even if the string
        // comes down again behind it.
        if (corner.y > maxHeight) break;
        const float height = std::max(corner.y, 0.0f);
        // At height 10 the shadow is moved by 4.25 in x and 2.2 in z. Minus one radius is the
        // plane of the canvas.
        const Vector3 point(corner.x + 0.25f + height * 0.4f, -config->radius, corner.z - 0.3f + height * 0.25f);
        // Leaves out points that are too near to each other: sharp turns would stick out.
        if (shadow->points.empty() || (point - shadow->points.back()).Length() > 2 * config->radius)
            shadow->points.push_back(point);
    }
    Draw();
}

void RopeController::Draw() {
    if (!drawing) return;
    std::vector<Vector3> corners = rope->Corners();
    for (Vector3& corner : corners) corner = Object().LocalToWorld(corner);
    drawing->UpdateCorners(corners, rope->LastLayingSegments());
}

Vector3 RopeController::PointAt(int index) const { return Object().LocalToWorld(rope->Segments()[std::size_t(index)]); }

std::optional<int> RopeController::FindPointNear(Base::Vector2 touch, const Engine::Camera& camera) const {
    constexpr float maxDistance = 0.1f; // as a fraction of the screen's width and height
    const Base::Vector2 screen = Engine::App().screen.Size();
    float minDistance = maxDistance;
    std::optional<int> found;
    for (int i = 0; i < static_cast<int>(rope->Segments().size()); ++i) {
        const Base::Vector2 offset = camera.WorldToScreen(PointAt(i)).XY() - touch;
        // Both axes are scaled separately: on a screen of 1000 x 2000 pixels, the reach is 100
        // pixels sideways and 200 up or down.
        const float distance = Base::Vector2(offset.x / screen.x, offset.y / screen.y).Length();
        if (distance >= minDistance) continue;
        minDistance = distance;
        found = i;
    }
    return found;
}

} // namespace QuonMinigames::StringPull
