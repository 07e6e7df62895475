#include "minigames/painting/Canvas.h"

#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/painting/Bodies.h"

#include <algorithm>
#include <stdexcept>

namespace QuonMinigames::PaintingMinigames {

using Base::Vector2;
using Base::Vector3;
using Engine::Texture;

void Canvas::Describe(Base::Fields& f) {
    f("isFloor", isFloor)("BoundsSize", BoundsSize)("textureDimensions", textureDimensions);
    f("squareSideWidth", squareSideWidth)("squareSideHeight", squareSideHeight);
}

void Canvas::Init(std::shared_ptr<Texture> existingImage) {
    if (existingImage)
        surface.emplace(std::move(existingImage));
    else
        surface.emplace(Base::Truncate(textureDimensions.x), Base::Truncate(textureDimensions.y));
    Body().mesh = std::make_shared<Engine::Mesh>();
    Bodies::Slab(*Body().mesh, BoundsSize);
    SetMaterial(Body().SharedMaterial()->Has("_ColorSource") ? *Body().SharedMaterial() : Engine::Material("Canvas"));
}

void Canvas::SetMaterial(const Engine::Material& material) {
    const auto own = std::make_shared<Engine::Material>(material);
    own->SetTexture("_ColorSource", surface->CurrentRT());
    Body().SetMaterial(own);
}

void Canvas::LateUpdate() {
    if (surface) Body().OwnMaterial().SetTexture("_ColorSource", surface->CurrentRT());
}

void Canvas::SetLight(Vector3 direction) {
    Body().OwnMaterial().SetVector("_LightDirection", {direction.x, direction.y, direction.z});
}

Vector2 Canvas::Downscale(Vector3 localPoint) const {
    return {0.5f - localPoint.x / BoundsSize.x, 0.5f - localPoint.z / BoundsSize.z};
}

std::optional<Vector3> Canvas::RaycastWorldRay(const Engine::Ray& ray, bool checkBounds) const {
    const Vector3 from = Object().WorldToLocal(ray.origin);
    const Vector3 way = Object().WorldToLocal(ray.origin + ray.direction) - from;
    const float distance = way.y != 0 ? (UpperPlaneY() - from.y) / way.y : -1;
    if (distance < 0) return std::nullopt;
    const Vector3 hit = from + way * distance;
    const bool isInside = std::abs(hit.x) <= BoundsSize.x / 2 && std::abs(hit.z) <= BoundsSize.z / 2;
    if (checkBounds && !isFloor && !isInside) return std::nullopt;
    return Object().LocalToWorld(hit);
}

std::vector<Vector3> Canvas::GetPointsOnCanvas(Base::Random& random) const {
    std::vector<Vector3> points;
    for (int row = 0; row < squareSideHeight; ++row)
        for (int column = 0; column < squareSideWidth; ++column) {
            const float x = float(column) / float(std::max(squareSideWidth - 1, 1)) - 0.5f;
            const float z = float(row) / float(std::max(squareSideHeight - 1, 1)) - 0.5f;
            points.push_back(Object().LocalToWorld({x * BoundsSize.x, UpperPlaneY(), z * BoundsSize.z}));
        }
    random.Shuffle(points);
    return points;
}

void Canvas::Draw(const Engine::Vertex (&corners)[4], const Engine::Material& brush) {
    if (surface) surface->Draw(corners, brush);
    if (Stencil) Stencil->surface->Draw(corners, brush);
}

void Canvas::Clear() {
    surface->Clear();
    if (Stencil) Stencil->surface->Clear();
}

void AutographAnimation::Created() {
    // A smooth line through the points of the pen.
    const auto at = [&](std::size_t i) { return points[std::min(i, points.size() - 1)]; };
    for (std::size_t i = 0; i + 1 < points.size(); ++i)
        for (int step = 0; step < 6; ++step) {
            const float t = float(step) / 6;
            const Vector2 a = at(i > 0 ? i - 1 : 0), b = at(i), c = at(i + 1), d = at(i + 2);
            line.push_back(
                (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) *
                0.5f);
        }
    Rewind();
}

void AutographAnimation::SetAutographColor(Base::Color color) {
    Object().Get<Engine::Line>()->colors = Base::Gradient({{color, 0}}, {});
}

void AutographAnimation::Update() {
    if (isPlaying || progress > 0) Show(std::min(progress + Engine::App().clock.Delta() / Length, 1.0f));
}

void AutographAnimation::Show(float newProgress) {
    progress = newProgress;
    const auto count = Base::Truncate<std::size_t>(progress * float(line.size()));
    auto& drawn = *Object().Get<Engine::Line>();
    drawn.points.assign(line.begin(), line.begin() + std::ptrdiff_t(count));
    drawn.widthScale = width * Object().Scale().x;
}

void AutographAnimation::Play() {
    isPlaying = true;
    Show(0);
}

void AutographAnimation::PlayInstantly() { Show(1); }

void AutographAnimation::Rewind() {
    isPlaying = false;
    Show(0);
}

void CanvasMaterialAsset::Describe(Base::Fields& f) {
    f("ingameCanvasMaterial", ingameCanvasMaterial)("finalSceneCanvasMaterial", finalSceneCanvasMaterial);
    f("finalRenderingCanvasMaterial", finalRenderingCanvasMaterial);
}

const std::vector<Engine::Ref<Canvas>>& CanvasAsset::Canvases() {
    if (childrenCanvases.empty())
        for (Canvas* canvas : Object().GetAllBelow<Canvas>()) childrenCanvases.emplace_back(canvas);
    return childrenCanvases;
}

void CanvasAsset::ApplyCanvasBaseMaterial(const std::shared_ptr<Engine::Material>& material) {
    if (!material) return;
    for (auto& canvas : Canvases()) canvas->SetMaterial(*material);
}

void CanvasAsset::SetCanvasFrame(const std::vector<CanvasFrame>& frames) {
    if (frames.empty()) return;
    if (frames.size() != Canvases().size()) throw std::invalid_argument("Frames amount not equals canvases amount!");
    for (auto& frame : canvasFrames) frame->Destroy();
    canvasFrames.clear();
    for (std::size_t i = 0; i < frames.size(); ++i) {
        const Canvas& canvas = *childrenCanvases[i];
        auto& frame = canvas.Object().AddChild("Frame").Add<Engine::MeshRenderer>();
        frame.mesh = std::make_shared<Engine::Mesh>();
        constexpr float overlap = 0.4f; // it hides the edges of the canvas
        Bodies::Frame(*frame.mesh, {canvas.BoundsSize.x - overlap, canvas.BoundsSize.z - overlap}, frames[i].width,
                      frames[i].height);
        frame.Object().SetLocalPosition({0, -canvas.BoundsSize.y / 2, 0});
        frame.SetMaterial(frames[i].material);
        frame.SetOrder(canvas.Object().Get<Engine::MeshRenderer>()->Order());
        canvasFrames.emplace_back(&frame.Object());
    }
}

void CanvasAsset::SwitchActivityCanvasFrame(bool isActive) {
    for (auto& frame : canvasFrames) frame->SetActive(isActive);
}

std::vector<AutographAnimation*> CanvasAsset::AutographAnimations() const {
    return Object().GetAllBelow<AutographAnimation>(Engine::Inactive::Too);
}

float CanvasAsset::MaxAutographAnimationLength() const {
    float longest = 0;
    for (const AutographAnimation* autograph : AutographAnimations()) longest = std::max(longest, autograph->Length);
    return longest;
}

} // namespace QuonMinigames::PaintingMinigames
