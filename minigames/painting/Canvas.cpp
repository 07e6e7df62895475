/*
 * Gives a paintable box its mesh, material and drawing surface, and handles the frames and
 * signatures that go with it. Canvas::Init() has to come first: it creates the surface, the
 * textures and the mesh, and ends in SetMaterial(), which binds them to a copy of a material. From
 * then on strokes go to the surface, and LateUpdate() lets them soak in and binds the current
 * render target again. CanvasAsset finds the canvases and signatures below its object and passes
 * calls on to them. AutographAnimation computes its line once and then shows a growing part of it.
 */
#include "minigames/painting/Canvas.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/CopyOfTemplate.h"
#include "minigames/framework/CraftController.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace QuonMinigames::PaintingMinigames {

using Base::Vector2;
using Base::Vector3;
using Engine::Texture;

namespace {

// Profile of a frame, from the inner edge over the moulding to the wall: how far out and how far up, as fractions of
// width and height.
constexpr Vector2 FrameProfile[] = {{-0.08f, 0},   {0, 0.55f},    {0, 0.55f},    {0.14f, 0.62f},
                                    {0.22f, 0.5f}, {0.3f, 0.52f}, {0.5f, 0.85f}, {0.72f, 1},
                                    {0.9f, 0.92f}, {1, 0.7f},     {1, 0.7f},     {1, 0}};
constexpr int LastPoint = std::size(FrameProfile) - 1;

/// Returns the normal of the profile, outwards and upwards. A point that is listed twice is a sharp edge.
Vector2 NormalAt(int i, float width, float height) {
    // Taken from the neighbours on both sides, clamped at the ends. At a doubled point one
    // neighbour is the twin, so only the segment on the other side counts. Point 1 gives (0.08,
    // 0.55), the steep inner wall, and its twin, point 2, gives (0.14, 0.07), the gentle slope
    // after it.
    const Vector2 along = FrameProfile[std::min(i + 1, LastPoint)] - FrameProfile[std::max(i - 1, 0)];
    // Turned by a right angle and scaled in one go. With width 3 and height 2.4, point 1 becomes
    // (-1.32, 0.24) before it is normalized: towards the picture and slightly up.
    return Vector2(-along.y * height, along.x * width).Normalized();
}

void BuildRoundFrame(Engine::Mesh& mesh, Vector2 inner, float width, float height) {
    constexpr int sides = 73; // the last side lies on the first one
    Engine::MeshBuilder builder(mesh);
    builder.AddNet(sides, LastPoint + 1, [&](int side, int i) -> Engine::Mesh::Vertex {
        // The remainder puts the last side at exactly the angle of the first, so no gap can open
        // from rounding. The angle is negative to go round the same way as the corners in
        // BuildFrame().
        const float angle = -2 * Base::Pi * float(side % (sides - 1)) / float(sides - 1);
        const Vector2 direction(std::cos(angle), std::sin(angle)), point = FrameProfile[i],
                                                                   normal = NormalAt(i, width, height);
        return {{direction.x * (inner.x / 2 + point.x * width), point.y * height,
                 direction.y * (inner.y / 2 + point.x * width)},
                {direction.x * normal.x, normal.y, direction.y * normal.x},
                {angle * inner.x * 0.025f, point.x},
                Base::Color::White};
    });
}

/// Builds a frame of four mitred mouldings.
void BuildFrame(Engine::Mesh& mesh, Vector2 inner, float width, float height) {
    const Vector2 corners[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
    Engine::MeshBuilder builder(mesh);
    for (int bar = 0; bar < 4; ++bar) {
        const Vector2 ends[] = {corners[bar], corners[(bar + 1) % 4]};
        // The middle between two neighbouring corners lies straight out from the centre: (-1, -1)
        // and (-1, 1) give (-1, 0). This turns the flat profile normal into the direction of the
        // bar.
        const Vector2 outwards = ((ends[0] + ends[1]) / 2).Normalized();
        builder.AddNet(2, LastPoint + 1, [&](int end, int i) -> Engine::Mesh::Vertex {
            const Vector2 point = FrameProfile[i], normal = NormalAt(i, width, height);
            // Both ends are pushed out by the same amount in x and z, so two bars share their end
            // points and meet in a mitre.
            const Vector3 position(ends[end].x * (inner.x / 2 + point.x * width), point.y * height,
                                   ends[end].y * (inner.y / 2 + point.x * width));
            return {position,
                    {outwards.x * normal.x, normal.y, outwards.y * normal.x},
                    {(outwards.x != 0 ? position.z : position.x) * 0.05f, point.x},
                    Base::Color::White};
        });
    }
}

} // namespace

std::shared_ptr<Texture> Canvas::DrawedTexture() const {
    // Reads back what is painted at this moment. Needs Init(), since the surface does not exist
    // before.
    return Engine::App().drawing.Device()->Read(*surface->CurrentRT());
}

// Works through the colour of the material alone; the object stays active and its surface keeps
// the paint.
void Canvas::HideCanvas() { Body().OwnMaterial().SetColor("_Color", Base::Color::Clear); }

void Canvas::Describe(Base::Fields& f) {
    FIELDS(f, isFloor, isRound, points, BoundsSize, textureDimensions, squareSideWidth, squareSideHeight, NormalMap,
           ground, drawingMaterial, spreadingMaterial);
}

void Canvas::Init(std::shared_ptr<Texture> existingImage) {
    // An existing image takes the place of a blank surface, and textureDimensions is then not
    // used.
    if (existingImage)
        surface.emplace(std::move(existingImage));
    else
        surface.emplace(Base::Truncate(textureDimensions.x), Base::Truncate(textureDimensions.y));
    normalTexture = NormalMap ? CutOut(*NormalMap) : nullptr;
    groundTexture = ground ? CutOut(*ground) : nullptr;
    Body().mesh = std::make_shared<Engine::Mesh>();
    const float half = BoundsSize.y / 2;
    if (isRound) {
        // Revolves a unit disc of radius 0.5, which the loop below stretches to an ellipse. The
        // point at the upper rim is given twice to keep the edge between side and top sharp.
        Engine::MeshBuilder(*Body().mesh)
            .AddRevolved(std::array<Vector2, 5>{{{0.5f, -half}, {0.5f, half}, {0.5f, half}, {0.25f, half}, {0, half}}},
                         {}, 72);
        for (auto& corner : Body().mesh->ChangeVertices()) {
            corner.position.x *= BoundsSize.x;
            corner.position.z *= BoundsSize.z;
        }
    } else {
        Engine::MeshBuilder(*Body().mesh).AddBox(BoundsSize, 0);
    }
    // Must follow the stretching, since Downscale() divides by the full size. It ignores y, so a
    // corner at the foot of a side gets the same texture coordinates as the rim above it.
    for (auto& corner : Body().mesh->ChangeVertices()) { // the sides show the colours of the edge
        const float light = corner.normal.y > 0 ? 1 : 0.85f;
        corner.uv = Downscale(corner.position);
        corner.color = {light, light, light, 1};
    }
    // A material without a colour source could not show the paint, so the standard one replaces
    // it. This comes last because SetMaterial() reads the surface and both textures.
    SetMaterial(Body().SharedMaterial()->Has("_ColorSource") ? *Body().SharedMaterial() : Engine::Material("Canvas"));
}

// Works on a copy, because one material can be handed to several canvases, each with its own
// surface. The copy starts from the argument, so values that SetOpacity() or SetNormalsOffset()
// put on the earlier material are not carried over.
void Canvas::SetMaterial(const Engine::Material& material) {
    const auto copy = std::make_shared<Engine::Material>(material);
    copy->SetTexture("_ColorSource", surface->CurrentRT());
    if (normalTexture) copy->SetTexture("_BumpMap", normalTexture);
    copy->SetFloat("_BumpScale", normalTexture ? 1 : 0);
    if (groundTexture) copy->SetTexture("_Ground", groundTexture);
    copy->SetFloat("_HasGround", groundTexture ? 1 : 0);
    Body().SetMaterial(copy);
}

void Canvas::SetSpreadingSpeed(float speed) {
    soaking.emplace();
    soaking->spreadingMaterial = spreadingMaterial;
    soaking->minimalDelay = 0; // a step in each frame
    // Divided by the width, so that the speed is relative to the canvas: 0.3 on a width of 30
    // gives 10. BoundsSize must therefore be final before this call.
    soaking->blotSpeed = 1000 * speed / BoundsSize.x;
}

void Canvas::LateUpdate() {
    if (!surface) return;
    // The soaking comes first, so that the target bound below already holds its result for this
    // frame.
    if (soaking && Spreading) soaking->CheckRefresh(*surface, Engine::App().clock.Delta());
    surface->ReleaseUnused();
    // Bound again each frame, since the surface can have moved on to another render target.
    Body().OwnMaterial().SetTexture("_ColorSource", surface->CurrentRT());
}

void Canvas::SetNormalsOffset(Vector3 offset) {
    Body().OwnMaterial().SetVector("_NormalsOffset", {offset.x, offset.y, offset.z});
}

bool Canvas::Covers(Vector3 localPoint) const {
    // Scales the canvas to the range from -1 to 1, edges included, where an ellipse becomes the
    // unit circle. On 30 by 40, the point x = 12, z = 16 becomes (0.8, 0.8): inside the rectangle,
    // but outside the ellipse, as 1.28 is above 1.
    const Vector2 scaled(2 * localPoint.x / BoundsSize.x, 2 * localPoint.z / BoundsSize.z);
    return isRound ? Base::Dot(scaled, scaled) <= 1 : std::abs(scaled.x) <= 1 && std::abs(scaled.y) <= 1;
}

Vector2 Canvas::Downscale(Vector3 localPoint) const {
    // Runs against both axes: on 30 by 40, x = 15, z = 20 gives (0, 0) and the centre (0.5, 0.5).
    // The result is not clamped, so points beyond the edges, as on a floor, fall outside 0 to 1.
    return {0.5f - localPoint.x / BoundsSize.x, 0.5f - localPoint.z / BoundsSize.z};
}

std::optional<Vector3> Canvas::RaycastWorldRay(const Engine::Ray& ray, bool checkBounds) const {
    const Vector3 from = Object().WorldToLocal(ray.origin);
    // Transforms two points rather than the direction, so that rotation and scale of the canvas
    // are included and its position cancels out.
    const Vector3 direction = Object().WorldToLocal(ray.origin + ray.direction) - from;
    // A ray parallel to the plane gets -1 and is dropped like one that points away. From a height
    // of 10.5 to a plane at 0.5 with a direction of -2, the distance is 5. A ray from below can
    // hit as well.
    const float distance = direction.y != 0 ? (UpperPlaneY() - from.y) / direction.y : -1;
    if (distance < 0) return std::nullopt;
    const Vector3 hit = from + direction * distance;
    if (checkBounds && !isFloor && !Covers(hit)) return std::nullopt;
    return Object().LocalToWorld(hit);
}

std::optional<Vector3> Canvas::IsAcrossedBy(Vector3 lineFrom, Vector3 lineTo) const {
    const Vector3 from = Object().WorldToLocal(lineFrom), to = Object().WorldToLocal(lineTo);
    // The line must start strictly above and end strictly below the plane. That also keeps the
    // divisor below greater than zero.
    if (from.y <= UpperPlaneY() || to.y >= UpperPlaneY()) return std::nullopt;
    // From 2.5 to -1.5 through a plane at 0.5, the share is 2 / 4, the middle of the line.
    const Vector3 hit = Base::Mix(from, to, (from.y - UpperPlaneY()) / (from.y - to.y));
    if (!isFloor && !Covers(hit)) return std::nullopt;
    return Object().LocalToWorld(hit);
}

std::vector<Vector3> Canvas::GetPointsOnCanvas(Base::Random& random) const {
    std::vector<Vector3> points;
    for (int row = 0; row < squareSideHeight; ++row)
        for (int column = 0; column < squareSideWidth; ++column) {
            // The grid reaches the edges: 7 columns on a width of 30 lie 5 apart, from -15 to 15.
            // The maximum avoids a division by zero for a single column, which then lies on the
            // lower edge.
            const float x = float(column) / float(std::max(squareSideWidth - 1, 1)) - 0.5f;
            const float z = float(row) / float(std::max(squareSideHeight - 1, 1)) - 0.5f;
            const Vector3 point(x * BoundsSize.x, UpperPlaneY(), z * BoundsSize.z);
            // Drops the corners of the grid on a round canvas, which keeps 29 of 7 by 7 points, so
            // callers can't count on the full number.
            if (Covers(point)) points.push_back(Object().LocalToWorld(point));
        }
    random.Shuffle(points);
    return points;
}

void Canvas::Draw(const Engine::Vertex (&corners)[4], const Engine::Material& brush) {
    if (surface) surface->Draw(corners, brush);
    // The stencil gets the same texture coordinates, so a stroke lands in the same place on it
    // only if it matches the canvas in size and position. It needs its own Init() before this.
    if (Stencil) Stencil->surface->Draw(corners, brush);
}

void Canvas::Clear() {
    surface->Clear();
    if (Stencil) Stencil->surface->Clear();
}

void AutographAnimation::Created() {
    // A smooth line through the points of the pen.
    constexpr int steps = 6;
    // Six steps for each stretch between two points: 3 points give 12 line points. The cast to a
    // signed number keeps the comparison right for an empty list, and fewer than two points leave
    // the line empty.
    for (int i = 0; i + steps < static_cast<int>(points.size()) * steps; ++i)
        line.push_back(Base::PointOnLine(points, float(i) / steps));
    back = &Object().AddChild("Back").Add<Engine::Line>();
    // One below the signature, so that the wider line is drawn behind it.
    back->SetOrder(Object().Get<Engine::Line>()->Order() - 1);
    if (clip) Length = clip->length;
    // Comes after the line at the back is made, since it draws both lines.
    Rewind();
}

void AutographAnimation::SetAutographColor(Base::Color textColor, Base::Color backColor) {
    Object().Get<Engine::Line>()->colors = Base::Gradient({{textColor, 0}}, {});
    back->colors = Base::Gradient({{backColor, 0}}, {{backColor.a, 0}});
    // A clear colour switches the line off altogether. As the line is made in Created(), this
    // method can't be called earlier.
    back->SetEnabled(backColor.a > 0);
    for (auto& blot : blots) blot->color = backColor;
}

void AutographAnimation::Update() {
    // A clip moves the two fractions itself, so they must not be overwritten here. The lines are
    // still drawn each frame, which also picks up changes of width and scale.
    if (!isPlaying || clip) return DrawLines();
    // With a Length of 1.6, a frame of 0.1 seconds adds 0.0625. At 1 the progress simply stays
    // there.
    ShowProgress(std::min(textDrawingProgress + Engine::App().clock.Delta() / Length, 1.0f));
}

void AutographAnimation::ShowProgress(float progress) {
    textDrawingProgress = backDrawingProgress = progress;
    for (auto& blot : blots) blot->Object().SetActive(progress >= 1);
    DrawLines();
}

void AutographAnimation::DrawLines() {
    constexpr float backWidth = 3;
    const auto draw = [this](Engine::Line& shownLine, float progress, float scale) {
        // Rounds down: 12 line points at a progress of 0.5 show 6, and the last one appears only
        // at 1. Clamping keeps the count within the line if a clip overshoots.
        const auto count = Base::Truncate(Base::Clamp01(progress) * float(line.size()));
        shownLine.points.assign(line.begin(), line.begin() + count);
        shownLine.widthScale = width * Object().Scale().x * scale;
    };
    draw(*Object().Get<Engine::Line>(), textDrawingProgress, 1);
    draw(*back, backDrawingProgress, backWidth);
}

void AutographAnimation::Play() {
    isPlaying = true;
    // Empties the lines and hides the blots before the clip starts.
    ShowProgress(0);
    if (clip) PlayClip(Object(), "Autograph", clip);
}

void AutographAnimation::PlayInstantly() { ShowProgress(1); }

void AutographAnimation::Rewind() {
    isPlaying = false;
    RewindClip(Object());
    // Comes last, so that the signature is empty whatever the clip has left in the fractions.
    ShowProgress(0);
}

void CanvasMaterialAsset::Describe(Base::Fields& f) {
    FIELDS(f, ingameCanvasMaterial, finalSceneCanvasMaterial, finalRenderingCanvasMaterial);
}

const std::vector<Engine::Ref<Canvas>>& CanvasAsset::Canvases() {
    // Searched on first use and then kept, so canvases added later are not found. An empty result
    // is not kept, and the next call searches again.
    if (childrenCanvases.empty())
        for (Canvas* canvas : Object().GetAllBelow<Canvas>()) childrenCanvases.emplace_back(canvas);
    return childrenCanvases;
}

void CanvasAsset::ApplyCanvasBaseMaterial(const std::shared_ptr<Engine::Material>& material) {
    if (!material) return;
    for (auto& canvas : Canvases()) canvas->SetMaterial(*material);
}

static Engine::SceneObject& AddMoulding(const Canvas& canvas, const CanvasFrame& style) {
    auto& frame = canvas.Object().AddChild("Frame").Add<Engine::MeshRenderer>();
    frame.mesh = std::make_shared<Engine::Mesh>();
    constexpr float overlap = 0.4f; // the frame hides the edges of the canvas
    (canvas.isRound ? BuildRoundFrame : BuildFrame)(
        *frame.mesh, {canvas.BoundsSize.x - overlap, canvas.BoundsSize.z - overlap}, style.width, style.height);
    // Lowers the foot of the frame to the underside of the canvas, whose origin is in its middle.
    frame.Object().SetLocalPosition({0, -canvas.BoundsSize.y / 2, 0});
    frame.SetMaterial(style.material);
    return frame.Object();
}

void CanvasAsset::SetCanvasFrame(const std::vector<CanvasFrame>& frames) {
    if (frames.empty()) return;
    // Checked before the old frames are destroyed, so they survive the exception. The call to
    // Canvases() also fills the list that the loop below reads directly.
    if (frames.size() != Canvases().size()) throw std::invalid_argument("Frames amount not equals canvases amount!");
    for (auto& frame : canvasFrames) frame->Destroy();
    canvasFrames.clear();
    for (std::size_t i = 0; i < frames.size(); ++i) {
        const Canvas& canvas = *childrenCanvases[i];
        auto* fromTemplate = CopyOfTemplate<Engine::SceneObject>(frames[i].frameTemplate, canvas.Object());
        Engine::SceneObject& frame = fromTemplate ? *fromTemplate : AddMoulding(canvas, frames[i]);
        // Drops the pose stored in the template, so that the frame sits at the origin of its
        // canvas. A moulding has its position already.
        if (fromTemplate) {
            frame.SetLocalPosition({});
            frame.SetLocalRotation({});
            frame.SetLocalScale(Vector3::One);
        }
        frame.SetLayerOfTree(canvas.Object().Layer());
        for (auto* part : frame.GetAllBelow<Engine::Renderer>(Engine::Inactive::Too))
            part->SetOrder(part->Order() + canvas.Object().Get<Engine::MeshRenderer>()->Order());
        canvasFrames.emplace_back(&frame);
    }
}

void CanvasAsset::ApplyWidthScale(float widthScaler) {
    // Multiplies the current values, so calls add up: scaling by 2 twice gives 4, and 0 can't be
    // undone.
    const auto scaleHeight = [widthScaler](Vector3 v) { return Vector3(v.x, v.y * widthScaler, v.z); };
    for (auto& part : widthScalingTransforms) part->SetLocalScale(scaleHeight(part->LocalScale()));
    for (auto& part : widthScalingYTransforms) part->SetLocalPosition(scaleHeight(part->LocalPosition()));
}

void CanvasAsset::SwitchActivityCanvasFrame(bool isActive) {
    for (auto& frame : canvasFrames) frame->SetActive(isActive);
}

void CanvasAsset::TurnRealtimeShadows(bool turnOn) {
    // Skips a body with a canvas in its tree. A moulding, being a child of the canvas, has none
    // below it and is switched with the rest.
    for (auto* body : Object().GetAllBelow<Engine::MeshRenderer>(Engine::Inactive::Too))
        if (!body->Object().GetBelow<Canvas>(Engine::Inactive::Too))
            body->castsShadows = turnOn ? Engine::ShadowCasting::On : Engine::ShadowCasting::Off;
}

std::vector<AutographAnimation*> CanvasAsset::AutographAnimations() const {
    // Searched anew on each call, hidden signatures included.
    return Object().GetAllBelow<AutographAnimation>(Engine::Inactive::Too);
}

float CanvasAsset::MaxAutographAnimationLength() const {
    // Stays 0 without signatures. The length of a clip counts only once Created() has copied it to
    // Length.
    float maxLength = 0;
    for (const AutographAnimation* autograph : AutographAnimations())
        maxLength = std::max(maxLength, autograph->Length);
    return maxLength;
}

void CanvasAsset::SetAutographColor(Base::Color textColor, Base::Color backColor) const {
    for (AutographAnimation* autograph : AutographAnimations()) autograph->SetAutographColor(textColor, backColor);
}

void CanvasAsset::PlayAutographAnimation() const {
    for (AutographAnimation* autograph : AutographAnimations()) autograph->Play();
}

void CanvasAsset::PlayAutographAnimationInstantly() const {
    for (AutographAnimation* autograph : AutographAnimations()) autograph->PlayInstantly();
}

void CanvasAsset::RemoveAutographAnimation() const {
    // Rewinds the signatures and keeps their objects, so they can be played again.
    for (AutographAnimation* autograph : AutographAnimations()) autograph->Rewind();
}

} // namespace QuonMinigames::PaintingMinigames
